/*
 * Keeps what cut-scenes share beyond a single clip: the signal of their end, the effects they hung
 * on actors, and how often a role saw a sequence. A boss announcement runs through the living
 * triggers, and each hands the sequence beside it to the count limit, which decides whether it
 * plays. That path is open only after CheckRegister was called. Effects are recorded by actor
 * number and destroyed when replaced, when the story ends or when their actor goes.
 */
#include "client/world/cutscene/StoryTools.h"

#include "client/actors/entity/CActorObject.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerUtil.h"
#include "client/net/game/Hear.h"
#include "engine/core/Describe.h"
#include "engine/io/Settings.h"

namespace Orvex {

using engine::SceneObject;

void PlayableEvent::OnCreated() { playableDirector = Owner().Get<engine::TimelinePlayer>(); }

void PlayableEvent::PlayFinished() {
    // Without a timeline player found at creation nobody is told.
    if (playableDirector) playbackFinished(*playableDirector);
}

void PlayableEvent::Describe(engine::TypeBuilder<PlayableEvent>& type) {
    type.Property<&PlayableEvent::playableDirector>().Method<&PlayableEvent::PlayFinished>();
}

bool StoryMgr::IsMoveTo(engine::Vec3 pos0, engine::Vec3 pos1) {
    constexpr float near = 0.1f, step = 1;
    const engine::Vec3 way = pos1 - pos0;
    // Height is judged more loosely than the flat distance. With 0.05 along x and 0.8 in height
    // the length is about 0.8, too far for the first test, yet the second holds; with 1.2 in
    // height both fail.
    return glm::length(way) <= near || (glm::length(engine::Vec2(way.x, way.z)) <= near && std::abs(way.y) <= step);
}

void StoryMgr::Describe(engine::TypeBuilder<StoryMgr>& type) {
    type.Property<&StoryMgr::IsInStory>().Method<&StoryMgr::IsMoveTo>();
}

StoryCommonDataPool::StoryCommonDataPool(engine::World&) {
    Hear<&StoryCommonDataPool::DataClear>(GE_CC_StoryEnd, this);
}

void StoryCommonDataPool::AddActorEffectRecord(int configId, SceneObject& effect) {
    // Overwriting the reference alone would leave the old effect in the scene with nobody to end
    // it. The effect already recorded under this number must not be passed again, as it would be
    // destroyed here.
    RemoveActorEffectRecord(configId);
    m_EffectRecords[configId] = effect;
}

void StoryCommonDataPool::RemoveActorEffectRecord(int configId) {
    // An unknown number gives an empty handle, and a known one may refer to an effect that is
    // already gone; hence both tests.
    auto record = m_EffectRecords.extract(configId);
    if (record && record.mapped()) engine::Destroy(*record.mapped());
}

void StoryCommonDataPool::ClearActorEffectRecords() {
    // The map is emptied first, so that a destruction that calls back in here can't disturb the
    // loop.
    for (const auto& [id, effect] : std::exchange(m_EffectRecords, {}))
        if (effect) engine::Destroy(*effect);
}

void StoryCommonDataPool::OnActorGone(const CActorObject& actor) {
    std::erase_if(Instance().m_EffectRecords, [&](const auto& record) {
        const auto& effect = record.second;
        // Goes by the scene tree, not by number. Records whose effect is gone are dropped as well,
        // whoever's they were.
        if (effect && !effect->GetNode().IsBelow(actor.GetNode())) return false;
        if (effect) engine::DestroyNow(*effect);  // the body may be another's in this very frame
        return true;
    });
}

std::string StoryPlayCountSave::GetKeyName() const {
    // Role 42 and the story "Intro" give "42-StoryPlayCount-Intro". Sequences with the same
    // StoryName share a count.
    return std::to_string(PlayerUtil::CurRoleID()) + "-" + KeyTag + StoryName;
}
int StoryPlayCountSave::Get() const { return engine::Settings::Current().GetInt(GetKeyName(), 0); }
void StoryPlayCountSave::Set(int v) {
    engine::Settings::Current().SetInt(GetKeyName(), v);
    engine::Settings::Current().Save();
}

void StoryPlayCountSave::PlayWithCountLimit(engine::Sequencer& sequence) {
    // A sequence without this component has no limit.
    if (auto* count = sequence.Owner().Get<StoryPlayCountSave>()) {
        if (count->Get() > 0) return;
        // Counted before it plays: one that is broken off counts as seen.
        count->Set(1);
    }
    sequence.Play();
}

void StoryPlayCountSave::Describe(engine::TypeBuilder<StoryPlayCountSave>& type) {
    type.Field<&StoryPlayCountSave::StoryName>()
        .Method<&StoryPlayCountSave::Get>()
        .Method<&StoryPlayCountSave::Set>()
        .Method<&StoryPlayCountSave::PlayWithCountLimit>();
}

void StoryTriggerOnBossBorn::OnCreated() { triggerList.emplace_back(this); }
void StoryTriggerOnBossBorn::OnDestroyed() { std::erase(triggerList, this); }

void StoryTriggerOnBossBorn::CheckRegister() {
    // A second listener would start the sequences twice for one boss.
    if (isRegister) return;
    isRegister = true;
    CoreEntry::gEventMgr()->AddListener(GE_FuBen_BossRefresh,
                                        EventFunction::Of<&StoryTriggerOnBossBorn::OnBossRefresh>(), false);
}

void StoryTriggerOnBossBorn::OnBossRefresh(GameEvent, EventParameter*) {
    // Walks a copy, since a sequence that starts may create or destroy triggers. Those destroyed
    // meanwhile are empty references in it.
    for (const auto& trigger : std::vector<engine::Ref<StoryTriggerOnBossBorn>>(triggerList)) {
        auto* sequence = trigger ? trigger->Owner().Get<engine::Sequencer>() : nullptr;
        if (sequence) StoryPlayCountSave::PlayWithCountLimit(*sequence);
    }
}

}  // namespace Orvex
