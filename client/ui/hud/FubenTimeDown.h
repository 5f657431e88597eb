#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"

namespace Orvex {

struct MsgData_sSceneObjectEnterMonster;

/// The countdown before a dungeon's fight and the clock after it, for the panels of the scripts. Where a dungeon's
/// monsters wait for it, it lets them in.
class FubenTimeDown final : public engine::Component {
public:
    using Monster = std::shared_ptr<MsgData_sSceneObjectEnterMonster>;

    inline static engine::Ref<FubenTimeDown> instance;  // the last one made

    int delTime = 3;            // what is counted next
    bool bStart = false;        // monsters may come; the scripts say when
    std::vector<Monster> list;  // for the scripts

    /// Nothing for one that is there already, or was meant for another map.
    void LoadModel(const Monster& monster);

    void OnCreated() override { instance = this; }
    void OnStart() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<FubenTimeDown>& type);

private:
    void CountDown();
    void Tick();
};

}  // namespace Orvex
