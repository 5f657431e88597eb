/*
 * Starts, stops and times the clips of an actor's body and plays its sounds. PlayAction is the
 * core: it drops requests that would disturb a fight or an idle clip, then swaps the action for
 * its saddle or flight form through the table below and moves the mount or wing along. The
 * remaining clip calls pass to m_AnimationMgr and do nothing, or return false, 0 or an empty
 * string, while there is none. Sound goes through two sources, and DescribeActions lists what
 * scripts may call.
 */
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AnimationMgr.h"
#include "client/core/CoreEntry.h"
#include "client/world/sound/SoundClipMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

using P = StateParameter;

/// The form of an action for riders and for who flies, and what the mount or the wing does meanwhile.
struct Form {
    // The name as the caller asks for it; PlayAction compares it with the request by its text.
    const char* action;
    // A null mount, like a null wing below, leaves that part in the clip it is playing.
    const char *riding, *mount;
    const char *flying, *wing;
};
// PlayAction takes the first row whose action matches. An action without a row keeps its own name
// in the saddle and in the air too, and the mount or wing is then not touched.
constexpr Form forms[] = {
    {P::ANI_NAME_STAND, P::ANI_NAME_MOUNT_STAND, "stand", P::ANI_NAME_FLY_STAND, "stand"},
    {P::ANI_NAME_STAND_ATTACK, P::ANI_NAME_MOUNT_STAND, "stand", P::ANI_NAME_FLY_STAND, "stand"},
    {P::ANI_NAME_RUN, P::ANI_NAME_MOUNT_RUN, "run", P::ANI_NAME_FLY_RUN, "run"},
    {P::ANI_NAME_RUN_ATTACK, P::ANI_NAME_MOUNT_RUN, "run", P::ANI_NAME_FLY_RUN, "run"},
    {"hit001", P::ANI_NAME_MOUNT_BEHIT, nullptr, P::ANI_NAME_FLY_BEHIT, "run"},
    // Stunned and lying: who rides stays in the saddle.
    {"hit014", P::ANI_NAME_MOUNT_STAND, "stand", "hit014", nullptr},
    {"hit011", P::ANI_NAME_MOUNT_STAND, "stand", "hit011", nullptr},
};

// Does nothing for a null clip or a part without a ClipPlayer, so callers can hand over table
// entries unchecked.
void MoveAlong(engine::SceneObject& part, const char* clip) {
    if (auto* player = part.Get<engine::ClipPlayer>(); player && clip) player->CrossFade(clip);
}

}  // namespace

void CActorObject::PlayAction(const std::string& strAction, bool isCrossFade) {
    if (!m_AnimationMgr) return;
    bool isStand = strAction == P::ANI_NAME_STAND;
    // While attacking or collecting, the actor ignores both standing actions, which would cut the
    // running clip short, and does not restart an action that is already playing. Another action,
    // such as a run, still gets through.
    if (ACTOR_STATE state = curActorState(); state == AS_ATTACK || state == AS_COLLECT) {
        if (isStand || strAction == P::ANI_NAME_STAND_ATTACK) return;
        if (strAction == m_curActionName && IsPlayingAction(strAction)) return;
    }
    // A request to stand would break off an idle clip, so it waits until "idle" has ended.
    if (isStand && m_curActionName == "idle" && IsPlayingAction(m_curActionName)) return;

    // Points into strAction or into the constant table; the text is copied when m_curActionName is
    // set.
    const char* name = strAction.c_str();
    bool flies = mWing && m_IsInFly;
    for (const Form& form : forms) {
        if (strAction != form.action || !(IsRiding() || flies)) continue;
        // Riding wins over flying. For "hit014" a rider's body plays the mounted stand and the
        // mount fades to "stand", while a flier's body plays "hit014" itself and the wing goes on
        // as before.
        name = IsRiding() ? form.riding : form.flying;
        IsRiding() ? MoveAlong(*mMount, form.mount) : MoveAlong(*mWing, form.wing);
        break;
    }
    // Holds the form that is really played, not the action asked for, so later comparisons see the
    // saddle or flight name.
    m_curActionName = name;
    m_AnimationMgr->PlayAction(m_curActionName, isCrossFade);
}

void CActorObject::StopAction(const std::string& strAction) {
    if (m_AnimationMgr) m_AnimationMgr->StopAction(strAction);
}
void CActorObject::StopAll() {
    if (m_AnimationMgr) m_AnimationMgr->StopAll();
}
bool CActorObject::IsPlayingAction(const std::string& strAction) const {
    return m_AnimationMgr && m_AnimationMgr->IsPlayingAction(strAction);
}
bool CActorObject::IsHadAction(const std::string& strAction) const {
    return m_AnimationMgr && m_AnimationMgr->IsHadAction(strAction);
}
// Asks about the player handed in; this actor's own manager plays no part.
bool CActorObject::IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) {
    return AnimationMgr::IsHadAction(strAction, anim);
}
// A 0 may also mean that there is no animation manager yet, as in the two methods below.
float CActorObject::GetActionLength(const std::string& strAction) const {
    return m_AnimationMgr ? m_AnimationMgr->GetActionLength(strAction) : 0;
}
float CActorObject::GetLeftActionTime(const std::string& strAction) const {
    return m_AnimationMgr ? m_AnimationMgr->GetLeftActionTime(strAction) : 0;
}
float CActorObject::GetCurActionTime(const std::string& strAction) const {
    return m_AnimationMgr ? m_AnimationMgr->GetCurActionTime(strAction) : 0;
}
std::string CActorObject::GetCurPlayAction() const {
    return m_AnimationMgr ? m_AnimationMgr->GetCurPlayAction() : std::string();
}
void CActorObject::SetActionSpeed(const std::string& strAction, float speed) {
    if (m_AnimationMgr) m_AnimationMgr->SetActionSpeed(strAction, speed);
}
// The skill row has no influence. Scripts get SetActionSpeed under this name and so pass no row.
void CActorObject::SetSkillActionSpeed(const std::string& strAction, float speed, const SkillRow*) {
    SetActionSpeed(strAction, speed);
}
void CActorObject::SetActionTime(const std::string& strAction, float timeValue) {
    if (m_AnimationMgr) m_AnimationMgr->SetActionTime(strAction, timeValue);
}

// The toggle silences new sounds only. StopSound and StopSound2 ignore it, so a sound that began
// earlier can still be stopped after the toggle went off.
void CActorObject::PlaySound(const std::string& strClip) {
    if (CoreEntry::cfg_bEaxToggle) CoreEntry::SoundEffectMgr().PlaySoundEffect(this, m_audioSource.Get(), strClip);
}
void CActorObject::PlaySound2(const std::string& strClip) {
    if (CoreEntry::cfg_bEaxToggle) CoreEntry::SoundEffectMgr().PlaySoundEffect(this, m_audioSourceBody.Get(), strClip);
}
void CActorObject::StopSound() {
    if (m_audioSource) m_audioSource->Stop();
}
void CActorObject::StopSound2() {
    if (m_audioSourceBody) m_audioSourceBody->Stop();
}
// Answers for m_audioSource alone; a sound on m_audioSourceBody does not count.
bool CActorObject::IsPlayingSound() const { return m_audioSource && m_audioSource->IsPlaying(); }

void CActorObject::DescribeActions(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::PlayAction, true>()
        .Method<&CActorObject::StopAction>()
        .Method<&CActorObject::StopAll>()
        .Method<&CActorObject::IsPlayingAction>()
        .Method<engine::Overload<const std::string&>(&CActorObject::IsHadAction)>()
        .Method<engine::Overload<const std::string&, engine::ClipPlayer*>(&CActorObject::IsHadAction)>()
        .Method<&CActorObject::GetActionLength>()
        .Method<&CActorObject::GetLeftActionTime>()
        .Method<&CActorObject::GetCurActionTime>()
        .Method<&CActorObject::GetCurPlayAction>()
        .Method<&CActorObject::SetActionSpeed>()
        .Method<&CActorObject::SetActionSpeed>("SetSkillActionSpeed")
        .Method<&CActorObject::SetActionTime>()
        .Method<&CActorObject::PlaySound>()
        .Method<&CActorObject::PlaySound2>()
        .Method<&CActorObject::StopSound>()
        .Method<&CActorObject::StopSound2>()
        .Method<&CActorObject::IsPlayingSound>()
        .Property<&CActorObject::m_audioSource>("AudioSource1")
        .Property<&CActorObject::m_audioSourceBody>("AudioSourceBody");
}

}  // namespace Orvex
