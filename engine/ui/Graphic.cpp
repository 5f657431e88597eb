/*
 * Keeps the triangles of UI elements up to date and lets modifiers on the same object alter them.
 * Refresh gathers the reasons for new triangles and calls RebuildNow, which has the derived class
 * fill the mesh, passes it through the enabled modifiers in turn and drops what can't be seen.
 * Each modifier thus works on what the ones before it left. Modifiers only mark graphics dirty
 * when they change, so the work waits for the next Refresh.
 */
#include "engine/ui/Graphic.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Ui.h"

namespace engine {

namespace {

// Markup and blanks have triangles, too, so that modifiers can count a text's characters. None of them is drawn, nor
// what is there for pointers alone.
void DropEmpty(std::vector<UiVertex>& mesh) {
    // Kept triangles move forward within the same vector; `kept` never passes `i`, so nothing
    // unread is overwritten. If the second of three triangles is empty, vertices 6 to 8 go to 3 to
    // 5 and six remain.
    size_t kept = 0;
    for (size_t i = 0; i + 3 <= mesh.size(); i += 3) {
        const UiVertex *from = &mesh[i], &a = from[0], &b = from[1], &c = from[2];
        if (a.position == b.position || b.position == c.position || c.position == a.position) continue;
        // The low byte is the alpha. One visible corner is enough to keep a triangle, so fades to
        // nothing survive.
        if (((a.color | b.color | c.color) & 0xFF) == 0) continue;
        if (kept < i) std::copy_n(from, 3, &mesh[kept]);
        kept += 3;
    }
    mesh.resize(kept);
}

}  // namespace

const AssetPtr<Texture>& Graphic::MainTexture() const {
    static const AssetPtr<Texture> none;
    return none;
}

RectNode& Graphic::GetRect() const {
    if (RectNode* rect = Owner().GetRect()) return *rect;
    throw std::logic_error("\"" + Owner().Path() + "\" is no UI element");
}

Canvas* Graphic::GetCanvas() const { return Owner().GetInParents<Canvas>(); }

void Graphic::OnEnabled() { GetRect().MarkTreeChanged(); }
void Graphic::OnDisabled() { GetNode().MarkTreeChanged(); }

bool Graphic::Refresh(float pixelsPerUnit) {
    // TakeChanges stands first because it must run even when the graphic is dirty already: it also
    // records the values seen.
    m_dirty |= TakeChanges() || color != m_builtColor || pixelsPerUnit != m_pixelsPerUnit;
    m_pixelsPerUnit = pixelsPerUnit;
    if (!m_rect) m_rect = &GetRect();
    RectNode& rect = *m_rect;
    // A mere move is reported to the caller but needs no new triangles, since they lie around the
    // pivot. Only another local rectangle does.
    if (uint32_t moves = rect.Changes(); moves != m_moves) {
        m_moves = moves;
        m_changed = true;
        m_dirty |= rect.LocalRect() != m_builtRect;
    }
    if (m_dirty) RebuildNow();
    return std::exchange(m_changed, false);
}

void Graphic::RebuildNow() {
    TakeChanges();  // or the next drawing would make the same triangles again
    // Cleared before the hooks run, so that a MarkDirty from within them holds for the next
    // Refresh.
    m_dirty = false;
    m_changed = true;
    m_builtColor = color;
    m_builtRect = GetRect().LocalRect();
    m_mesh.clear();
    ++World::Current().Module<Ui>().rebuilds;
    World::Guarded(World::Hook{*this, "BuildMesh"}, [this] { BuildMesh(m_mesh); });
    for (Component* component : Owner().Components())
        if (auto* modifier = dynamic_cast<MeshModifier*>(component); modifier && modifier->IsActiveAndEnabled())
            World::Guarded(World::Hook{*modifier, "ModifyMesh"}, [&] { modifier->ModifyMesh(m_mesh); });
    DropEmpty(m_mesh);
}

void Graphic::AddQuad(std::vector<UiVertex>& mesh, Vec2 min, Vec2 max, Vec2 uvMin, Vec2 uvMax, uint32_t color) {
    // Both triangles run clockwise with y upwards and share the diagonal from low left to high
    // right.
    UiVertex lowLeft{{min, 0}, uvMin, color}, highLeft{{min.x, max.y, 0}, {uvMin.x, uvMax.y}, color};
    UiVertex highRight{{max, 0}, uvMax, color}, lowRight{{max.x, min.y, 0}, {uvMax.x, uvMin.y}, color};
    mesh.insert(mesh.end(), {lowLeft, highLeft, highRight, highRight, lowRight, lowLeft});
}

void Graphic::Describe(TypeBuilder<Graphic>& type) {
    type.Field<&Graphic::color>()
        .Field<&Graphic::material>()
        .Field<&Graphic::raycastTarget>()
        .Method<&Graphic::MarkDirty>()
        .Method<&Graphic::RebuildNow>();
}

void MeshModifier::OnEnabled() { MarkGraphicsDirty(); }
void MeshModifier::OnDisabled() { MarkGraphicsDirty(); }

void MeshModifier::MarkGraphicsDirty() {
    for (Graphic* graphic : Owner().GetAll<Graphic>()) graphic->MarkDirty();
}

void Outline::SetColor(Color color) {
    if (color == m_color) return;
    m_color = color;
    MarkGraphicsDirty();
}

void Outline::SetDistance(Vec2 distance) {
    if (distance == m_distance) return;
    m_distance = distance;
    MarkGraphicsDirty();
}

void Outline::ModifyMesh(std::vector<UiVertex>& mesh) {
    // The four shifted copies go in first and the original last, so that it lies on top. Six
    // vertices become thirty.
    const std::vector<UiVertex> inner = std::move(mesh);
    mesh.clear();
    mesh.reserve(inner.size() * 5);
    for (Vec2 side : {Vec2(1, 1), Vec2(1, -1), Vec2(-1, -1), Vec2(-1, 1)})
        for (UiVertex vertex : inner) {
            vertex.position += Vec3(side * m_distance, 0);
            // As transparent as what it surrounds.
            Color faded = m_color;
            // An outline alpha of 0.5 around a vertex alpha of 51 gives 0.5 * 51 / 255 = 0.1.
            faded.a *= static_cast<float>(vertex.color & 0xFF) / 255;
            vertex.color = faded.Packed();
            mesh.push_back(vertex);
        }
    mesh.insert(mesh.end(), inner.begin(), inner.end());
}

void Outline::Describe(TypeBuilder<Outline>& type) {
    type.Base<MeshModifier>()
        .Field<&Outline::m_color>("color")
        .Field<&Outline::m_distance>("distance")
        .Property<&Outline::GetColor, &Outline::SetColor>("color")
        .Property<&Outline::Distance, &Outline::SetDistance>("distance");
}

}  // namespace engine
