/*
 * Takes the cookie from the server's updates and describes the login data to the engine's type
 * system. Until RegisterNetMsg has run, no update reaches this object.
 */
#include "client/actors/spawn/RoleMgr.h"

#include "client/core/CoreEntry.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Login.h"
#include "engine/core/Describe.h"

namespace Orvex {

void RoleMgr::RegisterNetMsg() {
    CoreEntry::netMgr()->bindMsgHandler(NetMsgDef::S_COOKIE_UPDATE, MsgHandler::Of<&RoleMgr::OnCookieUpdate>(this));
}

void RoleMgr::OnCookieUpdate(const MsgDataPtr& message) {
    // A message of another type fails the cast and leaves the old cookie; a matching one replaces
    // it whole.
    if (auto* update = dynamic_cast<MsgData_sCookieUpdate*>(message.get()))
        Cookie.assign(update->Cookie.begin(), update->Cookie.end());
}

void RoleMgr::Describe(engine::TypeBuilder<RoleMgr>& type) {
    type.Property<&RoleMgr::Instance>()
        .Method<&RoleMgr::Init>()
        .Property<&RoleMgr::IsLogin>()
        .Property<&RoleMgr::AccountIDBytes>()
        .Property<&RoleMgr::Cookie>()
        .Property<&RoleMgr::ServerId>()
        .Property<&RoleMgr::AccountGuid>();
}

}  // namespace Orvex
