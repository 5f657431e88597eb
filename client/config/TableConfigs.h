/*
 * Gives typed access to the scripts' configuration getters, one class for each group of tables. A
 * member holds the script function by its global name, and a method passes its key on and returns
 * the row or number that comes back. What the members keep is the function and not the row, so
 * each read of a row runs the script getter again. The exceptions are ConstsDataConfig::Number and
 * HeroDataConfig::GetHeroTalkCount, which keep values. LuaDataConfig is a module of the world, and
 * takes the table's name as an argument.
 */
#pragma once

#include "client/config/ConfigGetters.h"
#include "engine/core/World.h"

/// The small facades over the configuration tables of the scripts. What the scripts lack gives none, 0 or an empty
/// text.
namespace Orvex {

class AudioDataConfig {
public:
    ConfigRow GetAudioConfig(int id) const { return m_CacheAudioFunc.Raw(id); }

private:
    engine::lua::Function<GetLuaTable> m_CacheAudioFunc = BindNow<GetLuaTable>("ConfigData.LoginConfig.GetAudioDesc");
};

class RoleDataConfig {
public:
    ConfigRow GetModelConfig(int id) const { return m_CacheModelFunc.Raw(id); }

private:
    engine::lua::Function<GetLuaTable> m_CacheModelFunc = BindNow<GetLuaTable>("ConfigData.RoleConfig.GetModel");
};

class TaskDataConfig {
public:
    ConfigRow GetMainConfig(int id) const { return m_CacheMainFunc.Raw(id); }
    ConfigRow GetDailyConfig(int id) const { return m_CacheDailyFunc.Raw(id); }
    ConfigRow GetAgainstConfig(int id) const { return m_CacheAgainstFunc.Raw(id); }
    ConfigRow GetGuildConfig(int id) const { return m_CacheGuildFunc.Raw(id); }
    ConfigRow GetBranchConfig(int id) const { return m_CacheBranchFunc.Raw(id); }
    // This getter lives in the scripts' TongJiConfig, unlike the others here, which are in
    // TaskConfig.
    ConfigRow GetTongjiConfig(int id) const { return m_CacheTongjiFunc.Raw(id); }
    ConfigRow GetTransformConfig(int id) const { return m_CacheTransformFunc.Raw(id); }

private:
    using Getter = engine::lua::Function<GetLuaTable>;
    Getter m_CacheMainFunc = BindNow<GetLuaTable>("ConfigData.TaskConfig.GetMainTask");
    Getter m_CacheDailyFunc = BindNow<GetLuaTable>("ConfigData.TaskConfig.GetDailyTask");
    Getter m_CacheAgainstFunc = BindNow<GetLuaTable>("ConfigData.TaskConfig.GetAgainstTask");
    Getter m_CacheGuildFunc = BindNow<GetLuaTable>("ConfigData.TaskConfig.GetGuildTask");
    Getter m_CacheBranchFunc = BindNow<GetLuaTable>("ConfigData.TaskConfig.GetBranchTask");
    Getter m_CacheTongjiFunc = BindNow<GetLuaTable>("ConfigData.TongJiConfig.GetTongjiTask");
    Getter m_CacheTransformFunc = BindNow<GetLuaTable>("ConfigData.TaskConfig.GetTransformTask");
};

/// Constants by number or by name.
class ConstsDataConfig {
public:
    /// The constant's "fval", which the scripts are asked for once.
    float Number(int id) {
        // Goes through the typed rows, not through GetLuaTable, which makes it the cheaper way for
        // values read often. A constant without a row gives 0, which can't be told from a stored
        // 0.
        const Row* row = m_numbers.Find(id);
        return row ? row->fval : 0;
    }
    ConfigRow GetLuaTable(int id) const { return m_CacheConstsFunc.Raw(id); }
    ConfigRow GetLuaTable(const std::string& name) const { return m_CacheNameConstsFunc.Raw(name); }
    /// `GetValue<float>(420, "fval")`
    template <class T>
    T GetValue(int id, const std::string& valueName) const {
        // T can't be deduced from the arguments, so the caller has to name it. The row is fetched
        // anew for each value; to read several fields of one constant, take the row from
        // GetLuaTable once.
        return GetLuaTable(id).Get<T>(valueName);
    }
    template <class T>
    T GetValue(const std::string& name, const std::string& valueName) const {
        return GetLuaTable(name).Get<T>(valueName);
    }

private:
    // Copies "fval" out of the script row when it is built, so later reads of the number need no
    // script call.
    struct Row {
        explicit Row(const ConfigRow& row) : fval(row.Get<float>("fval")) {}
        float fval;
    };
    TypedRows<Row> m_numbers{"ConfigData.ConstsConfig.GetConsts"};
    // The qualified name is needed: inside this class, plain GetLuaTable means the methods above,
    // which hide the function type of the namespace.
    engine::lua::Function<Orvex::GetLuaTable> m_CacheConstsFunc =
        BindNow<Orvex::GetLuaTable>("ConfigData.ConstsConfig.GetConsts");
    engine::lua::Function<GetLuaTableString> m_CacheNameConstsFunc =
        BindNow<GetLuaTableString>("ConfigData.ConstsConfig.GetNameConsts");
};

class HeroDataConfig {
public:
    ConfigRow GetHeroConfig(int id) { return m_CacheHeroFunc.Raw(id); }
    ConfigRow GetHeroEffectConfig(int id) { return m_CacheHeroEffectFunc.Raw(id); }
    ConfigRow GetHeroTalkConfig(int id) { return m_CacheHeroTalkFunc.Raw(id); }
    /// Asked for once.
    int GetHeroTalkCount();

private:
    using Getter = engine::lua::LuaFunction<GetLuaTable>;
    Getter m_CacheHeroFunc{"ConfigData.HeroConfig.GetHeroCfg"};
    Getter m_CacheHeroEffectFunc{"ConfigData.HeroConfig.GetHeroEffectCfg"};
    Getter m_CacheHeroTalkFunc{"ConfigData.HeroConfig.GetHeroTalkCfg"};
    // Negative because 0 is a valid count. Once it is known, later changes to the scripts' table
    // don't show.
    int m_CacheHeroTalkCount = -1;  // not known
};

class GuildDataConfig {
public:
    // A position without a row gives an empty name.
    std::string GetTitleName(int pos) { return m_CacheGuildPosFunc.Raw(pos).Get<std::string>("posname"); }

private:
    engine::lua::LuaFunction<GetLuaTable> m_CacheGuildPosFunc{"ConfigData.GuildConfig.GetGuildPos"};
};

class ShopDataConfig {
public:
    int GetShopIDFromItem(int id) { return m_CacheShopFunc.Raw(id); }

private:
    engine::lua::LuaFunction<GetLuaInt> m_CacheShopFunc{"ConfigData.ItemConfig.GetShopIdByItem"};
};

/// Rows of tables without a facade of their own, by the table's global name: "t_title", "t_spirit" ...
class LuaDataConfig final : public engine::WorldModule {
public:
    // Looked up in the current world at each call, so a reference kept from one world isn't the
    // instance of the next.
    static LuaDataConfig& Instance() { return engine::World::Current().Module<LuaDataConfig>(); }
    explicit LuaDataConfig(engine::World&) {}

    ConfigRow GetRowData(const std::string& strRaw, int iLine) { return m_CacheRawFunc.Raw(strRaw, iLine); }

private:
    engine::lua::LuaFunction<GetLuaTableName> m_CacheRawFunc{"ConfigData.CommonConfig.GetCommonCfg"};
};

}  // namespace Orvex
