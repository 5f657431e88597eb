#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sDressFashion;
struct MsgData_sFashionsInfo;
struct MsgData_sFashionVO;

/// The fashions that the role owns.
class FashionData final : public engine::WorldModule {
public:
    static FashionData& Instance() { return engine::World::Current().Module<FashionData>(); }

    explicit FashionData(engine::World&) {}
    FashionData(const FashionData&) = delete;

    void RegisterNetMsg();

    std::vector<int32_t> GetAllFashion() const;
    /// Null for one that the role doesn't own.
    std::shared_ptr<MsgData_sFashionVO> GetFashionInfo(int32_t id) const;
    /// Those that run out.
    std::vector<std::shared_ptr<MsgData_sFashionVO>> GetTimeLimitFashion() const;

    static void SendDressRequest(int id, int op);
    /// Whether fashions are hidden.
    static void SendSetStateRequest(int state);

    int64_t Power = 0;

    static void Describe(engine::TypeBuilder<FashionData>& type);

private:
    void OnInfo(const MsgData_sFashionsInfo& info);
    void OnDress(const MsgData_sDressFashion& dress);
    void OnCleanup();

    std::map<int32_t, std::shared_ptr<MsgData_sFashionVO>> mFashions;
};

}  // namespace Orvex
