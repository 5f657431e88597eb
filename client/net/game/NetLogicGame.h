#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace engine::lua {
class Value;
}

namespace Orvex {

class NetMgr;
class NetReadBuffer;
struct DianfengInfo_Attr;
struct EndPoint;

/// The hub between the link to the game server and the rest of the game: makes the link, turns the server's messages
/// into events (Handlers.def), and sends the player's and the scripts' requests. The scripts call all of it, and each
/// handler by its name.
class NetLogicGame final : public engine::WorldModule {
public:
    static NetLogicGame& Instance() { return engine::World::Current().Module<NetLogicGame>(); }

    explicit NetLogicGame(engine::World&) {}
    NetLogicGame(const NetLogicGame&) = delete;

    /// On the way to a server for several worlds; the scripts clear it once they are home again. A lost link opens no
    /// dialog meanwhile.
    bool IsCrossLinking = false;

    void connectGame(const std::string& host, int port);
    void AddConnectCB();
    void RemoveConnectCB();
    void onConnectedGame(bool success, const EndPoint& remote);
    void onConnectedCloseGame();
    void onConnectedError(int errorCode);
    std::string GetNowConnectHost() const;
    int GetNowConnectPort() const;
    /// To a server for several worlds. The handlers stay; the heartbeat and the callbacks above don't run there.
    void ConnectCross(const std::string& host, int port);
    /// Back home. Who wants to hear of the connection calls AddConnectCB next.
    void ConnectBackByCrossEnd(const std::string& host, int port);

    /// Into a field of fixed width, as UTF-8. One that doesn't fit is refused with an error line.
    static void str2Bytes(const std::string& text, std::span<uint8_t> output);
    /// The message's body goes with the event as it is.
    void OnObjEnterScene(NetReadBuffer& buffer);
    static void BindObjEnterScene();

    // Login and roles.
    void SendReqcLogin(const std::string& accountID, const std::string& platform, const std::string& game_name,
                       uint32_t i4server_id, int64_t i4time, uint32_t i4is_adult, const std::string& exts,
                       const std::string& sign, const std::string& mac, const std::string& version,
                       const std::string& pf, const std::string& bundleId, const std::string& token);
    /// `exts`, `sign` and `token` are Base64.
    void SendReqcLoginGameCenter(const std::string& accountID, const std::string& platform,
                                 const std::string& game_name, uint32_t i4server_id, int64_t i4time,
                                 uint32_t i4is_adult, const std::string& exts, const std::string& sign,
                                 const std::string& mac, const std::string& version, const std::string& pf,
                                 const std::string& bundleId, const std::string& token);
    void SendGetServerList(int32_t i4server_id, const std::string& ipadd, const std::string& data);
    void SendReqGetRechargeorder(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                 const std::string& serverName);
    void SendReqMainPlayerEnterScene(int32_t enterType);
    void SendReqLeaveGame();
    void SendReqLogout();

    // Movement and scene. Walks in thousandths of a world unit, teleports in whole ones.
    void SendReqMoveTo(int32_t srcX, int32_t srcY, int32_t dirX, int32_t dirY);
    /// Where the player stands after a jump, as the last unit of a walk: no other message takes a place.
    void SendReqJumpTo(engine::Vec3 place);
    void SendReqChangeDir(double dir);
    void SendReqMoveStop(int32_t stopX, int32_t stopY, int32_t dir);
    /// Only tells the player so when the place is less than 4 units away.
    void SendTeleportRequest(int32_t type, int32_t map, int32_t x, int32_t y);
    void DoTeleport(int32_t type, int32_t map, int32_t x, int32_t y);
    void SendReqRevive(int32_t reviveType, int32_t moneyType);
    void SendReqPickUpItem(const std::vector<int64_t>& ids);

    // Skills. Positions in world units.
    void SendReqCastSkill(int32_t nSkillID, int64_t nTargetID, double PosX, double PosY, float selfPosX, float selfPosY,
                          float selfDir, const std::vector<int64_t>& targets);
    void SendReqBreakSkill(int32_t nSkillID, int64_t nTargetID, double PosX, double PosY);

    // Peak levels, magic keys, gems and companions.
    void SendReqDianfengInfo();
    void SendReqDianfengSave(const std::vector<DianfengInfo_Attr>& data);
    void SendReqDianfengReset(int32_t type);
    /// Of each item its UID.
    void SendReqMagicKeyDecompose(const std::vector<engine::lua::Value>& items);
    void SendMagkicKeyStarLevelUp(int64_t guid);
    void SendMakeMagicKey(int32_t makeorder, int32_t makecount, int32_t bindFlag, int32_t isvip);
    void SendTrainMagicKey(int64_t guid, int64_t TrainDanguid);
    void SendRequestMagicKeySkillLingWu(int64_t magickId, int64_t itemID, const std::vector<int32_t>& indexes);
    void SendReqMagicKeyGodInset(int64_t guid, int64_t magicGuid, int32_t type);
    void SendReqStoneInfo();
    void SendReqStoneSlotOpen(int32_t pos);
    void SendReqStoneInset(int32_t pos, int64_t guid, int32_t type);
    void SendReqStoneLvUp(int32_t id);
    void SendReqItemCompose(int32_t id, int32_t type, int32_t count, int32_t pos);
    void SendReqHongyanAct(int32_t id, int32_t type);
    void SendReqHongyanFight(int32_t id, int32_t state);
    void SendReqBeautyWomanUseAtt(int32_t id);

    // Activities and mail.
    void SendReqDominateRoute();
    void SendReqDominateRouteChallenge(int32_t id);
    void SendReqDominateRouteQuit();
    void SendReqDominateRouteRequestReward(int32_t id);
    void SendReqDominateRouteWipe(int32_t id, int32_t num);
    void SendReqEnterPersonalBoss(int32_t id);
    void SendReqQuitPersonalBoss();
    void SendReqPersonBossOneKeySweep();
    void SendReqPersonalBossLoading();
    void SendReqGetMailList();
    void SendReqOpenMail(int64_t id);
    void SendReqGetMailItem(const std::vector<int64_t>& ids);
    void SendReqDelMail(const std::vector<int64_t>& ids);

    // Dungeons.
    void SendReqWaterDungeonInfo();
    void SendReqWaterDungeonEnter();
    void SendReqWaterDungeonExit();
    void SendReqExpFubenCourage(int32_t type);
    void SendReqSimpleSecrectDuplInfo();
    void SendReqEnterSimpleSecrectDupl(int32_t id, int32_t itemId, int32_t enterType);
    void SendReqExitSimpleSecrectDupl();
    void SendReqBuySecrectDuplTili(int32_t type);
    void SendReqJiHuoSecrectDupl(int32_t stepid, int32_t id);
    void SendReqSecretDungeonSweep(int32_t id, int32_t num);
    void SendReqSecretDungeonSweepReward(int32_t id);

    // Team rooms and the treasure hunt.
    void SendCreateRoom(int32_t layer);
    void SendReqRoomStart();
    void SendSecretTeamHeadNoticePrepare();
    void SendSecretTeamStart(int32_t id);
    void SendUpdateTeamTarget(int32_t targetID);
    void SendUpdateTeamLimit(int32_t power, int32_t gloryLevel);
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);
    void SendEnterTreasureDupl(int32_t id);
    void SendQuitTreasureDupl();
    void SendReqFindTreasure(int32_t quality);
    void SendReqFindTreasureCancel();
    void SendReqFindTreasureCollect();
    void SendReqTreasureAddTime(int32_t id, int32_t count);
    /// In thousandths of a world unit.
    void SendQueryMonsterByPosition(int32_t x, int32_t y);

    // Equipment and inner power.
    void SendEquipPosLevelUp(int32_t pos, int32_t keeplvl, int32_t autobuy);
    void SendEquipPosStarLevelUp(int32_t pos, int32_t autobuy);
    void SendReqStarSelect(int32_t star);
    void SendEquipInherit(int64_t srcid, int64_t tarid, int32_t autoBuy);
    void SendEquipPeiYang(int64_t uid);
    void SendEquipPeiYangSet(int64_t uid);
    void SendReqOpenNode(int32_t id);

    // Quests.
    /// Touches or gathers the scene object with that server id.
    void SendReqStaticTrigger(int64_t serverID);

    static void Describe(engine::TypeBuilder<NetLogicGame>& type);

private:
    void Connect(const std::string& host, int port);

    // Each group's requests, for the scripts.
    static void DescribeLogin(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeScene(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeSkills(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeGrowth(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeActivities(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeDungeons(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeTeam(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeEquipment(engine::TypeBuilder<NetLogicGame>& type);
    static void DescribeQuests(engine::TypeBuilder<NetLogicGame>& type);

    engine::Ref<NetMgr> m_boundTo;  // knows the handlers
};

}  // namespace Orvex
