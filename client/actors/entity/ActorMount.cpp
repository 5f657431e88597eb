/*
 * Seats an actor on a mount model and takes it off again. MountRide has LoadMount build the model
 * when the skin changes, starts matching animations on both and hangs the actor's "DM_mount" bone
 * on the mount's back node. GetDownHorse brings the bone back and only hides the model, so the
 * same skin can be mounted again without loading. The bone, the model, its back node and the
 * current skin are shared by these steps, and the bone has to leave the mount before the model is
 * destroyed.
 */
#include "client/actors/HungEffect.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/actors/states/TranformMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/RideData.h"
#include "client/world/MapMgr.h"
#include "client/world/effects/EntityShadow.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr int mountKind = 11;
constexpr float shadowSize = 4.8f;

int MountModel(int skin) { return ConfigDataMgr::Instance().Ride().GetModelID(skin); }

}  // namespace

// The local player keeps the normal models even where everybody else is shown with the PvP ones.
bool CActorObject::ShowsPvpModels() const { return !IsLocalPlayer() && MapMgr::Instance().IsPKShow(); }

bool CActorObject::IsInMorph() const {
    auto morphs = CoreEntry::gMorphMgr();
    return morphs && morphs->IsInMorph(serverID);
}

// Makes the mount for a skin, but seats nobody. Asked for the skin that is already loaded, it
// returns at once, so mounting again after GetDownHorse plays no sound either. When it fails,
// mMount is null and mCurRideSkin is -1, which is why MountRide checks the outcome.
void CActorObject::LoadMount(int skin) {
    if (mMount && skin == mCurRideSkin) return;
    if (!mSelfBone) mSelfBone = GetNode().FindChild("DM_mount");
    DropMount();
    if (!mSelfBone) return;
    bool isPvp = ShowsPvpModels();
    std::string path = ConfigDataMgr::Instance().Ride().GetRideSkin(skin, false);
    if (isPvp) path = CommonTools::AddPvpPostfix(path);
    // An empty path and a failed load both lead to the default mount model.
    auto original = path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
    if (!original)
        original = ActorLoader::LoadModelTemplate(CommonTools::GetDefaultModelId(mountKind, 0), false, isPvp);
    if (!original) return;

    mCurRideSkin = skin;
    mCurRideSound = ConfigDataMgr::Instance().Ride().GetRideSound(skin);
    mRideTime = engine::Now();
    mMount = engine::Instantiate(original->Root(), &GetNode());
    mMount->GetNode().ResetLocal();
    mMountBack = mMount->GetNode().DeepFindChild("Horse_E_back");
    if (!mMountBack) {
        LogMgr::LogError("坐骑没有\"E_back\"节点，用根节点代替 skin:{0}", skin);
        // MountRide needs some node to hang the bone on, so the root has to do.
        mMountBack = mMount->GetNode();
    }
    SetShadow(*mMount, MountModel(skin), shadowSize);
    if (IsLocalPlayer()) CoreEntry::gAudioMgr()->PlayUISound(mCurRideSound, mMount.Get());
}

// Skin 0 means getting down. Riding skin 5 and asked for 7, the actor first gets down, then
// LoadMount replaces the model; asked for 5 again, nothing happens. During a morph even a request
// to get down is ignored.
void CActorObject::MountRide(int skin) {
    if (IsInMorph()) return;
    if (skin == 0) return GetDownHorse();
    if (IsRiding()) {
        if (skin == mCurRideSkin) return;
        GetDownHorse();
    }
    mOnHorse = true;
    LoadMount(skin);
    if (!mMount || !mSelfBone) {
        mOnHorse = false;
        return;
    }
    ACTOR_STATE state = curActorState();
    bool runs = state == AS_RUN || state == AS_RUN_ATTACK;
    // A mount kept from the last ride is still inactive here. It is switched on for its clip to
    // start, and mShowHorse decides at the end whether it stays visible.
    mMount->SetActive(true);
    SetShadow(*mMount, MountModel(skin), shadowSize);
    if (auto* clips = mMount->Get<engine::ClipPlayer>()) clips->Play(runs ? "run" : "stand");
    PlayAction(runs ? StateParameter::ANI_NAME_MOUNT_RUN : StateParameter::ANI_NAME_MOUNT_STAND);
    mSelfBone->SetParent(mMountBack.Get(), false);
    mSelfBone->ResetLocal();
    if (mHealth) mHealth->OnNodeChange(Owner(), "Wing_E_top");
    if (IsLocalPlayer()) ShowEffectAt("Effect/zuoqi/Mount_vfx", GetPosition(), 2.5f);
    mMount->SetActive(mShowHorse);
}

// The riding flag falls even when a story animation leaves the actor seated.
void CActorObject::GetDownHorse() {
    mOnHorse = false;
    ACTOR_STATE state = curActorState();
    // A story's animation keeps the seat.
    if (!mMount || state == AS_STORY_PLAY_ANIM || state == AS_STORY_PLAY_ANIM_LOOP) return;
    mMount->SetActive(false);
    SetShadow(*mMount, MountModel(mCurRideSkin), shadowSize);
    LeaveSaddle();
    PlayStance();
    if (mHealth) mHealth->OnNodeChange(Owner(), "E_top");
}

void CActorObject::PlayStance() {
    switch (curActorState()) {
        case AS_RUN:
            return PlayAction(StateParameter::ANI_NAME_RUN);
        case AS_RUN_ATTACK:
            return PlayAction(StateParameter::ANI_NAME_RUN_ATTACK);
        case AS_STAND_ATTACK:
            return PlayAction(StateParameter::ANI_NAME_STAND_ATTACK);
        case AS_DEATH:  // killed in the saddle
            return PlayAction(StateParameter::ANI_NAME_DIE);
        default:
            PlayAction(StateParameter::ANI_NAME_STAND);
    }
}

// Does nothing if the bone already hangs on the actor's own node, so GetDownHorse and a later
// DropMount can both call it.
void CActorObject::LeaveSaddle() {
    if (!mSelfBone || mSelfBone->Parent() == &GetNode()) return;
    mSelfBone->SetParent(&GetNode(), false);
    mSelfBone->ResetLocal();
}

// The bone is a child of the mount while riding and would go down with it, hence LeaveSaddle comes
// first.
void CActorObject::DropMount() {
    LeaveSaddle();
    if (mMount) engine::Destroy(*mMount);
    mMount = nullptr;
    mMountBack = nullptr;
    mCurRideSkin = -1;
}

// Asks for a mount only if the rest of an automatic route is long enough; map 0 stands for a route
// that doesn't lead on to another map. In a fight no request is sent, and m_RideOnOutFight keeps
// the wish instead.
void CActorObject::ReqRideHorse() {
    if (!m_AutoPathFind) return;
    const auto& route = CrossScenePathFinder::Instance();
    const std::vector<Vec3> way = GetRestPathPos();
    if (way.empty() || !RideData::CheckMountDistance(route.LeadsOn() ? route.TargetMapID : 0, way.back())) return;
    if (!m_IsInFight) RideData::Instance().SendChangeRideStateRequest(1);
    m_RideOnOutFight = m_IsInFight;
}

void CActorObject::MountRun() {
    if (!mMount) return;
    if (auto* clips = mMount->Get<engine::ClipPlayer>()) clips->CrossFade("run");
}

// The given size is the last resort: a row for the model goes first, then row 0. If neither
// exists, the 4.8 that MountRide passes stays. A model without a configuration leaves both size
// and layer untouched.
void CActorObject::SetShadow(engine::SceneObject& go, int modelID, float cameraSize) {
    auto& common = ConfigDataMgr::Instance().Common();
    if (!common.GetModelConfig(modelID)) return;
    auto takeSize = [&](int model) {
        ConfigRow row = common.GetShadowConfig(model);
        if (!row) row = common.GetShadowConfig(0);
        if (row) cameraSize = row.Get<float>("size");
    };
    if (IsRiding()) takeSize(MountModel(mCurRideSkin));
    // Comes after the mount's size so that a morph wins over it.
    if (auto morphs = CoreEntry::gMorphMgr(); morphs && morphs->IsMorphing()) takeSize(modelID);
    if (m_blodShadow) m_blodShadow->SetSize(cameraSize);
    SetShadowLayer(go, modelID, IsLocalPlayer() ? "mainplayer" : "player");
}

void CActorObject::DescribeMount(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::MountRide>()
        .Method<&CActorObject::MountRide>("FuckHorse")  // as older scripts call it
        .Method<&CActorObject::GetDownHorse>()
        .Method<&CActorObject::LoadMount>()
        .Method<&CActorObject::ReqRideHorse>()
        .Method<&CActorObject::MountRun>()
        .Method<&CActorObject::SetShadow>()
        .Property<&CActorObject::IsRiding>()
        .Property<&CActorObject::mMount>()
        .Property<&CActorObject::mCurRideSkin>();
}

}  // namespace Orvex
