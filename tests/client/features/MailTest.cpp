/*
 * Takes one mail through its life against the demo server: opened, emptied of its items, deleted,
 * and the rest dropped with the user's data. Requests go out through NetLogicGame, and the answers
 * come back over the link to the handlers set up in the fixture, so the test waits for their
 * effect in MailDataMgr and in the bag kept by Lua.
 */
#include "client/features/player/PlayerData.h"
#include "client/features/social/MailDataMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Chat.h"
#include "client/ui/lua/LuaMgr.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

class MailTest : public NetFixture {
protected:
    MailTest() {
        engine::Resources::Current().SetFolder("content");
        LuaMgr::Instance();
        PlayerData::Instance().RegisterNetMsg();
        for (const char* name :
             {"OnGetMailResult", "OnOpenMailResult", "OnGetMailItemResult", "OnDelMail", "OnNotifyMail"}) {
            const MessageHandler* row = FindHandler(name);
            net->AddHandler(row->id, MsgHandler::Of<&MessageHandler::Handle>(row));
        }
    }
    static int Potions() {
        return LuaMgr::DoString("return ModelManager.BagDataModel:GetItemNumber(0, 1001)")[0].As<int>();
    }

    MailDataMgr& mails = MailDataMgr::Instance();
    NetLogicGame& hub = NetLogicGame::Instance();
};

}  // namespace

TEST_F(MailTest, ItemsAreTakenOnceAndOnlyThenTheMailCanGo) {
    ASSERT_TRUE(Connect());
    ASSERT_NE(Play("ann"), 0);
    // The bag has to be there too: the potions counted below are the base for the later sum.
    ASSERT_TRUE(Wait([&] { return mails.GetMail().size() == 3 && Potions() > 0; })) << log.All();
    EXPECT_TRUE(mails.MainRed() && mails.IsHaveUnRead());
    const int64_t first = mails.GetMail().front();
    const int potions = Potions();

    // The items are still in the mail, so this deletion has to fail; the following steps need the
    // mail to be there.
    hub.SendReqDelMail({first});
    hub.SendReqOpenMail(first);
    ASSERT_TRUE(Wait([&] { return mails.GetMailVo(first)->openMail != nullptr; }));
    EXPECT_EQ(mails.GetMailVo(first)->openMail->GetItemCount(), 1);
    EXPECT_EQ(mails.GetMail().back(), first) << "read ones come last";

    // The same mail is named twice but may pay once: 2 potions more, where a second payment would
    // make it 4.
    hub.SendReqGetMailItem({first, first});
    ASSERT_TRUE(Wait([&] { return !mails.IsOneEnclosure(first); }));
    EXPECT_TRUE(Wait([&] { return Potions() == potions + 2; })) << Potions();
    hub.SendReqDelMail({first});
    EXPECT_TRUE(Wait([&] { return mails.GetMail().size() == 2; }));

    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(mails.GetMail().empty());
}
