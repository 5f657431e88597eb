#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "client/actors/spawn/RoleMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/GameActionMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/NetReconnect.h"
#include "client/net/NetTypes.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "engine/io/Files.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestWorld.h"

/// A client's network and a game server in one process. The world's clock stands between frames, the link's threads don't.
class NetFixture : public testing::Test, public TestWorld {
protected:
    explicit NetFixture(const std::string& settings = "") {
        engine::files::WriteText(content + "/Data/CommonSetting.txt", settings);
        engine::Resources::Current().SetFolder(content);
        Orvex::RegisterNetTypes();
        engine::RegisterTypes<Orvex::EventMgr, Orvex::GameActionMgr>();
        Orvex::CoreEntry::Reset();
        Orvex::NetMgr::HeartTick = false;
        Orvex::NetReconnect::CloseReason = 0;
        Orvex::NetReconnect::dialogs = {};
        net = Orvex::CoreEntry::netMgr();
        Frame();
    }
    ~NetFixture() override {
        Orvex::CoreEntry::Reset();
        engine::files::Delete(content);
    }

    /// Frames until the condition holds; false when it doesn't within five seconds.
    template <class Condition>
    bool Wait(Condition&& condition, float frameTime = 0.1f) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            Frame(frameTime);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    bool Connect(int page = Orvex::NetMgr::game) {
        net->connect(page, "127.0.0.1", server.Port());
        return Wait([&] { return net->IsNetConnectted(); });
    }

    /// Of its own, with the keys of the real one.
    const std::string content = testing::TempDir() + "NetTests" + std::to_string(getpid());
    const bool hasKeys = engine::files::WriteText(content + "/keys", engine::files::ReadText("content/keys").value());
    demo::GameServer server{content};
    engine::Ref<Orvex::NetMgr> net;
};
