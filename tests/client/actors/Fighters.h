/*
 * Two worlds for tests of actors. Fighters brings its own small tables, documents and effects, and
 * its actors have animation clips, so reactions to hits and buffs can be followed on a physical
 * floor. Battlefield starts the game's Lua and UI instead and registers its actors with the actor
 * manager, so they can be found by server ID. In both, the constructor has the data and the ground
 * ready before a test makes its first actor.
 */
#pragma once

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Layers.h"
#include "engine/lua/Script.h"
#include "engine/physics/Collider.h"
#include "tests/support/client/ClientWorld.h"

/// Flat ground at height 1, tables for skills and buffs, and actors with the clips of a body.
class Fighters : public ClientWorld {
public:
    static constexpr float ground = 1;
    // Skills, by what their hits do.
    enum Skill { Tap = 1, Push, KnockDown, Launch, Slow };

    Fighters() {
        // Has to come before the floor is built, which looks up the index of "ground" by name.
        engine::NameLayers({"Default", "ignore", "ground"});
        Put("Skill/SkillBase.json", R"({"name": "SkillBase", "components": [{"type": "Orvex.SkillBase"}]})");
        Put("Effect/skill/buff/aura.json", R"({"name": "aura", "tag": "effect of a buff"})");
        Put("Effect/skill/buff/fx_bf_xuanyun.json", R"({"name": "stars", "tag": "effect of a buff"})");
        Put("Data/skill/SkillClassDisplayDesc.xml",
            "<root><skill skillID='1' prefabPath='Skill/SkillBase'/><skill skillID='5' "
            "prefabPath='Skill/SkillBase'/></root>");
        // One hit for each weight from 1 to 4, with the behit type of the same number. Skills 1 to
        // 4 carry their own number as skillweight, so the skill chosen decides the reaction.
        Put("Data/skill/SkillBehitDisplayDesc.xml",
            "<root><hit weight='1' body='0' isNonControl='true'><behit type='1'><nonControlTime value='300'/>"
            "<action name='hit001'/></behit></hit>"
            "<hit weight='2' body='0' isNonControl='true'><behit type='2'><action name='hit006'/></behit></hit>"
            "<hit weight='3' body='0' isNonControl='true'><behit type='3'><action name='hit012'/></behit></hit>"
            "<hit weight='4' body='0' isNonControl='true'><behit type='4'><action "
            "name='hit010'/></behit></hit></root>");
        // Skill 2 alone has showtype 2, and skill 6 points to a display that the document above
        // doesn't have. Buffs 1 to 14 go through the action types with limitType 1, while 101 to
        // 109 keep action type 4 and go through limitType 1 to 9. Buff 200 is of buff_type 0 and
        // names no effect.
        scripts.Run(
            "local function rows(t) return function(id) return t[id] end end "
            "local skills = {} "
            "for i = 1, 4 do skills[i] = {id = i, showtype = i == 2 and 2 or 1, skillweight = i, skillDisplayID = 1,"
            "  faction_limit = 4} end "
            "skills[5] = {id = 5, showtype = 1, skillDisplayID = 5, stiff_time = 500, skill_end = 1000} "
            "skills[6] = {id = 6, skillDisplayID = 77} "
            "local buffs = {} "
            "for i = 1, 14 do buffs[i] = {id = i, buff_type = 2, action_type = i, limitType = 1, buff_param3 = 'aura',"
            "  buff_param = i == 1 and '2' or '1', buff_param2 = '2'} end "
            "for i = 1, 9 do buffs[100 + i] = {id = 100 + i, buff_type = 2, action_type = 4, limitType = i,"
            "  buff_param3 = 'aura', buff_param4 = '3000'} end "
            "buffs[200] = {id = 200, buff_type = 0, action_type = 4, limitType = 1} "
            "ConfigData = {"
            "  LoginConfig = {GetMapCfg = function(id) return {id = id, path = 'grid'} end},"
            "  SkillConfig = {GetSkillTable = rows(skills), GetBuffTable = rows(buffs)},"
            "  ConstsConfig = {GetConsts = rows {[428] = {fval = 0.5}, [429] = {fval = 2}, [430] = {fval = 1},"
            "    [431] = {fval = 3}}}}",
            "@fighters");
        engine::SceneObject& floor = engine::SceneObject::Create("floor");
        floor.layer = engine::LayerIndex("ground");
        // The box is 1 high, so a centre half a unit below puts its top exactly at the ground
        // height.
        floor.GetNode().SetPosition({0, ground - 0.5f, 0});
        floor.Add<engine::BoxCollider>().SetSize({400, 1, 400});
        // The documents and tables are in place by now, because this call sets off the reading.
        Orvex::CoreEntry::gGameDBMgr();
        Pass(0.2f);  // it reads the documents over some frames
    }

    // Builds an actor with its clips already on the body when the component is added and
    // initialised. Only hit014 loops; the other clips run once. The actor isn't registered with
    // the actor manager, so tests have to hold on to the reference.
    template <class Kind>
    Kind& Make(int64_t serverID, Orvex::ActorType type) {
        engine::SceneObject& body = engine::SceneObject::Create("actor");
        auto& player = body.Add<engine::ClipPlayer>();
        for (auto [name, length] : {std::pair{"stand", 1.0f},
                                    {"run", 1.0f},
                                    {"hit001", 0.5f},
                                    {"hit002", 0.5f},
                                    {"hit006", 0.4f},
                                    {"hit010", 0.3f},
                                    {"hit011", 0.3f},
                                    {"hit012", 0.6f},
                                    {"hit013", 0.3f},
                                    {"hit014", 1.0f},
                                    {"die001", 1.0f},
                                    {"open", 1.0f},
                                    {"fit", 1.0f}})
            player.Add(std::make_shared<engine::Clip>(
                           name, length, std::vector<engine::Clip::Track>{},
                           std::string(name) == "hit014" ? engine::WrapMode::Loop : engine::WrapMode::Once),
                       name);
        Kind& actor = body.Add<Kind>();
        actor.Init(1, 1, serverID, "", true, false);
        actor.m_ActorType = type;
        // Far more than hits of 1 HP can use up, so death comes only where a test asks for it.
        actor.m_BaseAttr->SetMaxHP(1000000);
        actor.m_BaseAttr->SetCurHP(1000000);
        // Three units for each ID keep the actors apart: 1 stands at x = 3 and 2 at x = 6.
        actor.GetNode().SetPosition({static_cast<float>(serverID) * 3, ground, 0});
        return actor;
    }
    Orvex::CMonsterObject& Monster(int64_t serverID = 1) {
        return Make<Orvex::CMonsterObject>(serverID, Orvex::AT_MONSTER);
    }

    // Hands the victim a ready hit of 1 HP, without a server message or a cast by the attacker.
    // The skill number decides how the victim reacts.
    static void Hit(Orvex::CActorObject& victim, Orvex::CActorObject& attacker, int skill) {
        auto hit = std::make_shared<Orvex::BehitParam>();
        hit->hp = 1;
        hit->damgageInfo = Orvex::DamageParam{.skillID = skill, .attackActor = attacker, .behitActor = victim};
        victim.OnSkillBeHit(hit);
    }
    static float Height(const Orvex::CActorObject& actor) { return actor.GetPosition().y - ground; }

    engine::lua::Environment scripts;
};

/// The game's own tables, and the player at (20, 0, 20) on an open field. The player's camp is 1, that of monsters 2.
class Battlefield : public ClientWorld {
public:
    static constexpr int64_t playerID = 1001;

    Battlefield() {
        Orvex::LuaMgr::Instance();
        Orvex::CoreEntry::CoreInit();
        Orvex::CoreEntry::InitUI();
        Orvex::PlayerData::Instance().RoleID = playerID;
        Orvex::Grid& grid = Orvex::Grid::Instance();
        grid.Init(80, 80, 1);
        // One index runs over the whole field row by row: 165 is x = 5, z = 2.
        for (int i = 0; i < 80 * 80; ++i) grid.At(i % 80, i / 80)->canWalk = true;
        // The plain 0 chooses the overload with a distance, so the player stands zero units ahead,
        // at (20, 0, 20).
        player = Make<Orvex::CPlayerObject>(playerID, 0);
        player->mFaction = 1;
        Orvex::CoreEntry::gActorMgr()->SetMainPlayer(player.Get());
        Frame();
    }

    // Places the actor before Init runs and then registers it, which is what lets a message that
    // names only a server ID reach it.
    template <class Kind>
    Kind& Make(int64_t serverID, engine::Vec3 place) {
        Kind& actor = engine::SceneObject::Create("actor").Add<Kind>();
        actor.GetNode().SetPosition(place);
        actor.Init(101, static_cast<int>(serverID), serverID, "", false, false);
        Orvex::CoreEntry::gActorMgr()->AddActorObj(&actor);
        return actor;
    }
    /// So many units before the player.
    template <class Kind>
    Kind& Make(int64_t serverID, float ahead) {
        return Make<Kind>(serverID, engine::Vec3(20, 0, 20 + ahead));
    }
    // Type and camp are set after Make has registered the monster. Camp 2 differs from the
    // player's 1, which makes the two opponents.
    Orvex::CMonsterObject& Monster(int64_t serverID, engine::Vec3 place) {
        auto& monster = Make<Orvex::CMonsterObject>(serverID, place);
        monster.m_ActorType = Orvex::AT_MONSTER;
        monster.mFaction = 2;
        return monster;
    }
    // Ahead means along z, so 3 gives (20, 0, 23).
    Orvex::CMonsterObject& Monster(int64_t serverID, float ahead) {
        return Monster(serverID, engine::Vec3(20, 0, 20 + ahead));
    }

    engine::Ref<Orvex::CPlayerObject> player;
};
