#pragma once

#include <limits>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/Tree.h"

namespace engine {

struct PoolLimits {
    static constexpr int none = std::numeric_limits<int>::max();
    int copies = none;  // in use and idle together: beyond it none is handed out
    int idle = none;    // beyond it a returned copy is destroyed
};

/// Keeps copies of templates for the next who needs one, each kind in a sub-pool under the template's path. Idle copies
/// wait, inactive, below the pool's own object. Who keeps a copy beyond the current call keeps a LifeRef.
class SpawnPool final : public Component {
public:
    void Add(const std::string& path, AssetPtr<Template> original, PoolLimits limits = {});
    bool Has(const std::string& path) const { return m_kinds.contains(path); }
    /// A copy at the top of the scene, placed as its template is and active: its enable hooks have run. Components and
    /// their fields are as its last user left them. Null without such a sub-pool and beyond its limit.
    SceneObject* Take(const std::string& path);
    /// Forgets all sub-pools and destroys what is idle. Copies in use are destroyed when they are returned.
    void Clear();

    /// Back to its pool: all that its user has set off in it ends. Parts that were moved to other objects come back to
    /// their places. False, and nothing happens, for what is no copy of a pool, and for one that is back already.
    static bool Return(SceneObject& object);
    /// At the end of the frame, unless it is returned before. For hooks that the object itself is running.
    static void ReturnLater(SceneObject& object);

    /// Taken, and not yet returned.
    static bool IsOut(const SceneObject& object);

    void OnDestroyed() override { Clear(); }

private:
    class Copy;
    struct Kind {
        AssetPtr<Template> original;
        PoolLimits limits;
        std::vector<Ref<SceneObject>> copies;
        std::vector<Ref<SceneObject>> idle;  // the last one back goes first
        bool toldLimit = false;
    };

    Copy* Make(const std::string& path, Kind& kind);
    void Keep(Copy& copy);

    std::unordered_map<std::string, Kind> m_kinds;
    Ref<SceneObject> m_nursery;  // inactive: new copies are made below it, and wake when they leave it
};

}  // namespace engine
