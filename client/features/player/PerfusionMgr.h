#pragma once

#include <cstdint>
#include <map>

#include "engine/core/World.h"

namespace Orvex {

class EventParameter;

/// The pills that make a feature stronger. Those with "Per" add a part of what it has.
enum class AttrDanType : int {
    Ride = 1,
    LingShou,
    ShenBing,
    LingZhen,
    RideWar,
    PiFeng,
    ShengLing,
    PiFengPer,
    BaoJia,
    BaoJiaPer,
    TianGang,
    TianGangPer,
    ZhanNu,
    ZhanNuPer,
    RidePer,
    ShenBingPer,
    RideWarPer,
    WuXing,
    MingLun,
    MingLunPer,
    HunQi,
    HunQiPer,
    WuXingPer,
    ShengQi,
    ShengQiPer,
    ZhenFa,
    ZhenFaPer,
    Qilinbi,
    QilinbiPer,
    JianYu,
    JianYuPer,
};
using AttrDanEnumType = AttrDanType;

/// How many pills of each kind the role has used.
class PerfusionMgr final : public engine::WorldModule {
public:
    static PerfusionMgr& Instance() { return engine::World::Current().Module<PerfusionMgr>(); }

    explicit PerfusionMgr(engine::World&);
    PerfusionMgr(const PerfusionMgr&) = delete;

    std::map<int32_t, int32_t> typeValues;
    int GetEnumTypeValue(int type) const;
    static void SendUseAttrDanRequest(int type);

    static void Describe(engine::TypeBuilder<PerfusionMgr>& type);

private:
    void OnUsed(EventParameter& parameter);
    void OnCleanup() { typeValues.clear(); }
};

}  // namespace Orvex
