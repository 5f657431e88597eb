/*
 * Copies a mesh's points and the indices of all its parts into one list, once, and builds Bullet's
 * search tree over them for the colliders of that mesh to share.
 */
#include "engine/physics/MeshTriangles.h"

namespace engine {

std::shared_ptr<MeshTriangles> MeshTriangles::Of(const Mesh& mesh) {
    if (!mesh.m_triangles) mesh.m_triangles = std::make_shared<MeshTriangles>();
    return mesh.m_triangles;
}

btBvhTriangleMeshShape* MeshTriangles::Build(const Mesh& mesh) {
    std::call_once(m_built, [&] {
        m_points = mesh.Data().positions;
        for (auto& part : mesh.Data().parts) m_indices.insert(m_indices.end(), part.begin(), part.end());
        btIndexedMesh all;
        all.m_numTriangles = static_cast<int>(m_indices.size() / 3);
        // Bullet keeps these pointers and copies nothing, so both vectors must stay unchanged for
        // as long as m_list and m_shape are used.
        all.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(m_indices.data());
        all.m_triangleIndexStride = 3 * sizeof(uint32_t);
        all.m_numVertices = static_cast<int>(m_points.size());
        all.m_vertexBase = reinterpret_cast<const unsigned char*>(m_points.data());
        all.m_vertexStride = sizeof(Vec3);
        m_list.addIndexedMesh(all);
        if (all.m_numTriangles) m_shape = std::make_unique<btBvhTriangleMeshShape>(&m_list, true);
    });
    return m_shape.get();
}

}  // namespace engine
