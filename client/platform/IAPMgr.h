#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/core/Ref.h"

namespace Orvex {

/// Sends the receipts of a store that knows nothing of the publisher's service to the game server, which checks them.
class IAPMgr final : public engine::Component {
public:
    static constexpr const char* mIAPGOName = "IAP";

    /// Made at first use, and there for the rest of the run.
    static engine::Ref<IAPMgr> Instance();

    int payID = 0;  // what is being bought

    void Init() {}
    void Pay(int /*id*/) {}
    /// JSON: "re", 1 for bought, and the receipt "msg" in Base64.
    void IAPPayCallback(const std::string& data);

    static void Describe(engine::TypeBuilder<IAPMgr>& type);

private:
    inline static engine::Ref<IAPMgr> instance;
};

}  // namespace Orvex
