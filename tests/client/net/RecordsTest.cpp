/*
 * Checks how message records are turned into bytes and back, from C++ and from scripts. Every
 * record describes its fields in a layout, which lets one helper fill any of them with numbers and
 * one loop send all registered records through pack and unpack. Other tests pin exact bytes, sizes
 * and the refusal of wrong counts. The script tests build and change records in Lua and expect
 * either a value or a script error.
 */
#include "client/net/records/Records.h"

#include <gtest/gtest.h>

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "engine/core/Describe.h"
#include "tests/support/engine/TestWorld.h"

using namespace Orvex;

namespace {

// The buffer may be larger than what was written to it, so only the first Length() bytes are
// taken.
engine::Bytes Packed(const MsgData& record) {
    NetWriteBuffer buffer;
    record.pack(buffer);
    return {buffer.buff.begin(), buffer.buff.begin() + buffer.Length()};
}

// Bytes left over after unpacking fail the test, and a message that is too short leaves as the
// ReadError of the reader.
template <class T>
T Unpacked(const engine::Bytes& bytes) {
    NetReadBuffer buffer;
    buffer.Init(bytes, 0, static_cast<int32_t>(bytes.size()));
    T record;
    record.unpack(buffer);
    EXPECT_EQ(buffer.Left(), 0) << record.Layout()->name;
    return record;
}

std::string Hex(const engine::Bytes& bytes) {
    std::string text;
    // The high half comes first, so 10 becomes "0A".
    for (uint8_t byte : bytes) text += {"0123456789ABCDEF"[byte / 16], "0123456789ABCDEF"[byte % 16]};
    return text;
}

// Every number differs from its neighbours, and each list has two items.
void Fill(MsgData& record, uint8_t& next) {
    auto* bytes = reinterpret_cast<uint8_t*>(&record);
    // The table of fields ends with an entry that has no name.
    for (const RecordField* field = record.Layout()->fields; field->name; ++field) {
        uint8_t* value = bytes + field->offset;
        // A length above zero is a fixed number of items. Zero means that the number is counted
        // elsewhere, and two items are made.
        const size_t count = field->length > 0 ? field->length : 2;
        if (field->plainBytes) {
            // Numbers from 0 to 99 leave the top bit of each byte clear, so no filled value turns
            // negative.
            for (size_t i = 0; i < field->plainBytes; ++i) value[i] = ++next % 100;
            continue;
        }
        if (field->shape != RecordField::Array) {
            // The items of an array lie in the record itself. For other shapes renew makes room
            // for them and gives the address to fill. A list without a fixed length also needs its
            // count set to 2, since the count may have been filled with some other number as a
            // field of its own, and packing would then go by that.
            value = field->item->renew(value, count);
            if (field->shape == RecordField::List && field->length == 0)
                WithNumber(field->countKind, bytes + field->countOffset, [&](auto& number) { number = 2; });
        }
        // Nested records are filled by the same function and go on with the same running number.
        // For plain items only the first byte is set: with items of 4 bytes, the second gets its
        // number at byte 4.
        for (size_t i = 0; i < count; ++i)
            if (field->item->record)
                Fill(field->item->RecordAt(value, i), next);
            else
                value[i * field->item->size] = ++next % 100;
    }
}

}  // namespace

TEST(RecordsTest, TheBytesAreThoseOfTheWire) {
    MsgData_cCastMagic cast;
    cast.SkillID = 0x01020304;
    cast.Level = -1;
    cast.TargetID = 0x1122334455667788;
    // 1.5 is the double 3FF8000000000000 and goes out with its lowest byte first, as
    // 000000000000F83F. The -2 below is a float of four bytes, C0000000, and becomes 000000C0.
    cast.PosX = 1.5;
    cast.SelfPosY = -2;
    cast.TargetCount = 2;
    cast.TargetList = {7, -1, 99};  // only as many as counted
    // The fixed part takes 45 bytes, the last of which is the count, and is followed by two
    // targets of 8 bytes each. The 99 must not appear.
    EXPECT_EQ(Hex(Packed(cast)),
              "04030201"
              "FFFFFFFF"
              "8877665544332211"
              "000000000000F83F"
              "0000000000000000"
              "00000000"
              "000000C0"
              "00000000"
              "02"
              "0700000000000000"
              "FFFFFFFFFFFFFFFF");

    MsgData_sHuoYueDu activity;  // a nested array, then a counted list
    activity.vitality = 5;
    for (int i = 0; i < 10; ++i) activity.rewardList[i].id = i;
    activity.count = 1;
    activity.list.resize(1);
    activity.list[0].id = 0x0A;
    // In hex digits: 8 for vitality, 80 for the ten ids of the array, 8 for the count and 8 for
    // the first id of the list. The array has no count of its own in the message.
    EXPECT_EQ(Hex(Packed(activity)).substr(0, 8 + 80 + 8 + 8),
              "05000000"
              "00000000"
              "01000000"
              "02000000"
              "03000000"
              "04000000"
              "05000000"
              "06000000"
              "07000000"
              "08000000"
              "09000000"
              "01000000"
              "0A000000");

    MsgData_cChat chat;
    chat.TextSize = 3;
    chat.Text = {'a', 'b', 'c'};
    // The fixed fields take 16 bytes, and the text adds its three without a terminating zero.
    EXPECT_EQ(Packed(chat).size(), 16u + 3u);
    MsgData_cCreateRole role;
    std::copy_n("Mo", 2, role.RoleName.begin());
    // The name fills 32 bytes whatever its length: two for "Mo" and 30 zero bytes, which are 60
    // digits. The last 8 digits already belong to what follows the name.
    EXPECT_EQ(Hex(Packed(role)).substr(0, 72), "4D6F" + std::string(60, '0') + "00000000");
}

TEST(RecordsTest, EveryRecordHasItsSize) {
    struct Case {
        const char* record;
        size_t bytes;
    };
    // These are the sizes of newly made records, whose counted lists are empty, so a list adds no
    // more than its count. Arrays of fixed length are included in full.
    const Case cases[] = {
        {"MsgData_cLogin", 661},
        {"MsgData_sLoginRole", 112},
        {"MsgData_sMeInfo", 188},
        {"MsgData_cLeaveGame", 0},
        {"MsgData_sEnterScene", 69},
        {"MsgData_sSceneObjectEnterHead", 21},
        {"MsgData_sSceneObjectEnterNPC", 37},
        {"MsgData_sSceneObjectEnterHuman", 373},
        {"MsgData_cCastMagic", 45},
        {"MsgData_sCastEffect", 44},
        {"MsgData_sUpdateBuffer", 28},
        {"MsgData_sOtherHumanItemEquipVO", 205},
        {"MsgData_sOtherHumanBSInfoRet", 313},
        {"MsgData_sOtherHumanXXInfoRet", 116},
        {"MsgData_sOtherMountInfoRet", 124},
        {"MsgData_sItemInfo", 52},
        {"MsgData_sEquipAdd", 216},
        {"MsgData_sNewEquipGroupSwap", 38},
        {"MsgData_sEquipPosLevelUp", 33},
        {"MsgData_sFeatureRide", 16},
        {"MsgData_sMagickeyinfo", 124},
        {"MsgData_sQueryMyGuildInfo", 350},
        {"MsgData_sUpdateGuildInfo", 76},
        {"MsgData_sTeamRoleJoin", 170},
        {"MsgData_sTeamRoleUpdate", 138},
        {"MsgData_sRelationVO", 162},
        {"MsgData_sChat", 114},
        {"MsgData_sOpenMailResult", 617},
        {"MsgData_sQueryAllianceGuildInfo", 60},
        {"MsgData_sQuestInfo", 36},  // always three goals
        {"MsgData_sDailyQuestResult", 272},
        {"MsgData_sDailyQuestFinish", 41},
        {"MsgData_sDungeonGroupList", 27},
        {"MsgData_sWaterDungeonInfo", 34},
        {"MsgData_sResEnterArena", 460},
        {"MsgData_sResArenaRoleVo", 88},
        {"MsgData_sHuoYueDu", 48},
        {"MsgData_sZhiYuanFbData", 176},
        {"MsgData_sDominateRouteData", 52},
        {"MsgData_sLingShouMuDiInfo", 156},
        {"MsgData_sHunLingXianYuInfo", 52},
    };
    for (const Case& expected : cases) {
        auto& all = AllRecords();
        auto record =
            std::find_if(all.begin(), all.end(), [&](auto* r) { return r->name == std::string(expected.record); });
        // Stops here when the name is not registered, as the next line would otherwise dereference
        // the end.
        ASSERT_NE(record, all.end()) << expected.record;
        // The record made here is a temporary that lives until the end of the whole statement,
        // long enough to be packed.
        EXPECT_EQ(Packed(*static_cast<MsgData*>((*record)->make().get())).size(), expected.bytes) << expected.record;
    }
}

TEST(RecordsTest, EveryRecordComesBackAsItWasSent) {
    auto& all = AllRecords();
    // Both totals are exact, so adding a record or changing its use means changing them here too.
    EXPECT_EQ(all.size(), 729u);
    EXPECT_EQ(std::count_if(all.begin(), all.end(), [](auto* r) { return r->use == RecordLayout::Reply; }), 335);
    // The number runs on from record to record and wraps at 256, so records of one shape don't all
    // get the same values.
    uint8_t next = 0;
    for (const RecordLayout* layout : all) {
        // The second record starts with its defaults. A field that both pack and unpack forget
        // therefore still shows, as a default where the filled value should be.
        auto sent = layout->make(), received = layout->make();
        auto& record = *static_cast<MsgData*>(sent.get());
        Fill(record, next);
        engine::Bytes bytes = Packed(record);
        NetReadBuffer buffer;
        buffer.Init(bytes, 0, static_cast<int32_t>(bytes.size()));
        static_cast<MsgData*>(received.get())->unpack(buffer);
        // Unpacking must use up exactly what packing wrote.
        EXPECT_EQ(buffer.Left(), 0) << layout->name;
        EXPECT_EQ(RecordText(*static_cast<MsgData*>(received.get())), RecordText(record));
    }
}

TEST(RecordsTest, ACountBelowOneIsAnEmptyListAndOneBeyondTheMessageIsRefused) {
    MsgData_sSkillTargetList targets;
    // The negative count goes out as it is and is read as no targets, without an error.
    targets.TargetCount = -1;
    EXPECT_TRUE(Unpacked<MsgData_sSkillTargetList>(Packed(targets)).Targets.empty());

    MsgData_sFunctionList functions;  // a 16-bit unsigned count
    // Read as a signed number this would be -1 and give an empty list. As 65535 it asks for more
    // than the three items there are, so packing must fail instead of reading past them.
    functions.count = 0xFFFF;
    functions.functionList.resize(3);
    EXPECT_THROW(Packed(functions), std::out_of_range);
    // The same count arrives with only two bytes behind it.
    EXPECT_THROW(Unpacked<MsgData_sFunctionList>({0xFF, 0xFF, 1, 0}), ReadError);

    // Two billion guilds are announced, none follows: refused before memory is taken for them.
    engine::Bytes guilds(16, 0xFF);
    EXPECT_THROW(Unpacked<MsgData_sGuildList>(guilds), ReadError);
    // The second of two roles is cut off.
    engine::Bytes roles(2 + 112 + 50);
    // Behind two leading bytes come the 112 bytes of one whole role, the size checked above for
    // MsgData_sLoginRole, and then 50 bytes of another.
    roles[1] = 2;
    EXPECT_THROW(Unpacked<MsgData_sRoleInfo>(roles), ReadError);
}

TEST(RecordsTest, UnpackingAgainReplacesTheLists) {
    MsgData_sFriendRecommendList sent;
    // Packed before the record is filled, so this is the message with an empty list.
    const engine::Bytes none = Packed(sent);
    uint8_t next = 0;
    Fill(sent, next);
    const engine::Bytes some = Packed(sent);
    MsgData_sFriendRecommendList record;
    // The full message is read first and the empty one into the same record. Nothing of the first
    // may remain, so the result must equal a new record.
    for (const engine::Bytes* bytes : {&some, &none}) {
        NetReadBuffer buffer;
        buffer.Init(*bytes, 0, static_cast<int32_t>(bytes->size()));
        record.unpack(buffer);
    }
    EXPECT_EQ(RecordText(record), RecordText(MsgData_sFriendRecommendList()));

    MsgData_sNotice notice;  // a list of bytes
    notice.ParamSize = 2;
    notice.Param = {'h', 'i'};
    const engine::Bytes text = Packed(notice);
    NetReadBuffer buffer;
    buffer.Init(text, 0, static_cast<int32_t>(text.size()));
    // The record already holds the two bytes it now reads; appending would make four.
    notice.unpack(buffer);
    EXPECT_EQ(notice.Param.size(), 2u);
}

class RecordScriptsTest : public testing::Test, public TestWorld {
protected:
    RecordScriptsTest() {
        // The types have to be registered before the environment is made, which is why it is an
        // optional that is filled here and not a plain member.
        engine::RegisterTypes<MsgData_cLogin, NetReadBuffer, NetWriteBuffer, NetMsgDef>();
        environment.emplace();
    }
    // All calls in one test share the environment, so globals set by one script can be used by the
    // next.
    std::string Run(const std::string& text) { return environment->Run(text, "@test").As<std::string>(); }
    std::optional<engine::lua::Environment> environment;
};

TEST_F(RecordScriptsTest, ScriptsMakeFillAndReadRecords) {
    // The name comes back with all its 32 bytes, zeros included, so the first three are "Mo" and a
    // zero. The expected text needs its explicit length of 5, as it would otherwise end at that
    // zero.
    EXPECT_EQ(Run("local m = Orvex.MsgData_cCreateRole()"
                  "m.RoleName = 'Mo' m.Job = 2 m.AccountGUID = -5 "
                  "return #m.RoleName .. m.RoleName:sub(1, 3) .. m.Job .. m.AccountGUID"),
              std::string("32Mo\0", 5) + "2-5");
    // One item is put into the list twice, and changing the second leaves the first at 9. The list
    // therefore holds copies, not the script's own object.
    EXPECT_EQ(Run("local one, m = Orvex.MsgData_cTrainMagicKeyItem(), Orvex.MsgData_cTrainMagicKey()"
                  "one.TrainDanNum = 9 m.items = {one, one} m.count = 2 m.items[2].TrainDanNum = 4 "
                  "local w = Orvex.NetWriteBuffer.CacheBuff m:pack(w)"
                  "return w.Length .. ' ' .. #m.items .. ' ' .. m.items[1].TrainDanNum .. m.items[2].TrainDanNum"),
              "36 2 94");
    // A string is stored as a 16-bit length, its bytes and a closing zero. The 3 gives "abc" and
    // moves the position to 6; the two bytes of 255 are then -1, and the position ends at 8.
    EXPECT_EQ(Run("local r = Orvex.NetReadBuffer() r:Init('\\3\\0abc\\0\\255\\255', 0, 8)"
                  "return r:ReadString(0) .. r:ReadInt16() .. r.pos"),
              "abc-18");
    // Reading an unknown field gives nil, while writing one is an error, as the last test shows.
    EXPECT_EQ(Run("return Orvex.NetMsgDef.C_LOGIN .. tostring(Orvex.MsgData_cLogin().Nothing)"), "1001nil");
}

// "items" is fetched once and used throughout, so each change must be visible through it, even
// after a new table is assigned to m.items.
TEST_F(RecordScriptsTest, ListsAreReachedInTheirRecord) {
    Run("m = Orvex.MsgData_cTrainMagicKey() items = m.items "
        "for i = 1, 3 do local one = Orvex.MsgData_cTrainMagicKeyItem() one.TrainDanNum = i items[i] = one end "
        "function all() local s = '' for _, one in ipairs(items) do s = s .. one.TrainDanNum end return s end "
        "buff = Orvex.MsgData_sUpdateBuffer() buff.Param = {7, 8, 9}");
    // The cases build on each other, so their order matters. After sorting, the list is 5, 3, 1;
    // "kept" is the first item and still reaches it when the second is removed, which gives 6, 1.
    // The three failing changes must leave that untouched, including the one whose first item
    // would have been valid. The last case assigns the list from its own items, which must be read
    // before they are overwritten.
    for (auto [change, seen] : {std::pair("m.items = m.items", "123"),
                                {"items[2].TrainDanNum = 5", "153"},
                                {"table.sort(items, function(a, b) return a.TrainDanNum > b.TrainDanNum end)", "531"},
                                {"local kept = items[1] table.remove(items, 2) kept.TrainDanNum = 6", "61"},
                                {"pcall(function() items[1] = 5 end)", "61"},
                                {"pcall(function() m.items = {items[2], 5} end)", "61"},
                                {"pcall(function() items[3] = Orvex.MsgData_cLogin() end)", "61"},
                                {"m.items = {items[2], items[1]}", "16"}})
        EXPECT_EQ(Run(std::string(change) + " return all()"), seen) << change;
    // The leading 3 is the length, followed by 7, 5 and 9.
    EXPECT_EQ(Run("buff.Param[2] = 5 return #buff.Param .. table.concat(buff.Param)"), "3759") << "an array";
    // An array keeps its three items: it can neither grow nor lose one.
    EXPECT_THROW(Run("buff.Param[4] = 1"), engine::lua::ScriptError);
    EXPECT_THROW(Run("buff.Param[3] = nil"), engine::lua::ScriptError);

    // A record in a record.
    Run("outer = Orvex.MsgData_sRoleInfo() role = Orvex.MsgData_sLoginRole() outer.Roles = {role} "
        "outer.Roles[1].Name = 'Mo'");
    // The name was set through the outer record, so finding it there shows that the access reached
    // the stored role and not a passing copy.
    EXPECT_EQ(Run("return outer.Roles[1].Name:sub(1, 2)"), "Mo");
}

TEST_F(RecordScriptsTest, WhatDoesNotFitIsAnErrorOfTheScript) {
    // Among these are a name of 33 characters for 32 bytes, four items for an array of three, and
    // a reader told of 99 bytes where there are 3. Each has to surface as an error of the script,
    // and the environment must go on working for the next one.
    for (const char* text :
         {"Orvex.MsgData_cCreateRole().RoleName = ('x'):rep(33)", "Orvex.MsgData_cCreateRole().Nothing = 1",
          "Orvex.MsgData_cTrainMagicKey().items = {Orvex.MsgData_cLogin()}",
          "Orvex.MsgData_sUpdateBuffer().Param = {1, 2, 3, 4}",
          "local r = Orvex.NetReadBuffer() r:Init('abc', 0, 99) r:ReadInt32()",
          "local r = Orvex.NetReadBuffer() r:Init('abc', 0, 3) r.pos = -1 r:ReadInt8()"})
        EXPECT_THROW(environment->Run(text, "@test"), engine::lua::ScriptError) << text;
}
