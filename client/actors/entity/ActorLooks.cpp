/*
 * Changes what an actor wears and takes it all off again for the next life. ChangeWeapon,
 * ChangeWing, ChangeFaBao and ChangeMinglun load the new piece before they let go of the old one
 * and note the id at the end, so a failed load leaves the old piece on and can be tried again.
 * Clothes are no piece but a swap of mesh, bones and materials on the model itself. RememberBody
 * therefore has to run before the first change, and GiveBodyBack restores what it kept.
 */
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/actors/states/TranformMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/effects/MaterialQuality.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

namespace {

constexpr int weaponKind = 9, wingKind = 10;  // of default models
// The job whose weapon model holds two halves, one for each hand.
constexpr int jobWithPair = 4;
constexpr float shadowSize = 4.8f;

/// The model with that id, or the default one, whose id it then is.
SceneObject* LoadPiece(int& id, int kind, int param, bool isPvp) {
    if (SceneObject* piece = ActorLoader::LoadModelObject(id, false, isPvp)) return piece;
    // The id is a reference, so the caller goes on with the model it really got. If 7001 is
    // missing and the default is 12, the caller notes 12, and a later wish for 7001 is tried
    // again.
    id = CommonTools::GetDefaultModelId(kind, param);
    return ActorLoader::LoadModelObject(id, false, isPvp);
}

/// For pieces that are copies of their own.
void Replace(engine::Ref<SceneObject>& worn, SceneObject* piece) {
    // A null piece just takes the worn one off. The old one is destroyed, so pieces that belong to
    // a pool go through their own Release methods instead.
    if (worn) engine::Destroy(*worn);
    worn = piece;
}

ConfigRow Row(const char* table, int id) { return LuaDataConfig::Instance().GetRowData(table, id); }

}  // namespace

void CActorObject::ChangeWeapon(int id) {
    if (m_ActorType == AT_PET || id == mCurWeapon) return;
    float scale = IsInMorph() ? CoreEntry::gMorphMgr()->GetMorphWeaponScale(serverID) : 1;
    // Looked up once and kept. Without a right hand nothing changes, not even the noted id.
    if (!mRightHand) mRightHand = GetNode().DeepFindChild("DM_R_Hand");
    if (!mRightHand) return LogMgr::WarningLog("找不到节点\"DM_R_Hand\" {0}", Owner().Name());
    int job = m_BaseAttr ? m_BaseAttr->Prof() : 0;
    SceneObject* model = LoadPiece(id, weaponKind, job, false);
    if (!model) return;
    // The id may be that of the default model by now, so the shadow fits what was loaded.
    SetShadow(*model, id, shadowSize);
    // For a pair the model is only the source: each half goes to its hand, and the rest is
    // destroyed.
    if (job == jobWithPair) {
        Replace(mRightWeapon, AttachHalf(*model, "DM_R_wuqi01", mRightHand.Get(), scale));
        if (!mLeftHand) mLeftHand = GetNode().DeepFindChild("DM_L_Hand");
        if (mLeftHand) Replace(mLeftWeapon, AttachHalf(*model, "DM_L_wuqi01", mLeftHand.Get(), scale));
        engine::Destroy(*model);
        // Returns before the id is noted, so the next call with the same id tries again.
        if (!mLeftHand) return LogMgr::WarningLog("找不到节点\"DM_L_Hand\" {0}", Owner().Name());
    } else {
        Replace(mRightWeapon, model);
        Attach(*model, mRightHand.Get(), Vec3(scale));
        model->SetActive(true);
    }
    mCurWeapon = id;
    if (!IsPlayer()) return;
    // The pet whose master is this player gets the same weapon. The first match ends the search.
    for (const ActorRef& pet : CoreEntry::gActorMgr()->GetAllPetActors())
        if (pet && static_cast<CPetObject&>(*pet).m_MasterServerID == serverID) return pet->ChangeWeapon(id);
}

// Id 0 takes the wing off. During a morph nothing changes.
void CActorObject::ChangeWing(int id) {
    if (id == mCurWing || IsInMorph()) return;
    if (!mBackHolder) mBackHolder = GetNode().DeepFindChild("E_back");
    if (id != 0) {
        // Without a holder or a model the old wing stays on, and so does its id.
        SceneObject* wing = mBackHolder ? LoadPiece(id, wingKind, 0, ShowsPvpModels()) : nullptr;
        if (!wing) return;
        Replace(mWing, wing);
        // Read after loading, so the scale is that of the default wing if it had to step in.
        ConfigRow row = ConfigDataMgr::Instance().Common().GetModelConfig(id);
        Attach(*wing, mBackHolder.Get(),
               {row.Get<float>("scaleX"), row.Get<float>("scaleY"), row.Get<float>("scaleZ")});
        wing->SetActive(true);
        SetShadow(*wing, id, shadowSize);
    } else {
        Replace(mWing, nullptr);
    }
    mCurWing = id;
    // A rider keeps its action and the place of its HP bar; only others change them along with the
    // wing.
    if (!IsRiding()) {
        PlayStance();
        if (mHealth) mHealth->OnNodeChange(Owner(), "E_top");
    }
    mInWing = true;
    // The new wing was switched on above. This hides it again if HideWing was called before.
    if (mWing) mWing->SetActive(mShowWing);
}

// Looks only at direct children, and the first with such a renderer wins.
engine::SkinnedRenderer* CActorObject::GetSkinnedMeshRenderer(Node& node) {
    for (Node* child : node.Children())
        if (auto* skinned = child->Owner().Get<engine::SkinnedRenderer>()) return skinned;
    return nullptr;
}

MaterialQuality* CActorObject::GetMateialSetting(Node& node) {
    const auto* skinned = GetSkinnedMeshRenderer(node);
    return skinned ? skinned->Owner().Get<MaterialQuality>() : nullptr;
}

// The body looks for the bones that the other's mesh needs in its own tree, below boneRoot, or
// below root where that is null.
void CActorObject::SetBones(SceneObject& goBodyPart, const SceneObject& goAvatarPart, Node& root, Node* boneRoot) {
    auto* body = goBodyPart.GetFirstInTree<engine::SkinnedRenderer>(true);
    const auto* avatar = goAvatarPart.GetFirstInTree<engine::SkinnedRenderer>(true);
    if (body && avatar && avatar->mesh) body->FindBones(*avatar->mesh, boneRoot ? *boneRoot : root);
}

// Only an object named "body" directly below each node takes part. If the other one has a
// MaterialQuality, the own body gets one as well. If it has none, an existing one is emptied, so
// that nothing of earlier clothes stays behind.
void CActorObject::MeterialSet(Node& self, Node& to) {
    Node *body = self.FindChild("body"), *other = to.FindChild("body");
    if (!body || !other) return;
    auto* theirs = other->Owner().Get<MaterialQuality>();
    auto* own = theirs ? &body->Owner().GetOrAdd<MaterialQuality>() : body->Owner().Get<MaterialQuality>();
    if (!own) return;
    own->Capture();
    own->mats = theirs ? theirs->mats : MaterialQuality::Materials();
    own->Set();
}

void CActorObject::ChangeClothes(int id) {
    if (id == mClothes || IsInMorph()) return;
    // The template is only read, never put into the scene; its mesh and materials are lent to the
    // body.
    auto original = ActorLoader::LoadModelTemplate(id, false, false);
    if (!original) return LogMgr::WarningLog("加载衣服id:{0}失败", id);
    Node& clothes = original->Root().GetNode();
    auto *body = GetSkinnedMeshRenderer(GetNode()), *dress = GetSkinnedMeshRenderer(clothes);
    if (body && dress) {
        if (!mSelfBone) mSelfBone = GetNode().DeepFindChild("DM_mount");
        // A skinned mesh refers to its bones by index, so bones and mesh have to change together.
        // The new mesh with the old bones would be bent out of shape.
        SetBones(body->Owner(), dress->Owner(), GetNode(), mSelfBone.Get());
        body->mesh = dress->mesh;
        body->SetMaterials(dress->Materials());
    }
    MeterialSet(GetNode(), clothes);
    // The new materials have replaced those of stealth, so they are put on again. An actor that is
    // hidden whole doesn't need that.
    if (m_bStealthState && !m_isUnseen) StealthSelf(true);
    mClothes = id;
}

/// How a part of the model was before anything was put on it.
struct BodyPart {
    engine::Ref<engine::Renderer> renderer;
    engine::AssetPtr<engine::Mesh> mesh;  // these two of a skinned one
    std::vector<engine::Ref<Node>> bones;
    MaterialQuality::Materials materials, simpleMaterials;
};

// Has to run while the model is still bare, because GiveBodyBack takes whatever is kept here for
// the model's own look.
void CActorObject::RememberBody() {
    m_ownBody.clear();
    for (auto* renderer : Owner().GetInTree<engine::Renderer>(true)) {
        auto part = std::make_shared<BodyPart>();
        part->renderer = renderer;
        part->materials = renderer->Materials();
        if (auto* quality = renderer->Owner().Get<MaterialQuality>()) {
            // A filled list of originals wins over what the renderer shows at the moment.
            if (!quality->originList.empty()) part->materials = quality->originList;
            part->simpleMaterials = quality->mats;
        }
        // Other renderers have no mesh or bones to keep here, and their materials are enough.
        if (auto* skinned = dynamic_cast<engine::SkinnedRenderer*>(renderer)) {
            part->mesh = skinned->mesh;
            part->bones = skinned->Bones();
        }
        m_ownBody.push_back(std::move(part));
    }
}

// The record itself isn't cleared, so it serves each later life of the same model.
void CActorObject::GiveBodyBack() {
    for (const auto& part : m_ownBody) {
        // A renderer may have gone since it was remembered.
        if (!part->renderer) continue;
        part->renderer->SetMaterials(part->materials);
        if (auto* skinned = dynamic_cast<engine::SkinnedRenderer*>(part->renderer.Get())) {
            skinned->mesh = part->mesh;
            skinned->SetBones(part->bones);
        }
        auto* quality = part->renderer->Owner().Get<MaterialQuality>();
        if (!quality) continue;
        quality->Capture();
        quality->mats = part->simpleMaterials;
    }
    // Otherwise the next life would skip ChangeClothes if it asked for the same id.
    mClothes = 0;
}

// The id is looked up in t_spirit and then in t_spiritskin. An unknown id, a model of 0 or a
// failed load leaves the old piece as it is.
void CActorObject::ChangeFaBao(int id) {
    if (id == mCurFaBaoID) return;
    if (id != 0) {
        ConfigRow row = Row("t_spirit", id);
        if (!row) row = Row("t_spiritskin", id);
        int model = row ? row.Get<int>("model") : 0;
        if (model == 0) return;
        SceneObject* treasure =
            ActorLoader::LoadMagicKey(this, model, GetPosition(), GetNode().Euler(), Vec3(1), m_IsSimple);
        if (!treasure) return;
        // Has to come before the new model id is noted, because ReleaseFaBao gives the old piece
        // back under mCurFaBaoModeId.
        ReleaseFaBao();
        mFaBao = treasure;
        mCurFaBaoModeId = model;
        treasure->SetActive(mShowMagic);
    } else {
        ReleaseFaBao();
    }
    mCurFaBaoID = id;
}

void CActorObject::ReleaseFaBao() {
    ActorLoader::RecycleMagicKey(mCurFaBaoModeId, mFaBao.Get(), m_IsSimple);
    mFaBao = nullptr;
    mCurFaBaoModeId = 0;
}

void CActorObject::ChangeLord(int lordId) {
    if (lordId == m_LordId) return;
    // Noted before loading, so an id without a model isn't looked up again at each call. The old
    // piece is gone in that case too.
    m_LordId = lordId;
    Replace(m_LordGo, nullptr);
    ConfigRow row = lordId ? Row("t_equiplord", lordId) : ConfigRow();
    std::string path = row ? row.Get<std::string>("show_asset_path") : "";
    auto original = path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return;
    m_LordGo = engine::Instantiate(original->Root());
    Attach(*m_LordGo, &GetNode());
    // A piece put on while the actor is out of sight stays hidden until ShowPieces switches it on.
    m_LordGo->SetActive(IsInSight());
}

void CActorObject::ChangeMinglun(int id) {
    if (m_IsSimple || id == mCurMinglunID) return;
    if (id != 0) {
        int model = BaseAttr::GetMinglunModelID(id);
        SceneObject* piece =
            ActorLoader::LoadMinglun(*this, model, GetPosition(), GetNode().Euler(), Vec3(1), m_IsSimple);
        if (!piece) return;
        // The old piece goes back under its own model id, so it is released before that id is
        // overwritten.
        ReleaseMinglun();
        Attach(*piece, &GetNode());
        piece->SetActive(IsInSight());
        mMinglun = piece;
        mCurMinglunModelID = model;
    } else {
        ReleaseMinglun();
    }
    mCurMinglunID = id;
}

void CActorObject::ReleaseMinglun() {
    if (mMinglun) {
        auto pools = CoreEntry::gObjPoolMgr();
        // Moved to the pool's root first, so that it no longer hangs on the actor's node when that
        // is reused or destroyed.
        mMinglun->GetNode().SetParent(&pools->ObjectPoolRoot().GetNode());
        pools->RecycleObject(mCurMinglunModelID, mMinglun.Get(), m_IsSimple);
    }
    mMinglun = nullptr;
    mCurMinglunModelID = 0;
}

// Doesn't compare ids: the old piece always goes first, and id 0 or a missing row leaves none. The
// path takes two steps, from the row in t_zhenfa over ui_show_sen to the skl of a row in t_model.
void CActorObject::ChangeZhenFa(int id) {
    if (!mVisiable) return;
    ReleaseZhenFa();
    ConfigRow row = id ? Row("t_zhenfa", id) : ConfigRow();
    ConfigRow model = row ? Row("t_model", row.Get<int>("ui_show_sen")) : ConfigRow();
    std::string path = model ? model.Get<std::string>("skl") : "";
    if (path.empty()) return;
    if (ShowsPvpModels()) path = CommonTools::AddPvpPostfix(path);
    mZhenFa = CoreEntry::gGameObjPoolMgr()->Instantiate(path);
    if (!mZhenFa) return;
    // Read before attaching and handed on, so that the piece keeps the scale it came with.
    Vec3 scale = mZhenFa->GetNode().LocalScale();
    Attach(*mZhenFa, &GetNode(), scale);
    mZhenFa->SetActive(IsInSight());
}

void CActorObject::ReleaseZhenFa() {
    if (mZhenFa) CoreEntry::gGameObjPoolMgr()->Destroy(mZhenFa.Get());
    mZhenFa = nullptr;
}

// Id 0 clears both paths, while an unknown id keeps the former ones. The first print follows at
// once if LoadFootPrint allows it.
void CActorObject::FootPrintStye(int id) {
    if (!mVisiable) return;
    if (id == 0) {
        _FootPint.clear();
        _strPfxNamePath.clear();
    } else if (ConfigRow row = Row("t_footprint", id)) {
        _FootPint = row.Get<std::string>("effect");
        _strPfxNamePath = row.Get<std::string>("trail_Effect");
    }
    LoadFootPrint();
}

void CActorObject::LoadFootPrint() {
    constexpr double pace = 0.3;
    constexpr float printStays = 2, trailStays = 0.5f, aboveGround = 0.1f;
    if (_FootPint.empty() || !IsPlayer() || !IsInSight()) return;
    double now = engine::Now();
    // Steps closer than 0.3 seconds are dropped: after a print at 10.0, a call at 10.2 does
    // nothing and one at 10.4 prints again.
    if (now - m_LastFootTime < pace) return;
    m_LastFootTime = now;
    auto pool = CoreEntry::gGameObjPoolMgr();
    SceneObject* print = pool->Instantiate(_FootPint);
    if (!print) return;
    Node* root = GetNode().DeepFindChild("E_Root");
    Node& node = print->GetNode();
    // The print isn't attached to the actor, so it stays where the foot was. A little height keeps
    // it from lying in the ground.
    node.SetPosition((root ? *root : GetNode()).Position() + Vec3(0, aboveGround, 0));
    node.SetLocalScale(Vec3(1));
    node.SetForward(GetNode().Forward());
    print->GetOrAdd<EffectAttachPool>().Init(nullptr, printStays, false);

    // The trail hangs on the body instead and moves along with it for its half second. Without a
    // path or that bone there is only the print.
    Node* center = _strPfxNamePath.empty() ? nullptr : GetNode().DeepFindChild("Bip001");
    SceneObject* trail = center ? pool->Instantiate(_strPfxNamePath) : nullptr;
    if (!trail) return;
    Attach(*trail, center);
    trail->GetOrAdd<EffectAttachPool>().Init(nullptr, trailStays, false);
}

// For a change of sight after the pieces were put on; the methods that attach them ask IsInSight
// for themselves.
void CActorObject::ShowPieces() {
    if (m_LordGo) m_LordGo->SetActive(IsInSight());
    for (const auto& piece : {mMinglun, mZhenFa})
        if (piece) piece->SetActive(IsInSight());
}

void CActorObject::ChangeHeroTitle(int id) {
    if (mVisiable && mHealth) mHealth->OnHeroTitleChange(id);
}
void CActorObject::ChangeFaction(int iCamp) {
    mFaction = iCamp;
    if (mHealth) mHealth->OnChangeFaction(iCamp);
}
void CActorObject::ChangeMonsterBelong(int nBelongType, int64_t nBelongID) {
    if (mHealth) mHealth->OnChangeBelong(nBelongType, nBelongID);
}

/// What the pieces cost goes back the way it came.
void CActorObject::TakeOffPieces() {
    DropMount();
    for (auto* piece : {&mRightWeapon, &mLeftWeapon, &mWing, &m_LordGo}) Replace(*piece, nullptr);
    // Not 0, because ChangeWeapon(0) still has to go through and load the default weapon. For
    // wings and lords 0 does mean none.
    mCurWeapon = -1;
    mCurWing = m_LordId = 0;
    ReleaseZhenFa();
    ReleaseFaBao();
    ReleaseMinglun();
    // The Release methods clear only the model ids. These have to be cleared as well, or the next
    // life would get nothing when it asks for the same piece.
    mCurFaBaoID = mCurMinglunID = 0;
    _FootPint.clear();
    _strPfxNamePath.clear();
}

void CActorObject::DescribeLooks(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::ChangeWeapon>()
        .Method<&CActorObject::ChangeWing>()
        .Method<&CActorObject::ChangeClothes>()
        .Method<&CActorObject::ChangeFaBao>()
        .Method<&CActorObject::ChangeLord>()
        .Method<&CActorObject::ChangeMinglun>()
        .Method<&CActorObject::ChangeZhenFa>()
        .Method<&CActorObject::FootPrintStye>()
        .Method<&CActorObject::LoadFootPrint>()
        .Method<&CActorObject::GetSkinnedMeshRenderer>()
        .Method<&CActorObject::GetMateialSetting>()
        .Method<&CActorObject::SetBones>()
        .Method<&CActorObject::MeterialSet>()
        .Method<&CActorObject::ChangeHeroTitle>()
        .Method<&CActorObject::ChangeFaction>()
        .Method<&CActorObject::ChangeMonsterBelong>()
        .Property<&CActorObject::IsWing>()
        .Property<&CActorObject::mCurFaBaoID>()
        .Property<&CActorObject::m_FootPrint>("FootPrint");
}

}  // namespace Orvex
