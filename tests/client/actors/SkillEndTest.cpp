/*
 * Casts every skill that has a row and ends it in five ways, then checks that the world is as it
 * was: nothing left out of the pools, time and camera normal, the input free and no more listeners
 * than before. For this it notes what is out and who listens before each cast and compares
 * afterwards. A second test follows a composite skill through its parts and the death of its
 * caster. The fixture's actors are replaced by Meet, so they are looked up again for each round.
 */
#include <gtest/gtest.h>

#include <random>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SummonCell.h"
#include "client/config/SkillRows.h"
#include "client/core/EventMgr.h"
#include "engine/pool/Pooled.h"
#include "tests/client/actors/Pack.h"

using namespace Orvex;
using engine::SceneObject;

namespace {

// The bus doesn't tell how many listen, and only this test asks.
template <auto Member>
struct Open {
    // Hands out a pointer to a private member. An explicit instantiation may name one, as access
    // isn't checked there, and the friend function carries it outside.
    friend auto EventMap() { return Member; }
};
// Makes the friend visible to ordinary lookup. Its return type is deduced, so the instantiation
// that defines it must come before the first use.
auto EventMap();
template struct Open<&EventMgr::eventMap>;

/// How many listen to each event.
std::map<int, size_t> Listeners() {
    std::map<int, size_t> counts;
    for (const auto& [event, list] : (*CoreEntry::gEventMgr()).*EventMap())
        if (!list->Nodes.empty()) counts[event] = list->Nodes.size();
    return counts;
}

class SkillEndTest : public testing::Test, public Pack {
protected:
    /// What pools have handed out, beside the actors.
    std::vector<std::string> Out() const {
        // Actors are left out, because they come and go with the fight itself.
        std::vector<std::string> names;
        for (SceneObject* root : world.Roots())
            for (auto* copy : root->GetInTree<engine::Pooled>(true))
                if (copy->IsOut() && !copy->Owner().Get<CEntity>()) names.push_back(copy->Owner().Name());
        return names;
    }
    /// What is out beyond that.
    std::string Beyond(std::vector<std::string> before) const {
        // Each name found takes one entry out of the copy, so duplicates count: with one "a"
        // before and two now, the result is "a ".
        std::string names;
        for (const std::string& name : Out()) {
            auto known = std::ranges::find(before, name);
            if (known == before.end())
                names += name + " ";
            else
                before.erase(known);
        }
        return names;
    }
};

}  // namespace

TEST_F(SkillEndTest, EverySkillLeavesTheWorldAsItWasHoweverItEnds) {
    enum End { ByItself, ByHit, ByDeath, ByLeaving, ByNewMap, ends };
    // A fixed seed gives the same moments on every run, so a failure can be repeated.
    std::mt19937 random(22);
    int casts = 0;
    for (int id = 1001; id < 9100; ++id) {
        const SkillRow* skill = SkillRow::Find(id);
        if (!skill) continue;
        for (int end = 0; end < ends; ++end) {
            if (end > ByDeath) Meet();  // the last one has left nobody to fight
            const auto out = Out();
            const auto listeners = Listeners();
            // Skills above 9000 are cast by a monster at the player, the others by the player at
            // the first monster.
            const ActorRef caster = id > 9000 ? monsters[2] : ActorRef(player.Get());
            CActorObject& aim = id > 9000 ? static_cast<CActorObject&>(*player) : *monsters[0];
            caster->m_SelectTargetObject = aim;
            caster->OnCastSkill(id);
            // Not every cast need succeed. The sum is checked at the end, so the test can't pass
            // with hardly anything cast.
            casts += caster->curActorState() == AS_ATTACK;
            Go(static_cast<int>(random() % 50));

            // The caster may be gone by the time the skill is cut short, so the handle is asked
            // before each use.
            if (end == ByHit && caster) Hit(*caster, aim, 1);
            if (end == ByDeath && caster) Hit(*caster, aim, 100000000);
            if (end == ByLeaving && caster) {
                CoreEntry::gActorMgr()->RemoveActorByServerID(caster->serverID);
                caster->RecycleObj();
            }
            if (end == ByNewMap) Meet();
            Go(2);  // who is summoned may only just come
            if (caster) SummonCell::OnSummonKillAll(*caster);
            CoreEntry::gAutoAIMgr()->SetAutoFight(false);  // the player strikes back
            const std::string about = std::to_string(id) + " end " + std::to_string(end);
            Go(2);
            // Effects and bullets may run out in their own time. The wait stops as soon as nothing
            // is left and gives up after 300 rounds, when the check below names what remains.
            for (int i = 0; i < 300 && !(Beyond(out).empty() && world.All<Bullet>().empty()); ++i) Go(1);
            EXPECT_TRUE(Beyond(out).empty() && world.All<Bullet>().empty()) << about << ": " << Beyond(out);
            EXPECT_EQ(world.time.scale, 1) << about;
            EXPECT_FALSE(camera->m_cameraShake || camera->m_cameraZoom) << about;
            if (player) EXPECT_EQ(player->CanNotBeControlledByInputCounter, 0) << about;
            if (id == 1001) continue;  // some managers are made when they are first needed, and stay
            for (const auto& [event, count] : Listeners()) {
                auto before = listeners.find(event);
                // Fewer listeners than before are fine, since actors may have left in the
                // meantime.
                EXPECT_LE(count, before == listeners.end() ? 0 : before->second) << about << ", event " << event;
            }
        }
    }
    EXPECT_GT(casts, 100);
}

TEST_F(SkillEndTest, ACompositeCastsItsPartsInTurnAndEndsWithItsCaster) {
    constexpr int threeBlows = 1009;
    player->m_SelectTargetObject = monsters[0];
    player->OnCastSkill(threeBlows);
    std::map<int, double> parts;
    const double start = world.time.now;
    while (world.time.now < start + 2.5) {
        Frame();
        // Parts are told by SubSkill, and try_emplace keeps the time at which each was first seen.
        for (SkillBase* skill : world.All<SkillBase>())
            if (skill->SubSkill) parts.try_emplace(skill->m_skillID, world.time.now - start);
        // The caster goes on naming the composite as its current skill while the parts run under
        // their own numbers.
        EXPECT_EQ(player->m_curCastSkillID, threeBlows);
    }
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_NEAR(parts[1013], 0, 0.1);
    EXPECT_NEAR(parts[1014], 0.8, 0.1);
    EXPECT_NEAR(parts[1015], 1.7, 0.1);
    // Dies after the last part has begun. The clip is read after the death, so it must stay the
    // same for the 2 s that follow.
    player->OnDead(0, nullptr, nullptr, nullptr);
    const std::string clip = player->GetCurPlayAction();
    Frame();
    EXPECT_TRUE(world.All<SkillBase>().empty());
    Pass(2);
    EXPECT_EQ(player->GetCurPlayAction(), clip) << "the dead do nothing more";
}
