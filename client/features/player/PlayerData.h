#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "client/actors/entity/BaseAttr.h"
#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/net/NetClientThread.h"
#include "engine/core/World.h"

namespace Orvex {

class COtherPlayer;
struct MsgData_sClientAttr;
struct MsgData_sMeInfo;
struct MsgData_sModleFightChange;
struct MsgData_sSetPKRule;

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

/// The logged-in role.
class PlayerData final : public engine::WorldModule {
public:
    static PlayerData& Instance() { return engine::World::Current().Module<PlayerData>(); }

    explicit PlayerData(engine::World&);
    PlayerData(const PlayerData&) = delete;

    int64_t RoleID = 0;  // its server id
    BaseAttr& Attr() { return mBasicAttr; }

    // Models of what the role wears: PlayerLooks.cpp.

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

    int ReviceHideLessTime = 0;  // seconds left of the revive prompt

    /// Takes the server's changes over.
    void OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes);

    /// The server has loaded all of the role; until it leaves the game.
    bool DataIsInited() const { return m_DataIsInited; }
    void SetDataInited() { m_DataIsInited = true; }

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    static void Describe(engine::TypeBuilder<PlayerData>& type);

private:
    // What PlayerModels.def lists: PlayerModels.cpp.
    static void MakeModels();
    static void RegisterModels();
    static void DescribeModels(engine::TypeBuilder<PlayerData>& type);

    void OnMeInfo(const MsgData_sMeInfo& me);
    /// What one of the role's features adds to its strength.
    void OnPower(const MsgData_sModleFightChange& power);
    void OnPKRule(const MsgData_sSetPKRule& rule);
    void OnCleanup() { m_DataIsInited = false; }

    const std::shared_ptr<BaseAttr> m_attr = std::make_shared<BaseAttr>();  // scripts may keep it
    BaseAttr& mBasicAttr = *m_attr;
    bool m_DataIsInited = false;
};

}  // namespace Orvex
