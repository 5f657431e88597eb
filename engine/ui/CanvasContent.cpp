/*
 * Flattens the tree below one canvas into a list of graphics in drawing order, keeps their
 * vertices in one array and serves both drawing and pointers from it. Refresh settles the canvas's
 * space, collects again if the tree changed, works out groups and clips, then rewrites either
 * single items in place or everything with new batches. AddBatches hands out what the last Refresh
 * left, while AddHits and AddAreas refresh by themselves, but only when the tree is stale. Items
 * refer to groups, clips and raycasters by index, so these lists must be rebuilt together.
 */
#include "engine/ui/CanvasContent.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/core/Layers.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

namespace engine {

namespace {

// Widgets are hidden at a depth of -100000, without being switched off.
constexpr float hiddenDepth = -10000;

enum class Part : uint8_t { None, Graphic, Canvas, Group, Raycaster, Clip };

// Asked for each component of a changed tree: once per type is enough.
Part PartOf(Component& component) {
    static std::unordered_map<const TypeInfo*, Part> known;
    auto [entry, isNew] = known.try_emplace(&component.Type(), Part::None);
    if (isNew)
        entry->second = dynamic_cast<Graphic*>(&component)       ? Part::Graphic
                        : dynamic_cast<Canvas*>(&component)      ? Part::Canvas
                        : dynamic_cast<CanvasGroup*>(&component) ? Part::Group
                        : dynamic_cast<Raycaster*>(&component)   ? Part::Raycaster
                        : dynamic_cast<ClipRect*>(&component)    ? Part::Clip
                                                                 : Part::None;
    return entry->second;
}

// Channel by channel, with 255 as one; the 127 rounds to the nearest: 128 times 128 gives (16384 +
// 127) / 255 = 64.
uint32_t Multiply(uint32_t a, uint32_t b) {
    uint32_t product = 0;
    for (int shift = 0; shift < 32; shift += 8)
        product |= (((a >> shift & 0xFF) * (b >> shift & 0xFF) + 127) / 255) << shift;
    return product;
}

// Rectangles that don't meet get a size of zero, not a negative one: 0 to 10 and 20 to 30 start at
// 20 and end at 10, so the width becomes 0.
Rect Common(Rect a, Rect b) {
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.0f, std::min(a.y + a.height, b.y + b.height) - y)};
}

}  // namespace

void CanvasContent::Collect() {
    m_isCollected = true;
    m_placeInTree = PlaceInTree();
    m_treeChanges = m_canvas.GetNode().OwnTreeChanges();
    m_items.clear();
    m_groups.clear();
    m_clips.clear();
    m_raycasters.clear();
    // Groups and raycasters above a canvas that sorts itself hold for it too.
    std::vector<Node*> above;
    if (!m_canvas.IsRoot())
        for (Node* node = m_canvas.GetNode().Parent(); node; node = node->Parent()) above.push_back(node);
    Scope scope;
    // The parents were gathered from the canvas upwards; going backwards puts outer parts first,
    // so that an `above` index points to an earlier entry.
    for (auto node = above.rbegin(); node != above.rend(); ++node) CollectParts((*node)->Owner(), scope);
    Collect(m_canvas.Owner(), scope);
}

// Disabled parts are collected too and asked for Enabled() when used, so switching one needs no
// new collecting. Groups and clips link to the one outside them; a raycaster has no link, so the
// nearest alone decides.
void CanvasContent::CollectParts(SceneObject& object, Scope& scope) {
    for (Component* component : object.Components()) switch (PartOf(*component)) {
            case Part::Group:
                m_groups.push_back({static_cast<CanvasGroup*>(component), scope.group});
                scope.group = static_cast<int>(m_groups.size()) - 1;
                break;
            case Part::Clip:
                m_clips.push_back({static_cast<ClipRect*>(component), scope.clip});
                scope.clip = static_cast<int>(m_clips.size()) - 1;
                break;
            case Part::Raycaster:
                m_raycasters.push_back(static_cast<Raycaster*>(component));
                scope.raycaster = static_cast<int>(m_raycasters.size()) - 1;
                break;
            default:
                break;
        }
}

// Parents come before children and siblings in their order, which is the order of drawing. The
// scope is passed by value: what a child adds doesn't reach its siblings.
void CanvasContent::Collect(SceneObject& object, Scope scope) {
    if (!object.IsActiveInTree()) return;
    for (Component* component : object.Components())
        if (PartOf(*component) == Part::Canvas && component != &m_canvas)
            if (auto& other = static_cast<Canvas&>(*component); !other.Enabled() || other.overrideSorting) return;
    // Children get all of `inside`. The object's own graphics take group and raycaster from it,
    // yet the clip from `scope`, as it was before this object.
    Scope inside = scope;
    CollectParts(object, inside);
    // Its own rectangle doesn't cut a graphic.
    if (object.GetRect())
        for (Component* component : object.Components())
            if (PartOf(*component) == Part::Graphic && component->Enabled())
                m_items.push_back({static_cast<Graphic*>(component),
                                   {inside.group, scope.clip, inside.raycaster},
                                   dynamic_cast<const Text*>(component)});
    for (Node* child : object.GetNode().Children()) Collect(child->Owner(), inside);
}

// One pass is enough, since the outer group comes first and already holds the product of those
// above it: 0.5 inside 0.5 makes 0.25. `changed` speaks of that product, so an item need only look
// at its nearest group.
void CanvasContent::RefreshGroups() {
    for (Group& group : m_groups) {
        float alpha = group.part->Enabled() ? std::clamp(group.part->alpha, 0.0f, 1.0f) : 1;
        if (group.above >= 0) alpha *= m_groups[static_cast<size_t>(group.above)].alpha;
        group.changed = alpha != group.alpha;
        group.alpha = alpha;
    }
}

Rect CanvasContent::AreaOf(const RectNode& node) const {
    Vec2 low(1e9f), high(-1e9f);
    for (Vec3 corner : node.WorldCorners()) {
        Vec2 at(m_toCanvas * Vec4(corner, 1));
        low = glm::min(low, at);
        high = glm::max(high, at);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Needs no rewriting of vertices: the rectangles aren't in them, AddBatches passes them along. A
// disabled clip, or one without a rectangle, starts practically unbounded and still keeps to the
// one above it.
void CanvasContent::RefreshClips() {
    for (Clip& clip : m_clips) {
        clip.rect = {-1e9f, -1e9f, 2e9f, 2e9f};
        if (RectNode* node = clip.part->Owner().GetRect(); node && clip.part->Enabled()) clip.rect = AreaOf(*node);
        if (clip.above >= 0) clip.rect = Common(clip.rect, m_clips[static_cast<size_t>(clip.above)].rect);
    }
}

// Glyphs are drawn for the size that they have on the screen. While a canvas grows or shrinks they are stretched, or
// each size on the way would fill the fonts' textures.
float CanvasContent::GlyphScale() {
    // A scale that stays the same gets its exact size, but at least 0.5. Growing from 1 to 1.1
    // gives 1.1 * 1.25 = 1.375, which lasts until that is passed; while shrinking, the larger
    // glyphs are kept.
    float scale = m_canvas.ScaleFactor(), wanted = std::max(scale, 0.5f);
    if (scale == m_scale || m_scale == 0)
        m_glyphScale = wanted;
    else if (wanted > m_glyphScale)
        m_glyphScale = wanted * 1.25f;
    m_scale = scale;
    return m_glyphScale;
}

// Tells whether the item's vertices must be written again. Layer, texture and material decide
// which batch it can join, so a change there drops the batches too. The groups must be refreshed
// before, as their flags are read here.
bool CanvasContent::RefreshItem(Item& item, float pixelsPerUnit) {
    Graphic& graphic = *item.graphic;
    bool changed = graphic.Refresh(pixelsPerUnit);
    int layer = graphic.Owner().layer;
    const AssetPtr<Texture>& texture = graphic.MainTexture();
    if (layer != item.layer || texture != item.texture || graphic.material != item.material) {
        item.layer = layer;
        item.texture = texture;
        item.material = graphic.material;
        m_hasBatches = false;
        changed = true;
    }
    return changed || (item.scope.group >= 0 && m_groups[static_cast<size_t>(item.scope.group)].changed);
}

bool CanvasContent::IsUsed() {
    // Else the canvas above takes its graphics over.
    bool isAlone = m_canvas.IsRoot() || m_canvas.overrideSorting;
    m_canvas.GetNode().KeepTreeChanges(isAlone);
    return isAlone;
}

// A hash over the ids of all parents, in order, so hanging the canvas or one of them elsewhere
// changes it. A root gives 1.
uint64_t CanvasContent::PlaceInTree() const {
    uint64_t place = 1;
    if (!m_canvas.IsRoot())
        for (const Node* node = m_canvas.GetNode().Parent(); node; node = node->Parent())
            place = Mixed(place ^ static_cast<uint64_t>(node->InstanceId()));
    return place;
}

bool CanvasContent::IsStale() const {
    return !m_isCollected || m_canvas.GetNode().OwnTreeChanges() != m_treeChanges || PlaceInTree() != m_placeInTree;
}

void CanvasContent::Refresh() {
    Node& node = m_canvas.GetNode();
    // Without items this is always done: a new content has no matrix yet, even if the node's count
    // equals the 0 that m_moves starts with.
    if (uint32_t moves = node.Changes(); moves != m_moves || m_items.empty()) {
        m_moves = moves;
        const Mat4& world = node.World();
        // On the screen itself the vertices are in its pixels. What is scaled to nothing has no way back.
        m_toCanvas = IsOnScreen() || glm::determinant(world) == 0 ? Mat4(1) : glm::inverse(world);
        FindPixels();
    }
    bool isStale = IsStale(), all = isStale || m_waits;
    if (isStale) Collect();
    RefreshGroups();
    RefreshClips();
    float pixelsPerUnit = GlyphScale();
    for (Item& item : m_items) {
        // RefreshItem stands first in the condition so that it runs for each item, even once `all`
        // is set; otherwise later graphics would be written with old meshes.
        if (!RefreshItem(item, pixelsPerUnit) || all) continue;
        bool hidden = IsHidden(item);
        // Items lie one behind the other in a single array, so writing in place works only with
        // the same number of vertices; another number would shift all that follow.
        if (!m_hasBatches || hidden != item.hidden || (!hidden && item.graphic->Mesh().size() != item.count))
            all = true;
        else
            Write(item, m_vertices.Change());
    }
    if (all) WriteAll();
}

bool CanvasContent::IsHidden(const Item& item) const {
    return (item.text && !item.text->IsReady()) || (m_toCanvas * item.graphic->GetNode().World()[3]).z < hiddenDepth;
}

// The order of the steps matters: the first loop sets where each item starts, MakeBatches needs
// the counts and picks the texture slots, and Write puts those slots into the vertices. With 6
// vertices, a hidden item and 12 vertices the starts are 0, 6 and 6.
void CanvasContent::WriteAll() {
    size_t count = 0;
    m_waits = false;
    for (Item& item : m_items) {
        m_waits |= item.text && !item.text->IsReady();
        item.hidden = IsHidden(item);
        item.first = count;
        item.count = item.hidden ? 0 : item.graphic->Mesh().size();
        count += item.count;
    }
    MakeBatches();
    std::vector<UiVertex>& vertices = m_vertices.Change();
    vertices.resize(count);
    for (const Item& item : m_items) Write(item, vertices);
    ++Ui::Current().writes;
}

void CanvasContent::FindPixels() {
    const Canvas& root = m_canvas.Root();
    const RectNode* rect = root.Owner().GetRect();
    m_hasPixels = rect && root.mode != Canvas::Mode::World;
    m_isOnScreen = IsOnScreen();
    m_pixels = m_isOnScreen ? 1 : m_canvas.ScaleFactor();
    m_firstPixel = m_hasPixels && !m_isOnScreen ? Vec2(m_toCanvas * Vec4(rect->WorldCorners()[0], 1)) : Vec2(0);
}

// At 2 pixels per unit, with the first pixel at 0, an x of 10.3 becomes 20.6, rounds to 21 and
// ends at 10.5. A text that is turned or scaled by itself keeps its place. Needs m_scale, which
// GlyphScale sets earlier in Refresh.
Vec3 CanvasContent::OnPixels(const Mat4& place) const {
    Vec3 origin(place[3]);
    bool isPlain = std::abs(place[0].x * m_pixels - m_scale) < 0.001f * m_scale && std::abs(place[0].y) < 0.001f;
    if (!m_hasPixels || !isPlain) return origin;
    return {glm::round((Vec2(origin) - m_firstPixel) * m_pixels) / m_pixels + m_firstPixel, origin.z};
}

void CanvasContent::Write(const Item& item, std::vector<UiVertex>& vertices) const {
    const Graphic& graphic = *item.graphic;
    Color tint = graphic.m_tint;
    if (item.scope.group >= 0) tint.a *= m_groups[static_cast<size_t>(item.scope.group)].alpha;
    uint32_t packed = tint.Packed();
    const Mat4& world = graphic.GetNode().World();
    Mat4 place = m_isOnScreen ? world : m_toCanvas * world;
    Vec3 x(place[0]), y(place[1]), z(place[2]), origin = item.text ? OnPixels(place) : Vec3(place[3]);
    const auto slot = static_cast<float>(item.slot);
    UiVertex* out = vertices.data() + item.first;
    for (size_t i = 0; i < item.count; ++i, ++out) {
        const UiVertex& vertex = graphic.m_mesh[i];
        out->position = origin + x * vertex.position.x + y * vertex.position.y + z * vertex.position.z;
        out->uv = vertex.uv;
        out->color = packed == 0xFFFFFFFF ? vertex.color : Multiply(vertex.color, packed);
        out->slot = slot;
    }
}

// Only neighbours in the list can share a batch, or graphics would be drawn out of their order:
// the materials A, B, A make three batches.
void CanvasContent::MakeBatches() {
    m_hasBatches = true;
    m_batches.clear();
    for (Item& item : m_items) {
        if (item.count == 0) continue;
        if (m_batches.empty() || !Join(m_batches.back(), item)) {
            m_batches.push_back({item.first, 0, {}, item.material.get(), item.scope.clip, item.layer});
            Join(m_batches.back(), item);
        }
        m_batches.back().count += item.count;
    }
}

/// False when the item needs a draw call of its own.
bool CanvasContent::Join(Batch& batch, Item& item) {
    if (batch.material != item.material.get() || batch.clip != item.scope.clip || batch.layer != item.layer)
        return false;
    const Texture* texture = item.texture ? item.texture.get() : Texture::White().get();
    auto& textures = batch.textures;
    item.slot = static_cast<size_t>(std::find(textures.begin(), textures.end(), texture) - textures.begin());
    if (item.slot < textures.size()) return true;
    // Only the plain look takes several.
    if (!textures.empty() && (item.material || textures.size() == UiBatch::mostTextures)) return false;
    textures.push_back(texture);
    return true;
}

void CanvasContent::AddBatches(const Camera* camera, std::vector<UiBatch>& batches) const {
    const Canvas& root = m_canvas.Root();
    // Without a camera only canvases on the screen itself take part, with one only the others. A
    // canvas in the world goes to whichever camera asks, one in the camera mode just to its own.
    if (IsOnScreen() != !camera || !root.Enabled()) return;
    if (root.mode == Canvas::Mode::Camera && camera != root.camera.Get()) return;
    int out = LayerIndex("outui");
    UiBatch common;
    common.order = m_canvas.sortingOrder;
    if (camera) {
        common.canvas = m_canvas.GetNode().World();
        common.distance = Distance(*camera);
    }
    for (const Batch& batch : m_batches) {
        if (batch.layer == out || (camera && !(camera->cullingMask >> (batch.layer & 31) & 1))) continue;
        UiBatch& added = batches.emplace_back(common);
        added.vertices = {m_vertices.Get().data() + batch.first, batch.count};
        added.kept = &m_vertices;
        added.textures = batch.textures;
        added.material = batch.material;
        if (batch.clip >= 0) added.clip = m_clips[static_cast<size_t>(batch.clip)].rect;
    }
}

bool CanvasContent::IsOnScreen() const {
    return !m_canvas.EventCamera() && m_canvas.Root().mode != Canvas::Mode::World;
}

float CanvasContent::Distance(const Camera& camera) const {
    Node& eye = camera.GetNode();
    return glm::dot(m_canvas.GetNode().Position() - eye.Position(), eye.Forward());
}

// The rules go from strong to weak: the screen before cameras, the higher camera depth, the higher
// sorting order, the smaller distance. Screen canvases of equal order give false both ways, as
// sorting needs.
bool CanvasContent::IsBefore(const CanvasContent& other) const {
    const Camera *camera = m_canvas.EventCamera(), *others = other.m_canvas.EventCamera();
    if (!camera != !others) return !camera;
    if (camera && camera->depth != others->depth) return camera->depth > others->depth;
    if (m_canvas.sortingOrder != other.m_canvas.sortingOrder)
        return m_canvas.sortingOrder > other.m_canvas.sortingOrder;
    return camera && Distance(*camera) < other.Distance(*others);
}

// Refreshes only for a changed tree, since the lists hold plain pointers to parts of it; other
// changes wait for the next Refresh.
bool CanvasContent::IsReachable() {
    const Canvas& root = m_canvas.Root();
    const Camera* camera = root.EventCamera();
    if (!root.Enabled() || (camera && !camera->IsActiveAndEnabled())) return false;
    if (IsStale()) Refresh();
    return true;
}

// An enabled group anywhere above that lets pointers through wins, even with a blocking one nearer
// to the graphic. Without a raycaster nothing is met.
bool CanvasContent::LetsPointersMeet(const Item& item) const {
    if (item.hidden || !item.graphic->raycastTarget || item.scope.raycaster < 0) return false;
    if (!m_raycasters[static_cast<size_t>(item.scope.raycaster)]->Enabled()) return false;
    for (int i = item.scope.group; i >= 0; i = m_groups[static_cast<size_t>(i)].above)
        if (const CanvasGroup* group = m_groups[static_cast<size_t>(i)].part;
            group->Enabled() && !group->blocksRaycasts)
            return false;
    return true;
}

void CanvasContent::AddHits(Vec2 screenPoint, std::vector<PointerHit>& hits) {
    if (!IsReachable()) return;
    Camera* camera = m_canvas.Root().EventCamera();
    Ray sight = SightThrough(screenPoint, camera);
    auto isOver = [&](const SceneObject& object) {
        const RectNode& rect = *object.GetRect();
        std::optional<Vec2> point = RayToLocal(rect, sight);
        return point && rect.LocalRect().Contains(*point);
    };
    // Each clip is tested once for the point. The one above has the lower index, so its result is
    // already known; a disabled clip, or one without a rectangle, lets the point pass.
    std::vector<bool> inClip(m_clips.size());
    for (size_t i = 0; i < m_clips.size(); ++i) {
        const Clip& clip = m_clips[i];
        inClip[i] = (clip.above < 0 || inClip[static_cast<size_t>(clip.above)]) &&
                    (!clip.part->Enabled() || !clip.part->Owner().GetRect() || isOver(clip.part->Owner()));
    }
    int out = LayerIndex("outui");
    for (auto item = m_items.rbegin(); item != m_items.rend(); ++item) {
        SceneObject& object = item->graphic->Owner();
        if (object.layer == out || !LetsPointersMeet(*item) || !isOver(object)) continue;
        if (item->scope.clip >= 0 && !inClip[static_cast<size_t>(item->scope.clip)]) continue;
        if (item->graphic->IsHit(screenPoint, camera)) hits.push_back({object, *item->graphic, camera});
    }
}

// In pixels from the screen's lower left corner: with 2 pixels per unit and the first pixel at
// -100, an area from -90 and 20 wide becomes 20 to 60. Canvases in the world add nothing, nor does
// what is clipped away entirely.
void CanvasContent::AddAreas(std::vector<Rect>& areas) {
    if (!IsReachable() || !m_hasPixels) return;
    int out = LayerIndex("outui");
    for (const Item& item : m_items) {
        const SceneObject& object = item.graphic->Owner();
        if (object.layer == out || !LetsPointersMeet(item)) continue;
        Rect area = AreaOf(*object.GetRect());
        if (item.scope.clip >= 0) area = Common(area, m_clips[static_cast<size_t>(item.scope.clip)].rect);
        const Vec2 from = (Vec2(area.x, area.y) - m_firstPixel) * m_pixels;
        if (area.width > 0 && area.height > 0)
            areas.push_back({from.x, from.y, area.width * m_pixels, area.height * m_pixels});
    }
}

}  // namespace engine
