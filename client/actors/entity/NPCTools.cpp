/*
 * Decides what happens when the player talks to an NPC, and answers questions about the player's
 * distance and state. A talk first stops the player, then tries three things in order: the
 * question whether to enter an activity, the cut-scene of a finished quest, and last the common
 * dialog. The first that applies ends the talk there.
 */
#include "client/actors/entity/NPCTools.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "client/world/cutscene/PlotAniMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

enum Doc : int { DocTitle = 1, DocOk = 2, DocCancel = 3, DocEnter = 1109 };

/// The cut-scene of a quest that can be handed in here; false without one.
bool PlayHandIn(int npcId) {
    constexpr int isMet = 2;
    const auto& tasks = TaskMgr::Instance();
    // The quest's id is asked for only when its state is 2; otherwise 0 stands for no quest and
    // the result is false.
    const int task = tasks.CheckNpcWithTaskState(npcId) == isMet ? tasks.CheckNpcWithTaskId(npcId, isMet) : 0;
    auto& scenes = PlotAniMgr::Instance();
    if (task <= 0 || !scenes.IsHaveTaskSubmitAnimation(task)) return false;
    scenes.ChechSubmitTaskPlayAni(task);
    return true;
}

}  // namespace

void NPCTools::OpenNpcTk(int npcId, int addTask) {
    if (CPlayerObject* player = MainPlayer()) player->StopMove(true);
    ConfigRow npc = ConfigDataMgr::Instance().Actor().GetNPCConfig(npcId);
    // An activity without a config row ends the talk with nothing shown, while a player below the
    // NPC's level falls through to the cut-scene or the dialog.
    if (npc.Get<int>("type") == NT_ACTIVITY) {
        int id = npc.Get<int>("activityId");
        ConfigRow activity = ConfigDataMgr::Instance().Common().GetActivityConfig(id);
        if (!activity) return;
        if (PlayerData::Instance().Attr().Level() >= npc.Get<int>("level")) {
            auto text = [](Doc doc) { return LocalizeDocument::GetDoc(doc); };
            // The callback holds a copy of the id, since the answer comes after this method has
            // returned.
            UITips::ShowTipsDialog(text(DocTitle), engine::Format(text(DocEnter), activity.Get<std::string>("name")),
                                   text(DocOk), {&PlayerData::Instance(), [id] { BaseAttr::SendActivityEnter(id, 0); }},
                                   text(DocCancel), {});
            return;
        }
    }
    if (PlayHandIn(npcId)) return;
    constexpr const char* dialog = "NPCCommonTkPanel";
    auto panels = MainPanelMgr::Instance();
    // A dialog that is already open stays as it is, and the new NPC's id is dropped.
    if (!panels || panels->IsShow(dialog)) return;
    panels->ShowPanel(dialog, true, [npcId, addTask] {
        EventParameterPtr parameter = EventParameter::Get(npcId);
        parameter->intParameter1 = addTask;
        // The actor is looked up when the callback runs, not when the panel is asked for, and only
        // if no task is passed.
        if (addTask == 0) parameter->objParameter = CoreEntry::gActorMgr()->GetActorByConfigID(npcId);
        Raise(GE_CC_OPENTONPCMSG, parameter);
    });
}

float NPCTools::SquareDistance(engine::Vec3 point) {
    const CPlayerObject* player = MainPlayer();
    // Without a player the distance is measured from the origin. From there the point (3, 9, 4)
    // gives 9 + 16 = 25, so bInAreaEx holds from a radius of 5 on.
    engine::Vec3 way = point - (player ? player->GetPosition() : engine::Vec3(0));
    return way.x * way.x + way.z * way.z;
}

ACTOR_STATE NPCTools::PlayerState() {
    const CPlayerObject* player = MainPlayer();
    return player ? player->curActorState() : AS_NONE;
}

void NPCTools::Describe(engine::TypeBuilder<NPCTools>& type) {
    type.Property<&NPCTools::Instance>()
        .Method<&NPCTools::OpenNpcTk>()
        .Method<&NPCTools::bInArea>()
        .Method<&NPCTools::bInAreaEx>()
        .Property<&NPCTools::PlayerState>();
}

}  // namespace Orvex
