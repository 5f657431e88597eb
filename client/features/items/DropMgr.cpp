/*
 * Shows the player's own drops and asks the server for those within reach. A drop passes from
 * OnDropEnter through Show into m_DropItemList; FrameStep asks for it, and OnPickUp leads to Pick,
 * which plays the flight and gives the objects back. hasAddedItems keeps a drop from being asked
 * for again on each frame. The pools are built on the first scene load and kept from then on, and
 * objects go back to the pool they came from. Leaving, teleporting and clearing end in the same
 * Release.
 */
#include "client/features/items/DropMgr.h"

#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Scene.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/ui/input/UIEventMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

namespace {

constexpr const char* m_moneyEftFall = "Effect/skill/remain/fx_diaoluo_jinbi";
constexpr const char* m_moneyEftStay = "Effect/common/money_s";
constexpr const char* m_ItemEftFalls[] = {"Effect/skill/remain/fx_diaoluo_baoxiang"};
constexpr const char* m_itemEftStay = "UI/Prefabs/Drop/DropItem";
// By quality.
constexpr const char* QualitEftDict[] = {
    "Effect/common/fx_baoxiangpinzhi_lv",    "Effect/common/fx_baoxiangpinzhi_lan",
    "Effect/common/fx_baoxiangpinzhi_zi",    "Effect/common/fx_baoxiangpinzhi_cheng",
    "Effect/common/fx_baoxiangpinzhi_fen",   "Effect/common/fx_baoxiangpinzhi_hong",
    "Effect/common/fx_baoxiangpinzhi_caise",
};

/// What the column `dmeshid` says of an item: "icon#how it falls".
struct DropLooks {
    // Two parts of one text: "a#b" gives icon "a" and fall "b". The fall also decides whether a
    // drop counts as an item or as gold, see Show.
    std::string icon, fall;

    /// False when it says something else.
    bool Read(const ConfigRow& row) {
        const auto text = row.Get<std::string>("dmeshid");
        const size_t middle = text.find('#');
        // Exactly one '#' is accepted. Otherwise both fields stay as they were.
        if (middle == std::string::npos || text.find('#', middle + 1) != std::string::npos) return false;
        icon = text.substr(0, middle);
        fall = text.substr(middle + 1);
        return true;
    }
};

// Hangs a renamed copy of the resource under the parent; null when the resource can't be loaded.
SceneObject* AddCopy(SceneObject& parent, const char* name, const std::string& path) {
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return nullptr;
    SceneObject& copy = engine::Instantiate(original->Root(), &parent.GetNode());
    copy.SetName(name);
    return &copy;
}

template <class... A>
void Tell(const char* notice, const A&... arguments) {
    // The arguments go into slots 0, 1, 2 and so on in the order given, since a comma fold runs
    // from left to right. All are set before the event is sent.
    int slot = 0;
    (UIEventMgr::SetArg(static_cast<UIEventParam>(slot++), arguments), ...);
    UIEventMgr::SendEvent(notice);
}

}  // namespace

bool DropMgr::LoadSrv(IModuleBaseMgr& registry) {
    // The cast relies on the registry being a ModuleMgr.
    static_cast<ModuleMgr&>(registry).GDropMgr = this;
    return true;
}

void DropMgr::InitializeSrv() {
    constexpr int pickDistance = 420;
    Hear<&DropMgr::OnBeginLoadScene>(GE_BEGIN_LOADSCENE, this);
    Hear<&DropMgr::OnSceneLoaded>(GE_AFTER_LOADSCENE, this);
    Hear<&DropMgr::OnDropEnter>(GE_OBJ_ITEM_ENTER, this);
    Hear<&DropMgr::OnDropLeave>(GE_OBJ_ITEM_LEAVE, this);
    Hear<&DropMgr::OnPickUp>(GE_ITEM_PICKUP, this);
    Hear<&DropMgr::OnTeleport>(GE_TELEPORT, this);
    Hear<&DropMgr::OnClear>(GE_OBJ_CLEAR, this);
    Hear<&DropMgr::OnClear>(GE_CLEANUP_USER_DATA, this);
    pickMaxDistance = ConfigDataMgr::Instance().Consts().Number(pickDistance);
}

void DropMgr::OnSceneLoaded() {
    isSceneLoaded = true;
    // Drops left from the scene before go back to their pools, on later loads too, when the rest
    // of this method is skipped.
    ReleaseAll();
    if (m_poolRoot) return;
    m_poolRoot = SceneObject::Create("DropPoolRoot");
    // The pools hang under this root, so they outlast the scene and needn't be built again.
    m_poolRoot->SurviveSceneLoads();
    for (const char* fall : m_ItemEftFalls)
        if (Pool pool = MakePool(fall, m_itemEftStay)) m_itemEftPoolDict[fall] = std::move(pool);
    m_moneyEftObjectPool = MakePool(m_moneyEftFall, m_moneyEftStay);
}

// Builds the inactive model from which the pool makes its copies: the lying object, the falling
// effect and a DropItemShow. Without the lying object there is no pool, and the half-built model
// is destroyed; without the falling effect the pool works all the same. m_poolRoot has to exist
// already.
DropMgr::Pool DropMgr::MakePool(const std::string& fall, const std::string& stay) const {
    constexpr int first = 1, growth = 5, mostSpare = 20;
    SceneObject& original = SceneObject::Create("dropItemObj", &m_poolRoot->GetNode());
    original.SetActive(false);
    SceneObject* lying = AddCopy(original, "dropItem", stay);
    if (!lying) {
        engine::Destroy(original);
        return nullptr;
    }
    lying->GetNode().SetLocalPosition({0, 0.3f, 0});
    if (SceneObject* falling = AddCopy(original, "fallObj", fall)) falling->SetActive(false);
    // Show fetches this component from each instance and calls it without a check, so the model
    // has to carry it.
    original.Add<DropItemShow>();
    return std::make_unique<GameObjectPool>(&original, m_poolRoot, first, growth, mostSpare);
}

GameObjectPool* DropMgr::PoolOf(const DropItemInfo& drop) const {
    // at() finds its key because Show sets DROPTYPE_COMMON only for a fall that has a pool, and
    // pools aren't taken out. The money pool may be null.
    return drop.dropType == DROPTYPE_COMMON ? m_itemEftPoolDict.at(drop.dropEft).get() : m_moneyEftObjectPool.get();
}

void DropMgr::OnDropEnter(const EventParameter& parameter) {
    auto* drop = parameter.objParameter.As<MsgData_sSceneObjectEnterItem*>();
    const CPlayerObject* player = MainPlayer();
    // Drops of other owners, and those that come while a scene is loading, are passed over.
    if (drop && isSceneLoaded && player && drop->Owner == player->serverID) Show(*drop);
}

void DropMgr::Show(const MsgData_sSceneObjectEnterItem& drop) {
    constexpr int most = 21;  // of a kind
    const std::string id = std::to_string(drop.ConfigID);
    const ConfigRow row = ConfigDataMgr::Instance().BagItem().GetItemConfig(drop.ConfigID);
    if (!row) return LogMgr::ErrorLog("config error:id " + id + " no config data");
    DropLooks looks;
    if (!looks.Read(row)) return LogMgr::ErrorLog("item config error:" + id + ";" + row.Get<std::string>("dmeshid"));

    DropItemInfo info;
    // A fall that names no item pool is treated as gold, and all of those share the money pool.
    info.dropType = m_itemEftPoolDict.contains(looks.fall) ? DROPTYPE_COMMON : DROPTYPE_GOLD;
    info.dropEft = looks.fall;
    info.dropPosition = CommonTools::ServerPosToClient(drop.PosX, drop.PosY);
    // The height is looked up at the position just converted, so the order of these two lines
    // matters.
    info.dropPosition.y = CommonTools::GetTerrainHeight(info.dropPosition);
    info.serverID = drop.Guid;
    info.cfgID = drop.ConfigID;
    info.count = drop.Count;
    GameObjectPool* pool = PoolOf(info);
    // The limit holds for each pool: with 21 of its objects in use, the next drop isn't shown. It
    // doesn't enter the list either, so FrameStep won't ask for it.
    if (!pool || pool->UnrecycledPrefabCount >= most) return;
    info.dropItemObj = pool->ObtainPrefabInstance();
    if (!info.dropItemObj) return;
    engine::Node& place = info.dropItemObj->GetNode();
    place.SetPosition(info.dropPosition);

    const int quality = row.Get<int>("quality");
    // Qualities 0 to 6 have an effect; outside that range, and for gold, there is none.
    if (info.dropType == DROPTYPE_COMMON && quality >= 0 && quality < std::ssize(QualitEftDict))
        info.dropQualityEftObj = CoreEntry::gGameObjPoolMgr()->Instantiate(QualitEftDict[quality]);
    if (info.dropQualityEftObj) {
        info.dropQualityEftObj->GetNode().SetParent(&place);
        info.dropQualityEftObj->GetNode().ResetLocal();
    }
    info.dropItem = info.dropItemObj->Get<DropItemShow>();
    info.dropItem->Init(info.dropType, row.Get<std::string>("name"), info.count, looks.icon, quality);
    m_DropItemList.push_back(info);
}

void DropMgr::Release(const DropItemInfo& drop) {
    Tell("EU_REMOVE_DROPITEMTEXT", drop.dropItemObj);
    // The effect is a child of the drop's object, so it is taken away first; otherwise it would go
    // into the pool with it and turn up on a later drop.
    if (drop.dropQualityEftObj) CoreEntry::gGameObjPoolMgr()->Destroy(drop.dropQualityEftObj);
    if (drop.dropItemObj) PoolOf(drop)->RecyclePrefabInstance(drop.dropItemObj);
}

void DropMgr::ReleaseAll() {
    // The list is emptied before the first Release, so whatever the events set off finds no drop
    // that is on its way out.
    for (const DropItemInfo& drop : std::exchange(m_DropItemList, {})) Release(drop);
}

void DropMgr::OnDropLeave(const EventParameter& parameter) {
    auto drop = std::ranges::find(m_DropItemList, parameter.longParameter, &DropItemInfo::serverID);
    if (!isSceneLoaded || drop == m_DropItemList.end()) return;
    // Moved out first, because erase destroys the entry and Release still needs its objects.
    const DropItemInfo gone = std::move(*drop);
    m_DropItemList.erase(drop);
    Release(gone);
}

void DropMgr::OnTeleport(const EventParameter& parameter) {
    if (parameter.intParameter1 == 0) ReleaseAll();
}

void DropMgr::OnClear() {
    ReleaseAll();
    // Requests without an answer are forgotten, so those ids can be asked for again. Ids the
    // server refused for good stay marked.
    std::erase_if(hasAddedItems, [](auto& asked) { return !asked.second; });
}

bool DropMgr::CanPick(const DropItemInfo& drop) const {
    const CPlayerObject* player = MainPlayer();
    return player && drop.dropItem && drop.dropItem->CanPick &&
           IMoveBase::XZDistanceSqr(player->GetPosition(), drop.dropPosition) < pickMaxDistance * pickMaxDistance;
}

void DropMgr::FrameStep() {
    m_PickItems.clear();
    for (const DropItemInfo& drop : m_DropItemList)
        if (!hasAddedItems.contains(drop.serverID) && CanPick(drop)) {
            m_PickItems.push_back(drop.serverID);
            // Marks the drop as asked for, so the next frames leave it out until OnPickUp erases
            // the mark. All drops found in one frame go out in a single request.
            hasAddedItems[drop.serverID] = false;
        }
    if (!m_PickItems.empty()) NetLogicGame::Instance().SendReqPickUpItem(m_PickItems);
}

void DropMgr::OnPickUp(const MsgData_sPickUpItem& reply) {
    constexpr int picked = 0, again = -1, never = -3, bagIsFull = 1602;
    // Runs over a copy, so nothing set off by a pick can change the list under the loop. -1 lifts
    // the mark and FrameStep asks again; 0 lifts it and picks; -3 marks the id for good. Other
    // results leave it marked as asked.
    for (const PickUpItem_Result& drop : std::vector(reply.Data)) {
        if (drop.Result == never) {
            hasAddedItems[drop.ID] = true;
            UITips::ShowTips(LocalizeDocument::GetDoc(bagIsFull));
        } else if (drop.Result == again || drop.Result == picked) {
            hasAddedItems.erase(drop.ID);
            if (drop.Result == picked) Pick(drop.ID);
        }
    }
}

void DropMgr::Pick(int64_t serverID) {
    auto drop = std::ranges::find(m_DropItemList, serverID, &DropItemInfo::serverID);
    // The drop may have left or been cleared while the answer was on its way.
    if (drop == m_DropItemList.end()) return;
    const DropItemInfo gone = std::move(*drop);
    m_DropItemList.erase(drop);
    ShowPick(gone);
    Release(gone);
}

void DropMgr::ShowPick(const DropItemInfo& drop) {
    constexpr int coins = 900014;
    const auto from = std::make_shared<engine::Vec3>(drop.dropPosition);
    if (drop.dropType == DROPTYPE_GOLD) {
        Tell("EU_SHOW_DROPGOLDGFLY", drop.count, from);
        return CoreEntry::gAudioMgr()->PlayUISound(coins, nullptr);
    }
    const ConfigRow row = ConfigDataMgr::Instance().BagItem().GetItemConfig(drop.cfgID);
    DropLooks looks;
    // Without a readable row there is no flight, but Pick still releases the drop.
    if (!row || !looks.Read(row)) return;
    const engine::Node* target = PickFlyTarget();
    // With no button to fly to, the target is the zero point. The text reads like "name x3".
    Tell("EU_SHOW_DROPFLY", looks.icon, from,
         std::make_shared<engine::Vec3>(target ? target->Position() : engine::Vec3(0)),
         engine::Format("{0} x{1}", row.Get<std::string>("name"), drop.count), row.Get<int>("quality"));
}

void DropMgr::FindFlyTargets() {
    auto panels = MainPanelMgr::Instance();
    const PanelBase* panel = panels ? panels->GetLoadedPanel("UIMain") : nullptr;
    auto find = [panel](engine::Ref<engine::Node>& button, const char* bar) {
        // Searches only while the button isn't known, so calling this for each pick stays cheap
        // once both are found.
        const engine::Node* holder = panel && !button ? panel->GetNode().DeepFindChild(bar) : nullptr;
        if (holder) button = holder->DeepFindChild("Bag");
    };
    find(m_BagTransform, "FunctionBarHolder");
    find(m_PickFlyTransform, "RightBarHolder");
}

engine::Node* DropMgr::PickFlyTarget() {
    FindFlyTargets();
    auto stick = CoreEntry::gJoystickMgr();
    // With the joystick shown the target is the button in the right bar, even if that is null.
    // Otherwise it is the one in the function bar, with the right bar's as a fallback.
    const auto& target = stick && stick->IsShow ? m_PickFlyTransform : m_BagTransform;
    return target ? target.Get() : m_PickFlyTransform.Get();
}

void DropMgr::Describe(engine::TypeBuilder<DropMgr>& type) {
    type.Base<IModuleBase>().Property<&DropMgr::PickFlyTarget>();
}

}  // namespace Orvex
