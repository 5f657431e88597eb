/*
 * Fills an actor's attributes from server messages or from the player's role, and offers them to
 * scripts by name and by number. Attributes.def is included with different ATTRIBUTE macros, so
 * the accessors, the table below and the script properties come from one list. Values written by
 * number go through SetBasicAttrValue, which drops unknown numbers and guards the speed. Some
 * questions are passed on to script functions.
 */
#include "client/actors/entity/BaseAttr.h"

#include <algorithm>
#include <cmath>

#include "client/config/LocalizeDocument.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// The row at index i describes attribute i + 1, since attribute numbers start at 1. A text of 0
// marks an attribute without a name.
struct Row {
    EStatType stat;
    int text;
};
constexpr Row rows[] = {
#define ATTRIBUTE(name, type, stat, text) {EStatType::stat, text},
#include "client/actors/entity/Attributes.def"
#undef ATTRIBUTE
};
constexpr int generalText = 1701;

template <class F>
using Answer = engine::lua::LuaFunction<F>;

// For scripts.

std::map<int, int> BasicAttrNames() {
    std::map<int, int> texts{{0, generalText}};
    // The number advances for nameless rows as well, or later names would shift. Texts 11, 0 and
    // 13 give entries 1 and 3, beside the general one at 0.
    for (int t = 0; const Row& row : rows)
        if (++t; row.text) texts[t] = row.text;
    return texts;
}
std::map<int, int> StatTypeToBasicAttrType() {
    std::map<int, int> types;
    for (int t = 0; const Row& row : rows) types[static_cast<int>(row.stat)] = ++t;
    return types;
}

}  // namespace

void BaseAttr::SetBasicAttrValue(int t, double v) {
    if (!IsAttribute(t)) return;
    // By a speed that is no number its actor would be lost for good, by a negative one it would run the other way.
    if (t == static_cast<int>(BaseAttrType::Speed)) {
        // The old speed is kept in this case. The test is made on a float because a double can be
        // finite and still lie beyond a float's range.
        if (!std::isfinite(static_cast<float>(v))) return;
        v = std::max(v, 0.0);
    }
    mBasicAttrs[static_cast<size_t>(t)] = v;
}

void BaseAttr::TakeSpeed(int speed) {
    // Goes by number rather than through SetSpeed, which stores its value without the checks on
    // speed.
    SetBasicAttrValue(static_cast<int>(BaseAttrType::Speed),
                      CommonTools::ServerValueToClient(static_cast<float>(speed)));
}

void BaseAttr::SetUnitBit(int bit, bool set) {
    if (IsUnitBit(bit)) mUnitBits[static_cast<size_t>(bit)] = set;
}

std::string BaseAttr::GetBasicAttrName(int t) {
    if (t == 0) return LocalizeDocument::GetDoc(generalText);
    // IsAttribute must be asked first, as it keeps t - 1 inside the table. An unknown number such
    // as 9999 ends up as the general text followed by 9999.
    int text = IsAttribute(t) ? rows[t - 1].text : 0;
    return text ? LocalizeDocument::GetDoc(text) : LocalizeDocument::GetDoc(generalText) + std::to_string(t);
}

int BaseAttr::GetBasicAttrTypeFromStatType(int8_t type) {
    // Built on the first call and then kept. Stats without a row stay 0, which is also the answer
    // for negative numbers and those past the end. The entries are bytes, so attribute numbers
    // must not exceed 255.
    static const auto types = [] {
        std::array<uint8_t, static_cast<size_t>(EStatType::Max_Client_Attr)> found{};
        for (size_t i = 0; i < std::size(rows); ++i)
            found[static_cast<size_t>(rows[i].stat)] = static_cast<uint8_t>(i + 1);
        return found;
    }();
    return type > 0 && static_cast<size_t>(type) < types.size() ? types[static_cast<size_t>(type)] : 0;
}

// The signature in Answer sets how arguments and result are converted, so it has to match the
// script function of that name.
int BaseAttr::GetTransferLevel(int id) { return Answer<int(int)>("ModelManager.TransformModel.GetLevel")(id); }
int BaseAttr::GetTransferSkillLv(int64_t guid, int id) {
    return Answer<int(int64_t, int)>("ModelManager.TransformModel.GetSkillLevel")(guid, id);
}
int BaseAttr::GetTransferSkillID(int64_t guid, int id) {
    return Answer<int(int64_t, int)>("ModelManager.TransformModel.GetTranSkillID")(guid, id);
}
int BaseAttr::GetMinglunModelID(int id) { return Answer<int(int)>("ConfigData.MingLunConfig.GetMinglunModelID")(id); }
void BaseAttr::SendActivityEnter(int id, int param) {
    Answer<void(int, int)>("ModelManager.ActivityModel.SendActivityEnter")(id, param);
}

// Writes speed and hit points and nothing else; other attributes keep what they held.
void BaseAttr::InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes) {
    TakeSpeed(mes.Speed);
    SetMaxHP(engine::ToLong(mes.MaxHp));
    SetCurHP(engine::ToLong(mes.CurHp));
}

// Fields that the message does not fill here, such as Faction, ZhenFa and the unit bits, keep
// their earlier values. Of the titles, the first is taken.
void BaseAttr::InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& hes) {
    mName = UiUtil::GetNetString(hes.RoleName);
    mGuildName = UiUtil::GetNetString(hes.GuildName);
    mMateName = UiUtil::GetNetString(hes.MateName);
    mLordId = hes.GuanZhi;
    SetProf(hes.Prof);
    SetLevel(hes.Level);
    SetGender(hes.Sex);
    TakeSpeed(hes.Speed);
    SetMaxHP(hes.MaxHp);
    SetCurHP(hes.CurHp);
    Dress = hes.Dress;
    EquipStarMin = hes.EquipStarMin;
    Weapon = hes.Weapon;
    Wing = hes.Wing;
    FashionWing = hes.FashionWing;
    FashionDress = hes.FashionDress;
    FashionWeapon = hes.FashionWeapon;
    ShenBing = hes.ShenBin;
    FashionState = hes.FashionState;
    TeamID = hes.TeamID;
    GuildID = hes.GuildID;
    HeroTitle = hes.Title[0];
    Footprints = hes.Footprints;
}

// Takes a snapshot, so later changes to the role do not show until this is called again. The
// mate's name and ShenBing come from elsewhere than the role's attributes. TeamID, GuildID, the
// guild's name, Faction and the unit bits are not copied.
void BaseAttr::InitFromPlayerData() {
    PlayerData& player = PlayerData::Instance();
    const BaseAttr& role = player.Attr();
    mBasicAttrs = role.mBasicAttrs;
    Dress = role.Dress;
    EquipStarMin = role.EquipStarMin;
    Weapon = role.Weapon;
    Wing = role.Wing;
    ShenBing = player.ShenBingId;
    FashionDress = role.FashionDress;
    FashionWeapon = role.FashionWeapon;
    FashionWing = role.FashionWing;
    FashionState = role.FashionState;
    Footprints = role.Footprints;
    HeroTitle = role.HeroTitle;
    ZhenFa = role.ZhenFa;
    mName = role.mName;
    mLordId = role.mLordId;
    mMateName = CommonTools::GetMateName();
    TransferLevel = role.TransferLevel;
}

// The map is a copy that includes number 0; a change to it reaches the actor when it is handed to
// SetAttrsByNumber.
std::map<int, double> BaseAttr::AttrsByNumber() const {
    std::map<int, double> values;
    for (int t = 0; double value : mBasicAttrs) values[t++] = value;
    return values;
}
// Merges rather than replaces: attributes missing from the map keep their values, and unknown
// numbers are skipped.
void BaseAttr::SetAttrsByNumber(const std::map<int, double>& values) {
    for (auto [t, value] : values) SetBasicAttrValue(t, value);
}

void BaseAttr::Describe(engine::TypeBuilder<BaseAttr>& type) {
// The macro's second parameter is called type_ because a parameter named type would replace the
// builder's name in the body.
#define ATTRIBUTE(name, type_, stat, text) type.Property<&BaseAttr::name, &BaseAttr::Set##name>();
#include "client/actors/entity/Attributes.def"
#undef ATTRIBUTE
    type.Method<&BaseAttr::GetBasicAttrValue>()
        .Method<&BaseAttr::SetBasicAttrValue>()
        .Method<&BaseAttr::AddBasicAttrValue>()
        .Method<&BaseAttr::ClearBasicAttr>()
        .Method<engine::Overload<int>(&BaseAttr::GetUnitBit)>()
        .Method<&BaseAttr::SetUnitBit>()
        .Method<&BaseAttr::GetBasicAttrName>()
        .Method<&BaseAttr::GetBasicAttrTypeFromStatType>()
        .Method<&BaseAttr::GetTransferLevel>()
        .Method<&BaseAttr::GetTransferSkillLv>()
        .Method<&BaseAttr::GetTransferSkillID>()
        .Method<&BaseAttr::GetMinglunModelID>()
        .Method<&BaseAttr::SendActivityEnter>()
        .Method<&BaseAttr::InitMonsterAttr>()
        .Method<&BaseAttr::InitOtherPlayerAttr>()
        .Method<&BaseAttr::InitFromPlayerData>()
        .Property<&BasicAttrNames>()
        .Property<&StatTypeToBasicAttrType>()
        .Property<&BaseAttr::AttrsByNumber, &BaseAttr::SetAttrsByNumber>("Attrs")
        .Property<&BaseAttr::mName>("Name")
        .Property<&BaseAttr::MateName>()
        .Property<&BaseAttr::mGuildName>("GuildName")
        .Property<&BaseAttr::mLordId>("Lord")
        .Property<&BaseAttr::WorldLevel>()
        .Property<&BaseAttr::TeamID>()
        .Property<&BaseAttr::GuildID>()
        .Property<&BaseAttr::Wing>()
        .Property<&BaseAttr::Dress>()
        .Property<&BaseAttr::EquipStarMin>()
        .Property<&BaseAttr::Weapon>()
        .Property<&BaseAttr::FashionWing>()
        .Property<&BaseAttr::FashionWeapon>()
        .Property<&BaseAttr::FashionDress>()
        .Property<&BaseAttr::FashionState>()
        .Property<&BaseAttr::ShenBing>()
        .Property<&BaseAttr::Footprints>()
        .Property<&BaseAttr::HeroTitle>()
        .Property<&BaseAttr::ZhenFa>()
        .Property<&BaseAttr::Faction>()
        .Property<&BaseAttr::LordSuitId>()
        .Property<&BaseAttr::WeddingId>()
        .Property<&BaseAttr::FaBao>()
        .Property<&BaseAttr::TransferLevel>()
        .Property<&BaseAttr::MinglunID>();
}

}  // namespace Orvex
