#pragma once

#include <string>
#include <unordered_set>

#include "client/actors/ActorRef.h"
#include "engine/core/Ref.h"

namespace engine {
class ClipPlayer;
class Node;
struct ClipState;
}  // namespace engine

namespace Orvex {

struct SkillRow;

/// Plays an actor's actions, and loads the clips that its model lacks when they are first asked for.
class AnimationMgr {
public:
    void Init(CActorObject& actor);

    void PlayAction(const std::string& strAction, bool isCrossFade);
    /// Loads the clip when the model lacks it.
    bool IsHadAction(const std::string& strAction);
    /// Loads nothing.
    static bool IsHadAction(const std::string& strAction, engine::ClipPlayer* anim);
    bool AddAction(const std::string& strAction);
    void StopAction(const std::string& strAction);
    void StopAll();
    bool IsPlayingAction(const std::string& strAction) const;

    // Seconds; 0 for what can't be played.
    float GetActionLength(const std::string& strAction);
    float GetLeftActionTime(const std::string& strAction) const;
    float GetCurActionTime(const std::string& strAction) const;
    void SetActionTime(const std::string& strAction, float timeValue);

    void SetActionSpeed(const std::string& strAction, float speed);
    /// A boss has a speed of its own for normal attacks.
    void SetSkillActionSpeed(const std::string& strAction, float speed, const SkillRow* skillDesc);
    const std::string& GetCurPlayAction() const { return m_curActionName; }

    // For models whose upper and lower body are animated apart; else none.
    engine::Ref<engine::Node> upperPart, basePart;

private:
    /// Null without such a clip.
    engine::ClipState* State(const std::string& strAction) const;

    engine::Ref<engine::ClipPlayer> m_Animation;
    ActorRef m_AnimationActor;
    std::string m_curActionName;
    std::unordered_set<std::string> m_missing;  // clips that were looked for in vain in this life
};

}  // namespace Orvex
