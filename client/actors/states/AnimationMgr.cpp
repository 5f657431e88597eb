/*
 * Plays, times and speeds up an actor's clips by name, and fetches clips that its model lacks.
 * Init ties it to an actor and that actor's player and has to come before the rest. PlayAction and
 * GetActionLength go through IsHadAction, which tries AddAction when the player doesn't know the
 * name. The getters and setters for time and speed work on the clip's state in the player, found
 * by State.
 */
#include "client/actors/states/AnimationMgr.h"

#include "client/actors/entity/CActorObject.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "engine/animation/ClipPlayer.h"

namespace Orvex {

namespace {

constexpr float fade = 0.1f;

void Play(engine::ClipPlayer& player, const std::string& action, bool isCrossFade) {
    isCrossFade ? player.CrossFade(action, fade) : player.Play(action);
}
// Null also when the part has no player of its own; the callers then turn to the player of the
// whole body.
engine::ClipPlayer* PlayerOf(const engine::Ref<engine::Node>& part) {
    return part ? part->Owner().Get<engine::ClipPlayer>() : nullptr;
}

/// Null for no folder.
engine::AssetPtr<engine::Clip> LoadClip(const std::string& folder, const std::string& action) {
    return folder.empty() ? nullptr : CoreEntry::gResLoader()->Load<engine::Clip>(folder + "/" + action);
}

}  // namespace

void AnimationMgr::Init(CActorObject& actor) {
    m_AnimationActor = actor;
    m_Animation = actor.Owner().Get<engine::ClipPlayer>();
    m_curActionName.clear();
    // Names that failed for the previous actor may exist for this one, so they are tried again.
    m_missing.clear();
}

bool AnimationMgr::IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) {
    return anim && !strAction.empty() && anim->Has(strAction);
}
bool AnimationMgr::IsHadAction(const std::string& strAction) {
    engine::ClipPlayer* upper = PlayerOf(upperPart);
    return IsHadAction(strAction, upper ? upper : m_Animation.Get()) || AddAction(strAction);
}

bool AnimationMgr::AddAction(const std::string& strAction) {
    // A name that failed once is refused here, which spares a new search of the folders on each
    // request.
    if (strAction.empty() || !m_Animation || !m_AnimationActor || m_missing.contains(strAction)) return false;
    if (m_Animation->Has(strAction)) return true;
    ConfigRow model = ConfigDataMgr::Instance().Common().GetModelConfig(m_AnimationActor->m_resID);
    std::string folder = model.Get<std::string>("animationPath"), skeleton = model.Get<std::string>("skl");
    // Cuts the skeleton's path down to its folder: "a/b/c" becomes "a/b". A path without a slash
    // becomes empty, and LoadClip then finds nothing.
    skeleton.resize(skeleton.find('/') == std::string::npos ? 0 : skeleton.rfind('/'));
    auto clip = LoadClip(folder, strAction);
    // The model's own animation folder goes first; the skeleton's folder is just the fallback.
    if (!clip) clip = LoadClip(skeleton, strAction);
    if (!clip) {
        m_missing.insert(strAction);
        return false;
    }
    // The player gets a copy under the action's name, which is the name that Has, Play and State
    // go by.
    m_Animation->Add(clip->Copy(strAction), strAction);
    return true;
}

void AnimationMgr::PlayAction(const std::string& strAction, bool isCrossFade) {
    // An unknown action changes nothing: the running clip and the current name stay.
    if (!IsHadAction(strAction)) return;
    m_curActionName = strAction;
    if (engine::ClipPlayer* upper = PlayerOf(upperPart)) {
        Play(*upper, strAction, isCrossFade);
        engine::ClipPlayer* base = PlayerOf(basePart);
        // The lower body joins in only if it has the clip already. This form of IsHadAction loads
        // nothing, and a lack here doesn't stop the upper body.
        if (IsHadAction(strAction, base)) Play(*base, strAction, isCrossFade);
    } else if (m_Animation) {
        Play(*m_Animation, strAction, isCrossFade);
    }
}

void AnimationMgr::StopAction(const std::string& strAction) {
    if (m_Animation) m_Animation->Stop(strAction);
}
void AnimationMgr::StopAll() {
    if (m_Animation) m_Animation->Stop();
}
bool AnimationMgr::IsPlayingAction(const std::string& strAction) const {
    return m_Animation && m_Animation->IsPlaying(strAction);
}

// Null without a player, for an empty name or for an unknown clip, so callers must check it.
engine::ClipState* AnimationMgr::State(const std::string& strAction) const {
    return m_Animation && !strAction.empty() ? m_Animation->State(strAction) : nullptr;
}

float AnimationMgr::GetActionLength(const std::string& strAction) {
    // Asking for a length may load the clip, since the state exists only once the player has it.
    if (!m_Animation || !IsHadAction(strAction)) return 0;
    engine::ClipState* state = State(strAction);
    return state ? state->Length() : 0;
}
// Counted in the clip's own time, whatever its speed: a clip of 2 seconds that stands at 0.5 has
// 1.5 left, though at double speed that passes in 0.75. Unlike GetActionLength it loads nothing.
float AnimationMgr::GetLeftActionTime(const std::string& strAction) const {
    engine::ClipState* state = State(strAction);
    return state ? state->Length() - state->time : 0;
}
float AnimationMgr::GetCurActionTime(const std::string& strAction) const {
    engine::ClipState* state = State(strAction);
    return state ? state->time : 0;
}
void AnimationMgr::SetActionTime(const std::string& strAction, float timeValue) {
    // No player or no name is passed over silently; a name that the player doesn't know is logged.
    if (!m_Animation || strAction.empty()) return;
    if (engine::ClipState* state = State(strAction))
        state->time = timeValue;
    else
        LogMgr::Log("SetActionTime:{0}", strAction);
}
void AnimationMgr::SetActionSpeed(const std::string& strAction, float speed) {
    if (!m_Animation || strAction.empty()) return;
    if (engine::ClipState* state = State(strAction))
        state->speed = speed;
    else
        LogMgr::Log("SetActionSpeed:{0}", strAction);
}
void AnimationMgr::SetSkillActionSpeed(const std::string& strAction, float speed, const SkillRow* skillDesc) {
    // Only a boss's normal attack is scaled: a speed of 1.2 with a scale of 1.5 becomes 1.8.
    // Without a skill row the speed is passed on as it is.
    bool isBoss = m_AnimationActor && m_AnimationActor->m_ActorType == AT_BOSS;
    if (isBoss && skillDesc && skillDesc->showtype == SST_NORMAL_ATTACK)
        speed *= m_AnimationActor->NormalAttackSpeedScale;
    SetActionSpeed(strAction, speed);
}

}  // namespace Orvex
