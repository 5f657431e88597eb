#pragma once

#include <unordered_map>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/actors/states/BuffData.h"
#include "engine/core/Component.h"

namespace Orvex {

class EventParameter;
enum GameEvent : int;

/// Brings the server's buffs to their actors, and keeps those whose actor isn't there yet.
class BuffMgr final : public engine::Component {
public:
    void AddBuff(const BuffData& buffData, CActorObject* TargetObj);
    void RemoveBuff(int64_t buffId, CActorObject* TargetObj);
    /// Only instance, life, count and parameters are filled in.
    void UpdateBuff(const BuffData& buff);
    /// Gives waiting buffs to actors that have come meanwhile.
    void CheckCacheBuff();
    void OnSceneBegin(GameEvent ge, EventParameter* parameter);

    void OnStart() override;
    void FrameStep() override;

private:
    void OnObjectLeaves(GameEvent ge, EventParameter* parameter);
    void Cache(const BuffData& buffData);

    static constexpr float TimeGap = 0.2f;

    std::unordered_map<int64_t, ActorRef> buffList;  // who carries which instance
    std::vector<BuffData> cacheBuff;
    float mLastTime = 0;
};

}  // namespace Orvex
