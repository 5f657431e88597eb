/*
 * Keeps a tree of local poses and works out a node's world matrix when it is read. Setters write
 * the local pose and call MarkChanged, which makes the matrices stale here and below; World then
 * calls Renew, which gets the parent's matrix first. A node in a skeleton has its pose there, so
 * reads go through Pose and writes through Change. Rectangles derive their position from anchors
 * and the parent's rectangle in Resolve. Counters that climb to the root tell of changes in the
 * tree's shape.
 */
#include "engine/core/Node.h"

#include <algorithm>
#include <utility>

#include "engine/core/SceneObject.h"
#include "engine/core/Skeleton.h"

namespace engine {

const std::string& Node::Name() const { return m_owner->Name(); }

// Doesn't take the node out of an earlier parent's children, so Detach has to come first.
void Node::Attach(Node* parent) {
    LeaveSkeleton();
    m_parent = parent;
    if (!parent) return;
    parent->m_children.push_back(this);
    parent->MarkTreeChanged();
}

void Node::Detach() {
    LeaveSkeleton();
    if (!m_parent) return;
    std::erase(m_parent->m_children, this);
    m_parent->MarkTreeChanged();
    m_parent = nullptr;
}

// With root, K and N in a line and K keeping its changes, a change at N raises the full count of
// all three, but the own count of N and K alone.
void Node::MarkTreeChanged() {
    bool isKept = false;
    for (Node* node = this; node; node = node->m_parent) {
        ++node->m_treeChanges;
        if (!isKept) ++node->m_ownTreeChanges;
        isKept |= node->m_keepsTreeChanges;
    }
}

void Node::KeepTreeChanges(bool keep) {
    if (m_keepsTreeChanges == keep) return;
    // Off during the count, so that those above K's kind of node see the switch itself in either
    // direction.
    m_keepsTreeChanges = false;
    MarkTreeChanged();
    m_keepsTreeChanges = keep;
}

void Node::SetParent(Node* parent, bool keepWorldPose) {
    if (parent == m_parent) return;
    // A loop in the tree would keep every walk up to the root from ending.
    if (parent && (parent == this || parent->IsBelow(*this)))
        throw std::invalid_argument("\"" + Name() + "\" can't be put below itself");
    if (m_owner->IsTemplate() || (parent && parent->Owner().IsTemplate()))
        throw std::invalid_argument("\"" + Name() + "\" can't be put there: templates are only copied");
    // Read before the move, because these values depend on the old parents.
    Vec3 position = Position(), scale = WorldScale();
    Quat rotation = Rotation();
    m_owner->Detach();
    m_owner->Attach(parent);
    // The same local values give another world pose below another parent, so this is needed even
    // if the world pose isn't kept.
    MarkChanged();
    if (keepWorldPose) {
        Vec3 above = parent ? parent->WorldScale() : Vec3(1);
        // A world scale of 6 below a parent of 2 becomes a local 3. On an axis where the parent
        // has 0 no local value could restore it, so the division is left out.
        for (int axis = 0; axis < 3; ++axis)
            if (above[axis] != 0) scale[axis] /= above[axis];
        SetLocalScale(scale);
        SetRotation(rotation);
        SetPosition(position);
    }
    // Last, so that the hooks find it in its new place.
    m_owner->UpdateActive();
}

Node& Node::Root() {
    Node* node = this;
    while (node->m_parent) node = node->m_parent;
    return *node;
}

bool Node::IsBelow(const Node& ancestor) const {
    for (const Node* node = m_parent; node; node = node->m_parent)
        if (node == &ancestor) return true;
    return false;
}

int Node::SiblingIndex() const {
    if (!m_parent) return 0;
    auto& siblings = m_parent->m_children;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Node::SetSiblingIndex(int index) {
    if (!m_parent) return;
    auto& siblings = m_parent->m_children;
    auto last = static_cast<int>(siblings.size()) - 1;
    if (index < 0 || index > last) index = last;
    if (siblings[static_cast<size_t>(index)] == this) return;
    // The index counts without the node itself: moving A to 2 in A B C D first leaves B C D, then
    // gives B C A D.
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + index, this);
    m_parent->MarkTreeChanged();
    MarkChanged();
}

Node* Node::FindChild(std::string_view path) const {
    size_t slash = path.find('/');
    std::string_view name = path.substr(0, slash);
    for (Node* child : m_children) {
        if (child->Name() != name) continue;
        if (slash == std::string_view::npos) return child;
        // If the first child of that name lacks the rest of the path, the next one of the same
        // name is tried.
        if (Node* found = child->FindChild(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

Node* Node::DeepFindChild(std::string_view name) const {
    if (Node* direct = FindChild(name)) return direct;
    for (Node* child : m_children)
        if (Node* found = child->DeepFindChild(name)) return found;
    return nullptr;
}

std::vector<Node*> Node::All() {
    // A stack, filled in reverse so that the first child is taken first: A with children B and C,
    // and D below B, gives A B D C.
    std::vector<Node*> all{this}, waiting(m_children.rbegin(), m_children.rend());
    while (!waiting.empty()) {
        Node* node = waiting.back();
        waiting.pop_back();
        all.push_back(node);
        waiting.insert(waiting.end(), node->m_children.rbegin(), node->m_children.rend());
    }
    return all;
}

void Node::MarkChanged() {
    // A stale node's descendants are stale too, and nobody has read any of them since.
    if (m_worldStale) return;
    // Several writes without a read in between count once, as the node is already stale at the
    // second.
    ++m_changes;
    m_worldStale = true;
    for (NodeWatcher* watcher = m_watchers; watcher; watcher = watcher->m_next) watcher->OnMoved();
    // If no child was read since the last time, all of them are stale already and the walk can end
    // here.
    if (!std::exchange(m_isReadBelow, false)) return;
    for (Node* child : m_children) child->MarkChanged();
}

// The link to the next watcher is in the watcher itself, so it can be in one node's list at a
// time, and there only once.
void Node::AddWatcher(NodeWatcher& watcher) { watcher.m_next = std::exchange(m_watchers, &watcher); }

void Node::RemoveWatcher(NodeWatcher& watcher) {
    for (NodeWatcher** place = &m_watchers; *place; place = &(*place)->m_next) {
        if (*place != &watcher) continue;
        *place = watcher.m_next;
        return;
    }
}

Vec3 Node::ToLocal(Vec3 worldPoint) const {
    const Mat4& world = World();
    // A scale of 0 on one axis is enough to leave the matrix without an inverse.
    if (glm::determinant(world) == 0) return Vec3(0);
    return Vec3(glm::inverse(world) * Vec4(worldPoint, 1));
}

const NodePose& Node::PoseOfBone() const {
    m_skeleton->Settle();
    return m_skeleton->m_bones[static_cast<size_t>(m_bone)].pose;
}

NodePose& Node::Change() { return m_skeleton ? m_skeleton->Change(m_bone) : m_pose; }

void Node::LeaveSkeleton() {
    if (m_skeleton) m_skeleton->Dissolve();
}

Vec3 Node::LocalPosition() const {
    Resolve();
    return Pose().position;
}

void Node::SetLocalPosition(Vec3 position) {
    // Resolve would overwrite a position written straight into a rectangle's pose, so the anchored
    // position is moved instead.
    if (RectNode* rect = AsRect()) return rect->PlaceLocal(position);
    if (Pose().position == position) return;
    Change().position = position;
    MarkChanged();
}

void Node::SetLocalRotation(Quat rotation) {
    rotation = Normalized(rotation);
    if (Pose().rotation == rotation) return;
    Change().rotation = rotation;
    MarkChanged();
}

void Node::SetLocalScale(Vec3 scale) {
    if (Pose().scale == scale) return;
    Change().scale = scale;
    MarkChanged();
}

void Node::SetLocalPose(const NodePose& pose) {
    if (AsRect()) SetLocalPosition(pose.position);
    if (Pose() == pose) return;
    Change() = pose;
    MarkChanged();
}

void Node::ResetLocal() {
    SetLocalPosition(Vec3(0));
    SetLocalRotation(noRotation);
    SetLocalScale(Vec3(1));
}

void Node::Renew() const {
    // Without this the parent's MarkChanged would stop before reaching this node, and its old
    // matrix would stay in use.
    if (m_parent) m_parent->m_isReadBelow = true;
    if (m_skeleton) {
        // What is above someone fresh is fresh, too.
        if (m_parent) m_parent->World();
        m_world = m_skeleton->Placed()[static_cast<size_t>(m_bone)].world;
        m_worldStale = false;
        m_skeleton->m_isRead = true;
        return;
    }
    Resolve();
    m_worldStale = false;
    // Without rotation and scale the parent's axes stay as they are and only the origin moves:
    // with a parent at x 1 scaled by 2, a local x of 3 gives 1 + 2 * 3 = 7.
    if (m_pose.rotation == noRotation && m_pose.scale == Vec3(1)) {
        m_world = m_parent ? m_parent->World() : Mat4(1);
        const Vec3& position = m_pose.position;
        m_world[3] += m_world[0] * position.x + m_world[1] * position.y + m_world[2] * position.z;
        return;
    }
    m_world = m_parent ? Combined(m_parent->World(), m_pose.Matrix()) : m_pose.Matrix();
}

bool Node::WaitsForPose() const {
    // The walk can end at a fresh node, since what is above it is fresh as well.
    for (const Node* node = this; node && node->m_worldStale; node = node->m_parent)
        if (node->m_skeleton) return node->m_skeleton->IsWaiting();
    return false;
}

Node::Whereabouts Node::Roughly() const {
    if (!WaitsForPose()) {
        const Mat4& world = World();
        float scale = std::max({glm::length(world[0]), glm::length(world[1]), glm::length(world[2])});
        return {Vec3(world[3]), 0, scale};
    }
    const Node* above = m_parent;
    Vec2 reach(glm::length(m_pose.position), std::max({m_pose.scale.x, m_pose.scale.y, m_pose.scale.z}));
    if (m_skeleton) {
        // One reach covers the way through the whole skeleton, so its nodes further up are passed
        // over and not added again.
        reach = m_skeleton->Reach();
        while (above && above->m_skeleton == m_skeleton) above = above->m_parent;
    }
    // Climbs until a place is known exactly, then widens it on the way back: above a scale of 2
    // and radius 0, here a distance of 3 and scale 1.5, gives radius 6 and scale 3.
    Whereabouts place = above ? above->Roughly() : Whereabouts();
    return {place.center, place.radius + place.scale * reach.x, place.scale * reach.y};
}

void Node::SetPosition(Vec3 position) { SetLocalPosition(m_parent ? m_parent->ToLocal(position) : position); }

Quat Node::Rotation() const {
    // Multiplied up from the local rotations, because scale is mixed into the matrix.
    Quat rotation = LocalRotation();
    for (const Node* node = m_parent; node; node = node->m_parent) rotation = node->Pose().rotation * rotation;
    return rotation;
}

void Node::SetRotation(Quat rotation) {
    rotation = Normalized(rotation);
    // Takes the parent's part out: below a parent turned by 30 degrees, 90 about the same axis
    // needs a local 60.
    SetLocalRotation(m_parent ? glm::inverse(m_parent->Rotation()) * rotation : rotation);
}

Vec3 Node::WorldScale() const {
    Vec3 scale = LocalScale();
    for (const Node* node = m_parent; node; node = node->m_parent) scale *= node->Pose().scale;
    return scale;
}

void Node::Turn(Vec3 axis, float degrees, bool ownAxis) {
    Quat turn = AngleAxis(degrees, axis);
    if (ownAxis)
        SetLocalRotation(LocalRotation() * turn);
    else
        SetRotation(turn * Rotation());
}

void Node::TurnAround(Vec3 point, Vec3 axis, float degrees) {
    Quat turn = AngleAxis(degrees, axis);
    // Half a turn about the y axis through x 1 takes a node from x 3 to 1 - 2 = -1.
    SetPosition(point + turn * (Position() - point));
    SetRotation(turn * Rotation());
}

// The way is turned but not scaled, so its length is in world units in both cases.
void Node::Move(Vec3 way, bool ownAxes) { SetPosition(Position() + (ownAxes ? Rotation() * way : way)); }

void RectNode::Set(Vec2& member, Vec2 value) {
    if (member == value) return;
    member = value;
    // Also for a new size, since the rectangles of children may depend on it.
    MarkChanged();
}

void RectNode::SetAnchoredPosition3D(Vec3 value) {
    if (AnchoredPosition3D() == value) return;
    m_anchored = Vec2(value);
    m_depth = value.z;
    MarkChanged();
}

void RectNode::SetOffsetMin(Vec2 value) {
    // The opposite corner stays. With size 100, pivot 0.5 and anchored 0 the offset is -50;
    // setting -70 gives growth 20, size 120 and anchored -10, so the upper offset is still 50.
    Vec2 growth = OffsetMin() - value;
    SetSizeDelta(m_sizeDelta + growth);
    SetAnchoredPosition(m_anchored - growth * (Vec2(1) - m_pivot));
}

void RectNode::SetOffsetMax(Vec2 value) {
    Vec2 growth = value - OffsetMax();
    SetSizeDelta(m_sizeDelta + growth);
    SetAnchoredPosition(m_anchored + growth * m_pivot);
}

Rect RectNode::ParentRect() const {
    RectNode* parent = Parent() ? Parent()->AsRect() : nullptr;
    return parent ? parent->LocalRect() : Rect{};
}

Vec2 RectNode::Size() const {
    // With equal anchors the parent's size counts for nothing, which saves the walk up. Otherwise
    // anchors 0.25 and 0.75 in a width of 400 with a delta of -20 give 180.
    if (m_anchorMin == m_anchorMax) return m_sizeDelta;
    Rect parent = ParentRect();
    return Vec2(parent.width, parent.height) * (m_anchorMax - m_anchorMin) + m_sizeDelta;
}

Rect RectNode::LocalRect() const {
    Vec2 size = Size();
    // The pivot is the origin: a width of 200 with pivot 0.25 reaches from -50 to 150.
    return {-size.x * m_pivot.x, -size.y * m_pivot.y, size.x, size.y};
}

std::vector<Vec3> RectNode::WorldCorners() const {
    Rect r = LocalRect();
    return {ToWorld({r.x, r.y, 0}), ToWorld({r.x, r.y + r.height, 0}), ToWorld({r.x + r.width, r.y + r.height, 0}),
            ToWorld({r.x + r.width, r.y, 0})};
}

void RectNode::Resolve() const {
    Rect parent = ParentRect();
    // The pivot's point between the anchors, as a share of the parent: in a parent from -200 to
    // 200, both anchors at 0 and an anchored x of 10 give -190.
    Vec2 anchor = m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot;
    m_pose.position = {Vec2(parent.x, parent.y) + Vec2(parent.width, parent.height) * anchor + m_anchored, m_depth};
}

void RectNode::PlaceLocal(Vec3 position) {
    // The stored position may be older than the last change of the anchors or the parent, and the
    // way is measured from it.
    Resolve();
    Vec3 way = position - m_pose.position;
    SetAnchoredPosition3D(AnchoredPosition3D() + way);
}

}  // namespace engine
