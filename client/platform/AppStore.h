#pragma once

#include <string>

#include "engine/core/Ref.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

/// What the player sees of a purchase while the store works on it, and of its outcome.
class AppStore {
public:
    engine::Ref<engine::SceneObject> buyfail, buysuccess, NetFail, ReOver;  // templates

    /// Takes the mask away that waits for the store.
    void GoOn();
    void GoOnSuccess() { GoOnWith(buysuccess); }
    void GoOnFail() { GoOnWith(buyfail); }
    void GoOnRestore() { GoOnWith(ReOver); }
    void CheckNet() { GoOnWith(NetFail); }

    /// Blocks for up to a second. Throws std::runtime_error when the server doesn't answer.
    static std::string HttpGet(const std::string& Url, const std::string& postDataStr);

private:
    void GoOnWith(const engine::Ref<engine::SceneObject>& outcome);
};

/// A product, and the key under which it is reported.
struct AdjustBillingData {
    AdjustBillingData(std::string product, std::string key)
        : productId(std::move(product)), adjustKey(std::move(key)) {}
    std::string productId, adjustKey;
};

}  // namespace Orvex
