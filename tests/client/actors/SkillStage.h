/*
 * Builds a small fighting scene for skill tests: Lua configuration, prefab descriptions stored
 * under paths, and a local player standing on the ground. The constructor does the whole setup in
 * order, configuration before the game core, then the prefabs, then the player, and runs one frame
 * before a test begins. A test then places opponents, casts a skill, adds cells by descriptor and
 * asks an actor whether it was hit. The prefab paths tie these steps together, since casts and
 * cell descriptors name what the constructor has stored.
 */
#pragma once

#include <string>
#include <utility>

#include "client/actors/skills/SkillBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "tests/client/actors/Fighters.h"

/// The player, enemies that are placed as a test needs them, and cells of each kind below "Cell/".
class SkillStage : public Fighters {
public:
    SkillStage() {
        // The wrapper keeps the former lookup in a local and calls it, so an unknown id still
        // gives nil. A row it finds is changed in place: its action becomes 7, the one id that the
        // action lookup below answers.
        scripts.Run(
            "local rows, of = ConfigData.SkillConfig, ConfigData.SkillConfig.GetSkillTable "
            "function rows.GetSkillTable(id) local row = of(id) "
            "  if row then row.skill_action = '7' row.skillDisplayID = 0 end return row end "  // cells of the test
                                                                                               // alone
            "ConfigData.CommonConfig = {GetCampCfg = function() return {faction1 = 1, faction2 = 2} end} "
            "function rows.GetSkillActionTable(id) return id == 7 and {id = 7, animation = 'run'} or nil end",
            "@dash");
        Orvex::CoreEntry::CoreInit();
        Put("Skill/SkillBase.json",
            R"({"name": "SkillBase", "components": [{"type": "Orvex.SkillBase"}],
                "children": [{"name": "E_Root", "position": [0, 0.5, 0]}]})");
        for (const char* cell :
             {"FireflyCell", "CurveMoveCell", "FrameStopCellEx", "FrameStopCell", "BreakPrepareCell", "PositionCell",
              "StealthCell", "ActionCell", "CollideDamageCell", "CompositedSkillCell", "CurveDamageCell",
              "FocusAttackCell", "ForceFactoryCell", "ImmuneCell", "ThrowCell"})
            Put(std::string("Cell/") + cell + ".json",
                std::string(R"({"name": "cell", "components": [{"type": "Orvex.)") + cell + R"("}]})");
        // Unlike the cells above, these two carry a curve in their prefab, from 0 at time 0 to 1
        // at time 1.
        for (const char* cell : {"CameraShakeCell", "CameraZoomCell"})
            Put(std::string("Cell/") + cell + ".json",
                std::string(R"({"name": "cell", "components": [{"type": "Orvex.)") + cell +
                    R"(", "m_animationCurve": [[0, 0, 1], [1, 1, 1]]}]})");
        for (const char* kind : {"Bullet", "TanTanLe"})
            Put(std::string("Bullet/") + kind + ".json",
                std::string(R"({"name": "bullet", "components": [{"type": "SphereCollider", "trigger": true, "radius":)"
                            R"( 0.2}, {"type": "Orvex.)") +
                    kind + R"("}]})");
        player = Make<Orvex::CPlayerObject>(1, Orvex::AT_LOCAL_PLAYER);
        player->GetNode().SetPosition({0, ground, 0});
        player->mFaction = 1;
        Orvex::CoreEntry::gActorMgr()->SetMainPlayer(player.Get());
        Frame();
    }

    // The monster is registered after its faction, place and collider are set. The default faction
    // 2 differs from the player's 1; pass 1 for an ally.
    Orvex::CMonsterObject& Enemy(float x, float z, int faction = 2) {
        Orvex::CMonsterObject& monster = Monster(++m_last);
        monster.mFaction = faction;
        monster.GetNode().SetPosition({x, ground, z});
        auto& body = monster.Owner().Add<engine::SphereCollider>();
        body.SetCenter({0, 0.5f, 0});
        Orvex::CoreEntry::gActorMgr()->AddActorObj(&monster);
        return monster;
    }
    engine::LifeRef<Orvex::SkillBase> Cast(Orvex::CActorObject& caster, int skillID = Tap) {
        auto* skill =
            Orvex::CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase")->Get<Orvex::SkillBase>();
        skill->Init(caster, nullptr, skillID, false);
        return skill;
    }
    template <class Desc>
    static Desc Cell(const char* type) {
        Desc desc;
        desc.prefabPath = std::string("Cell/") + type;
        return desc;
    }
    /// Whom a skill has hit since the last question.
    static bool WasHit(Orvex::CActorObject& actor) { return std::exchange(actor.m_curBeHitSkillID, 0) != 0; }

    engine::Ref<Orvex::CPlayerObject> player;

private:
    // Raised before use, so the first enemy gets id 101, clear of the player's 1.
    int64_t m_last = 100;
};
