#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sNeiGongInfo;
struct MsgData_sNeiGonginset;
struct MsgData_sOpenNode;
/// A school of inner power, and how far it was opened.
using NeiGonginset = MsgData_sNeiGonginset;

/// The role's inner power.
class NeiGonginDataMgr final : public engine::WorldModule {
public:
    static NeiGonginDataMgr& Instance() { return engine::World::Current().Module<NeiGonginDataMgr>(); }

    explicit NeiGonginDataMgr(engine::World&) {}
    NeiGonginDataMgr(const NeiGonginDataMgr&) = delete;

    void ResisterMsg();

    int32_t Power = 0;
    std::map<int32_t, std::shared_ptr<NeiGonginset>> mInfo;

    /// Null for one that isn't begun.
    std::shared_ptr<NeiGonginset> GetInfo(int id) const;
    /// The highest; 0 without any.
    int GetID() const { return mInfo.empty() ? 0 : mInfo.rbegin()->first; }

    static void Describe(engine::TypeBuilder<NeiGonginDataMgr>& type);

private:
    void OnInfo(const MsgData_sNeiGongInfo& info);
    void OnOpenNode(const MsgData_sOpenNode& node);
    void OnCleanup();
};

}  // namespace Orvex
