/*
 * Keeps a buff's life and passes what happens to its actor on to the effects that do the work.
 * OnBuffUpdateAll runs once a frame over the actor's list, counts each buff down through Update
 * and takes out the finished ones. A buff is finished when its own flag is set and its effects
 * agree, so an effect can outlast the countdown. News from the server comes in through Take, which
 * renews the effects only when the buff now lasts longer.
 */
#include "client/actors/states/Buff.h"

#include <algorithm>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BuffEffects.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

// Take sees mLife at 0 here and so renews nothing; effects first appear with OnEnter.
Buff::Buff(const BuffData& buffData, CActorObject* attack, CActorObject* targetObj)
    : mBuffId(buffData.BufferInstanceID), mBuffType(buffData.buffType), mAttack(attack), mTarget(targetObj) {
    Take(buffData);
}
Buff::~Buff() = default;

const BuffRow* Buff::desc() const { return BuffRow::Find(mBuffType); }
ConfigRow Buff::Row() const { return ConfigDataMgr::Instance().Skill().GetBuffConfig(mBuffType); }

void Buff::Take(const BuffData& update) {
    // Must be worked out before BuffLife is overwritten. With 1200 ms left, an update of 3000 or
    // of 0 (endless) renews the effects; one of 1000 just shortens the life.
    bool lastsLonger = mLife > 0 && (update.Life <= 0 || static_cast<float>(update.Life) > BuffLife);
    BuffLife = static_cast<float>(mLife = update.Life);
    mCount = update.Count;
    mParam = update.Param;
    if (lastsLonger) ReplaceBuff();  // what it does to its actor has a time of its own
}

// The steps of effects can add and remove effects, and end the buff: each walks a copy.

void Buff::OnEnter() {
    const BuffRow* row = desc();
    if (row && row->buff_type != EBBT_NEUTRAL) AddEffect();
}

void Buff::AddEffect() {
    auto effect = BaseBuffEffect::CreateBuffEffect(desc(), *this);
    if (!effect) return;
    // Listed before it is entered, so that GetBuffEffect finds it during its own OnEnter.
    effects.push_back(effect);
    effect->OnEnter(*this);
}

void Buff::RemoveEffect(BaseBuffEffect& effect) {
    auto found = std::find_if(effects.begin(), effects.end(), [&](auto& held) { return held.get() == &effect; });
    if (found == effects.end()) return;
    // This copy keeps the effect alive through OnExit once the list has let go of it.
    auto removed = *found;
    effects.erase(found);
    removed->OnExit();
    removed->SetFinished();
}

void Buff::Update() {
    float elapsed = engine::World::Current().time.delta * 1000;
    // An endless buff skips the countdown and needs another way to end, such as OnDie.
    if (mLife > 0 && (BuffLife -= elapsed) < 0.01f) {
        for (auto& effect : std::vector(effects)) effect->OnTimeOut();
        bFinished = true;
    }
    if (!IsFinished()) return;
    for (auto& effect : std::vector(effects)) effect->Update(elapsed);
}

void Buff::OnExit() {
    for (auto& effect : std::vector(effects)) effect->OnExit();
}
void Buff::OnDie() {
    for (auto& effect : std::vector(effects)) effect->OnDie();
    bFinished = true;
}
void Buff::OnStealth(bool bStealth) {
    for (auto& effect : std::vector(effects)) effect->OnStealth(bStealth);
}
void Buff::ReplaceBuff() {
    BuffLife = static_cast<float>(mLife);
    for (auto& effect : std::vector(effects)) effect->ReplaceBuff();
}
bool Buff::IsFinished() const {
    // Without effects the flag alone decides.
    return bFinished && std::all_of(effects.begin(), effects.end(), [](auto& effect) { return effect->IsFinished(); });
}
void Buff::FinishEffect() {
    bFinished = true;
    for (auto& effect : effects) effect->SetFinished();
}

void Buff::OnBuffUpdateAll(CActorObject& actor) {
    for (size_t i = 0; i < actor.buffList.size();) {
        // The list can change during Update, hence the index and the held pointer. If the buff has
        // already been taken out, std::erase returns 0 and OnExit isn't called from here.
        BuffPtr buff = actor.buffList[i];
        buff->Update();
        if (buff->IsFinished() && std::erase(actor.buffList, buff))
            buff->OnExit();
        else
            ++i;
    }
}

void Buff::Describe(engine::TypeBuilder<Buff>& type) {
    type.Property<&Buff::mBuffId>()
        .Property<&Buff::mBuffType>()
        .Property<&Buff::mLife>()
        .Property<&Buff::BuffLife>()
        .Property<&Buff::mCount>()
        .Property<&Buff::TempParameter>()
        .Property<&Buff::Row>("desc");
}
void BuffData::Describe(engine::TypeBuilder<BuffData>& type) {
    type.Property<&BuffData::TargetID>()
        .Property<&BuffData::buffType>()
        .Property<&BuffData::BufferInstanceID>()
        .Property<&BuffData::Life>()
        .Property<&BuffData::Count>();
}

}  // namespace Orvex
