#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "client/actors/entity/BaseAttr.h"
#include "client/core/CurrencyType.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class COtherPlayer;
struct MsgData_sClientAttr;
struct MsgData_sMeInfo;
struct MsgData_sModleFightChange;
struct MsgData_sSetPKRule;
struct MsgData_sTeleportFreeTime;
struct MsgData_sWorldLevel;

enum PKModeType : int {
    PK_MODE_PEACE,
    PK_MODE_TEAM,
    PK_MODE_GUILD,
    PK_MODE_SERVER,
    PK_MODE_CAMP,
    PK_MODE_EVIL,
    PK_MODE_ALL,
    PK_MODE_CUSTOM,
    PK_MODE_ALLY,
};
enum PKStateType : int { PK_STATE_NONE, PK_STATE_NEW, PK_STATE_RED, PK_STATE_GRAY, PK_STATE_PROTECTED };

/// The logged-in role. Its features keep their data in models of their own, which PlayerModels.def lists.
class PlayerData final : public engine::WorldModule {
public:
    static PlayerData& Instance() { return engine::World::Current().Module<PlayerData>(); }

    explicit PlayerData(engine::World&);
    PlayerData(const PlayerData&) = delete;

    int64_t RoleID = 0;  // its server id
    int Icon = 0;        // of its head
    BaseAttr& Attr() { return mBasicAttr; }
    int Job() const { return mBasicAttr.Prof(); }
    void SetJob(int job);
    /// As a player from elsewhere is shown. `server` becomes 0: names tell none.
    static std::string GetPlayerName(const std::string& name, int& server);

    /// Once, when the scripts have started.
    void RegisterNetMsg();
    void UnregisterNetMsg();

    /// The server has loaded all of the role; until it leaves the game.
    bool DataIsInited() const { return m_DataIsInited; }
    void SetDataInited() { m_DataIsInited = true; }

    // Attributes, money and power: PlayerAttributes.cpp.

    /// Takes the server's changes over, and tells what has changed in one event each.
    void OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes);
    /// By CurrencyType; 0 for an unknown one.
    int64_t GetCurrency(int type) const;
    void SetCurrency(int type, int64_t value);
    int64_t GetCurrencyByStatType(int8_t statType) const;
    static void SendUseAttrDanRequest(int type);
    int TeleportFreeTime = 0;  // teleports that cost nothing

    // Models of what the role wears: PlayerLooks.cpp.

    int ShenBingId = 0;  // the special weapon that it shows
    int GetDressModelID();
    int GetWeaponModelID();
    int GetWingModelID();
    int GetWeddingID() const { return mBasicAttr.WeddingId; }
    /// The server tells of another look; `type` is its number for what has changed.
    void OnShowChanged(int type, int value);

    // Whom the role may fight: PlayerFights.cpp.

    PKModeType CurPKMode = PK_MODE_PEACE;
    int SelfPK = 0;  // goes back to the server with each change of the mode
    PKStateType CurPKState = PK_STATE_NONE;
    bool IsCanAttack(const COtherPlayer& player);
    /// Nothing for the current mode.
    void SendSetPKRuleRequest(int mode);
    inline static engine::WorldValue<float> LastNoteSwitchPKTime = -1;  // real time; -1: never

    // Where it goes: PlayerWays.cpp.

    engine::Vec3 PathTarget{0};  // of the last MoveToPos
    /// To the place on that map; 0 is the current one. False when nobody can stand there.
    bool MoveToPos(engine::Vec3 end, int mapId, float near);
    static void MovoToMap(int mapId);
    static void StopMove();
    /// Null before it is in the world.
    static engine::Node* GetPlayer();

    int ReviceHideLessTime = 0;  // seconds left of the revive prompt

    static void Describe(engine::TypeBuilder<PlayerData>& type);

private:
    // What PlayerModels.def lists: PlayerModels.cpp.
    static void MakeModels();
    static void RegisterModels();
    static void DescribeModels(engine::TypeBuilder<PlayerData>& type);
    static void DescribeAttributes(engine::TypeBuilder<PlayerData>& type);

    void OnMeInfo(const MsgData_sMeInfo& me);
    void OnEnterScene() { mInit = true; }
    void OnCleanup();
    void OnTeleportFreeTime(const MsgData_sTeleportFreeTime& teleports);
    void OnWorldLevel(const MsgData_sWorldLevel& world);
    /// What one of the role's features adds to its strength.
    void OnPower(const MsgData_sModleFightChange& power);
    void OnPKRule(const MsgData_sSetPKRule& rule);

    const std::shared_ptr<BaseAttr> m_attr = std::make_shared<BaseAttr>();  // scripts may keep it
    BaseAttr& mBasicAttr = *m_attr;
    std::array<int64_t, CurrencyType::CURRENCY_TYPE_NUMBER> mCurrency{};
    bool m_DataIsInited = false;
    bool mInit = false;  // has ever entered a scene: what changes from now on is shown
};

}  // namespace Orvex
