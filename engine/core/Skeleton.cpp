/*
 * Keeps the poses of many nodes in one array and puts off the work on them. Wait only notes that a
 * new pose exists; Settle has the poser write it once something needs the bones. Placed then works
 * out world matrices, and Reach a bound on their extent. Both go through the array once and rely
 * on a parent standing before its children.
 */
#include "engine/core/Skeleton.h"

#include <algorithm>

namespace engine {

namespace {

int DepthOf(const Node* node) {
    int depth = 0;
    while ((node = node->Parent())) ++depth;
    return depth;
}

float Largest(Vec3 scale) { return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}); }

}  // namespace

void Skeleton::Take(std::vector<Node*> nodes) {
    static uint32_t last = 0;
    // Nodes nearer the root come first, so that a parent is a bone before its children look for
    // it.
    std::stable_sort(nodes.begin(), nodes.end(), [](Node* a, Node* b) { return DepthOf(a) < DepthOf(b); });
    for (Node* node : nodes) Take(*node);
    m_number = ++last;
    m_waits = m_isPlaced = false;
    m_isRead = true;  // before they were bones
    m_reach = Vec2(0);
}

bool Skeleton::Take(Node& node) {
    if (node.m_skeleton || node.AsRect()) return node.m_skeleton == this;
    Node* parent = node.m_parent;
    // If an ancestor is a bone already, the nodes between must join first. With hip as bone 0,
    // taking foot makes knee bone 1 and foot bone 2. Where one between can't join, this node stays
    // out too.
    for (Node* above = parent; above; above = above->m_parent)
        if (above->m_skeleton == this) {
            if (!Take(*parent)) return false;
            break;
        }
    node.m_bone = static_cast<int>(m_bones.size());
    Bone& bone = m_bones.emplace_back();
    bone.pose = node.m_pose;
    bone.node = &node;
    bone.parent = parent ? Find(*parent) : -1;
    if (bone.parent < 0) m_tops.push_back(node.m_bone);
    node.m_skeleton = this;
    return true;
}

void Skeleton::Dissolve() {
    if (!m_number) return;
    // The nodes get their poses back below, so a waiting one must be written first or it would be
    // lost.
    Settle();
    for (Bone& bone : m_bones) {
        bone.node->m_pose = bone.pose;
        bone.node->m_skeleton = nullptr;
    }
    m_number = 0;
    m_bones.clear();
    m_tops.clear();
}

void Skeleton::Wait() {
    m_waits = true;
    m_isPlaced = false;
    // When no node was read since the last pose, the tops were already marked, and further poses
    // cost only these flags.
    if (!std::exchange(m_isRead, false)) return;
    for (int top : m_tops) m_bones[static_cast<size_t>(top)].node->MarkChanged();
}

void Skeleton::Settle() {
    // The flag is cleared before the call, so a poser that comes back here through Change doesn't
    // start itself again.
    if (std::exchange(m_waits, false)) m_poser.Pose(*this);
}

NodePose& Skeleton::Change(int bone) {
    // Otherwise the waiting pose would later overwrite what the caller writes.
    Settle();
    m_isPlaced = false;
    m_reach = Vec2(0);
    return m_bones[static_cast<size_t>(bone)].pose;
}

const std::vector<Skeleton::Bone>& Skeleton::Placed() {
    // Two that hang on each other would ask without end.
    if (std::exchange(m_isPlacing, true)) return m_bones;
    Settle();
    // The sum of the parents' change counts shows whether anything above has moved since the last
    // placing.
    uint32_t above = 0;
    for (int top : m_tops)
        if (Node* parent = m_bones[static_cast<size_t>(top)].node->m_parent) above += parent->Changes();
    if (!m_isPlaced || above != m_above) {
        m_above = above;
        m_isPlaced = true;
        for (Bone& bone : m_bones) {
            Mat4 local = bone.pose.Matrix();
            if (bone.parent >= 0)
                bone.world = Combined(m_bones[static_cast<size_t>(bone.parent)].world, local);
            else
                bone.world = bone.node->m_parent ? Combined(bone.node->m_parent->World(), local) : local;
        }
    }
    m_isPlacing = false;
    return m_bones;
}

const Vec2& Skeleton::Reach() {
    if (m_reach.y > 0) return m_reach;
    // However the bones turn, none gets farther than their lengths in a row.
    std::vector<Vec2> reaches;
    for (const Bone& bone : m_bones) {
        // x is the greatest distance so far and y the greatest scale. A top bone of length 1 and
        // scale 2 gives (1, 2); a child of length 3 and scale 1 gives 1 + 2 * 3 = 7 and again 2.
        // The lower limit on scale keeps y above 0, which marks the result as known.
        Vec2 above = bone.parent < 0 ? Vec2(0, 1) : reaches[static_cast<size_t>(bone.parent)];
        float length = std::max(glm::length(bone.pose.position), bone.farthest);
        reaches.emplace_back(above.x + above.y * length,
                             above.y * std::max({Largest(bone.pose.scale), bone.largest, 1e-3f}));
        m_reach = glm::max(m_reach, reaches.back());
    }
    return m_reach;
}

}  // namespace engine
