/*
 * Tests the demo server's fights from two sides. The first two tests send skills through a
 * connected client and watch the answers or the server's link; the others take the server's lock
 * and strike directly with SceneWorld::Hit. The tests move the scenes on themselves with Pass, in
 * steps that they choose. Each test makes its scenes on the server before it connects, so that the
 * role joins scenes that are already there.
 */
#include "demo/Fights.h"

#include "client/net/records/Combat.h"
#include "client/net/records/Dungeons.h"
#include "demo/GameMaps.h"
#include "demo/SceneWorld.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

/// Counts what the server answers.
struct Answers : engine::Component {
    std::vector<int> known;
    // -1 means that no answer has come. The helpers of the test put it back before each request,
    // so an old answer isn't taken for the new one.
    int learnt = -1, cast = -1, coolDown = 0, pushes = 0, bites = 0;
    int64_t role = 0, fallen = 0;
    double hardest = 0;

    void OnList(const MsgDataPtr& message) {
        for (auto& skill : dynamic_cast<MsgData_sSkillListResult&>(*message).Skills) known.push_back(skill.ID);
    }
    void OnLearn(const MsgDataPtr& m) { learnt = dynamic_cast<MsgData_sSkillLearnResult&>(*m).Result; }
    void OnCast(const MsgDataPtr& m) { cast = dynamic_cast<MsgData_sCastMagic&>(*m).ResultCode; }
    void OnCoolDown(const MsgDataPtr& m) { coolDown = dynamic_cast<MsgData_sCooldown&>(*m).CD; }
    void OnPush(const MsgDataPtr&) { ++pushes; }
    // Hits on the role and hits by it are told apart by role, which therefore has to be set before
    // the fighting starts.
    void OnHit(const MsgDataPtr& m) {
        auto& hit = dynamic_cast<MsgData_sCastEffect&>(*m);
        bites += hit.TargetID == role;
        if (hit.CasterID == role) hardest = std::max(hardest, hit.Damage);
    }
    void OnDeath(const MsgDataPtr& m) { fallen = dynamic_cast<MsgData_sObjDeadInfo&>(*m).ID; }
};

class FightsTest : public NetFixture {};

}  // namespace

TEST_F(FightsTest, TheServerTeachesSkillsAndLetsMonstersFightBack) {
    constexpr int cut = 1001, whirl = 1002, charge = 1003, partner = 1011, foxBite = 1012, bite = 9001,
                  threeBlows = 1009, firstBlow = 1013;
    demo::SceneWorld scene(server, "content");
    demo::AddFights(server, scene);
    auto& answers = engine::SceneObject::Create("answers").Add<Answers>();
    ASSERT_TRUE(Connect());
    // The method is a template argument that can't be deduced from a call, hence the spelled-out
    // operator() below. All handlers are bound before the role enters, so the list of skills isn't
    // missed.
    auto hear = [&]<auto Method>(int16_t id) { net->bindMsgHandler(id, MsgHandler::Of<Method>(&answers)); };
    hear.operator()<&Answers::OnList>(NetMsgDef::S_SKILL_LIST_RESULT);
    hear.operator()<&Answers::OnLearn>(NetMsgDef::S_SKILL_LEARN_RESULT);
    hear.operator()<&Answers::OnCast>(NetMsgDef::S_CASTSKILL_FAILD);
    hear.operator()<&Answers::OnCoolDown>(NetMsgDef::S_MAGICCOOLDOW);
    hear.operator()<&Answers::OnPush>(NetMsgDef::S_KNOCKBACK);
    hear.operator()<&Answers::OnHit>(NetMsgDef::S_CASTEFFECT);
    hear.operator()<&Answers::OnDeath>(NetMsgDef::S_OBJDEAD);
    answers.role = Play("ann");
    ASSERT_TRUE(Wait([&] { return !answers.known.empty(); }));
    EXPECT_EQ(answers.known, (std::vector<int>{cut, whirl, partner, foxBite}));

    auto learn = [&](int skill) {
        MsgData_cSkillLearn request;
        request.ID = skill;
        answers.learnt = -1;
        net->send(NetMsgDef::C_SKILL_LEARN, request);
        Wait([&] { return answers.learnt >= 0; });
        return answers.learnt == 0;
    };
    EXPECT_TRUE(learn(charge));
    EXPECT_FALSE(learn(charge)) << "it is known";
    EXPECT_FALSE(learn(bite)) << "wolves alone can";

    // Beside a wolf, whom others may have pushed away meanwhile.
    const int64_t wolf = std::ranges::find(scene.Beings(), 10001, &demo::SceneWorld::Being::config)->id;
    // Looked up by its id at each use, because the wolf moves and the scene's list may change as
    // time passes.
    auto target = [&]() -> auto& { return *std::ranges::find(scene.Beings(), wolf, &demo::SceneWorld::Being::id); };
    auto cast = [&](int skill) {
        MsgData_cCastMagic request;
        request.SkillID = skill;
        // The role claims to stand one step from where the wolf is now, so a refusal isn't due to
        // the distance. The message's Y is the scene's z.
        request.SelfPosX = static_cast<float>(target().x);
        request.SelfPosY = static_cast<float>(target().z) - 1;
        request.TargetList = {wolf};
        request.TargetCount = 1;
        answers.cast = -1;
        net->send(NetMsgDef::C_CASTSKILL, request);
        Wait([&] { return answers.cast >= 0; });
        return answers.cast == 0;
    };
    scene.Pass(0.1f);
    EXPECT_FALSE(cast(2001)) << "an archer's";
    EXPECT_FALSE(cast(firstBlow)) << "a part of what it doesn't know";
    EXPECT_TRUE(learn(threeBlows));
    // The first blow is never learnt by itself: knowing the skill that it is a part of is enough.
    EXPECT_TRUE(cast(firstBlow));
    EXPECT_TRUE(cast(whirl));
    ASSERT_TRUE(Wait([&] { return answers.coolDown == 6000; }));
    EXPECT_FALSE(cast(whirl)) << "it cools down";
    // Read after the casts, since the blows land only while the scene moves on, here by 1.1
    // seconds in small steps.
    const int whole = target().life;
    for (int i = 0; i < 11; ++i) scene.Pass(0.1f);
    EXPECT_LT(target().life, whole);
    EXPECT_TRUE(Wait([&] { return answers.pushes == 1; })) << "nobody is pushed by a blow that misses";

    // The comma moves the scene on at each look, without which the wolf would never get to bite.
    EXPECT_TRUE(Wait([&] { return scene.Pass(0.1f), answers.bites > 0; })) << "it hits back";
    server.ForEachLink(
        [](demo::GameLink& link) { link.Strengthen(demo::Source::Rank, {.attack = 1000, .defence = 1000}); });
    EXPECT_TRUE(Wait([&] {
        if (cast(cut)) scene.Pass(0.5f);  // the wolf waits while the skill cools down
        return answers.fallen == wolf;
    }));
    EXPECT_FALSE(target().isAlive);
    EXPECT_GE(answers.hardest, 500) << "all that makes the role strong counts";
}

TEST_F(FightsTest, WhoRushesAtAWallStaysBeforeIt) {
    constexpr int bullRush = 1010;
    demo::SceneWorld scene(server, "content");
    demo::AddFights(server, scene);
    ASSERT_TRUE(Connect());
    ASSERT_NE(Play("ann"), 0);
    MsgData_cSkillLearn lesson;
    lesson.ID = bullRush;
    net->send(NetMsgDef::C_SKILL_LEARN, lesson);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SKILL_LEARN) > 0; }));
    scene.Pass(0.1f);
    MsgData_cCastMagic cast;
    cast.SkillID = bullRush;
    // The role stands at 50, 50 and rushes at a point a quarter of a step ahead. It may end at
    // most half a step from its start, and x must not change at all.
    cast.SelfPosX = cast.SelfPosY = cast.PosX = 50;
    cast.PosY = 50.25f;  // about there
    net->send(NetMsgDef::C_CASTSKILL, cast);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_CASTSKILL) > 0; }));
    server.ForEachLink([](const demo::GameLink& link) {
        EXPECT_EQ(link.view.x, 50);
        EXPECT_NEAR(link.view.z, 50, 0.5);
    });
}

TEST_F(FightsTest, ARoleIsUpToTheMonstersThatItMeets) {
    demo::SceneWorld scene(server, "content");
    ASSERT_TRUE(Connect());
    const int64_t role = Play("ann");
    ASSERT_TRUE(Wait([&] { return scene.LinkOf(role) != nullptr; }));
    // Held to the end, so the server's handling of messages can't change the link between two
    // blows.
    auto lock = server.Lock();
    demo::GameLink& link = *scene.LinkOf(role);
    const demo::SkillBook::Skill& cut = *scene.Book().Find(1001);

    struct Case {
        int monster, level;  // at which the role meets it
    };
    constexpr int youngWolf = 10001, greyWolf = 10002, golem = 10003, greymane = 10005, heir = 10006;
    constexpr int fights = 5;  // one alone may be lucky
    // The cases go from low to high levels, because experience is only added until the level is
    // reached and the role never gets weaker. A case with a lower level behind a higher one would
    // fail the check of the level below.
    for (const Case& c : {Case{youngWolf, 1}, {heir, 1}, {greymane, 2}, {greyWolf, 3}, {golem, 5}}) {
        while (link.Gained().level < c.level) link.Earn(80, 0);
        int blows = 0, lost = 0;
        for (int fight = 0; fight < fights; ++fight) {
            // Takes back what the kills have earned, so the role doesn't outgrow the level of its
            // case.
            link.Earn(-1000, 0);  // the level stays
            // While the role is away nothing can attack it, and the long steps give the monsters
            // time to return.
            link.view.isThere = false;
            for (int i = 0; i < 3; ++i) scene.Pass(30);  // all are at home, and others have come for the fallen
            // This monster is met on a visit of the role's own, so the map is entered anew for
            // each fight.
            if (c.monster == heir) demo::Visit(link, demo::bossMap, MsgData_sBackEnterResultPersonalBoss());
            link.view.isThere = true;
            scene.Pass(0.1f);
            const int64_t id = std::ranges::find(scene.Beings(), c.monster, &demo::SceneWorld::Being::config)->id;
            const int before = blows;
            // blows runs on through all fights of a case, so the limit is counted from before: 100
            // for each fight, after which a foe that can't be beaten ends the loop.
            for (; blows < before + 100 && scene.Find(id)->isAlive; ++blows) {
                for (int i = 0; i < 8; ++i) scene.Pass(0.1f);  // from one blow to the next
                const demo::SceneWorld::Being& foe = *scene.Find(id);
                // The role follows its foe, one step beside it, as the foe may have moved in the
                // steps above.
                link.view.map = foe.map;
                link.view.instance = foe.visit;
                link.view.x = foe.x + 1;
                link.view.z = foe.z;
                scene.Hit(link, id, cut, static_cast<int>(link.Gained().InFights().attack));
                // The loss is added up and healed after each blow, so the role starts each blow at
                // full life while lost still tells what the whole fight would have cost.
                lost += demo::GameLink::fullLife - link.life;
                link.Heal(demo::GameLink::fullLife);
            }
            EXPECT_FALSE(scene.Find(id)->isAlive) << c.monster;
        }
        EXPECT_EQ(link.Gained().level, c.level);
        // Five fights need at least six blows, so a foe that always falls at the first one is too
        // weak. On average a fight may cost less than two thirds of a full life.
        EXPECT_GT(blows, fights) << c.monster;
        EXPECT_LT(lost / fights, demo::GameLink::fullLife * 2 / 3) << c.monster;
    }
}

TEST_F(FightsTest, HowBlowsFallOutDoesntHangOnWhoStrollsAbout) {
    demo::SceneWorld calm(server, "content"), busy(server, "content");
    ASSERT_TRUE(Connect());
    const int64_t role = Play("ann");
    ASSERT_TRUE(Wait([&] { return calm.LinkOf(role) != nullptr; }));
    auto lock = server.Lock();
    demo::GameLink& link = *calm.LinkOf(role);
    // Ten seconds of strolling happen in one scene alone. If the blows drew their luck from the
    // same numbers as the walks, this scene would be further along and its blows would fall out
    // differently.
    for (int i = 0; i < 100; ++i) busy.Pass(0.1f);
    auto lives = [&](demo::SceneWorld& scene) {
        std::vector<int> left;
        const demo::SceneWorld::Being& foe =
            *std::ranges::find(scene.Beings(), 10005, &demo::SceneWorld::Being::config);
        // The foe may have strolled off in the busy scene, so the role is put where it stands and
        // the distance is the same in both.
        link.view.x = foe.x;
        link.view.z = foe.z;
        for (int blow = 0; blow < 40; ++blow) {
            scene.Hit(link, foe.id, *scene.Book().Find(1001), 10);
            // The life after each blow is kept, not just the last one, so different blows that
            // happen to add up alike are still noticed.
            left.push_back(foe.life);
        }
        return left;
    };
    EXPECT_EQ(lives(calm), lives(busy));
}
