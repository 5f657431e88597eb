/*
 * Checks which actor the player targets, how long a target lasts, and that Lua scripts get the
 * same answers. Battlefield supplies the player and the monsters; a scene places actors at a
 * signed distance ahead of the player, and the tests compare server IDs. Searches read shared
 * singletons (PK mode, guild, faction, walkable cells, the actor manager), so what one scene sets
 * stays until it is set back. AutoSelTarget only answers, while FindTarget and CheckSkillTarget
 * also change m_SelectTargetObject, which makes the order of calls matter.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/social/GuildData.h"
#include "client/net/records/Guild.h"
#include "tests/client/actors/Fighters.h"

using namespace Orvex;

namespace {

class TargetTest : public testing::Test, public Battlefield {
protected:
    COtherPlayer& Other(int64_t serverID, float ahead) { return Make<COtherPlayer>(serverID, ahead); }
    void Fight(PKModeType mode) { PlayerData::Instance().CurPKMode = mode; }
    // Null becomes 0, so the tables can write 0 for "nobody"; that is why the scenes number their
    // actors from 7 up.
    static int64_t IdOf(const CActorObject* actor) { return actor ? actor->serverID : 0; }
};

}  // namespace

TEST_F(TargetTest, WhoIsChosen) {
    struct Case {
        const char* what;
        std::function<void()> scene;
        int64_t nearest, found;  // in plain sight within 10; by auto-fight, which looks behind walls, too
    };
    // Blocks or frees a whole row of the grid, so there is no way around its ends. The row lies
    // between the player, at z 20, and an actor 5 ahead, while one 3 behind stays in plain sight.
    // Calling it with false also takes down the wall of the scene before.
    auto wall = [](bool isBuilt) {
        for (int x = 0; x < 80; ++x) Grid::Instance().At(x, 22)->canWalk = !isBuilt;
    };
    // Distances carry the edge cases: 10 is still within reach and 10.1 is not, and of two actors
    // at 5 and -5 the one added later wins. Where a nearer actor is ruled out by death, stealth or
    // PK mode, a farther one shows that the search goes on instead of giving up.
    for (const Case& c : std::vector<Case>{
             {"nobody", [] {}, 0, 0},
             {"the nearer one", [&] { Monster(7, 6), Monster(8, 5), Monster(9, 7); }, 8, 8},
             {"the later of two at one distance", [&] { Monster(7, 5), Monster(8, -5); }, 8, 8},
             {"at the very edge", [&] { Monster(7, 10); }, 7, 7},
             {"too far", [&] { Monster(7, 10.1f); }, 0, 0},
             {"dead", [&] { Monster(7, 3).EnterState({.state = AS_DEATH}), Monster(8, 5); }, 8, 8},
             {"in stealth", [&] { Monster(7, 3).m_bStealthState = true, Monster(8, 5); }, 8, 8},
             {"of a friendly camp", [&] { Monster(7, 3).mFaction = 1; }, 0, 0},
             {"of the player's side camp",
              [&] {
                  PlayerData::Instance().Attr().Faction = 14;
                  Monster(7, 3).mFaction = 14;
              },
              0, 0},
             {"the guild's own",
              [&] {
                  GuildData::Instance().GuildID = 5;
                  auto& monster = Monster(7, 3);
                  monster.mBelongType = 3;
                  monster.mBelongID = 5;
              },
              0, 0},
             {"players in peace", [&] { Other(7, 3).m_ActorType = AT_PVP_PLAYER, Other(8, 4); }, 0, 0},
             {"players before monsters", [&] { Fight(PK_MODE_ALL), Monster(7, 3), Other(8, 8); }, 8, 8},
             {"new players are safe", [&] { Fight(PK_MODE_ALL), Other(7, 3).ChangePKStatus(PK_STATE_NEW); }, 0, 0},
             {"evil ones alone", [&] { Fight(PK_MODE_EVIL), Other(7, 3), Other(8, 4).ChangePKStatus(PK_STATE_RED); }, 8,
              8},
             {"not of the guild",
              [&] {
                  // Actor 7 is nearer but stands in the member list, so 8 at distance 4 is
                  // expected. The member is listed only after actor 7 was made, so membership
                  // can't be settled once at creation.
                  Fight(PK_MODE_GUILD);
                  GuildData::Instance().GuildID = 5;
                  Other(7, 3);
                  GuildData::Instance().MemberList.emplace_back(std::make_shared<MsgData_sRespGuildMemsVo>())->Gid = 7;
                  Other(8, 4);
              },
              8, 8},
             {"behind a wall", [&] { wall(true), Monster(7, 5); }, 0, 7},
             {"a player behind a wall before a monster in sight",
              [&] { wall(true), Fight(PK_MODE_ALL), Other(7, 5), Monster(8, -3); }, 8, 7},
         }) {
        ActorObjectMgr& actors = *CoreEntry::gActorMgr();
        // The selection goes first, then the actors. ClearActor empties the manager of the player
        // as well, which is why the player is registered again before the scene adds its own
        // actors.
        player->SelectTarget(nullptr);
        actors.ClearActor();
        wall(false);
        Fight(PK_MODE_PEACE);
        GuildData::Instance().GuildID = 0;
        PlayerData::Instance().Attr().Faction = 0;
        actors.AddActorObj(player.Get());
        c.scene();
        EXPECT_EQ(IdOf(player->AutoSelTarget(10)), c.nearest) << c.what;
        // Has to be checked before FindTarget runs, because that call does select what it finds.
        EXPECT_FALSE(player->m_SelectTargetObject) << "choosing selects nobody";
        EXPECT_EQ(IdOf(player->FindTarget(10, 0)), c.found) << c.what;
        EXPECT_EQ(IdOf(player->m_SelectTargetObject.Get()), c.found) << c.what;
    }
}

TEST_F(TargetTest, ATargetIsKeptUntilItIsGone) {
    // Notes the server ID of each announced target, with 0 for an event that carries no actor.
    struct Listener : engine::Component {
        std::vector<int64_t> heard;
        void Hear(GameEvent, EventParameter* parameter) {
            auto* actor = parameter->objParameter.As<CActorObject*>();
            heard.push_back(actor ? actor->serverID : 0);
        }
    };
    auto& listener = engine::SceneObject::Create("listener").Add<Listener>();
    CoreEntry::gEventMgr()->AddListener(GE_SELECT_TARGET, EventFunction::Of<&Listener::Hear>(&listener), false);

    CMonsterObject& wolf = Monster(7, 5);
    EXPECT_EQ(player->CheckSkillTarget(), &wolf);
    // The newcomer at 3 is nearer than the wolf at 5, so the next line shows that a wanted kind
    // outweighs distance.
    Monster(8, 3);
    EXPECT_EQ(player->FindTarget(10, 7), &wolf) << "the wanted kind is selected";
    EXPECT_EQ(IdOf(player->FindTarget(10, 99)), 8) << "any other is replaced by the nearest";

    player->SelectTarget(&wolf);
    // The player stands at z 20, so this is 17 away and still kept; one step more, at z 38, loses
    // the target.
    wolf.SetPosition({20, 0, 37});
    player->UpdateSelectTarget();
    EXPECT_EQ(player->m_SelectTargetObject, &wolf);
    wolf.SetPosition({20, 0, 38});
    player->UpdateSelectTarget();
    EXPECT_FALSE(player->m_SelectTargetObject) << "18 away";

    player->SelectTarget(&wolf);
    // Back to 2 away, so that distance can't be the reason when the target is lost this time.
    wolf.SetPosition({20, 0, 22});
    wolf.EnterState({.state = AS_DEATH});
    Pass(1.2f);
    EXPECT_FALSE(player->m_SelectTargetObject) << "dead";

    COtherPlayer& cart = Other(9, 2);
    cart.m_ActorType = AT_MECHANICS;
    // Forgets the selections made so far. Choosing a target of type AT_MECHANICS then tells
    // listeners nothing, but dropping it is told once, with no actor.
    listener.heard.clear();
    player->SelectTarget(&cart);
    EXPECT_TRUE(listener.heard.empty());
    player->SelectTarget(nullptr);
    EXPECT_EQ(listener.heard, std::vector<int64_t>{0});
}

TEST_F(TargetTest, ScriptsAskForTargetsToo) {
    Monster(7, 5);
    Monster(8, 7);
    LuaMgr::DoString("actors = Orvex.CoreEntry.gActorMgr player = actors.MainPlayer player.NormaAttackNum = 3");
    // The cases run in order on one player. The first seven must leave nobody selected; the plain
    // CheckSkillTarget() then selects 7, and the last case expects that selection to be still
    // there. An unknown skill gives -1, and an empty list of actors gives back the limit of 100 as
    // the distance. With three normal attacks the index after 2 wraps to 0, and after 2147483647
    // comes 2147483648 mod 3 = 2, which a sum overflowing 32 bits would miss.
    struct {
        const char* call;
        std::vector<double> results;
        int64_t selected;
    } cases[] = {
        {"player:CheckSkillTarget(1001)", {0}, 0},
        {"player:CheckSkillTarget(99999999)", {-1}, 0},
        {"select(2, player:GetNearestActor(actors:GetAllMonsterActors(), 100, false, 0))", {5}, 0},
        {"select(2, player:GetNearestActor({}, 100, false, 0))", {100}, 0},
        {"player:GetNextNormalAttack(0)", {3000002, 1}, 0},
        {"player:GetNextNormalAttack(2)", {3000001, 0}, 0},
        {"player:GetNextNormalAttack(2147483647)", {3000003, 2}, 0},
        {"player:CheckSkillTarget().ServerID", {7}, 7},
        {"player:OnCastSkill(1001, 12345, 8, 0, 0) or player.curCastSkillID", {0}, 7},
    };
    for (auto& c : cases) {
        std::vector<double> results;
        // A Lua call may return several values, such as the ID and index of an attack, so the
        // whole list is compared.
        for (const auto& result : LuaMgr::DoString(std::string("return ") + c.call))
            results.push_back(result.As<double>());
        EXPECT_EQ(results, c.results) << c.call;
        EXPECT_EQ(IdOf(player->m_SelectTargetObject.Get()), c.selected) << c.call;
    }
}
