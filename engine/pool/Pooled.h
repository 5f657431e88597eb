#pragma once

#include <vector>

#include "engine/core/SceneObject.h"

namespace engine {

/// On each copy that a pool made: whose it is, and all that a return has to end or put right. Every kind of pool goes
/// through it.
class Pooled : public Component {
public:
    struct Placement {
        Placement() = default;
        explicit Placement(Node& node);
        void Apply(Node& node) const;

        Vec3 position;
        Quat rotation;
        Vec3 scale;
    };

    /// The object's parts belong where they are now.
    void Init(Object& pool);
    /// The pool that it came from; none once that is gone.
    Object* Pool() const { return m_pool.Get(); }
    /// Taken, and not yet returned.
    bool IsOut() const { return m_isOut; }

    /// Before the pool hands it out.
    void BeginUse();
    /// Switches the copy off and ends what its user has set off in it: delayed calls, routines, tweens, callbacks.
    /// Copies of pools that hang in it are set free where they stand. Parts that were moved to other objects come back;
    /// false when one is lost or the copy was destroyed meanwhile, and it is of no use to another.
    bool EndUse();

private:
    struct Part {
        Ref<Node> node, parent;
        Placement placement;
    };
    bool CollectParts();

    Ref<Object> m_pool;
    std::vector<Part> m_parts;
    bool m_isOut = false;
    bool m_wasOut = false;
};

}  // namespace engine
