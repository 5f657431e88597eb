#include <gtest/gtest.h>

#include <random>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/skills/SummonCell.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/states/BehitParam.h"
#include "client/config/SkillRows.h"
#include "client/core/EventMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/SceneMgr.h"
#include "client/world/camera/ICameraBase.h"
#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/pool/Pooled.h"
#include "engine/render/Camera.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;

namespace {

// The bus doesn't tell how many listen, and only this test asks.
template <auto Member>
struct Open {
    friend auto EventMap() { return Member; }
};
auto EventMap();
template struct Open<&EventMgr::eventMap>;

/// How many listen to each event.
std::map<int, size_t> Listeners() {
    std::map<int, size_t> counts;
    for (const auto& [event, list] : (*CoreEntry::gEventMgr()).*EventMap())
        if (!list->Nodes.empty()) counts[event] = list->Nodes.size();
    return counts;
}

struct StillCamera : ICameraBase {
    engine::Node& UpdateMainCameraTransform() override { return GetNode(); }
};

/// The player, two wolves and a boss from the shipped models, close together.
class SkillEndTest : public testing::Test, public ClientWorld {
protected:
    SkillEndTest() {
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        CoreEntry::InitUI();
        CoreEntry::gSceneMgr();
        engine::NameLayers({"Default", "ignore", "ground"});
        MapMgr::Instance().EnterMapId = 1001;
        Frame();
        Meet();
    }

    /// In a map of its own.
    void Meet() {
        for (const ActorRef& actor : CoreEntry::gActorMgr()->GetAllActors())
            if (actor) actor->RecycleObj();
        CoreEntry::gActorMgr()->ClearActor();
        world.ChangeScene("SceneLoad", [] {});
        Frame();
        CoreEntry::gObjPoolMgr()->initObjectPool();
        SceneObject& floor = SceneObject::Create("floor");
        floor.layer = engine::LayerIndex("ground");
        floor.GetNode().SetPosition({50, -0.5f, 50});
        floor.Add<engine::BoxCollider>().SetSize({200, 1, 200});
        SceneObject& eye = SceneObject::Create("camera");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        camera = eye.Add<StillCamera>();
        player = CoreEntry::gSceneLoader()->LoadPlayer(101)->Get<CPlayerObject>();
        player->GetNode().SetPosition({50, 0, 50});
        player->mFaction = 1;
        for (int i = 0; i < 3; ++i) Come(i);
        Pass(0.1f);
    }
    void Come(int i) {
        const bool isBoss = i == 2;
        auto* monster = Enter<CMonsterObject>({.serverID = 7 + i,
                                               .configID = isBoss ? 10005 : 10001,
                                               .modelID = isBoss ? 203 : 201,
                                               .place = {{49.0f + static_cast<float>(i), 0, 52}, {0, 180, 0}}});
        monster->mFaction = 2;
        monster->m_ActorType = isBoss ? AT_BOSS : AT_MONSTER;
        CoreEntry::gActorMgr()->AddActorObj(monster);
        monsters[static_cast<size_t>(i)] = monster;
    }

    /// What pools have handed out, beside the actors.
    std::vector<std::string> Out() const {
        std::vector<std::string> names;
        for (SceneObject* root : world.Roots())
            for (auto* copy : root->GetInTree<engine::Pooled>(true))
                if (copy->IsOut() && !copy->Owner().Get<CEntity>()) names.push_back(copy->Owner().Name());
        return names;
    }
    /// Some coarse frames.
    void Go(int frames) {
        while (frames-- > 0) Frame(0.05f);
    }
    /// What is out beyond that.
    std::string Beyond(std::vector<std::string> before) const {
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
    static void Hit(CActorObject& target, CActorObject& by, int damage) {
        DamageParam hit;
        hit.skillID = 1002;
        hit.attackActor = by;
        hit.behitActor = target;
        hit.Damage = damage;
        hit.IsClient = false;
        CoreEntry::gSkillMgr()->OnSkillDamage(hit);
    }

    engine::Ref<StillCamera> camera;
    engine::LifeRef<CPlayerObject> player;
    std::array<ActorRef, 3> monsters;
};

}  // namespace

TEST_F(SkillEndTest, EverySkillLeavesTheWorldAsItWasHoweverItEnds) {
    enum End { ByItself, ByHit, ByDeath, ByLeaving, ByNewMap, ends };
    std::mt19937 random(22);
    int casts = 0;
    for (int id = 1001; id < 9100; ++id) {
        const SkillRow* skill = SkillRow::Find(id);
        if (!skill) continue;
        for (int end = 0; end < ends; ++end) {
            if (end > ByDeath) Meet();  // the last one has left nobody to fight
            const auto out = Out();
            const auto listeners = Listeners();
            const ActorRef caster = id > 9000 ? monsters[2] : ActorRef(player.Get());
            CActorObject& aim = id > 9000 ? static_cast<CActorObject&>(*player) : *monsters[0];
            caster->m_SelectTargetObject = aim;
            caster->OnCastSkill(id);
            casts += caster->curActorState() == AS_ATTACK;
            Go(static_cast<int>(random() % 50));

            if (end == ByHit && caster) Hit(*caster, aim, 1);
            if (end == ByDeath && caster) Hit(*caster, aim, 100000000);
            if (end == ByLeaving && caster) {
                CoreEntry::gActorMgr()->RemoveActorByServerID(caster->serverID);
                caster->RecycleObj();
            }
            if (end == ByNewMap) Meet();
            if (caster) SummonCell::OnSummonKillAll(*caster);
            CoreEntry::gAutoAIMgr()->SetAutoFight(false);  // the player strikes back
            const std::string about = std::to_string(id) + " end " + std::to_string(end);
            Go(2);
            for (int i = 0; i < 300 && !(Beyond(out).empty() && world.All<Bullet>().empty()); ++i) Go(1);
            EXPECT_TRUE(Beyond(out).empty() && world.All<Bullet>().empty()) << about << ": " << Beyond(out);
            EXPECT_EQ(world.time.scale, 1) << about;
            EXPECT_FALSE(camera->m_cameraShake || camera->m_cameraZoom) << about;
            if (player) EXPECT_EQ(player->CanNotBeControlledByInputCounter, 0) << about;
            if (id == 1001) continue;  // some managers are made when they are first needed, and stay
            for (const auto& [event, count] : Listeners()) {
                auto before = listeners.find(event);
                EXPECT_LE(count, before == listeners.end() ? 0 : before->second) << about << ", event " << event;
            }
        }
    }
    EXPECT_GT(casts, 100);
}

TEST_F(SkillEndTest, ACompositeCastsItsPartsInTurnAndStaysTheCastersSkill) {
    constexpr int threeBlows = 1009;
    player->m_SelectTargetObject = monsters[0];
    player->OnCastSkill(threeBlows);
    std::map<int, double> parts;
    const double start = world.time.now;
    while (world.time.now < start + 2.5) {
        Frame();
        for (SkillBase* skill : world.All<SkillBase>())
            if (skill->SubSkill) parts.try_emplace(skill->m_skillID, world.time.now - start);
        EXPECT_EQ(player->m_curCastSkillID, threeBlows);
    }
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_NEAR(parts[1005], 0, 0.1);
    EXPECT_NEAR(parts[1006], 1.1, 0.1);
    EXPECT_NEAR(parts[1002], 2.2, 0.1);
}
