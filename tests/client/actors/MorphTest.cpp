/*
 * Sends messages about the beginning of a change of shape to the morph manager and checks its
 * records and the events that it raises. A small Lua table stands behind the lookups, and the
 * fixture writes each begin and end event into one string, so that a single comparison covers
 * their number and order.
 */
#include <gtest/gtest.h>

#include "client/actors/states/TranformMgr.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Combat.h"
#include "engine/lua/Script.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

class MorphTest : public testing::Test, public ClientWorld {
protected:
    MorphTest() {
        // Only the shape 3 exists; any other ID gives nil, which is how the first message, with
        // 99, is turned down.
        scripts.Run(
            "ConfigData = {AngelConfig = {GetChangeCfg = function(id)"
            " return id == 3 and {model_id = 205, scale = 1.4, scale_hb = 0.5} or nil end}}",
            "@morph");
        PlayerData::Instance().RoleID = 7;
        for (GameEvent ge : {GE_SC_CHANGE_BEGIN, GE_SC_CHANGE_END})
            CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&MorphTest::Hear>(this), false);
    }
    // Adds "+7" for a beginning and "-7" for an end of the actor 7.
    void Hear(GameEvent ge, EventParameter* parameter) {
        heard += (ge == GE_SC_CHANGE_BEGIN ? "+" : "-") + std::to_string(parameter->longParameter);
    }
    void Begin(int64_t id, uint32_t change, int time) {
        MsgData_sChangeBegin message;
        message.ID = id;
        message.ChangeID = change;
        message.ChangeTime = time;
        Morphs().OnChangeBegin(message);
    }
    static TranformMgr& Morphs() { return *CoreEntry::gMorphMgr(); }

    engine::lua::Environment scripts;
    std::string heard;
};

}  // namespace

TEST_F(MorphTest, EachShapeBeginsAndEndsOnce) {
    Begin(7, 99, 1000);
    EXPECT_FALSE(Morphs().IsMorphing()) << "no such shape";
    Begin(7, 3, 2000);
    Begin(7, 3, 3000);
    EXPECT_TRUE(Morphs().IsInMorph(7));
    EXPECT_EQ(Morphs().MorphModelID(), 205);
    EXPECT_EQ(Morphs().MorphTime(), 3000) << "of the last message, though nothing else changed";
    Begin(8, 3, 500);
    EXPECT_TRUE(Morphs().IsInMorph(8));
    EXPECT_EQ(Morphs().GetMorphWeaponScale(8), 0.5f);
    EXPECT_EQ(Morphs().GetMorphWeaponScale(9), 1);
    // Actor 9 never changed, and 7 comes a second time; neither may raise another end event, so
    // two beginnings are matched by two ends.
    for (int64_t id : {7, 8, 9, 7}) Morphs().DoMorphingFinish(id);
    EXPECT_FALSE(Morphs().IsInMorph(7) || Morphs().IsInMorph(8));
    EXPECT_EQ(Morphs().GetMorphWeaponScale(8), 1);
    EXPECT_EQ(heard, "+7+8-7-8");
}
