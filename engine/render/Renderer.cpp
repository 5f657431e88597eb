/*
 * Places renderers in the world and hands their meshes to a draw list. While enabled, a renderer
 * is entered in the current picture; its Collect writes the poses first and then adds the mesh
 * with the record number that AddPoses filled in. A rigid mesh needs one pose, a skinned one a
 * pose for each bone, taken from the skeleton's placed nodes if there is one and from the nodes
 * themselves otherwise. Exact bounds use world matrices, rough ones what is known of a node that
 * still waits for its pose.
 */
#include "engine/render/Renderer.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "engine/core/Describe.h"
#include "engine/core/Skeleton.h"
#include "engine/core/World.h"
#include "engine/render/DrawList.h"
#include "engine/render/Picture.h"

namespace engine {

namespace {

// The columns are the scaled axes, so the longest gives the scale: with scales 1, 2 and 3 the
// squares are 1, 4 and 9 and the result is 3. The largest is taken so that a sphere still encloses
// an unevenly scaled mesh.
float LargestScale(const Mat4& world) {
    return std::sqrt(
        std::max({glm::dot(world[0], world[0]), glm::dot(world[1], world[1]), glm::dot(world[2], world[2])}));
}

}  // namespace

void Renderer::SetMaterials(std::vector<AssetPtr<Material>> materials) {
    m_materials = std::move(materials);
    // The own ones are known by bare address. An entry that outlived its material could match a
    // new, shared one at the same address, which would then be changed without being copied.
    std::erase_if(m_own, [this](const Material* own) {
        return std::none_of(m_materials.begin(), m_materials.end(), [own](auto& kept) { return kept.get() == own; });
    });
}

void Renderer::SetMaterial(AssetPtr<Material> material) {
    auto materials = m_materials;
    materials.resize(std::max(materials.size(), size_t{1}));
    materials.front() = std::move(material);
    SetMaterials(std::move(materials));
}

// A copy is noted in m_own, so further calls leave it alone. A material that stands in two places
// of the list becomes two copies.
const std::vector<AssetPtr<Material>>& Renderer::OwnMaterials() {
    for (auto& material : m_materials) {
        if (!material || std::find(m_own.begin(), m_own.end(), material.get()) != m_own.end()) continue;
        material = material->Copy();
        m_own.push_back(material.get());
    }
    return m_materials;
}

bool Renderer::IsVisible() const { return m_lastSeen >= Picture::Current().m_lastDrawn; }

void Renderer::OnEnabled() { Picture::Current().Enter(*this); }
void Renderer::OnDisabled() { Picture::Current().Leave(*this); }

MeshRenderer::Sphere MeshRenderer::WorldBounds() const {
    if (!mesh) return {GetNode().Position(), 0};
    const Mat4& world = GetNode().World();
    return {Vec3(world * Vec4(mesh->GetBounds().Center(), 1)), mesh->GetBounds().Radius() * LargestScale(world)};
}

std::optional<Renderer::Sphere> MeshRenderer::RoughBounds() const {
    if (!mesh || !GetNode().WaitsForPose()) return std::nullopt;
    Node::Whereabouts place = GetNode().Roughly();
    const Bounds& bounds = mesh->GetBounds();
    // The rotation isn't known yet, so the centre's distance from the node counts in every
    // direction. With a place of radius 2 and scale 2, a centre 3 away and a mesh radius of 1,
    // this gives 2 + 2 * (3 + 1) = 10.
    return Sphere{place.center, place.radius + place.scale * (glm::length(bounds.Center()) + bounds.Radius())};
}

void MeshRenderer::Collect(DrawList& list) {
    if (!mesh) return;
    uint32_t record = 0;
    DrawList::Write(list.AddPoses(1, record), GetNode().World());
    list.AddMesh(*this, *mesh, record, false, GetNode().Position());
}

void SkinnedRenderer::SetBones(std::vector<Ref<Node>> bones) {
    m_bones = std::move(bones);
    // Makes FindSkeleton look up the places again; the old ones belong to the former nodes.
    m_skeleton = 0;
}

// Of several nodes with one name the first met is kept, unless it has a renderer and a later one
// has none.
void SkinnedRenderer::FindBones(const Mesh& of, Node& root) {
    SetBones({});
    std::unordered_map<std::string_view, Node*> nodes;
    auto isDrawn = [](Node* node) { return node->Owner().Get<Renderer>() != nullptr; };
    for (Node* node : root.All()) {
        auto [known, isNew] = nodes.emplace(node->Name(), node);
        // A mesh may be named like a bone.
        if (!isNew && isDrawn(known->second) && !isDrawn(node)) known->second = node;
    }
    for (const Bone& bone : of.Bones()) {
        auto found = nodes.find(bone.name);
        // A bone without a node still takes its place in the list, since bones and nodes are
        // matched by index alone.
        m_bones.push_back(found == nodes.end() ? nullptr : found->second);
    }
}

SkinnedRenderer::Sphere SkinnedRenderer::WorldBounds() const {
    if (!mesh) return {GetNode().Position(), 0};
    // Where the first bone has gone, the rest is near.
    Mat4 world = BonePose(0);
    // The extra half leaves room for limbs that reach beyond the rest pose: a radius of 2 at scale
    // 1 becomes 3.
    return {Vec3(world * Vec4(mesh->GetBounds().Center(), 1)), mesh->GetBounds().Radius() * LargestScale(world) * 1.5f};
}

std::optional<Renderer::Sphere> SkinnedRenderer::RoughBounds() const {
    const Node* node = mesh && !m_bones.empty() && !mesh->Bones().empty() ? m_bones.front().Get() : nullptr;
    if (!node || !node->WaitsForPose()) return std::nullopt;
    Node::Whereabouts place = node->Roughly();
    const Bounds& bounds = mesh->GetBounds();
    // The place is that of the first bone, so the centre has to be measured from that bone and not
    // from the mesh's origin.
    Vec3 fromBone(mesh->Bones().front().fromMesh * Vec4(bounds.Center(), 1));
    return Sphere{place.center, place.radius + place.scale * (glm::length(fromBone) + bounds.Radius() * 1.5f)};
}

// Needs a mesh. The first bone's node alone decides which skeleton is used.
Skeleton* SkinnedRenderer::FindSkeleton() {
    const Node* first = m_bones.empty() || mesh->Bones().empty() ? nullptr : m_bones.front().Get();
    Skeleton* skeleton = first ? Skeleton::Of(*first) : nullptr;
    if (!skeleton) return nullptr;
    // The places depend on the nodes and the skeleton, not on the mesh itself, so another mesh
    // with as many bones can keep them. Bones without a node stay at -1, and Collect then asks
    // BonePose.
    if (m_skeleton != skeleton->Number() || m_places.size() != mesh->Bones().size()) {
        m_skeleton = skeleton->Number();
        m_places.assign(mesh->Bones().size(), -1);
        for (size_t i = 0; i < std::min(m_places.size(), m_bones.size()); ++i)
            if (const Node* node = m_bones[i].Get()) m_places[i] = skeleton->Find(*node);
    }
    return skeleton;
}

// Needs a mesh. A bone that either list lacks, or whose node is gone, follows the renderer's own
// node; so bone 0 also works for a mesh without bones.
Mat4 SkinnedRenderer::BonePose(size_t bone) const {
    const Node* node = bone < std::min(m_bones.size(), mesh->Bones().size()) ? m_bones[bone].Get() : nullptr;
    return node ? Combined(Skeleton::WorldOf(*node), mesh->Bones()[bone].fromMesh) : GetNode().World();
}

void SkinnedRenderer::Collect(DrawList& list) {
    if (!mesh) return;
    uint32_t record = 0;
    // Without bones there is still one pose to write. A skeleton is found only for a mesh with
    // bones, so there the count equals the size of m_places.
    size_t count = std::max(mesh->Bones().size(), size_t{1});
    Vec4* rows = list.AddPoses(count, record);
    if (Skeleton* skeleton = FindSkeleton()) {
        const auto& places = skeleton->Placed();
        // Each pose takes three rows: bone 2 starts at rows + 6.
        for (size_t i = 0; i < count; ++i)
            DrawList::Write(rows + i * 3, m_places[i] < 0 ? BonePose(i)
                                                          : Combined(places[static_cast<size_t>(m_places[i])].world,
                                                                     mesh->Bones()[i].fromMesh));
    } else {
        for (size_t i = 0; i < count; ++i) DrawList::Write(rows + i * 3, BonePose(i));
    }
    list.AddMesh(*this, *mesh, record, true, GetNode().Position());
}

void SkinnedRenderer::Bake(Mesh& into) const {
    if (!mesh) return into.SetData({});
    const MeshData& rest = mesh->Data();
    // Takes the node's own transform out again, since the result is to be drawn or used under that
    // node.
    const Mat4 toNode = glm::inverse(GetNode().World());
    std::array<Mat4, 256> poses;  // as many as weights can name
    for (size_t i = 0; i < std::clamp(mesh->Bones().size(), size_t{1}, poses.size()); ++i)
        poses[i] = toNode * BonePose(i);
    MeshData data = into.TakeData();
    data.positions.resize(rest.positions.size());
    data.normals.resize(rest.normals.size());
    data.uvs = rest.uvs;
    data.colors = rest.colors;
    data.parts = rest.parts;
    // The result is already posed; with weights it could be moved by bones a second time.
    data.weights.clear();
    for (size_t i = 0; i < rest.positions.size(); ++i) {
        const BoneWeights weights = i < rest.weights.size() ? rest.weights[i] : BoneWeights();
        Mat4 pose(0);
        // The weights are parts of 255: 204 and 51 count as 0.8 and 0.2. They should add up to
        // 255, or the position shrinks or grows towards the node's origin.
        for (size_t k = 0; k < 4; ++k)
            pose += poses[weights.bones[k]] * (static_cast<float>(weights.weights[k]) / 255.0f);
        data.positions[i] = Vec3(pose * Vec4(rest.positions[i], 1));
        // The 0 keeps the bones' movement out of a direction. Blending and scale change its
        // length, hence the normalizing.
        if (i < rest.normals.size()) data.normals[i] = Normalized(Vec3(pose * Vec4(rest.normals[i], 0)));
    }
    into.SetData(std::move(data));
}

void Light::OnEnabled() { Picture::Current().Enter(*this); }
void Light::OnDisabled() { Picture::Current().Leave(*this); }

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Field<&Renderer::m_materials>("materials")
        .Field<&Renderer::sortingOrder>()
        .Property<&Renderer::Materials, &Renderer::SetMaterials>("materials")
        .Property<&Renderer::IsVisible>("isVisible")
        .Property<&Renderer::GetMaterial, &Renderer::SetMaterial>("material")
        .Method<&Renderer::OwnMaterial>();
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) { type.Base<Renderer>().Field<&MeshRenderer::mesh>(); }

void SkinnedRenderer::Describe(TypeBuilder<SkinnedRenderer>& type) {
    type.Base<Renderer>()
        .Field<&SkinnedRenderer::mesh>()
        .Field<&SkinnedRenderer::m_bones>("bones")
        .Property<&SkinnedRenderer::Bones, &SkinnedRenderer::SetBones>("bones");
}

void Light::Describe(TypeBuilder<Light>& type) {
    type.Field<&Light::color>().Field<&Light::intensity>().Field<&Light::ambient>();
}

}  // namespace engine
