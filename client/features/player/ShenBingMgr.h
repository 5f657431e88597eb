#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sMagicWeaponChangeModel;
struct MsgData_sMagicWeaponInfo;

/// The role's special weapon, which is shown in place of the equipment's.
class ShenBingMgr final : public engine::WorldModule {
public:
    static ShenBingMgr& Instance() { return engine::World::Current().Module<ShenBingMgr>(); }

    explicit ShenBingMgr(engine::World&);
    ShenBingMgr(const ShenBingMgr&) = delete;

    std::shared_ptr<MsgData_sMagicWeaponInfo> info;  // none before the server has sent it
    int64_t Power = 0;

    // Models; 0 without such a row.

    static int GetShenBingModelId(int id);
    static int GetShenBingSkinModelID(int id);

    static void Send_CS_MagicWeaponLevelUp(int autoBuy);
    static void Send_CS_MagicWeaponChangeModel(int level);

    // Tools of the panels' scripts.

    /// Gives the prefix with the next number at each call.
    static std::function<std::string()> SerialMaker(const std::string& prefix, int start);
    /// "1.5 MB"; a unit is used from 0.6 of it on.
    static std::string ParseUnitOfByte(int64_t size);

    static void Describe(engine::TypeBuilder<ShenBingMgr>& type);

private:
    void OnInfo(const std::shared_ptr<MsgData_sMagicWeaponInfo>& weapon);
    void OnChangeModel(const MsgData_sMagicWeaponChangeModel& change);
};

}  // namespace Orvex
