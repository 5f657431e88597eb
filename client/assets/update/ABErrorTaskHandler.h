#pragma once

#include <vector>

#include "client/assets/update/ABPacket.h"
#include "engine/core/Component.h"

namespace Orvex::inline AB {

/// Tries background packets again that have failed, every 30 seconds.
class ABErrorTaskHandler final : public engine::Component {
public:
    static ABErrorTaskHandler& Instance();

    void AddErrorTask(const ABPacketDataPtr& packet);
    int GetErrorNum() const { return static_cast<int>(mErrorList.size()); }
    void ReDoErrorTask();

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ABErrorTaskHandler>& type);

private:
    static constexpr float every = 30;  // seconds

    float mLastCheckTime = every;  // until the next try
    std::vector<ABPacketDataPtr> mErrorList;
};

}  // namespace Orvex::inline AB
