/*
 * Steps a demo fight on the server and checks its course through the messages the client receives.
 * Reporter handles four kinds of message and adds a phrase for each to one string, so the string
 * shows both what arrived and in which order. The handlers are bound before the player enters,
 * because entering already leads to a health message that the test waits for.
 */
#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "demo/Sparring.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

/// Notes the messages of a fight in their order.
struct Reporter : engine::Component {
    std::string lines;

    void OnHit(const MsgDataPtr& message) {
        auto& hit = dynamic_cast<MsgData_sCastEffect&>(*message);
        lines += std::to_string(hit.TargetID) + " loses " + std::to_string(static_cast<int>(hit.Damage)) + ", ";
    }
    void OnHP(const MsgDataPtr& message) {
        // Reads the last attribute of the list, so a notice with an empty list must not arrive
        // here.
        auto& change = dynamic_cast<MsgData_sRoleAttrInfoNotify&>(*message);
        lines += "keeps " + std::to_string(static_cast<int>(change.AttrList.back().AttrValue)) + "; ";
    }
    void OnDeath(const MsgDataPtr& message) {
        lines += std::to_string(dynamic_cast<MsgData_sObjDeadInfo&>(*message).ID) + " falls; ";
    }
    void OnRevival(const MsgDataPtr& message) {
        lines += std::to_string(dynamic_cast<MsgData_sRevive&>(*message).RoleID) + " rises; ";
    }
};

class SparringTest : public NetFixture {};

}  // namespace

TEST_F(SparringTest, EachIsHitKilledAndRevivedInTurn) {
    demo::Sparring fight(server);
    auto& reporter = engine::SceneObject::Create("reporter").Add<Reporter>();
    ASSERT_TRUE(Connect());
    net->bindMsgHandler(NetMsgDef::S_CASTEFFECT, MsgHandler::Of<&Reporter::OnHit>(&reporter));
    net->bindMsgHandler(NetMsgDef::S_ROLEATTRINFO, MsgHandler::Of<&Reporter::OnHP>(&reporter));
    net->bindMsgHandler(NetMsgDef::S_OBJDEAD, MsgHandler::Of<&Reporter::OnDeath>(&reporter));
    net->bindMsgHandler(NetMsgDef::S_REVIVE, MsgHandler::Of<&Reporter::OnRevival>(&reporter));

    const std::string ann = std::to_string(Play("ann"));
    ASSERT_TRUE(Wait([&] { return reporter.lines.ends_with("keeps 100; "); }));  // it has rested

    // Empties the string, makes one step and waits for the given ending. That ending has to be the
    // last message of the step, or the wait could stop halfway and later messages would run into
    // the next step.
    auto next = [&](const std::string& last) {
        reporter.lines.clear();
        fight.Next();
        EXPECT_TRUE(Wait([&] { return reporter.lines.ends_with(last); })) << reporter.lines;
        return reporter.lines;
    };
    EXPECT_EQ(next("50002 loses 20, keeps 80; "),
              ann + " loses 20, keeps 80; 50001 loses 20, keeps 80; 50002 loses 20, keeps 80; ");
    next("50002 loses 45, keeps 35; ");
    for (int step = 0; step < 4; ++step) fight.Next();  // pushed back and stunned
    // A negative loss is a healing: 35 - (-30) gives the 65 that is kept.
    next("50002 loses -30, keeps 65; ");
    for (int step = 0; step < 6; ++step) fight.Next();  // grown, dressed and mounted
    EXPECT_TRUE(next("50002 falls; ").starts_with(ann + " loses 100, keeps 0; " + ann + " falls; "));
    EXPECT_TRUE(next("50002 rises; keeps 100; ").starts_with(ann + " rises; keeps 100; "));
}
