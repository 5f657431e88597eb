#include "client/net/records/Appearance.h"
#include "client/net/records/Scene.h"
#include "demo/Features.h"
#include "demo/RoleState.h"

/// What a role wears besides its equipment and clothes: one treasure of each kind.
namespace demo {

using namespace Orvex;

namespace {

/// What is worn, by the client's number for that part of the looks.
using Worn = std::map<int32_t, int32_t>;

int32_t Column(const GameLink& link, int32_t id, const char* name) {
    return static_cast<int32_t>(link.Rows().Number("t_treasure", id, name));
}

/// Puts it on or, when it is worn, takes it off.
void Use(GameLink& link, int32_t id, Worn& worn) {
    constexpr int32_t fine = 0, refused = 1;
    const int32_t look = Column(link, id, "look"), value = Column(link, id, "value");
    MsgData_sUseSkin reply;
    reply.wingId = id;
    reply.result = look != 0 && link.Gained().level >= Column(link, id, "level") ? fine : refused;
    link.Send(reply);
    if (reply.result != fine) return;
    worn[look] = worn[look] == value ? 0 : value;
    link.Show(look, worn[look]);
}

}  // namespace

void AddTreasures(GameServer& server) {
    auto all = MakeRoles<Worn>();
    server.OnLink([all](GameLink& link) {
        for (auto [look, value] : (*all)[link.role]) link.Show(look, value);
    });
    server.On(NetMsgDef::C_UseSkin, [all](GameLink& link, const Request& request) {
        Use(link, Unpacked<MsgData_cUseSkin>(request).wingId, (*all)[link.role]);
    });
}

}  // namespace demo
