#pragma once

#include <functional>

#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "tests/client/net/NetFixture.h"

/// The shipped scripts and panels beside a game server, at which they log in.
class ScriptsFixture : public NetFixture {
protected:
    ScriptsFixture() : NetFixture("OPEN_NEW_RECONNECT = 1") {
        engine::Resources::Current().SetFolder("content");
        Orvex::RoleMgr::Instance().Init();
        Orvex::LuaMgr::Instance();
        Orvex::RoleData::Instance().RegisterNetMsg();
        Orvex::PlayerData::Instance().RegisterNetMsg();
        Orvex::LuaMgr::SetIsLuaInit(true);
        Orvex::MainPanelMgr::Instance()->InitBase();
    }

    /// Whether that login leads into the first map, which closes all panels.
    bool Arrives(const std::function<bool()>& login) {
        Run("arrived = false Common.Hear('GE_AFTER_LOADSCENE', function() arrived = true end)");
        return login() && Wait([] { return Run("return arrived"); });
    }

    /// What the script answers; true for nothing.
    static bool Run(const std::string& text) {
        auto results = Orvex::LuaMgr::DoString("local Role = Orvex.PlayerData.Instance " + text);
        return results.empty() || results[0].As<bool>();
    }
};
