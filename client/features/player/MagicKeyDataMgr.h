#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/config/ConfigGetters.h"
#include "client/net/records/MagicKey.h"
#include "engine/core/World.h"

namespace Orvex {

class EventParameter;

/// A magic key. Scripts read the record's fields as its own.
struct cMagickeyinfo {
    MsgData_sMagickeyinfo told;
    int32_t activeSkillID = 0;  // that it casts

    static void Describe(engine::TypeBuilder<cMagickeyinfo>& type);
};
/// A god piece, and the key that it is inset in.
using cGodInfosList = MsgData_sGodInfosList;
/// How far the rerolls of one kind of key have come.
using WashMaker = MsgData_sWashMakeresult;

/// The role's magic keys. The one with the best skill that is ready joins the player's fights.
class MagicKeyDataMgr final : public engine::WorldModule {
public:
    static MagicKeyDataMgr& Instance() { return engine::World::Current().Module<MagicKeyDataMgr>(); }

    explicit MagicKeyDataMgr(engine::World&) {}
    MagicKeyDataMgr(const MagicKeyDataMgr&) = delete;

    void ResisterMsg();

    int32_t Power = 0;
    std::map<int64_t, std::shared_ptr<cMagickeyinfo>> mMagicKeyInfo;  // by guid
    std::map<int64_t, std::shared_ptr<cGodInfosList>> mGodInfosList;  // by guid
    std::vector<std::shared_ptr<WashMaker>> mWashMaker;

    // Null where there is none.

    std::shared_ptr<cMagickeyinfo> GetMagicKeyInfo(int64_t guid) const;
    std::shared_ptr<cGodInfosList> GetGodInfosList(int64_t guid) const;
    std::shared_ptr<cGodInfosList> GetGodInfoListById(int id) const;
    std::shared_ptr<cGodInfosList> GetGodInfoListByMagicKey(int64_t magicGuid) const;
    std::shared_ptr<WashMaker> GetWashMaker() const;

    int GetGodInfoListNumById(int id) const;
    /// Of the key that the role wears: its row and its stars; 0 without one.
    int GetMasterMagicKey() const;
    int GetMasterMagicKeyStar() const;
    /// The best skill that is ready among the keys in their own bag; 0 for none.
    int GetUseMagicKeySkillID() const;

    // From the row of a kind of key.

    int GetMagickeySkillID(int id) { return Row(id).Get<int>("baseSkillID"); }
    int GetMagickeyModel(int id) { return Row(id).Get<int>("model"); }
    /// Every ten stars have a model of their own.
    int GetMagickeyModelByStar(int id, int star);
    float GetMagickeyModelScale(int id);
    std::string GetMagickeyName(int id) { return Row(id).Get<std::string>("nameIcon"); }
    std::string GetMagickeyName(int id, int star) { return m_CacheDescFunc(id, star); }

    static void Describe(engine::TypeBuilder<MagicKeyDataMgr>& type);

private:
    ConfigRow Row(int id) { return m_CacheMagicKeyFunc.Raw(id); }
    std::shared_ptr<cMagickeyinfo> Master() const;
    void OnKeys(const MsgData_sUpdateMagicKeyInfo& keys);
    void OnGodInfos(const MsgData_sReturnMagicKeyGodInfos& pieces);
    void OnWashInfo(const MsgData_sMagicKeyWashInfo& washes);
    void OnAutoUse();
    void OnUse(const EventParameter& use);

    engine::lua::LuaFunction<GetLuaTable> m_CacheMagicKeyFunc{"ConfigData.MagicKeyConfig.GetMagicKeyDataNewCfg"};
    engine::lua::LuaFunction<std::string(int, int)> m_CacheDescFunc{"ConfigData.MagicKeyConfig.GetMagicKeyDesc"};
};

}  // namespace Orvex
