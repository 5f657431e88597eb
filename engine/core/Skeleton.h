#pragma once

#include <vector>

#include "engine/core/Node.h"

namespace engine {

class Skeleton;

/// Knows the pose that a skeleton waits for.
class Poser {
public:
    /// Writes into the bones; called once somebody needs to know.
    virtual void Pose(Skeleton& skeleton) = 0;

protected:
    ~Poser() = default;
};

/// The poses of a body's nodes, side by side in memory. A new pose costs nothing until a camera sees the body or
/// somebody asks one of the nodes. Those read and write through their skeleton, so that nobody else has to know of it.
/// When one of them gets another parent or goes, all keep their poses to themselves again.
class Skeleton {
public:
    struct Bone {
        NodePose pose;
        /// The poser moves it at most this far from its parent, and scales it at most by this.
        float farthest = 0, largest = 1;
        int parent = -1;  // among the bones; -1: above the skeleton
        Node* node = nullptr;
        Mat4 world{1};
    };

    explicit Skeleton(Poser& poser) : m_poser(poser) {}
    ~Skeleton() { Dissolve(); }
    Skeleton(const Skeleton&) = delete;
    Skeleton& operator=(const Skeleton&) = delete;

    /// The nodes become bones, with what lies between them. Some can't: rectangles, and those of another skeleton.
    void Take(std::vector<Node*> nodes);
    void Dissolve();
    /// False before the first nodes are taken and from the moment in which it dissolves.
    bool IsWhole() const { return m_number != 0; }
    /// Never given twice: where the bones are holds as long as it.
    uint32_t Number() const { return m_number; }

    std::vector<Bone>& Bones() { return m_bones; }
    /// -1 for a node that is none of its bones.
    int Find(const Node& node) const { return node.m_skeleton == this ? node.m_bone : -1; }
    static Skeleton* Of(const Node& node) { return node.m_skeleton; }
    /// The node's `World()`, without making it follow each later pose.
    static const Mat4& WorldOf(const Node& node) {
        return node.m_skeleton ? node.m_skeleton->Placed()[static_cast<size_t>(node.m_bone)].world : node.World();
    }

    /// There is a new pose.
    void Wait();
    bool IsWaiting() const { return m_waits; }
    /// Takes over the pose that it waits for.
    void Settle();
    /// The bones with their places in the world.
    const std::vector<Bone>& Placed();

private:
    friend class Node;

    bool Take(Node& node);
    NodePose& Change(int bone);
    /// How far from what it hangs on a bone can be, and how much larger, whatever pose it waits for.
    const Vec2& Reach();

    Poser& m_poser;
    std::vector<Bone> m_bones;
    std::vector<int> m_tops;  // bones without a parent among them
    uint32_t m_number = 0;
    uint32_t m_above = 0;  // changes of the tops' parents
    Vec2 m_reach{0};       // none until it is asked for
    bool m_waits = false, m_isPlaced = false, m_isPlacing = false;
    bool m_isRead = false;  // by nodes, since the last pose
};

}  // namespace engine
