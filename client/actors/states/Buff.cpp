#include "client/actors/states/Buff.h"

#include "client/actors/entity/CActorObject.h"
#include "client/config/SkillRows.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

Buff::Buff(const BuffData& buffData, CActorObject* attack, CActorObject* targetObj)
    : mBuffId(buffData.BufferInstanceID), mBuffType(buffData.buffType), mAttack(attack), mTarget(targetObj) {
    Take(buffData);
}
Buff::~Buff() = default;

const BuffRow* Buff::desc() const { return BuffRow::Find(mBuffType); }

void Buff::Take(const BuffData& update) {
    BuffLife = static_cast<float>(mLife = update.Life);
    mCount = update.Count;
    mParam = update.Param;
}

void Buff::OnEnter() {}
void Buff::OnExit() {}
void Buff::Update() {
    if (mLife > 0 && (BuffLife -= engine::World::Current().time.delta * 1000) <= 0) bFinished = true;
}
void Buff::OnDie() { bFinished = true; }
void Buff::OnStealth(bool) {}
void Buff::ReplaceBuff() { BuffLife = static_cast<float>(mLife); }
bool Buff::IsFinished() const { return bFinished; }
void Buff::FinishEffect() { bFinished = true; }
void Buff::AddEffect() {}
void Buff::RemoveEffect(BaseBuffEffect&) {}

void Buff::OnBuffUpdateAll(CActorObject& actor) {
    for (size_t i = 0; i < actor.buffList.size();) {
        BuffPtr buff = actor.buffList[i];
        buff->Update();
        if (buff->IsFinished() && std::erase(actor.buffList, buff))
            buff->OnExit();
        else
            ++i;
    }
}

void Buff::Describe(engine::TypeBuilder<Buff>& type) { type.Name("Orvex.Buff"); }

}  // namespace Orvex
