/*
 * Turns what one camera shows into draws for the Device. Begin clears the list and takes the
 * camera from the view matrix, the Add functions turn renderers and UI batches into items with a
 * sort key, and Draw has Gather sort these, join neighbours into calls and then sends them off.
 * Rows from AddPoses must be filled before AddMesh, which reads them to detect mirroring. Items
 * hold pointers and spans instead of copies, so meshes, materials, values and vertices must
 * outlive Draw.
 */
#include "engine/render/DrawList.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "engine/render/KeptVertices.h"

namespace engine {

namespace {

constexpr float everywhere = std::numeric_limits<float>::max();

// Made at the first call and kept; it takes the place of a material that is null or not given.
const Material& StandardMaterial() {
    static const auto material = Material::Make(Shader::Standard());
    return *material;
}

// One object for the whole run: Join compares its address to see whether a call may hold several
// textures.
const Material& PlainMaterial() {
    static const auto material = Material::Make(Shader::Plain());
    return *material;
}

constexpr int firstSortedQueue = 2501;

/// Groups first: opaque things, then all others by order, queue and from far to near.
uint64_t KeyOf(int order, int queue, float distance) {
    // From the top: bit 63 for sorted things, the order from bit 46 on, the queue from bit 32 on,
    // the nearness below. The clamps keep each number within its own bits, since an overflow would
    // change the field above it.
    uint64_t place = static_cast<uint64_t>(std::clamp(queue, 0, 8191)) << 32;
    // Order and distance don't count here, so opaque things of one queue get equal keys and Gather
    // is free to group them by look.
    if (queue < firstSortedQueue) return place;
    // The bits of floats from 0 on grow with their value.
    uint64_t nearness = ~std::bit_cast<uint32_t>(std::max(distance, 0.0f));
    // Inverted, the bits of a far distance are the smaller ones: 1.0 gives C07FFFFF and 2.0 gives
    // BFFFFFFF, so what is 2 away is drawn first and the nearer thing blends over it.
    return 1ull << 63 | static_cast<uint64_t>(std::clamp(order, -32768, 32767) + 32768) << 46 | place | nearness;
}

/// The shader's, but for what its material says by these values: 1 over 0 covers, all else blends.
DrawState StateOf(const Material& material) {
    static const PropertyId depthWrite("_ZWrite"), under("_DstBlend");
    DrawState state = material.GetShader()->state;
    // A material without the value leaves the shader's state as it is.
    if (const Vec4* value = material.FindVector(depthWrite)) state.depthWrite = value->x != 0;
    if (const Vec4* value = material.FindVector(under)) state.blend = value->x == 0 ? Blend::None : Blend::Alpha;
    return state;
}

}  // namespace

void DrawList::Begin(const Mat4& view) {
    // The last column of the inverse is where the camera is in the world. The rows of the view's
    // turn are its axes there, and the third one points backwards, hence the minus for m_forward.
    m_eye = Vec3(glm::inverse(view)[3]);
    m_right = {view[0][0], view[1][0], view[2][0]};
    m_up = {view[0][1], view[1][1], view[2][1]};
    m_forward = -Vec3(view[0][2], view[1][2], view[2][2]);
    m_poses.clear();
    m_items.clear();
    // Canvas 0 stands for the world: no matrix of its own and no clipping. Items that name no
    // canvas refer to it.
    m_canvases.assign(1, {Mat4(1), {-everywhere, -everywhere, everywhere, everywhere}});
}

Vec4* DrawList::AddPoses(size_t count, uint32_t& record) {
    // Counts rows, not matrices: after one matrix the next record is 3. The returned pointer holds
    // only until the next call, which may move the rows.
    record = static_cast<uint32_t>(m_poses.size());
    m_poses.resize(m_poses.size() + count * 3);
    return m_poses.data() + record;
}

void DrawList::Write(Vec4* rows, const Mat4& m) {
    // glm keeps columns, so this turns them into rows, with the translation in w. The fourth row
    // is left out, as it is 0, 0, 0, 1 for any matrix that moves, turns or scales.
    for (int row = 0; row < 3; ++row) rows[row] = {m[0][row], m[1][row], m[2][row], m[3][row]};
}

void DrawList::Add(Item item, int order, float distance) {
    // On a canvas the material's queue is passed over for a fixed one in the sorted range, so that
    // order and distance alone decide what covers what. The item's canvas must therefore be set
    // before.
    item.key = KeyOf(order, item.mesh || item.canvas == 0 ? item.material->Queue() : 3000, distance);
    item.look = item.material->Look();
    m_items.push_back(item);
}

void DrawList::AddMesh(const Renderer& renderer, const Mesh& mesh, uint32_t record, bool skinned, Vec3 center) {
    const auto& materials = renderer.Materials();
    size_t parts = mesh.Data().parts.size();
    if (parts == 0) return;
    Item item{.values = renderer.values.IsEmpty() ? nullptr : &renderer.values, .mesh = &mesh, .record = record};
    item.skinned = skinned;
    const Vec4* rows = &m_poses[record];
    // A negative determinant means that the matrix mirrors, which turns the winding of the
    // triangles round. For a skinned mesh the first matrix of its record decides for all.
    item.mirrored = glm::dot(glm::cross(Vec3(rows[0]), Vec3(rows[1])), Vec3(rows[2])) < 0;
    // Measured along the view direction, not straight to the eye; negative behind the camera.
    float distance = glm::dot(center - m_eye, m_forward);
    // Materials beyond the last part draw that part again: 2 parts with 3 materials give the parts
    // 0, 1, 1. Parts beyond the last material get the standard one.
    for (size_t i = 0; i < std::max(parts, materials.size()); ++i) {
        item.part = static_cast<uint32_t>(std::min(i, parts - 1));
        if (mesh.Data().parts[item.part].empty()) continue;
        item.material = i < materials.size() ? materials[i].get() : nullptr;
        if (!item.material) item.material = &StandardMaterial();
        Add(item, renderer.sortingOrder, distance);
    }
}

void DrawList::AddLoose(const Renderer& renderer, std::span<const UiVertex> vertices, Vec3 center) {
    if (vertices.empty()) return;
    Item item{.values = renderer.values.IsEmpty() ? nullptr : &renderer.values, .vertices = vertices};
    item.material = renderer.Materials().empty() ? nullptr : renderer.Materials().front().get();
    if (!item.material) item.material = &PlainMaterial();
    Add(item, renderer.sortingOrder, glm::dot(center - m_eye, m_forward));
}

void DrawList::AddLines(std::span<const UiVertex> vertices) {
    // The highest order that KeyOf keeps, so that sorted things of a lower order come before the
    // lines.
    if (!vertices.empty()) Add({.material = &PlainMaterial(), .vertices = vertices}, 32767, 0);
}

void DrawList::AddUi(std::span<const UiBatch> batches) {
    for (const UiBatch& batch : batches) {
        if (batch.vertices.empty()) continue;
        Canvas canvas{batch.canvas, {-everywhere, -everywhere, everywhere, everywhere}};
        if (batch.clip)
            canvas.clip = {batch.clip->x, batch.clip->y, batch.clip->x + batch.clip->width,
                           batch.clip->y + batch.clip->height};
        // Batches in a row with equal matrix and clip share an entry, since Join compares only the
        // number. The first batch always adds one, even if it equals entry 0, which Add would take
        // for the world.
        if (m_canvases.size() == 1 || m_canvases.back() != canvas) m_canvases.push_back(canvas);
        Item item{.material = batch.material ? batch.material : &PlainMaterial(), .vertices = batch.vertices};
        item.kept = batch.kept;
        item.texture = batch.texture ? batch.texture : Texture::White().get();
        item.textures = batch.textures;
        item.canvas = static_cast<uint32_t>(m_canvases.size() - 1);
        Add(item, batch.order, batch.distance);
    }
}

void DrawList::AddVertices(const Item& item, size_t slot) {
    size_t first = m_loose.size();
    // Copied, so that the slot can be written without touching the owner's vertices.
    m_loose.insert(m_loose.end(), item.vertices.begin(), item.vertices.end());
    if (slot > 0)
        for (size_t i = first; i < m_loose.size(); ++i) m_loose[i].slot = static_cast<float>(slot);
}

/// Adds the item to the draw when one call can do both.
bool DrawList::Join(Call& call, const Item& item) {
    const Item& last = *call.item;
    // Values of its own belong to one renderer alone, so such an item never shares a call.
    if (item.look != last.look || item.values || last.values || item.mesh != last.mesh) return false;
    if (item.mesh) {
        if (item.part != last.part || item.skinned != last.skinned || item.mirrored != last.mirrored) return false;
        // Only the last call is ever added to, so its records lie in a row and one draw can take
        // them as instances.
        m_records.push_back(item.record);
        ++call.count;
        return true;
    }
    if (item.canvas != last.canvas || item.kept || last.kept) return false;
    size_t slot = 0;
    while (slot < call.slots && call.textures[slot] != item.texture) ++slot;
    if (slot == call.slots) {
        // With textures A and B in the call, an item with B gets slot 1 and one with C opens slot
        // 2. Materials other than the plain one can join only with the texture that is there
        // already.
        if (item.material != &PlainMaterial() || slot == call.textures.size()) return false;
        call.textures[call.slots++] = item.texture;
    }
    AddVertices(item, slot);
    call.count += item.vertices.size();
    return true;
}

void DrawList::Gather() {
    m_sorted.clear();
    for (const Item& item : m_items) m_sorted.push_back(&item);
    // Equal keys: opaque things by their look, so that they can be drawn together; the others as they were added.
    std::sort(m_sorted.begin(), m_sorted.end(), [](const Item* a, const Item* b) {
        if (a->key != b->key) return a->key < b->key;
        if (a->key >> 63 == 0) {
            if (a->look != b->look) return a->look < b->look;
            // std::less orders pointers to unrelated objects, which a plain comparison doesn't
            // promise.
            if (a->mesh != b->mesh) return std::less<>()(a->mesh, b->mesh);
            if (a->part != b->part) return a->part < b->part;
            if (a->mirrored != b->mirrored) return b->mirrored;
        }
        // All items lie in one vector, so their addresses tell the order of adding. std::sort
        // doesn't keep that order by itself.
        return a < b;
    });
    m_calls.clear();
    m_records.clear();
    m_loose.clear();
    for (const Item* item : m_sorted) {
        if (!m_calls.empty() && Join(m_calls.back(), *item)) continue;
        Call call{item, m_loose.size(), item->vertices.size()};
        call.textures[0] = item->texture;
        if (item->mesh) {
            call.first = m_records.size();
            call.count = 1;
            m_records.push_back(item->record);
        } else if (item->kept) {
            // Kept vertices aren't copied to m_loose; the call starts where the item's span lies
            // within them, so the span must point into that very list.
            call.first = static_cast<size_t>(item->vertices.data() - item->kept->Get().data());
            if (!item->textures.empty()) call.slots = item->textures.size();
            std::copy(item->textures.begin(), item->textures.end(), call.textures.begin());
        } else {
            AddVertices(*item, 0);
        }
        m_calls.push_back(call);
    }
}

void DrawList::Draw(const Mat4& viewProjection, bool invertWinding, Picture::Statistics& statistics) {
    Gather();
    Device* device = Device::Current();
    if (!device || m_calls.empty()) return;
    // Uploaded once for all calls, whose `first` counts from the start of these lists.
    if (!m_poses.empty()) device->SetPoses(m_poses);
    if (!m_records.empty()) device->SetRecords(m_records);
    if (!m_loose.empty()) device->SetLoose(m_loose);
    for (const Call& call : m_calls) {
        const Item& item = *call.item;
        Form form = !item.mesh ? Form::Loose : item.skinned ? Form::Skinned : Form::Still;
        // The shaders know 1, 2, 4 and 8 textures.
        const int slots = static_cast<int>(std::bit_ceil(call.slots));
        const Program* program = device->FindProgram(*item.material, form, 0, slots);
        if (!program) continue;
        device->Use(*program, viewProjection, m_canvases[item.canvas].matrix, m_canvases[item.canvas].clip);
        device->ApplyValues(*program, *item.material, item.values, call.textures[0]);
        // Three textures use the program for four; the last unit then gets null, which is white.
        if (slots > 1)
            for (int i = 0; i < slots; ++i) device->BindTexture(i, call.textures[static_cast<size_t>(i)]);
        // Two mirrorings cancel each other, so the winding is inverted only when exactly one of
        // both applies.
        device->SetState(StateOf(*item.material), invertWinding != item.mirrored);
        if (item.mesh)
            device->DrawMesh(*item.mesh, item.part, call.first, call.count);
        else if (item.kept)
            device->DrawKept(*item.kept, call.first, call.count);
        else
            device->DrawLoose(call.first, call.count);
        ++statistics.drawCalls;
        // For a mesh `count` is the number of instances, otherwise that of vertices: 36 indices
        // drawn 5 times make 60 triangles.
        statistics.triangles +=
            static_cast<int>(item.mesh ? item.mesh->Data().parts[item.part].size() / 3 * call.count : call.count / 3);
    }
}

}  // namespace engine
