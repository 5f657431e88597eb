/*
 * Checks the bags and the equipment from two sides. RoleBagTest plays a role at the demo server
 * and sends requests through the shipped Lua scripts, then waits until the bag as the scripts see
 * it shows the reply. BagDataTest does without a server: it hands reply records straight to
 * BagData and compares the events raised and the places where items are known. The item links of
 * EquipTipInfo and the pieces kept by EquipDataMgr are tested on the same fixture.
 */
#include "client/core/EventMgr.h"
#include "client/features/items/BagData.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/features/items/EquipTipInfo.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/net/records/Bag.h"
#include "client/net/records/Equipment.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/text/Format.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

constexpr int potion = 1001, tooth = 1003, coat = 5101, armour = 5112;

/// The shipped scripts, and a role at the demo server.
class RoleBagTest : public NetFixture {
protected:
    RoleBagTest() {
        // The folder is set before LuaMgr is asked for, so that the shipped scripts are found when
        // it starts.
        engine::Resources::Current().SetFolder("content");
        LuaMgr::Instance();
        RoleData::Instance().RegisterNetMsg();
        PlayerData::Instance().RegisterNetMsg();
    }
    /// As a script of the client does.
    bool Run(const std::string& text) {
        // Puts two locals and a helper before the text. At gives an empty table for an empty slot,
        // so a condition can read a field of it and get nil instead of an error.
        auto results = LuaMgr::DoString(
            "local Bag, Data = ModelManager.BagDataModel, Orvex.BagData "
            "local function At(bag, pos) return Bag:GetItemInfo(bag, pos) or {} end " +
            text);
        // A text that returns nothing, like a bare request, counts as a success.
        return results.empty() || results[0].As<bool>();
    }
    // Read on the server's side, so it shows what was really paid and not what the client
    // believes.
    double Gold() {
        double gold = 0;
        server.ForEachLink([&](demo::GameLink& link) { gold = link.Gained().gold; });
        return gold;
    }
};

/// Bags that are kept here, and what is told of them: each event as its name's last word, bag, slot and count.
class BagDataTest : public testing::Test, public ClientWorld {
protected:
    struct Ear : engine::Component {
        std::string heard;
        void OnEvent(GameEvent event, EventParameter* p) {
            const std::string_view name = GameEventName(event);
            // The name is cut after its last underscore, so GE_BAG_ITEM_ADD is heard as ADD.
            heard += engine::Format("{0} {1}:{2} {3}, ", name.substr(name.rfind('_') + 1), p->intParameter,
                                    p->intParameter1, p->intParameter2);
        }
    };

    BagDataTest() {
        LuaMgr::Instance();
        for (GameEvent event : {GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE})
            CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&Ear::OnEvent>(&ear), false);
    }
    // The records for adding, updating and listing items share these five fields, so one template
    // fills them.
    template <class Record = MsgData_sItemAdd>
    static Record Item(int64_t uid, int32_t bag, int32_t pos, int32_t count = 1, int32_t id = tooth) {
        Record item;
        item.UID = uid;
        item.ID = id;
        item.Count = count;
        item.Bag = bag;
        item.Pos = pos;
        return item;
    }
    /// Each uid, and where it is known to lie.
    std::string Known() const {
        std::string all;
        // The expected strings count on GetItems going through the uids in rising order.
        for (auto& [uid, item] : bags.GetItems()) all += engine::Format("{0}@{1}:{2} ", uid, item->mBag, item->mPos);
        return all;
    }

    // Base classes are built before members, so the world is there when this object is created in
    // it.
    Ear& ear = engine::SceneObject::Create("ear").Add<Ear>();
    BagData& bags = BagData::Instance();
};

}  // namespace

TEST_F(RoleBagTest, TheRoleUsesSellsSortsAndWearsWhatItHas) {
    ASSERT_TRUE(Connect() && Play("ann"));
    ASSERT_TRUE(Wait([&] { return Run("return Bag:GetItemNumber(0, 1001) == 3 and At(1, 0).ID == 5201"); }));
    server.ForEachLink([&](demo::GameLink& link) { EXPECT_TRUE(server.Give(link, tooth, 4)); });
    struct Case {
        const char *request, *condition;
    };
    // The rows build on one another and can't be reordered. One of the four teeth is split off
    // into slot 3 and moved to slot 7; sorting joins them again in slot 1, from where they are
    // sold together. A row without a request waits for something that is already under way.
    // Setting the clock back an hour must end the potion's rest rather than lengthen it. Time is a
    // Lua global because each Run is a chunk of its own, and a local wouldn't last until the row
    // that restores the clock.
    const Case cases[] = {
        {"", "At(0, 2).Count == 4"},
        {"Data.SendSplitItemRequest(0, 2, 1)", "At(0, 3).Count == 1"},
        {"Data.SendSwapItemRequest(0, 3, 0, 7)", "At(0, 7).Pos == 7 and not At(0, 3).ID"},
        {"Data.SendPackItemRequest(0)", "At(0, 1).ID == 1003 and not At(0, 7).ID"},
        {"Data.SendSellItemRequest(0, 1)", "Bag:GetItemNumber(0, 1003) == 0"},
        {"Bag:SendUseItemRequest(0, 0, 1, 0)", "Bag:GetItemNumber(0, 1001) == 2"},
        {"", "Bag:GetItemInfoCD(At(0, 0).UID) > 0"},
        {"Time = os.time os.time = function() return Time() - 3600 end", "Bag:GetItemInfoCD(At(0, 0).UID) == 0"},
        {"os.time = Time", "Bag:GetItemInfoCD(At(0, 0).UID) > 0"},
        {"Data.SendSwapItemRequest(0, 2, 1, 2)", "At(1, 2).ID == 5112"},
        {"Data.Instance:SendExpandBagRequest(0, 42, 0)", "Data.Instance:GetBagInfo(0).Size == 42"},
        {"Data.SendDiscardItemRequest(0, 2)", "Bag:GetItemNumber(0, 5101) == 0"},
    };
    for (auto& c : cases) {
        Run(c.request);
        EXPECT_TRUE(Wait([&] { return Run(std::string("return ") + c.condition); })) << c.condition << log.All();
    }
    // Four teeth at 8 each bring 32, and 10 and 20 are spent, which leaves 102.
    EXPECT_EQ(Gold(), 100 + 4 * 8 - 10 - 20);

    Run("Data.SendSwapItemRequest(0, 0, 1, 0)");
    // Two swaps were sent in the rows above, so this is the third. The frame after it gives a
    // reply time to arrive before the slot is found unchanged.
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SWAP_ITEM) == 3; }));
    Frame(0.1f);
    EXPECT_TRUE(Run("return At(1, 0).ID == 5201")) << "nobody fights with a potion";

    // The bag's record outlives the cleanup, but with no slots.
    Raise(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(BagData::Instance().GetBagInfo(0)->mSize, 0);
}

TEST_F(BagDataTest, AnItemIsKnownWhereItLies) {
    struct Case {
        const char* what;
        std::function<void()> reply;
        const char *heard, *known;
    };
    // Each helper returns a function that runs later, from the table, so its arguments are
    // captured by value; references to them would be dead by then.
    auto add = [this](auto... item) { return [=, this] { bags.OnItemAdd(Item(item...)); }; };
    auto update = [this](auto... item) { return [=, this] { bags.OnItemUpdate(Item<MsgData_sItemUpdate>(item...)); }; };
    auto remove = [this](int bag, int pos) {
        return [=, this] {
            MsgData_sItemDel item;
            item.Bag = bag;
            item.Pos = pos;
            bags.OnItemDel(item);
        };
    };
    auto swap = [this](int bag, int pos, int toBag, int toPos) {
        return [=, this] {
            MsgData_sSwapItemResult result;
            result.SrcBag = bag;
            result.SrcPos = pos;
            result.DstBag = toBag;
            result.DstPos = toPos;
            bags.OnSwapItem(result);
        };
    };
    // The rows share one state. A move may come as an add at the new place followed by a delete at
    // the old one, and that delete mustn't forget the item. The last number differs by event: ADD
    // tells the count and UPDATE after a swap the new count, but UPDATE after a use tells the
    // change, so 5 down to 2 is -3. For DEL it is a reason and no count: 1 for removed, even for
    // the stack of 5, and 2 for moved away.
    const Case story[] = {
        {"one comes", add(11, 0, 1, 5), "ADD 0:1 5, ", "11@0:1 "},
        {"its slot is taken", add(12, 0, 1), "ADD 0:1 1, ", "11@0:1 "},
        {"another one", add(12, 0, 2), "ADD 0:2 1, ", "11@0:1 12@0:2 "},
        {"both come elsewhere", add(11, 0, 5, 5), "ADD 0:5 5, ", "11@0:5 12@0:2 "},
        {"", add(12, 0, 6), "ADD 0:6 1, ", "11@0:5 12@0:6 "},
        {"and leave their old places", remove(0, 1), "DEL 0:1 1, ", "11@0:5 12@0:6 "},
        {"", remove(0, 2), "DEL 0:2 1, ", "11@0:5 12@0:6 "},
        {"an empty slot", remove(0, 2), "", "11@0:5 12@0:6 "},
        {"they change places", swap(0, 5, 0, 6), "UPDATE 0:5 1, UPDATE 0:6 5, ", "11@0:6 12@0:5 "},
        {"a slot with itself", swap(0, 5, 0, 5), "", "11@0:6 12@0:5 "},
        {"into an empty slot", swap(0, 5, 2, 0), "DEL 0:5 2, ADD 2:0 1, ", "11@0:6 12@2:0 "},
        {"some are used", update(11, 0, 6, 2), "UPDATE 0:6 -3, ", "11@0:6 12@2:0 "},
        {"another item in its place", update(13, 0, 6, 1), "UPDATE 0:6 -1, ", "12@2:0 13@0:6 "},
        {"the last is used", update(13, 0, 6, 0), "UPDATE 0:6 -1, ", "12@2:0 "},
        {"an unknown bag", add(14, 25, 0), "", "12@2:0 "},
    };
    for (const Case& c : story) {
        // Cleared for each row, so that events are compared step by step while the bags keep their
        // content.
        ear.heard.clear();
        c.reply();
        EXPECT_EQ(ear.heard, c.heard) << c.what;
        EXPECT_EQ(Known(), c.known) << c.what;
    }
}

TEST_F(BagDataTest, PotionsOfAGroupRestTogetherAndStacksFillUp) {
    MsgData_sQueryItemResult all;
    all.Size = 2;
    all.ItemInfoList = {Item<MsgData_sItemInfo>(1, 0, 0, 40, potion), Item<MsgData_sItemInfo>(2, 0, 0, 1, tooth),
                        Item<MsgData_sItemInfo>(3, 0, 1, 1, 77)};
    bags.OnBagInfo(all);
    EXPECT_EQ(Known(), "1@0:0 ") << "one slot holds one item, and unknown ones are left out";
    // Slot 0 holds 40 of at most 99 potions, so 59 more fit there and 99 into the free slot 1.
    // That makes 158, and one more is too many.
    EXPECT_TRUE(bags.IsCanPut(0, potion, 99 + 59));
    EXPECT_FALSE(bags.IsCanPut(0, potion, 99 + 60));
    EXPECT_TRUE(bags.IsCanPut(0, armour, 1));
    EXPECT_FALSE(bags.IsCanPut(0, armour, 2)) << "each piece needs a slot";
    EXPECT_FALSE(bags.IsCanPut(25, potion, 1));

    constexpr int largePotion = 1002;
    MsgData_sUseItemResult used;
    used.ID = potion;
    bags.OnUseItem(used);
    // The large potion wasn't used but rests as well, for 6 seconds. The exact comparison needs
    // RealNow to stand still between use and check, so no frame may run in between.
    EXPECT_DOUBLE_EQ(bags.GetCDUseTime(largePotion), engine::RealNow() + 6);
    EXPECT_EQ(bags.GetCDUseTime(tooth), 0);
}

TEST_F(BagDataTest, ALinkTellsAllOfAPieceAndADamagedOneNothing) {
    ItemInfo item;
    item.Init(Item(7, 1, 2, 1, coat));
    EquipAttInfo piece;
    MsgData_sEquipAdd news;
    news.uid = 7;
    news.strenLvl = 4;
    // The last of the seven rows is set, so a reader that stops early or slips by a row is
    // noticed.
    news.Superitems[6].val = 9;
    news.NewSuperitems[0].id = 21;
    piece.Add(news);
    EquipPosInfo slot;
    slot.lordName = {"Zoë", ""};
    slot.bless = 3;

    // The writer is shared by all users of EquipTipInfo and has to be emptied first. Item, piece
    // and slot are written one after another without names, so they must be read in the same
    // order.
    EquipTipInfo::CacheWriter.Reset();
    item.Pack(EquipTipInfo::CacheWriter);
    piece.Pack(EquipTipInfo::CacheWriter);
    // Pins the packed size of item and piece together; a field added to either, or one that
    // changes its width, shows up here.
    EXPECT_EQ(EquipTipInfo::CacheWriter.Length(), 268);
    slot.Pack(EquipTipInfo::CacheWriter);
    const std::string link = EquipTipInfo::ConvertWriterToString();

    ItemInfo readItem;
    EquipAttInfo readPiece;
    EquipPosInfo readSlot;
    auto read = [&](const std::string& text) {
        EquipTipInfo::InitCacheReader(text);
        readItem.Uppack(EquipTipInfo::CacheReader);
        readPiece.Uppack(EquipTipInfo::CacheReader);
        readSlot.Uppack(EquipTipInfo::CacheReader);
    };
    read(link);
    EXPECT_EQ(readItem.mID, coat);
    EXPECT_EQ(readPiece.strenLvl, 4);
    EXPECT_EQ(readPiece.Superitems.size(), 7u);
    EXPECT_EQ(readPiece.Superitems[6]->val, 9);
    EXPECT_EQ(readPiece.GetEquipNewSuperVO(21)->wash, 0);
    EXPECT_EQ(readSlot.lordName.first, "Zoë");
    EXPECT_EQ(readSlot.bless, 3);

    EXPECT_THROW(read("%%% no link %%%"), ReadError);
    EXPECT_THROW(read("AAAA"), ReadError);
    // Cuts the link to about half, at a multiple of four characters: a length of 100 becomes 48.
    // The text then ends in the middle of the records.
    EXPECT_THROW(read(link.substr(0, link.size() / 8 * 4)), ReadError);
    // Announces a thousand million rows.
    EquipTipInfo::CacheWriter.Reset();
    piece = {};
    piece.Pack(EquipTipInfo::CacheWriter);
    // Goes back over the last eight bytes of an empty piece and writes the huge count over the
    // first four of them. The reader must refuse it by what is left to read, before making room
    // for so many rows.
    EquipTipInfo::CacheWriter.pos -= 8;
    EquipTipInfo::CacheWriter.WriteInt32(1000000000);
    EquipTipInfo::InitCacheReader(EquipTipInfo::ConvertWriterToString());
    EXPECT_THROW(readPiece.Uppack(EquipTipInfo::CacheReader), ReadError);
    // The seven rows from the good link must be gone too, so a failed read doesn't leave old data
    // behind.
    EXPECT_TRUE(readPiece.Superitems.empty());
}

TEST_F(BagDataTest, EquipmentIsImprovedAndForgottenOnceItIsGone) {
    EquipDataMgr& equipment = EquipDataMgr::Instance();
    equipment.ResisterMsg();
    // Registering twice mustn't double the handlers, or the piece below would be added twice and
    // have 14 rows instead of 7.
    equipment.ResisterMsg();  // as the role's start does it
    auto tell = [](GameEvent event, auto record) {
        // The record is copied into shared ownership, so the event doesn't depend on the caller's
        // variable.
        Raise(event, EventParameter::Get(std::make_shared<decltype(record)>(record)));
    };
    MsgData_sEquipAdd piece;
    piece.uid = 900;
    piece.groupId2 = 6;
    piece.group2Level = 8;
    piece.NewSuperitems[0] = {};
    piece.NewSuperitems[0].id = 21;
    piece.NewSuperitems[0].wash = 5;
    tell(GE_EQUIP_EQUIPADD, piece);
    auto held = equipment.EquipAttrInfo(900);
    ASSERT_TRUE(held);
    EXPECT_EQ(held->Superitems.size(), 7u) << "heard once";
    EXPECT_EQ(held->GetNewSuperNum(), 1);

    // The reply names the piece by its id and has no rolled values. The ids of the attributes come
    // from the piece that is held, hence 21, but the wash comes from the reply: 0 and not the
    // piece's 5.
    MsgData_sEquipPeiYang rolled;
    rolled.id = 900;
    tell(GE_EquipPeiYang, rolled);
    ASSERT_EQ(equipment.PeiYangitems.size(), 6u);
    EXPECT_EQ(equipment.PeiYangitems[0].id, 21);
    EXPECT_EQ(equipment.PeiYangitems[0].wash, 0) << "it wasn't rolled";

    MsgData_sEquipGroupPeel peeled;
    peeled.equipUid = 900;
    tell(GE_SC_EquipGroupPeel, peeled);
    // The change shows through the pointer taken earlier, so the held piece is changed in place
    // and not replaced. The level falls to 0 while the group's id stays.
    EXPECT_EQ(held->group2Level, 0);
    EXPECT_EQ(held->groupId2, 6);

    // A piece that has merely changed its place must stay known; the attributes are dropped once
    // the reason is Removed.
    BagData::TriggerEventItemDel(BagData::MovedAway, 0, 0, 900, coat);
    EXPECT_TRUE(equipment.EquipAttrInfo(900));
    BagData::TriggerEventItemDel(BagData::Removed, 1, 2, 900, coat);
    EXPECT_FALSE(equipment.EquipAttrInfo(900));
}
