/*
 * Handles a gatherable thing from its set-up to its removal. Init takes name and model from the
 * config row; once server id and owner are set, TriggerCreate announces the thing by event and
 * lights it if the main task wants it. CanCollect uses the same task check, so what shines and
 * what may be gathered agree. The banner depends on the owner and is renewed by Change, while
 * Collect notes when the player's limit is reached.
 */
#include "client/actors/spawn/CCollectionObject.h"

#include "client/actors/HungEffect.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/config/TableConfigs.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/social/GuildData.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"

namespace Orvex {

namespace {

constexpr const char* effect_mine = "Effect/scence/Banner_vfx_G";
constexpr const char* effect_enmy = "Effect/scence/Banner_vfx_B";
constexpr int gathering = 4;  // kind of a main task

ConfigRow RowOf(int configID) { return ConfigDataMgr::Instance().Map().GetCollectionConfig(configID); }
ConfigRow MainTask() { return ConfigDataMgr::Instance().Task().GetMainConfig(TaskMgr::Instance().GetCurTaskMainID()); }
/// Only in the open world do things wait for a task.
bool IsOpenWorld() {
    const MapRow* map = MapMgr::Instance().Map();
    return map && (map->type == 1 || map->type == 2);
}

}  // namespace

// The enter action is ignored and an empty one passed on. Without a config row, name and model id
// stay as they were.
void CCollectionObject::Init(int resID, int configID, int64_t ServerID, const std::string&, bool isNpc, bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, ServerID, "", isNpc, isSimple);
    if (ConfigRow row = RowOf(configID)) {
        m_Name = row.Get<std::string>("name");
        m_nModelId = row.Get<int>("modelId");
    }
    if (const int layer = engine::LayerIndex("collect"); layer >= 0) Owner().SetLayerOfTree(layer);
}

void CCollectionObject::Tell(GameEvent ge) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = this;
    Raise(ge, parameter);
}
void CCollectionObject::OnEnabled() {
    // With server id 0 there is nothing to announce yet; TriggerCreate does it once the id is set.
    if (serverID != 0) Tell(GE_COLLECT_INFO_CREATE);
}
void CCollectionObject::OnDisabled() { Tell(GE_COLLECT_INFO_DESTORY); }

bool CCollectionObject::IsWanted(const ConfigRow& mainTask) const {
    if (mainTask.Get<int>("kind") != gathering) return false;
    const auto goals = mainTask.Get<std::string>("questGoals");
    // Takes what stands before the first comma: "1203,5" gives 1203, and a text without a comma is
    // used whole. What isn't a number becomes 0.
    ConfigRow goal = RowOf(ParseNumber<int>(goals.substr(0, goals.find(','))).value_or(0));
    // Compares models, not config ids, so things from different rows that share a model all serve
    // the task.
    return goal && goal.Get<int>("modelId") == m_nModelId;
}

void CCollectionObject::TriggerCreate() {
    if (serverID == 0) return;
    // Without a main task or outside the open world, the "effect" part stays as the model has it.
    if (ConfigRow task = MainTask(); task && IsOpenWorld())
        CommonTools::SetTagActive(Owner(), "effect", IsWanted(task));
    Tell(GE_COLLECT_INFO_CREATE);
}

bool CCollectionObject::CanCollect() const {
    ConfigRow task = MainTask();
    // The order of the checks matters: a missing main task allows gathering before anything else
    // is looked at.
    if (!task) return true;
    if (m_bCollect) return false;
    constexpr int forTask = 1;
    ConfigRow row = RowOf(m_ConfigID);
    if (!row) return false;
    // Things of another task type are free everywhere, and those for a task are free outside the
    // open world; inside it the current main task must ask for them.
    return row.Get<int>("taskType") != forTask || !IsOpenWorld() || IsWanted(task);
}

bool CCollectionObject::CheckBelong() const {
    // Owner id 0 means no guild, so a 0 on both sides isn't taken for the player's own. With owner
    // 7 and the player in guild 7 the answer is false.
    return m_OwnType != Belong_Guild || m_OwnID == 0 || m_OwnID != GuildData::Instance().GuildID;
}

void CCollectionObject::Change() {
    if (m_OwnType == Belong_None) return;
    TakeEffectOff(effectObj);
    // CheckBelong is true for what is not the own guild's, hence effect_enmy on true. Things owned
    // by a player get that banner as well.
    effectObj = HangEffect(CheckBelong() ? effect_enmy : effect_mine, GetNode());
}

void CCollectionObject::SelectTarget() {
    auto skills = CoreEntry::gSkillMgr();
    engine::SceneObject* mark = skills ? skills->GetSelectTag(false) : nullptr;
    if (!mark) return;
    mark->SetActive(true);
    mark->GetNode().SetParent(&GetNode(), false);
    mark->GetNode().ResetLocal();
    // Set after ResetLocal, which would otherwise undo this small lift.
    mark->GetNode().SetLocalPosition({0, 0.1f, 0});
}

void CCollectionObject::Collect() {
    // True means that the limit is used up, the reverse of what the call returns. It is worked out
    // afresh at each gathering.
    m_bCollect = !CommonTools::CanCollectByNumLimit(serverID);
    if (m_bCollect) CommonTools::SetTagActive(Owner(), "effect", false);
}

void CCollectionObject::RecycleObj() {
    TakeEffectOff(effectObj);
    engine::Destroy(Owner());
}

void CCollectionObject::Describe(engine::TypeBuilder<CCollectionObject>& type) {
    type.Base<CEntity>()
        .Method<&CCollectionObject::CheckBelong>()
        .Method<&CCollectionObject::CanCollect>()
        .Method<&CCollectionObject::TriggerCreate>()
        .Method<&CCollectionObject::Change>()
        .Method<&CCollectionObject::SelectTarget>()
        .Method<&CCollectionObject::Collect>()
        .Property<&CCollectionObject::Name>()
        .Property<&CCollectionObject::m_Flag>("Flag")
        .Property<&CCollectionObject::m_OwnType>("OwnType")
        .Property<&CCollectionObject::m_OwnID>("OwnID");
}

}  // namespace Orvex
