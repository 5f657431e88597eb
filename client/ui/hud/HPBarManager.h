#pragma once

#include <map>
#include <vector>

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/ui/hud/TalkTipPet.h"
#include "engine/core/World.h"

namespace Orvex {

class CPetObject;

/// What floats over the actors' heads. So far the bubble in which the player's own pet talks.
class HPBarManager final : public engine::WorldModule {
public:
    static HPBarManager& Instance() { return engine::World::Current().Module<HPBarManager>(); }

    explicit HPBarManager(engine::World&) {}
    HPBarManager(const HPBarManager&) = delete;

    /// Once, when the role's messages are bound.
    void RegisterGameEventListener();
    /// Made at first use; null while its template is missing.
    engine::Node* HPBarRoot();

    void OnCreatePetTalk(CPetObject& pet);
    void OnDestroyPetTalk(CPetObject& pet);
    void RemoveAllTalk();

    // Seconds from one talk to the next, and how long one lasts.

    int TalkGap() { return Timing(mTalkGap, "val1"); }
    int TalkDuration() { return Timing(mTalkDuration, "val2"); }

private:
    void OnBeginLoadScene(GameEvent, EventParameter*) { RemoveAllTalk(); }
    TalkTipPet* GetPetTalk();
    void Keep(TalkTipPet& bubble);
    static int Timing(int& known, const char* column);

    engine::Ref<engine::SceneObject> m_HPBarRoot;
    std::vector<engine::Ref<TalkTipPet>> mCachePetTalk;   // free ones
    std::map<int64_t, engine::Ref<TalkTipPet>> mPetTalk;  // by the pet's server id
    int mTalkGap = 0, mTalkDuration = 0;                  // 0: not read yet
};

}  // namespace Orvex
