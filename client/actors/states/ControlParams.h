#pragma once

#include <cstdint>
#include <memory>

#include "client/actors/ActorRef.h"
#include "client/actors/states/TimerStateParam.h"

namespace engine {
template <class T>
class TypeBuilder;
}

/// What the control effects bring: the actor keeps the latest of each, its states read them. Times are milliseconds.
namespace Orvex {

struct StateParameter;

/// Forbids an actor some of its actions, by kind (`iState`):
///   0 nothing               5 normal attacks                      8 out of control, lying
///   1 out of control        6 out of control until the next hit   9 out of control, thrown away from `originalActor`
///   2 frozen                7 all skills but normal attacks      10 all skills
///   4 running
struct LimitParam : TimerStateParam {
    bool bStopActor = false;
    int64_t buffid = 0;      // instance of the buff that a hit removes (kind 6)
    ActorRef originalActor;  // who threw the actor
    float param = 0;         // and how far

    /// Whether the limit lets the request pass.
    bool TestCanDo(const StateParameter& request) const;
    static void Describe(engine::TypeBuilder<LimitParam>& type);
};
using LimitParamPtr = std::shared_ptr<LimitParam>;

/// Each step of the flight is that long.
struct FearParam : TimerStateParam {
    float minDistance = 0, maxDistance = 0;
    static void Describe(engine::TypeBuilder<FearParam>& type);
};
using FearParamPtr = std::shared_ptr<FearParam>;

struct SheepParam : TimerStateParam {
    int iResID = 0;  // model of the animal
    static void Describe(engine::TypeBuilder<SheepParam>& type);
};
using SheepParamPtr = std::shared_ptr<SheepParam>;

struct DizzyParam {
    float keepTime = 0;
    int64_t buffid = 0;  // instance of the buff that brought it
    static void Describe(engine::TypeBuilder<DizzyParam>& type);
};

struct DisarmParam {
    float keepTime = 0;
    int iState = 0;
    static void Describe(engine::TypeBuilder<DisarmParam>& type);
};

}  // namespace Orvex
