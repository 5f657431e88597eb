/*
 * Keeps an entity's identity and switches, restyles and places its model. Init stores the ids,
 * collects the renderers of the model into two lists, hangs the blob shadow and shows the model.
 * Hiding, showing and restyling then work on those lists, so a renderer that joins the tree later
 * is not reached until the next Init. RecycleObj ends the life by giving the model back under the
 * resource id and simple flag that Init stored.
 */
#include "client/actors/entity/CEntity.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BehitParam.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/effects/EntityShadow.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"

namespace Orvex {

namespace {

// Renderers on this layer are passed over by SetMaterialShader and SetMaterialColor; hiding and
// showing still reach them.
constexpr int unstyledLayer = 22;

template <class R>
std::vector<engine::Ref<R>> Gather(engine::SceneObject& model) {
    auto found = model.GetInTree<R>(true);
    return {found.begin(), found.end()};
}

template <class R>
void Enable(const std::vector<engine::Ref<R>>& renderers, bool enabled) {
    for (const auto& renderer : renderers)
        if (renderer) renderer->SetEnabled(enabled);
}

}  // namespace

// The enter action and the NPC flag are unnamed because nothing here reads them; they are in the
// signature for overrides.
void CEntity::Init(int resID, int configID, int64_t ServerID, const std::string&, bool, bool isSimple) {
    serverID = ServerID;
    m_resID = resID;
    m_ConfigID = configID;
    m_IsSimple = isSimple;
    // CMonsterObject compares this id with an event's intParameter to tell whether the event
    // concerns it.
    m_nEntity = CoreEntry::gBaseTool()->GetIntQueueValue();
    // Before the shadow hangs there, which goes on to others.
    m_allSkinnedMesh = Gather<engine::SkinnedRenderer>(Owner());
    m_allMeshRender = Gather<engine::MeshRenderer>(Owner());
    // The type is read only here, so a change takes effect at the next Init. With 0 nothing is
    // hung and m_blodShadow stays as it was, hence the tests in HideBlobShadow and ShowBlobShadow.
    if (m_shadowType != 0) {
        m_blodShadow = Owner().GetOrAdd<EntityShadow>();
        m_blodShadow->Init(*this, m_shadowType);
        m_blodShadow->ShowShadow();
    }
    // Undoes a HideSelf from an earlier life. The call is virtual: an override runs here, before
    // the remainder of a subclass Init that led to this one.
    ShowSelf();
}

void CEntity::HideSelf() {
    Enable(m_allSkinnedMesh, false);
    Enable(m_allMeshRender, false);
}

void CEntity::ShowSelf() {
    Enable(m_allSkinnedMesh, true);
    Enable(m_allMeshRender, true);
}

// Subclasses clear their own additions first and call this last, because from here on the object
// belongs to the pool.
void CEntity::RecycleObj() {
    HideBlobShadow();
    CoreEntry::gObjPoolMgr()->RecycleObject(m_resID, Owner(), m_IsSimple);
}

// The height comes from the terrain: for x 10 and z 20 with ground at 3, the entity lands at (10,
// 3, 20). The other overload takes the height as given.
void CEntity::SetPosition(float x, float z) {
    SetPosition(Vec3(x, CommonTools::GetTerrainHeight(engine::Vec2(x, z)), z));
}
void CEntity::SetPosition(Vec3 position) { GetNode().SetPosition(position); }
engine::Vec3 CEntity::GetPosition() const { return GetNode().Position(); }

void CEntity::HideBlobShadow() {
    if (m_blodShadow) m_blodShadow->HideShadow();
}
void CEntity::ShowBlobShadow() {
    if (m_blodShadow) m_blodShadow->ShowShadow();
}

// Leaving stealth sets the standard character shader, whatever shader was on before. The empty key
// there means that no property is written and the 0 goes unused.
void CEntity::StealthSelf(bool bStealth) {
    if (bStealth)
        SetMaterialShader("QelmMobile/CharacterAlpha", "_BodyAlpha", 0.5f);
    else
        SetMaterialShader("QelmMobile/Character", "", 0);
}

void CEntity::SetMaterialShader(const std::string& mat, const std::string& key, float val) {
    for (const auto& renderer : m_allSkinnedMesh) {
        if (!renderer || renderer->Owner().layer == unstyledLayer) continue;
        auto material = renderer->OwnMaterial();
        if (!material) continue;
        // The shader goes first, so that the value below is set on the material with its new
        // shader.
        if (!mat.empty()) material->SetShader(engine::Material::FindShader(mat));
        // The match is a case-sensitive search within the key: "_BodyAlpha" goes on to the float
        // branch, and an empty key matches neither, so only the shader changes.
        if (key.find("Color") != key.npos)
            material->SetColor(key, engine::Color::FromPacked(static_cast<uint32_t>(engine::ToLong(val))));
        else if (!key.empty())
            material->SetFloat(key, val);
    }
}

void CEntity::SetMaterialColor(const std::string& mat, const std::string& key, engine::Color color) {
    for (const auto& renderer : m_allSkinnedMesh) {
        if (!renderer || renderer->Owner().layer == unstyledLayer) continue;
        const auto& materials = renderer->OwnMaterials();
        if (materials.empty()) continue;
        // Only one material per renderer is changed: the second if there are several, otherwise
        // the first. With three materials that is index 1, and the other two keep their look.
        auto material = materials[materials.size() > 1 ? 1 : 0];
        if (!material) continue;
        if (!mat.empty()) material->SetShader(engine::Material::FindShader(mat));
        if (!key.empty()) material->SetColor(key, color);
    }
}

void CEntity::Describe(engine::TypeBuilder<CEntity>& type) {
    // SetPosition has two forms, so Overload must pick each by its parameters. The field m_nEntity
    // is published under two spellings, and both reach the same value.
    type.Method<&CEntity::Init>()
        .Method<&CEntity::UnInit>()
        .Method<&CEntity::Recover>()
        .Method<&CEntity::DoDamage>()
        .Method<&CEntity::NavigateTo>()
        .Method<&CEntity::SetSpeed>()
        .Method<&CEntity::ForceToRevive>()
        .Method<&CEntity::ForceToRebirth>()
        .Method<&CEntity::GetSelTarget>()
        .Method<&CEntity::GetBoxColliderSize>()
        .Method<&CEntity::GetCollider>()
        .Method<&CEntity::GetColliderRadius>()
        .Method<&CEntity::HideSelf>()
        .Method<&CEntity::ShowSelf>()
        .Method<&CEntity::RecycleObj>()
        .Method<engine::Overload<float, float>(&CEntity::SetPosition)>()
        .Method<engine::Overload<Vec3>(&CEntity::SetPosition)>()
        .Method<&CEntity::GetPosition>()
        .Method<&CEntity::HideBlobShadow>()
        .Method<&CEntity::ShowBlobShadow>()
        .Method<&CEntity::StealthSelf>()
        .Method<&CEntity::SetMaterialShader>()
        .Method<&CEntity::SetMaterialColor>()
        .Property<&CEntity::m_resID>("resid")
        .Property<&CEntity::m_ConfigID>("ConfigID")
        .Property<&CEntity::m_nEntity>("entityid")
        .Property<&CEntity::m_nEntity>("EntityID")
        .Property<&CEntity::serverID>("ServerID")
        .Property<&CEntity::m_ActorType>("mActorType")
        .Property<&CEntity::m_strEnterAction>("enterAction")
        .Property<&CEntity::dicEnterAction>()
        .Property<&CEntity::m_IsSimple>("IsSimple")
        .Property<&CEntity::Owner>("thisGameObject")
        .Property<&CEntity::m_CurveMovePos>()
        .Property<&CEntity::m_allSkinnedMesh>();
}

}  // namespace Orvex
