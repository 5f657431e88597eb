/*
 * Checks which dropped items are shown, which are requested from the server, and when they go away
 * again. Enter and Answer raise hand-made server messages as events; the outcome is read at both
 * ends, as pick-up requests that reached the demo server and as active displays in the scene. The
 * set-up connects, sets the main player, initializes the drop manager and raises the event for a
 * loaded scene, in that order. Asked keeps its count between calls, so a call yields what came
 * since the one before.
 */
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/TableConfigs.h"
#include "client/features/items/DropMgr.h"
#include "client/net/records/Bag.h"
#include "client/ui/lua/LuaMgr.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

constexpr int gold = 1, potion = 1001;
constexpr int64_t self = 77;

/// The shipped tables and templates, and a player at the origin.
class DropTest : public NetFixture {
protected:
    void SetUp() override {
        engine::Resources::Current().SetFolder("content");
        LuaMgr::Instance();
        ASSERT_TRUE(Connect());
        player.serverID = self;
        CoreEntry::gActorMgr()->SetMainPlayer(&player);
        drops.InitializeSrv();
        Raise(GE_AFTER_LOADSCENE);
    }
    // PosX is in thousandths, so after the cast to int a drop at reach - 0.01f still lies about 10
    // units before one at reach.
    static void Enter(int64_t id, float x, int item = potion, int64_t owner = self) {
        auto drop = std::make_shared<MsgData_sSceneObjectEnterItem>();
        drop->Guid = id;
        drop->ConfigID = item;
        drop->Count = 1;
        drop->Owner = owner;
        drop->PosX = static_cast<int32_t>(x * 1000);
        EventParameterPtr parameter = EventParameter::Get();
        parameter->objParameter = drop;
        Raise(GE_OBJ_ITEM_ENTER, parameter);
    }
    static void Answer(int64_t id, int result) {
        auto reply = std::make_shared<MsgData_sPickUpItem>();
        reply->Data.resize(1);
        reply->Data[0].ID = id;
        reply->Data[0].Result = result;
        Raise(GE_ITEM_PICKUP, EventParameter::Get(reply));
    }
    /// What the server was asked for since the last time, once there was time for it.
    std::vector<int64_t> Asked() {
        // A new request ends the wait at once. Without one the patience falls by one at each poll,
        // from 60 to below 0 on the 61st, so a test can also learn that nothing was asked.
        Wait([&] { return server.CountRequests(NetMsgDef::C_PICKUPITEM) > m_seen || --m_patience < 0; });
        m_patience = 60;
        std::vector<int64_t> ids;
        int count = 0;
        for (const demo::Request& request : server.Requests())
            if (request.id == NetMsgDef::C_PICKUPITEM && ++count > m_seen)
                for (int64_t id : demo::Unpacked<MsgData_cPickUpItem>(request).IDs) ids.push_back(id);
        m_seen = count;
        return ids;
    }
    /// Displays in the scene that are in use.
    int Shown() const {
        int shown = 0;
        const engine::SceneObject* root = world.Find("DropPoolRoot");
        for (auto* drop : root->GetInTree<DropItemShow>(true)) shown += drop->Owner().IsActive();
        return shown;
    }

    CPlayerObject& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    DropMgr& drops = engine::SceneObject::Create("drops").Add<DropMgr>();

private:
    int m_seen = 0, m_patience = 60;
};

using Ids = std::vector<int64_t>;

}  // namespace

TEST_F(DropTest, WhoComesNearPicksUpOnceAndAgainAfterALostLink) {
    const auto reach = ConfigDataMgr::Instance().Consts().GetValue<float>(420, "fval");
    Enter(1, 1);
    Enter(2, reach - 0.01f, gold);
    Enter(3, reach);
    Enter(4, 0, potion, self + 1);
    EXPECT_EQ(Shown(), 3) << "what isn't the player's isn't seen";
    // Drop 3 lies exactly at the reach and is left out, so the limit itself is outside.
    EXPECT_EQ(Asked(), (Ids{1, 2}));
    EXPECT_EQ(Asked(), Ids());

    constexpr int picked = 0, again = -1, never = -3;
    // Result -3 bars drop 1 from further requests, even when it enters again below; -1 frees drop
    // 2 to be asked for anew.
    Answer(1, never);
    Answer(2, again);
    EXPECT_EQ(Asked(), Ids{2});
    Answer(2, picked);
    EXPECT_EQ(Shown(), 2);
    // On x drop 3 is now reach - 1 away; with the height counted it would be farther off than the
    // reach.
    player.GetNode().SetPosition({1, reach, 0});
    EXPECT_EQ(Asked(), Ids{3}) << "heights don't matter";

    // The answer is lost with the link, and all comes anew.
    Raise(GE_OBJ_CLEAR);
    EXPECT_EQ(Shown(), 0);
    Enter(1, 1);
    Enter(3, reach);
    EXPECT_EQ(Shown(), 2);
    EXPECT_EQ(Asked(), Ids{3}) << "the refused one stays so";

    Raise(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(Shown(), 0);
    Raise(GE_BEGIN_LOADSCENE);
    Enter(5, 1);
    EXPECT_EQ(Shown(), 0) << "while a scene is loaded";
}

TEST_F(DropTest, OfAKind21AreShownEachTime) {
    for (int round = 0; round < 2; ++round) {
        // Four of the 25 get no display. The second round comes to 21 again only if the teleport
        // gave the displays back.
        for (int i = 0; i < 25; ++i) Enter(100 + i, 50, gold);
        EXPECT_EQ(Shown(), 21);
        EventParameterPtr teleport = EventParameter::Get();
        teleport->intParameter1 = -1;
        Raise(GE_TELEPORT, teleport);
        EXPECT_EQ(Shown(), 21) << "it was refused";
        Raise(GE_TELEPORT, EventParameter::Get());
        EXPECT_EQ(Shown(), 0);
    }
}
