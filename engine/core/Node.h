#pragma once

#include <string_view>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/math/Math.h"

namespace engine {

class RectNode;
class SceneObject;
class Skeleton;
template <class T>
class TypeBuilder;

/// Is told when a node's world pose changes: at the first change since that pose was last read.
class NodeWatcher {
public:
    virtual void OnMoved() = 0;

protected:
    ~NodeWatcher() = default;

private:
    friend class Node;
    NodeWatcher* m_next = nullptr;
};

/// Relative to the parent.
struct NodePose {
    Vec3 position{0};
    Quat rotation = noRotation;
    Vec3 scale{1};

    bool operator==(const NodePose&) const = default;
    Mat4 Matrix() const {
        glm::mat3 turned = glm::mat3_cast(rotation);
        return {Vec4(turned[0] * scale.x, 0), Vec4(turned[1] * scale.y, 0), Vec4(turned[2] * scale.z, 0),
                Vec4(position, 1)};
    }
};

/// Place of a scene object in the tree: position, rotation and scale relative to its parent, and its ordered children.
class Node : public Object {
public:
    explicit Node(SceneObject& owner) : m_owner(&owner) {}
    ~Node() override { LeaveSkeleton(); }

    SceneObject& Owner() const { return *m_owner; }
    const std::string& Name() const;
    /// Null for an ordinary node.
    virtual RectNode* AsRect() { return nullptr; }

    Node* Parent() const { return m_parent; }
    /// No parent puts the node at the top of the scene. `keepWorldPose` false keeps the local values.
    void SetParent(Node* parent, bool keepWorldPose = true);
    Node& Root();
    bool IsBelow(const Node& ancestor) const;

    const std::vector<Node*>& Children() const { return m_children; }
    size_t ChildCount() const { return m_children.size(); }
    Node& Child(size_t index) const { return *m_children.at(index); }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsLastSibling() { SetSiblingIndex(-1); }

    /// Direct child by name or by a path "a/b"; inactive ones too.
    Node* FindChild(std::string_view path) const;
    /// A direct child first, then each child's own descendants in order.
    Node* DeepFindChild(std::string_view name) const;
    /// This node first, then its descendants depth-first.
    std::vector<Node*> All();

    Vec3 LocalPosition() const;
    void SetLocalPosition(Vec3 position);
    Quat LocalRotation() const { return Pose().rotation; }
    void SetLocalRotation(Quat rotation);
    Vec3 LocalScale() const { return Pose().scale; }
    void SetLocalScale(Vec3 scale);
    Vec3 LocalEuler() const { return ToEuler(LocalRotation()); }
    void SetLocalEuler(Vec3 degrees) { SetLocalRotation(FromEuler(degrees)); }
    /// All three in one go. The rotation has length 1.
    void SetLocalPose(const NodePose& pose);
    /// Position 0, no rotation, scale 1.
    void ResetLocal();

    Vec3 Position() const { return Vec3(World()[3]); }
    void SetPosition(Vec3 position);
    Quat Rotation() const;
    void SetRotation(Quat rotation);
    Vec3 Euler() const { return ToEuler(Rotation()); }
    void SetEuler(Vec3 degrees) { SetRotation(FromEuler(degrees)); }
    /// Product of the scales from the root down; exact where nothing above is turned and stretched.
    Vec3 WorldScale() const;

    Vec3 Forward() const { return Rotation() * forwardAxis; }
    Vec3 Right() const { return Rotation() * rightAxis; }
    Vec3 Up() const { return Rotation() * upAxis; }
    void SetForward(Vec3 direction) { SetRotation(LookRotation(direction)); }
    void LookAt(Vec3 point, Vec3 up = upAxis) { SetRotation(LookRotation(point - Position(), up)); }
    /// About an axis of the world, or of the node itself.
    void Turn(Vec3 axis, float degrees, bool ownAxis = true);
    void TurnAround(Vec3 point, Vec3 axis, float degrees);
    void Move(Vec3 way, bool ownAxes = true);

    Vec3 ToWorld(Vec3 localPoint) const { return Vec3(World() * Vec4(localPoint, 1)); }
    /// Zero below a node that is scaled to nothing.
    Vec3 ToLocal(Vec3 worldPoint) const;
    Vec3 DirectionToLocal(Vec3 direction) const { return glm::inverse(Rotation()) * direction; }
    const Mat4& World() const {
        if (m_worldStale) Renew();
        return m_world;
    }

    /// Grows with every change of this node's world pose or, for rectangles, size. Equal values written change nothing.
    uint32_t Changes() const {
        if (m_worldStale) Renew();
        return m_changes;
    }
    /// Where it may be, for those who needn't know exactly: within the radius. Nothing is posed for that (see
    /// Skeleton); a radius of 0 is exact.
    struct Whereabouts {
        Vec3 center{0};
        float radius = 0;
        float scale = 1;  // the largest that it may have
    };
    Whereabouts Roughly() const;
    /// Whether it would have to be posed, with what it hangs on, to know its place.
    bool WaitsForPose() const;

    /// Until it is taken off, which must happen before either is gone.
    void AddWatcher(NodeWatcher& watcher);
    void RemoveWatcher(NodeWatcher& watcher);
    /// Grows when a node is put anywhere below this one, taken away or given another place among its siblings.
    uint32_t TreeChanges() const { return m_treeChanges; }
    /// The same without what happens below a node that keeps its changes to itself.
    uint32_t OwnTreeChanges() const { return m_ownTreeChanges; }
    /// Counts as such a change for those above.
    void KeepTreeChanges(bool keep);
    /// Counts as such a change: for components whose coming and going matters to those above.
    void MarkTreeChanged();

    static void Describe(TypeBuilder<Node>& type);

protected:
    /// Local position from the layout; ordinary nodes hold it.
    virtual void Resolve() const {}
    void MarkChanged();

    mutable NodePose m_pose;  // unless a skeleton has it

private:
    friend class SceneObject;
    friend class Skeleton;
    friend class TreeBuilder;
    friend class World;

    const NodePose& Pose() const { return m_skeleton ? PoseOfBone() : m_pose; }
    const NodePose& PoseOfBone() const;
    /// To write into.
    NodePose& Change();
    void LeaveSkeleton();

    /// The world pose, from that of the parent.
    void Renew() const;
    void Attach(Node* parent);
    void Detach();

    SceneObject* m_owner;
    Node* m_parent = nullptr;
    std::vector<Node*> m_children;
    mutable Mat4 m_world{1};
    mutable bool m_worldStale = true;
    mutable bool m_isReadBelow = false;  // none of its children is fresh without that
    uint32_t m_changes = 0;
    uint32_t m_treeChanges = 0, m_ownTreeChanges = 0;
    bool m_keepsTreeChanges = false;
    NodeWatcher* m_watchers = nullptr;
    Skeleton* m_skeleton = nullptr;
    int m_bone = 0;
};

/// Node of a UI element: a rectangle held between anchors of its parent's.
class RectNode : public Node {
public:
    using Node::Node;
    RectNode* AsRect() override { return this; }

    Vec2 AnchorMin() const { return m_anchorMin; }
    void SetAnchorMin(Vec2 value) { Set(m_anchorMin, value); }
    Vec2 AnchorMax() const { return m_anchorMax; }
    void SetAnchorMax(Vec2 value) { Set(m_anchorMax, value); }
    Vec2 Pivot() const { return m_pivot; }
    void SetPivot(Vec2 value) { Set(m_pivot, value); }
    /// How much larger than the anchors' rectangle this one is.
    Vec2 SizeDelta() const { return m_sizeDelta; }
    void SetSizeDelta(Vec2 value) { Set(m_sizeDelta, value); }
    /// The pivot's place relative to its place within the anchors.
    Vec2 AnchoredPosition() const { return m_anchored; }
    void SetAnchoredPosition(Vec2 value) { Set(m_anchored, value); }
    Vec3 AnchoredPosition3D() const { return {m_anchored, m_depth}; }
    void SetAnchoredPosition3D(Vec3 value);
    /// From the anchors' lower left corner to the rectangle's, and likewise for the upper right ones.
    Vec2 OffsetMin() const { return m_anchored - m_sizeDelta * m_pivot; }
    Vec2 OffsetMax() const { return m_anchored + m_sizeDelta * (Vec2(1) - m_pivot); }
    void SetOffsetMin(Vec2 value);
    void SetOffsetMax(Vec2 value);

    /// In the element's own space, whose origin is the pivot.
    Rect LocalRect() const;
    Vec2 Size() const;
    void SetSize(Vec2 size) { SetSizeDelta(m_sizeDelta + size - Size()); }
    /// Lower left, upper left, upper right, lower right.
    std::vector<Vec3> WorldCorners() const;

    /// Places the pivot; the anchored position follows.
    void PlaceLocal(Vec3 position);

    static void Describe(TypeBuilder<RectNode>& type);

protected:
    void Resolve() const override;

private:
    void Set(Vec2& member, Vec2 value);
    Rect ParentRect() const;

    Vec2 m_anchorMin{0.5f}, m_anchorMax{0.5f}, m_pivot{0.5f}, m_sizeDelta{100}, m_anchored{0};
    float m_depth = 0;
};

}  // namespace engine
