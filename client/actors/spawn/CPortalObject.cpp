/*
 * Notices when the local player steps into a portal's radius and asks for the way through.
 * FrameStep leaves it to m_entry to tell entering from standing inside, and OnEnter then checks
 * the levels and takes one of three ways: a dialog, an activity or a request to the server. The
 * portal entered last is kept per world in entered, which Init reads when a portal with the same
 * server id is set up again.
 */
#include "client/actors/spawn/CPortalObject.h"

#include "client/actors/HungEffect.h"
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/NetLogicGame.h"
#include "client/ui/panels/UITips.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

namespace {

/// The last one that the player stepped into. The player's life ends with the map that it led away from.
struct Entered {
    int64_t portal = 0;
    ActorRef player;
};
engine::WorldValue<Entered> entered;

}  // namespace

void CPortalObject::Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
                         bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, ServerID, strEnterAction, isNpc, isSimple);
    m_PortalCfg = ConfigDataMgr::Instance().Map().GetPortalConfig(configID);
    m_Type = static_cast<Portal_Type>(m_PortalCfg.Get<int>("type"));
    // Has to be read before m_entry begins, since isInRange compares with it.
    m_Radius = m_PortalCfg.Get<float>("trigger_dist");
    // After a lost link it is there anew, and may have asked in vain.
    const bool isAwaited = entered.portal == ServerID && entered.player;
    // A player who already stands here is reported as inside, so that this isn't taken for a step
    // into it. For the awaited portal the report is false, which lets the same player ask once
    // more.
    m_entry.Begin(m_PortalCfg && !isAwaited && isInRange());
    m_EffectObj =
        HangEffect(m_PortalCfg.Get<std::string>("pfx"), GetNode(), {0, m_PortalCfg.Get<int>("effect_high"), 0});
    // If there is no such layer, the object keeps the one it has.
    if (const int layer = engine::LayerIndex("portal"); layer >= 0) Owner().layer = layer;
}

void CPortalObject::FrameStep() {
    if (m_entry.HasEntered([this] { return isInRange(); })) OnEnter();
}

// The distance includes height and is measured to the player's collider. With a radius of 2 and a
// collider of 0.5, the player is in range up to 2.7 from the middle.
bool CPortalObject::isInRange() const {
    constexpr float tolerance = 0.2f;
    const CPlayerObject* player = MainPlayer();
    return player &&
           m_Radius >= glm::distance(player->GetPosition(), GetPosition()) - player->GetColliderRadius() - tolerance;
}

void CPortalObject::OnEnter() {
    enum Doc { Title = 1, Confirm = 2, Cancel = 3, EnterActivity = 1109, LevelTooLow = 1304, PeakLevelTooLow = 1305 };
    m_entry.isInside = true;
    const BaseAttr& role = PlayerData::Instance().Attr();
    // The least level itself is enough: with 50 in the column, 49 is refused with a tip that names
    // 50, and 50 passes. If both levels are too low, just the first tip is shown.
    auto isRefused = [this](int level, const char* column, Doc text) {
        const int least = m_PortalCfg.Get<int>(column);
        if (level >= least) return false;
        UITips::ShowTips(LocalizeDocument::GetDoc(text, std::to_string(least)));
        return true;
    };
    if (isRefused(role.Level(), "limitLv", LevelTooLow) ||
        isRefused(role.JingJieLevel(), "dianfengLv", PeakLevelTooLow))
        return;

    // Noted after the level checks, so a refused player doesn't make this the awaited portal.
    entered.portal = serverID;
    entered.player = MainPlayer();
    const int activity = m_PortalCfg.Get<int>("targetActivity");
    if (m_Type == Portal_Type::PT_DIALOG) {
        ConfigRow row = ConfigDataMgr::Instance().Common().GetActivityConfig(activity);
        if (!row) return;
        auto text = [](Doc id) { return LocalizeDocument::GetDoc(id); };
        // The answer comes after this call has returned, so the callback holds its own copy of the
        // activity and is tied to PlayerData instead of the portal.
        UITips::ShowTipsDialog(
            text(Title), LocalizeDocument::GetDoc(EnterActivity, row.Get<std::string>("name")), text(Confirm),
            {&PlayerData::Instance(), [activity] { BaseAttr::SendActivityEnter(activity, 0); }}, text(Cancel), nullptr);
    } else if (m_Type == Portal_Type::PT_ACTIVITY) {
        BaseAttr::SendActivityEnter(activity, 0);
    } else {
        if (CPlayerObject* player = MainPlayer()) player->StopMove(true);
        NetLogicGame::Instance().SendReqStaticTrigger(serverID);
    }
}

// The effect comes off before the object goes back to the pool, or it would still hang there at
// the next use.
void CPortalObject::RecycleObj() {
    TakeEffectOff(m_EffectObj);
    CoreEntry::gObjPoolMgr()->RecycleObject(PreloadPoolManager::PortalPoolId, Owner(), m_IsSimple);
}

void CPortalObject::Describe(engine::TypeBuilder<CPortalObject>& type) {
    type.Base<CEntity>()
        .Method<&CPortalObject::isInRange>()
        .Method<&CPortalObject::OnEnter>()
        .Method<&CPortalObject::OnExit>()
        .Property<&CPortalObject::PortalCfg>()
        .Property<&CPortalObject::EffectObj>();
}

}  // namespace Orvex
