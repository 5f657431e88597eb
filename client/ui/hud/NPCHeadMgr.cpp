/*
 * Keeps one icon for each NPC by server id and holds it over the NPC's head, turned like the main
 * camera. The manager gives icons to the NPCs that exist when it starts, and its two model methods
 * add or hide icons after that. When quests change, it has the icons ask the quest state again,
 * which decides whether the mark is seen.
 */
#include "client/ui/hud/NPCHeadMgr.h"

#include <algorithm>

#include "client/actors/entity/CNpcObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/Hear.h"
#include "engine/core/Describe.h"
#include "engine/render/Camera.h"

namespace Orvex {

void NPCHeadIcon::Set(CActorObject& npc, int id) {
    pointNode = npc.GetNode().FindChild("E_top");
    configId = id;
    Owner().SetName(std::to_string(id));
    // Places the icon at once instead of leaving it at its old place until the next follow step.
    FollowStep();
    RefreshShowState();
}

void NPCHeadIcon::RefreshShowState() {
    constexpr int32_t canBeHandedIn = 2;
    if (wenhao) wenhao->SetActive(TaskMgr::Instance().CheckNpcWithTaskState(configId) == canBeHandedIn);
}

void NPCHeadIcon::FollowStep() {
    if (!pointNode) return;
    GetNode().SetPosition(pointNode->Position());
    const auto camera = CoreEntry::GetMainCamera();
    if (!camera) return;
    const engine::Node& eye = camera->GetNode();
    GetNode().SetRotation(eye.Rotation());
    constexpr float nearest = 5;  // from there on it grows no more on the screen
    const float distance = glm::distance(eye.Position(), pointNode->Position());
    // At a distance of 2.5 the scale is 0.5, and from 5 on it stays 1.
    GetNode().SetLocalScale(engine::Vec3(std::min(1.0f, distance / nearest)));
}

void NPCHeadIcon::Describe(engine::TypeBuilder<NPCHeadIcon>& type) { type.Field<&NPCHeadIcon::wenhao>(); }

void NPCHeadMgr::OnStart() {
    CoreEntry::gEventMgr()->AddListener(GE_CC_TaskUpdate, EventFor<&NPCHeadMgr::OnTaskEventUpdate>(this), true);
    // Goes over a copy of the list, so the loop does not depend on the list staying as it is.
    if (auto actors = CoreEntry::gActorMgr())
        for (const ActorRef& npc : std::vector(actors->GetAllNPCActors()))
            if (npc) OnModelEventUpdate(*npc);
}

void NPCHeadMgr::OnDestroyed() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_CC_TaskUpdate, EventFor<&NPCHeadMgr::OnTaskEventUpdate>(this));
}

void NPCHeadMgr::OnTaskEventUpdate() {
    for (auto& [npc, icon] : serverByScripts)
        if (icon) icon->RefreshShowState();
}

void NPCHeadMgr::OnModelEventUpdate(CActorObject& obj) {
    if (!dynamic_cast<CNpcObject*>(&obj) || !logoPrefab || !grid) return;
    // Makes an empty entry for a new id, which stays if no icon comes of it; that is why the other
    // methods check the icon as well.
    engine::Ref<NPCHeadIcon>& icon = serverByScripts[obj.serverID];
    if (!icon) icon = engine::Instantiate(*logoPrefab, &grid->GetNode()).Get<NPCHeadIcon>();
    if (!icon) return;
    icon->Owner().SetActive(true);
    icon->Set(obj, obj.m_ConfigID);
}

void NPCHeadMgr::OnModelRemoveUpdate(CActorObject& obj) {
    auto found = serverByScripts.find(obj.serverID);
    // The icon is hidden but stays in the map, and the same server id gets it again.
    if (found != serverByScripts.end() && found->second) found->second->Owner().SetActive(false);
}

void NPCHeadMgr::Describe(engine::TypeBuilder<NPCHeadMgr>& type) {
    type.Field<&NPCHeadMgr::logoPrefab>().Field<&NPCHeadMgr::grid>();
}

}  // namespace Orvex
