/*
 * Shows a mount on a single rig that is made on first use and afterwards only switched on and off.
 * The static functions reach it through CurModeShow and do nothing while there is none, except
 * ShowRideModel, which builds it. ShowModel swaps the mount and has its parent node placed by the
 * model's row. Act starts a clip and sets bFinishReturn, which FrameStep watches to bring the
 * mount back to its stand clip.
 */
#include "client/ui/preview/RideModelShow.h"

#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/RideDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/ui/preview/PreviewRig.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

void RideModelShow::ShowRideModel(int skin) {
    if (!CurModeShow) {
        SceneObject* rig = PreviewRig::MakeBelowWorld(PrefabPath);
        if (!rig) return;
        CurModeShow = rig->Get<RideModelShow>();
        // A rig without the component couldn't be reached again, so it is destroyed at once; the
        // next call tries anew.
        if (!CurModeShow) return engine::DestroyNow(*rig);
        rig->SurviveSceneLoads();
        CurModeShow->mCarmera = rig->GetFirstInTree<engine::Camera>(true);
    }
    CurModeShow->Owner().SetActive(true);
    CurModeShow->ShowModel(skin);
}

void RideModelShow::HideRideModel() {
    if (CurModeShow) CurModeShow->Owner().SetActive(false);
}

void RideModelShow::ShowModel(int skin) {
    // The same skin keeps its model and the turn that drags gave it; the flag only sees to it that
    // the mount stands once its present clip is over. On a fresh rig mCurID is 0, so skin 0 ends
    // here with no model.
    if (skin == mCurID) {
        if (PreviewRig::ClipsOf(mRide.Get())) bFinishReturn = true;
        return;
    }
    const std::string path = ConfigDataMgr::Instance().Ride().GetRideSkin(skin, true);
    auto original = path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return LogMgr::ErrorLog("加载坐骑失败 skin:{0} path:{1}", skin, path);
    // Set only after the load has succeeded: on failure the old mount stays, and asking for the
    // same skin tries again. It must also come before SetCfgPosition, which finds the row by it.
    mCurID = skin;
    PreviewRig::Remove(mRide);
    mRide = engine::Instantiate(original->Root());
    Attach(*mRide, ModelParent.Get());
    SetCfgPosition();
}

// Places ModelParent and not the mount, so the row's rotation also replaces whatever Rotate has
// added. Without a row the node stays where the last mount had it.
void RideModelShow::SetCfgPosition() {
    if (!CurModeShow) return;
    ConfigDataMgr& tables = ConfigDataMgr::Instance();
    if (const ConfigRow row = tables.Common().GetModelConfig(tables.Ride().GetModelID(mCurID)))
        PreviewRig::PlaceByRow(*ModelParent, row);
}

// Polls instead of queueing: while a clip plays the flag stays set, and the first frame with none
// playing starts the stand clip and clears it, so this happens once for each request.
void RideModelShow::FrameStep() {
    if (!bFinishReturn) return;
    auto* clips = PreviewRig::ClipsOf(mRide.Get());
    if (!clips || clips->IsPlaying()) return;
    clips->Play(mStandActionName);
    bFinishReturn = false;
}

void RideModelShow::Act(const std::string& name) {
    auto* clips = CurModeShow ? PreviewRig::ClipsOf(CurModeShow->mRide.Get()) : nullptr;
    if (!clips) return;
    clips->Play(name);
    CurModeShow->bFinishReturn = true;
}

void RideModelShow::ShowEnterAnimation() { Act(mEnterActionName); }

// While enter001 plays the request is dropped and not kept for later. During any other clip the
// idle clip is started, and Act arranges the return to standing.
void RideModelShow::ShowHorseActionAnimation() {
    auto* clips = CurModeShow ? PreviewRig::ClipsOf(CurModeShow->mRide.Get()) : nullptr;
    if (clips && !clips->IsPlaying(mEnterActionName)) Act(mIdleActionName);
}

void RideModelShow::Rotate(engine::Vec3 degrees) {
    if (CurModeShow && CurModeShow->Owner().IsActive()) PreviewRig::Turn(CurModeShow->ModelParent.Get(), degrees);
}

void RideModelShow::Describe(engine::TypeBuilder<RideModelShow>& type) {
    type.Field<&RideModelShow::ModelParent>()
        .Property<&RideModelShow::PrefabPath>()
        .Property<&RideModelShow::CurModeShow>()
        .Property<&RideModelShow::mCarmera>()
        .Method<&RideModelShow::ShowRideModel>()
        .Method<&RideModelShow::HideRideModel>()
        .Method<&RideModelShow::ShowEnterAnimation>()
        .Method<&RideModelShow::ShowHorseActionAnimation>()
        .Method<&RideModelShow::Rotate>()
        .Method<&RideModelShow::ShowModel>()
        .Method<&RideModelShow::SetCfgPosition>()
        .Method<&RideModelShow::GetHorseModel>();
}

}  // namespace Orvex
