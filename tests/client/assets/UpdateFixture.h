#pragma once

#include <gtest/gtest.h>

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/update/ABUpdateMgr.h"
#include "client/core/EventMgr.h"
#include "demo/ContentPacker.h"
#include "demo/ContentServer.h"
#include "tests/support/client/ClientWorld.h"

/// One run of the client on a device that outlives it: brings the assets up to date, and notes what the update screen
/// hears.
class UpdatingClient : public ClientWorld {
public:
    UpdatingClient(const std::string& device, const std::string& rootUrl, const std::string& moreSettings = "") {
        engine::files::SetDataFolder(device);
        Put("Data/UpSetting.txt", "RootUrl = " + rootUrl + "\nresversion = 1.0.0\n" + moreSettings);
        using Orvex::EventFunction;
        auto events = Orvex::CoreEntry::gEventMgr();
        events->AddListener(Orvex::GE_DOWNLOAD_ASSET, EventFunction::Of<&UpdatingClient::OnUpdate>(this), false);
        events->AddListener(Orvex::GE_ASSET_DOWNLOAD_COMPLETE, EventFunction::Of<&UpdatingClient::OnPacket>(this),
                            false);
        events->AddListener(Orvex::GE_ASSET_DOWNLOAD_ERROR, EventFunction::Of<&UpdatingClient::OnPacketError>(this),
                            false);
    }

    Orvex::ABUpdateMgr& Update() { return Orvex::ABUpdateMgr::Instance(); }
    /// Waits for one of the codes that the update screen reacts to.
    bool WaitFor(int code) {
        return WaitUntil([&] { return std::find(codes.begin(), codes.end(), code) != codes.end(); });
    }
    /// Starts the update, and answers its question with yes. True when the game is entered.
    bool UpdateAll() {
        confirms = true;
        Update().BeginUpdate();
        return WaitFor(Orvex::ABUpdateMgr::ENTER_GAME);
    }
    /// A map has been loaded: the rest may come. True when it has.
    bool FinishInBackground() {
        Orvex::CoreEntry::gEventMgr()->TriggerEvent(Orvex::GE_INIT_DATA_LOAD);
        return WaitUntil([] { return Orvex::ABCommon::LocalVersion() == Orvex::ABCommon::Instance().RootUrlVersion; });
    }
    std::string TextOf(const std::string& path) {
        auto asset = Orvex::ABMgr::Instance().Load<engine::TextAsset>(path);
        return asset ? std::string(engine::AsText(asset->Bytes())) : "nothing";
    }

    bool confirms = false;
    std::vector<int> codes;          // without those that only show progress
    std::vector<std::string> texts;  // each once
    std::vector<float> progress;     // while packets are downloaded
    std::function<void()> retry;
    std::string cause;
    std::string packageAddress;
    int packets = 0, packetErrors = 0;

private:
    void OnUpdate(Orvex::GameEvent, Orvex::EventParameter* parameter) {
        if (texts.empty() || texts.back() != parameter->stringParameter) texts.push_back(parameter->stringParameter);
        if (parameter->stringParameter == "12") progress.push_back(parameter->floatParameter);
        if (parameter->intParameter == Orvex::ABUpdateMgr::SHOW_PROGRESS) return;
        codes.push_back(parameter->intParameter);
        if (auto action = parameter->objParameter.As<std::shared_ptr<Orvex::UpdateAction>>()) {
            retry = action->Run;
            cause = action->Cause;
        }
        packageAddress = parameter->objParameter1.As<std::string>();
        if (confirms && parameter->intParameter == Orvex::ABUpdateMgr::ASK_DOWNLOAD) Update().ConfirmUpdate();
    }
    void OnPacket(Orvex::GameEvent, Orvex::EventParameter*) { ++packets; }
    void OnPacketError(Orvex::GameEvent, Orvex::EventParameter*) { ++packetErrors; }
};

/// A content server, and a device that has nothing yet.
class UpdateFixture : public testing::Test {
protected:
    /// Publishes texts by path below the content folder; each becomes a packet.
    int Publish(const std::vector<std::pair<std::string, std::string>>& texts) {
        for (auto& [path, text] : texts) engine::files::WriteText(content.Path(path), text);
        demo::ContentPacker packer(content.Path(), published.Path());
        packer.packetSize = 1;
        return packer.Run();
    }
    /// So much that it doesn't fit into one piece, and doesn't shrink.
    static std::string Noise(size_t size, unsigned seed) {
        std::string noise(size, ' ');
        for (char& c : noise) c = static_cast<char>((seed = seed * 1103515245 + 12345) >> 16);
        return noise;
    }
    std::string Here(const std::string& file) const { return device.Path("1.0.0/" + file); }

    TestFolder content, published, device;
    demo::ContentServer server{published.Path()};
};
