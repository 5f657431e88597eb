#pragma once

#include <string>
#include <vector>

#include "client/actors/states/IActorState.h"
#include "engine/math/Math.h"

namespace Orvex {

struct SkillRow;

/// How an actor reacts to a hit. It steps whatever the current state is, since the server's knock-backs slide everyone.
class BehitState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_BEHIT;

    struct ActionAndTime {
        std::string strAction;
        float needTime = 0;  // the clip's length
    };
    /// A reaction. Times are seconds.
    struct BehitInfo {
        std::vector<ActionAndTime> strActionArry;
        float NonControlTime = 0;
        float hitDistance = 0, moveDistance = 0, moveTime = 0, exitStateTime = 0;
        bool isInSky = false;
    };

    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;

    /// Launches, knocks down and breaks the actor's skill on the way, as the hit's display record says.
    BehitInfo GetBeHitInfo(int skillID);
    void ExitBehitState();
    /// Slides the actor from where it is. Gives back `backTime`, or 0 when nothing moves.
    float OnBehitMove(float backDistance, float backTime, engine::Vec3 vDest, engine::Vec3 vDir, float nSpeed);
    /// The slide ends where it is.
    void StopHitMove() { m_bHitBack = false; }
    /// The sound alone; heard when one of the two is the local player.
    void PlayBehitSound(CActorObject* BeHitActor, CActorObject* AttackActor, const SkillRow* skillDesc);
    void NonControlEnd();
    void RecoverShader();
    void RemoveShader();

    CActorObject* AttackerActor() const;
    bool m_isHitDownState = false;

    void OnDisabled() override;

private:
    void DoBehitEx();
    void UpdateHitMove();

    int m_curSkillID = 0;
    ActorRef m_attack;
    float exitStateTime = 0;
    int m_uuid = -1;  // of the curve move that the reaction started

    // The slide of a knock-back.
    bool m_bHitBack = false;
    engine::Vec3 m_backSrcPos{0}, m_backDir{0};
    float m_backDistance = 0;
    float m_backSpeed = 10;  // units a second
    double m_backBeginTime = 0;
};

}  // namespace Orvex
