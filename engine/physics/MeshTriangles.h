#pragma once

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>

#include <memory>
#include <mutex>
#include <vector>

#include "engine/render/Mesh.h"

namespace engine {

/// The triangles of a mesh with the search tree over them. Its colliders share them, and the mesh keeps them.
class MeshTriangles {
public:
    /// Not built yet. On the main thread.
    static std::shared_ptr<MeshTriangles> Of(const Mesh& mesh);

    /// Takes seconds for millions. On any thread: who comes second waits for the first. Null without triangles.
    btBvhTriangleMeshShape* Build(const Mesh& mesh);

private:
    std::once_flag m_built;
    std::vector<Vec3> m_points;
    std::vector<uint32_t> m_indices;
    btTriangleIndexVertexArray m_list;
    std::unique_ptr<btBvhTriangleMeshShape> m_shape;
};

}  // namespace engine
