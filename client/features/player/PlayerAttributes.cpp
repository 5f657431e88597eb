/*
 * Applies the server's changes to the role's attributes and currencies and tells the rest of the
 * client what became different. OnUpdateAttr takes a snapshot, applies the whole batch, then
 * compares and raises the events, so that listeners find the final values. OnPower hands the power
 * of a single feature to the module that owns it. The currencies lie in one array behind
 * GetCurrency and SetCurrency, which the script properties use too.
 */
#include "client/actors/MainPlayer.h"
#include "client/core/LogMgr.h"
#include "client/features/player/FashionData.h"
#include "client/features/player/MagicKeyDataMgr.h"
#include "client/features/player/NeiGonginDataMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RideData.h"
#include "client/features/player/ShenBingMgr.h"
#include "client/features/player/ShieldMgr.h"
#include "client/features/player/SkillData.h"
#include "client/features/player/TitleMgr.h"
#include "client/features/quests/TreasureMgr.h"
#include "client/net/game/Request.h"
#include "client/net/records/Login.h"
#include "client/net/records/Progression.h"
#include "client/net/records/Scene.h"
#include "client/ui/hud/FlyAttrManager.h"
#include "engine/core/Describe.h"

/// The role's attributes, money and power.
namespace Orvex {

namespace {

/// What the events of a change compare, as everybody reads it.
struct Standing {
    // Copies the values, so it has to be built before a change to be of use as the old state.
    explicit Standing(const BaseAttr& role)
        : vip(role.VIPLevel()),
          level(role.Level()),
          realm(role.JingJieLevel()),
          life(role.CurHP()),
          fullLife(role.MaxHP()),
          power(role.Power()),
          exp(role.Exp()),
          realmExp(role.JingJieExp()) {}

    int vip, level, realm;
    int64_t life, fullLife, power, exp, realmExp;
};

// The event carries the old level and experience; listeners read the new ones from the role.
void Tell(GameEvent ge, int level, int64_t exp = 0) {
    EventParameterPtr parameter = EventParameter::Get(level);
    parameter->longParameter = exp;
    Raise(ge, parameter);
}

// Compares only the two ends, so a value that changes and returns within one batch raises nothing.
// The events go out in a fixed order, with the general ones for the level before those for the
// experience.
void TellChanges(const Standing& old, const Standing& now, bool isMoneyChanged) {
    if (now.vip != old.vip) Raise(GE_PLAYER_VIP);
    if (now.life != old.life || now.fullLife != old.fullLife) Raise(GE_PLAYER_HP);
    if (now.power != old.power) {
        // Unlike the other events here, this one brings both the old and the new value.
        EventParameterPtr parameter = EventParameter::Get(old.power);
        parameter->longParameter1 = now.power;
        Raise(GE_PLAYER_POWER, parameter);
    }
    if (now.level != old.level) Raise(GE_PLAYER_INFO);
    // Coming from level 0 is the first fill, not a level gained: 0 to 30 raises GE_PLAYER_INFO and
    // GE_PLAYER_EXP but not GE_PLAYER_LV, while 30 to 31 raises all three.
    if (now.level != old.level && old.level != 0) Tell(GE_PLAYER_LV, old.level);
    if (isMoneyChanged) Raise(GE_PLAYER_CURRENCY);
    // A new level counts even with equal experience, since the same number then stands for another
    // level.
    if (now.level != old.level || now.exp != old.exp) Tell(GE_PLAYER_EXP, old.level, old.exp);
    if (now.realm != old.realm) Tell(GE_PLAYER_JINGJIE_LV, old.realm);
    if (now.realm != old.realm || now.realmExp != old.realmExp) Tell(GE_PALYER_JINGJIE_EXP, old.realm, old.realmExp);
}

// The currency is a template argument because a property takes plain functions, which have no
// place for a type parameter.
template <int type>
int64_t Money() {
    return PlayerData::Instance().GetCurrency(type);
}
template <int type>
void SetMoney(int64_t value) {
    PlayerData::Instance().SetCurrency(type, value);
}

}  // namespace

void PlayerData::OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes) {
    using Values = std::vector<double>;
    // Has to come before the loop, which writes to the same mBasicAttr.
    const Standing old(mBasicAttr);
    // Before mInit there is nothing to compare with, so the pointer stays null and no GE_FLY_ATTR
    // is raised for that batch.
    const auto shown = mInit ? std::make_shared<Values>(FlyAttrManager::GetShowAttr(mBasicAttr)) : nullptr;
    bool isMoneyChanged = false;
    for (const MsgData_sClientAttr& change : changes) {
        // Type 0 means that this isn't a basic attribute, and the currencies are tried next. There
        // 0 is a valid index, hence the test for >= 0. A stat that is neither is skipped.
        if (int type = BaseAttr::GetBasicAttrTypeFromStatType(change.AttrType)) {
            mBasicAttr.SetBasicAttrValue(type, change.AttrValue);
        } else if (int money = CurrencyType::GetCurrencyTypeFromStatType(change.AttrType); money >= 0) {
            SetCurrency(money, engine::ToLong(change.AttrValue));
            // Set by the mere presence of a currency, even if its amount is the same as before.
            isMoneyChanged = true;
        }
    }
    // Told once for the whole batch: a level going from 5 to 6 and then 7 raises one GE_PLAYER_LV
    // with 5.
    TellChanges(old, Standing(mBasicAttr), isMoneyChanged);
    if (!shown) return;
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = shown;
    // The first object holds the values from before and this one those from after, both in the
    // order of GetShowAttr, so they can be compared entry by entry.
    parameter->objParameter1 = std::make_shared<Values>(FlyAttrManager::GetShowAttr(mBasicAttr));
    Raise(GE_FLY_ATTR, parameter);
}

// Valid types run from 0 to CURRENCY_TYPE_NUMBER - 1. Others are logged and read as 0, so a bad
// type from a script can't reach outside the array.
int64_t PlayerData::GetCurrency(int type) const {
    if (type >= 0 && type < CurrencyType::CURRENCY_TYPE_NUMBER) return mCurrency[static_cast<size_t>(type)];
    LogMgr::ErrorLog("Unkown currency type {0}", type);
    return 0;
}

// Raises no event; OnUpdateAttr does that itself once its batch is done. An invalid type is logged
// and changes nothing.
void PlayerData::SetCurrency(int type, int64_t value) {
    if (type >= 0 && type < CurrencyType::CURRENCY_TYPE_NUMBER)
        mCurrency[static_cast<size_t>(type)] = value;
    else
        LogMgr::ErrorLog("Unkown currency type {0}", type);
}

int64_t PlayerData::GetCurrencyByStatType(int8_t statType) const {
    // A stat that isn't a currency gives a negative type, which GetCurrency logs and answers with
    // 0.
    return GetCurrency(CurrencyType::GetCurrencyTypeFromStatType(statType));
}

void PlayerData::SendUseAttrDanRequest(int type) { Send<MsgData_cUseAttrDan>("", type); }

void PlayerData::OnPower(const MsgData_sModleFightChange& power) {
    // Two of the modules below keep their power in 32 bits and take this converted value; the
    // others take the value as it came.
    const auto whole = engine::ToInt(static_cast<double>(power.Value));
    switch (power.ModleType) {
        case 1:
            RideData::Instance().Power = power.Value;
            break;
        case 2:
            MagicKeyDataMgr::Instance().Power = whole;
            break;
        case 5:
            ShenBingMgr::Instance().Power = power.Value;
            break;
        case 6:
            ShieldMgr::Instance().Power = power.Value;
            break;
        case 7:
            TitleMgr::Instance().Power = power.Value;
            break;
        case 8:
            NeiGonginDataMgr::Instance().Power = whole;
            break;
        case 9:
            SkillData::Instance().Power = power.Value;
            break;
        case 10:
            FashionData::Instance().Power = power.Value;
            break;
        case 11:
            TreasureMgr::Instance().Power = power.Value;
            break;
        // A type without a module here stores nothing, but the event below still goes out.
        default:
            break;
    }
    // Raised after the value is stored, with the type beside it so that listeners can pick out
    // their own feature.
    EventParameterPtr parameter = EventParameter::Get(power.Value);
    parameter->intParameter = power.ModleType;
    Raise(GE_MODLE_POWER_CHANGE, parameter);
}

void PlayerData::OnWorldLevel(const MsgData_sWorldLevel& world) {
    mBasicAttr.WorldLevel = world.level;
    // The player's actor has attributes of its own, which need the same level. Without an actor,
    // only the role's copy is set.
    if (CPlayerObject* player = MainPlayer()) player->m_BaseAttr->WorldLevel = world.level;
}

void PlayerData::OnTeleportFreeTime(const MsgData_sTeleportFreeTime& teleports) {
    TeleportFreeTime = teleports.Time;
    Raise(GE_TELEPORT_FREE_TIME);
}

void PlayerData::DescribeAttributes(engine::TypeBuilder<PlayerData>& type) {
// Turns the name into the property's script name and ties it to the getter and setter of one
// currency, so a script's assignment goes through SetCurrency and its range check.
#define MONEY(name, currency) type.Property<&Money<CurrencyType::currency>, &SetMoney<CurrencyType::currency>>(#name)
    MONEY(BindGold, CURRENCY_TYPE_BIND_GOLD);
    MONEY(UnbindGold, CURRENCY_TYPE_UNBIND_GOLD);
    MONEY(BindMoney, CURRENCY_TYPE_BIND_MONEY);
    MONEY(UnbindMoney, CURRENCY_TYPE_UNBIND_MONEY);
    MONEY(HonorMoney, CURRENCY_TYPE_HONOR_MONEY);
    MONEY(LingZhi, CURRENCY_TYPE_LingZhi_MONEY);
    MONEY(CrossScore, CURRENCY_TYPE_CROSS_SCORE);
    MONEY(GloryPoints, CURRENCY_TYPE_GLORY_POINTS);
    MONEY(TradeGold, CURRENCY_TYPE_TRADE_GOLD);
#undef MONEY
    type.Method<&PlayerData::OnUpdateAttr>()
        .Method<&PlayerData::GetCurrency>()
        .Method<&PlayerData::SetCurrency>()
        .Method<&PlayerData::GetCurrencyByStatType>()
        .Method<&PlayerData::SendUseAttrDanRequest>()
        .Property<&PlayerData::TeleportFreeTime>();
}

}  // namespace Orvex
