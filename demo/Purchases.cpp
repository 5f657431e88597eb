#include <charconv>
#include <set>
#include <string>

#include "client/net/records/Login.h"
#include "demo/Attributes.h"
#include "demo/Features.h"
#include "demo/RoleState.h"

/// Diamonds for money. There is no store that could confirm a receipt: one with the number of a package is good, once.
namespace demo {

using namespace Orvex;

namespace {

struct Purse {
    double diamonds = 0;
    std::set<std::string> receipts;  // that were paid out
};

void Tell(GameLink& link, const Purse& purse) {
    link.Send(Attributes(link.role, EnEntType_Player, {{EStatType::eaUnBindMoney, purse.diamonds}}));
}

/// "3#JQ_1_7_1_1600000000": the package and its order. Clients repeat a receipt until it is sent back.
void PayOut(GameLink& link, const MsgData_cIAPVerify& request, Purse& purse) {
    if (!link.role) return;
    MsgData_sGetRechargeorder answer;
    answer.data = request.ReceiptData;
    answer.dataSize = request.Size;
    const std::string receipt(request.ReceiptData.begin(), request.ReceiptData.end());
    int package = 0;
    std::from_chars(receipt.data(), receipt.data() + receipt.size(), package);
    const double diamonds = link.Rows().Number("t_diamond", package, "diamond");
    answer.ItemID = package;
    if (diamonds > 0 && purse.receipts.insert(receipt).second) {
        purse.diamonds += diamonds;
        Tell(link, purse);
    }
    link.Send(answer);
}

}  // namespace

void AddPurchases(GameServer& server) {
    auto all = MakeRoles<Purse>();
    server.OnLink([all](GameLink& link) { Tell(link, (*all)[link.role]); });
    Answer(server, all, PayOut);
}

}  // namespace demo
