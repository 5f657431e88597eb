#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "client/core/EventMgr.h"
#include "client/features/player/RoleMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetReconnect.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "tests/support/client/ClientWorld.h"

/// A client's network and a game server in one process. Game time runs faster than the link's threads: a tenth of a
/// second in each frame.
class NetFixture : public testing::Test, public ClientWorld {
protected:
    explicit NetFixture(const std::string& settings = "") {
        Put("Data/CommonSetting.txt", settings);
        net = Orvex::CoreEntry::netMgr();
        net->SetReconnect(std::make_unique<Orvex::NetReconnect>());
        Frame();
    }

    /// Frames until the condition holds; false when it doesn't within half a minute.
    template <class Condition>
    bool Wait(Condition&& condition) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition()) {  // never again once it is true: it may be an act
            if (std::chrono::steady_clock::now() >= end) return false;
            Frame(0.1f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    bool Connect(int page = Orvex::NetMgr::game) {
        const int links = server.CountLinks();
        net->connect(page, "127.0.0.1", server.Port());
        return Wait([&] { return net->IsNetConnectted() && server.CountLinks() > links; });
    }

    /// Enters the first map with a new role of that name, whose id it returns; 0 when the server doesn't answer.
    int64_t Play(const std::string& name) {
        struct Answer : engine::Component {
            int64_t role = 0;
            void OnRole(const Orvex::MsgDataPtr& message) {
                role = dynamic_cast<Orvex::MsgData_sCreateRole&>(*message).ID;
            }
        };
        auto& answer = engine::SceneObject::Create("role").Add<Answer>();
        net->unbindMsgHandler(Orvex::NetMsgDef::S_CREATEROLE);  // of who played before
        net->bindMsgHandler(Orvex::NetMsgDef::S_CREATEROLE, Orvex::MsgHandler::Of<&Answer::OnRole>(&answer));
        Orvex::MsgData_cLogin login;
        std::ranges::copy(name, login.Account.begin());
        net->send(Orvex::NetMsgDef::C_LOGIN, login);
        Orvex::MsgData_cCreateRole create;
        create.Job = 1;
        std::ranges::copy(name, create.RoleName.begin());
        net->send(Orvex::NetMsgDef::C_CREATEROLE, create);
        if (!Wait([&] { return answer.role != 0; })) return 0;
        Orvex::MsgData_cEnterGame enter;
        enter.SelectedRole = answer.role;
        net->send(Orvex::NetMsgDef::C_ENTERGAME, enter);
        net->send(Orvex::NetMsgDef::C_MAINPLAYERENTERSCEN, Orvex::MsgData_cMainPlayerEnterScene());
        return answer.role;
    }

    demo::GameServer server;
    engine::Ref<Orvex::NetMgr> net;
};
