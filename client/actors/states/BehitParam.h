#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/core/ActorType.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

enum DamageDisplayType : int {
    DDT_NORMAL = 1,
    DDT_DOUBLE,
    DDT_IMMUNE,
    DDT_MISS,
    DDT_SUCK,
    DDT_BONCE,
    DDT_BUFF,  // without a hit reaction
};

/// Who hit whom with what.
struct DamageParam {
    int skillID = 0;
    int Flags = 0;
    int DamagaType = 0;
    int Damage = 0;
    bool IsClient = true;  // worked out here; false: reported by the server
    ActorRef attackActor, behitActor;
    int weight = 0;  // above 0: in place of the skill's own
    bool isNotUseCurveMove = false;
};

/// One hit as the actor that it hits gets it.
struct BehitParam {
    int hp = 0;  // negative: healed
    DamageDisplayType displayType = DDT_NORMAL;
    std::optional<DamageParam> damgageInfo;

    void clean() { damgageInfo.reset(); }

    static void Describe(engine::TypeBuilder<BehitParam>& type);
};
using BehitParamPtr = std::shared_ptr<BehitParam>;

/// How a move along a clip's curve treats those in its way.
struct CurveMoveParam {
    bool isCarryOffTarget = false, isStopForTarget = false;
    std::vector<ActorType> aimActorTypeList;
};

}  // namespace Orvex
