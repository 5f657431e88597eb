#pragma once

#include <cstdint>
#include <memory>
#include <set>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sFunctionList;
struct MsgData_sFunctionOpen;

/// Which functions of the game are open to the role.
class FunctionData final : public engine::WorldModule {
public:
    static FunctionData& Instance() { return engine::World::Current().Module<FunctionData>(); }

    explicit FunctionData(engine::World&) {}
    FunctionData(const FunctionData&) = delete;

    void RegisterNetMsg();
    static void UnregisterNetMsg();

    std::set<int32_t> openList;
    int64_t functionOpenTime = 0;

    /// Also those that are open to everybody.
    bool IsFunctionOpen(int id) const;
    /// The one that the role works towards; 0 once all are open.
    int NextOpenFunc() const;

    static void Describe(engine::TypeBuilder<FunctionData>& type);

private:
    void OnList(const std::shared_ptr<MsgData_sFunctionList>& list);
    void OnOpen(const MsgData_sFunctionOpen& function);
    void OnCleanup();
};

}  // namespace Orvex
