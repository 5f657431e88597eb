#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <map>
#include <string>

#include "client/actors/entity/AttrTypes.h"
#include "engine/math/Math.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterMonster;

/// What an actor is and wears: its attributes, the server's flags, names and the ids of its looks.
class BaseAttr {
public:
    // Each attribute: `Level()`, `SetLevel(value)`.
#define ATTRIBUTE(name, type, stat, text)                          \
    type name() const { return As<type>(At(BaseAttrType::name)); } \
    void Set##name(type value) { At(BaseAttrType::name) = static_cast<double>(value); }
#include "client/actors/entity/Attributes.def"
#undef ATTRIBUTE

    /// By number, as messages and scripts name them: 0 for an unknown one, and nothing is written.
    double GetBasicAttrValue(int t) const { return IsAttribute(t) ? mBasicAttrs[static_cast<size_t>(t)] : 0; }
    void SetBasicAttrValue(int t, double v);
    void AddBasicAttrValue(int t, double v) { SetBasicAttrValue(t, GetBasicAttrValue(t) + v); }
    void ClearBasicAttr() { mBasicAttrs.fill(0); }
    using Values = std::array<double, static_cast<size_t>(BaseAttrType::Max)>;
    const Values& Attrs() const { return mBasicAttrs; }

    bool GetUnitBit(int bit) const { return IsUnitBit(bit) && mUnitBits[static_cast<size_t>(bit)]; }
    bool GetUnitBit(StateBitType bit) const { return GetUnitBit(static_cast<int>(bit)); }
    void SetUnitBit(int bit, bool set);

    /// In the player's language; a general text with the number for an attribute without a name.
    static std::string GetBasicAttrName(int t);
    /// 0 for a stat that is no basic attribute.
    static int GetBasicAttrTypeFromStatType(int8_t type);

    // Answered by the scripts; 0 without an answer.
    static int GetTransferLevel(int id);
    static int GetTransferSkillLv(int64_t guid, int id);
    static int GetTransferSkillID(int64_t guid, int id);
    static int GetMinglunModelID(int id);
    static void SendActivityEnter(int id, int param);

    void InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes);
    void InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& hes);
    /// The local player's, from the role.
    void InitFromPlayerData();

    int WorldLevel = 0;
    std::string mName, mMateName, mGuildName;
    const std::string& MateName() const { return mMateName; }
    int mLordId = 0;  // official rank
    int64_t TeamID = 0, GuildID = 0;
    int Wing = 0, Dress = 0, EquipStarMin = 0, Weapon = 0;
    int FashionWing = 0, FashionWeapon = 0, FashionDress = 0, FashionState = 0;
    int ShenBing = 0, Footprints = 0, HeroTitle = 0, ZhenFa = 0, Faction = 0, LordSuitId = 0, WeddingId = 0;
    int FaBao = 0, TransferLevel = 0, MinglunID = 0;

    static void Describe(engine::TypeBuilder<BaseAttr>& type);

private:
    // For scripts, by number.
    std::map<int, double> AttrsByNumber() const;
    void SetAttrsByNumber(const std::map<int, double>& values);

    static bool IsAttribute(int t) { return t > 0 && t < static_cast<int>(BaseAttrType::Max); }
    static bool IsUnitBit(int bit) { return bit > 0 && bit < static_cast<int>(StateBitType::Max); }
    /// In the server's units.
    void TakeSpeed(int speed);
    double& At(BaseAttrType t) { return mBasicAttrs[static_cast<size_t>(t)]; }
    double At(BaseAttrType t) const { return mBasicAttrs[static_cast<size_t>(t)]; }
    /// Drops the fraction for whole numbers.
    template <class T>
    static T As(double value) {
        if constexpr (std::is_same_v<T, int>)
            return engine::ToInt(value);
        else if constexpr (std::is_same_v<T, int64_t>)
            return engine::ToLong(value);
        else
            return static_cast<T>(value);
    }

    Values mBasicAttrs{};
    std::bitset<static_cast<size_t>(StateBitType::Max)> mUnitBits;
};

}  // namespace Orvex
