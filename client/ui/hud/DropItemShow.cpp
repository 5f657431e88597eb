/*
 * Runs the short life of a thing on the ground. Enabling it shows the falling child and starts two
 * timers: one switches to the lying child and announces the name through UIEventMgr, the other
 * allows picking. Init supplies what the announcement tells, so it has to be called before the
 * first timer fires. Disabling stops both timers and marks the data as not set.
 */
#include "client/ui/hud/DropItemShow.h"

#include "client/assets/bundle/AtlasManager.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/ui/input/UIEventMgr.h"
#include "engine/core/Describe.h"
#include "engine/render/Camera.h"
#include "engine/text/Format.h"

namespace Orvex {

// Children that are not found leave their references empty, which Show and Init check for.
void DropItemShow::OnCreated() {
    auto child = [this](const char* name) {
        engine::Node* node = GetNode().FindChild(name);
        return node ? &node->Owner() : nullptr;
    };
    mFallTran = child("fallObj");
    mStayTran = child("dropItem");
    if (engine::Node* image = GetNode().FindChild("dropItem/Image")) mItemImage = image->Owner().Get<engine::Image>();
}

void DropItemShow::Init(DROP_TYPE type, const std::string& name, int number, const std::string& icon, int itemQuality) {
    itemType = type;
    itemName = name;
    count = number;
    quality = itemQuality;
    // Only common things get an icon; for money the image stays as it is. The fields above are
    // stored for both, as the name needs them.
    if (type != DROPTYPE_COMMON || !mItemImage) return;
    mItemImage->sprite = AtlasManager::Instance().GetSprite(icon);
    mItemImage->SetNativeSize();
}

void DropItemShow::Show(bool isFalling) {
    if (mFallTran) mFallTran->SetActive(isFalling);
    if (mStayTran) mStayTran->SetActive(!isFalling);
}

void DropItemShow::OnEnabled() {
    constexpr float fall = 1;
    constexpr int pickDelay = 427;
    // The object can be enabled again, so the flag of the last time must go first.
    CanPick = false;
    Show(true);
    CallLater("PlayStayEfxObj", fall, [this] { PlayStayEfxObj(); });
    CallLater("SetCanPick", ConfigDataMgr::Instance().Consts().Number(pickDelay), [this] { CanPick = true; });
}

void DropItemShow::OnDisabled() {
    CancelCalls();
    // DropTipMgr makes no label for a quality of -1, so a thing enabled again without Init gets no
    // stale name.
    quality = -1;
}

void DropItemShow::PlayStayEfxObj() {
    Show(false);
    // The arguments lie in shared slots that the receiver reads, so they are filled before
    // SendEvent. "Sword" with a count of 3 becomes "Swordx3".
    UIEventMgr::SetArg(UIEventParam::Param1, &Owner());
    UIEventMgr::SetArg(UIEventParam::Param2, engine::Format("{0}x{1}", itemName, count));
    UIEventMgr::SetArg(UIEventParam::Param3, quality);
    UIEventMgr::SetArg(UIEventParam::Param4, itemType == DROPTYPE_GOLD);
    UIEventMgr::SendEvent("EU_ADD_DROPITEMTEXT");
}

void DropItemShow::FollowStep() {
    // Takes over the camera's rotation, so it keeps facing the view.
    if (const auto camera = CoreEntry::GetMainCamera()) GetNode().SetRotation(camera->GetNode().Rotation());
}

void DropItemShow::Describe(engine::TypeBuilder<DropItemShow>& type) {
    type.Property<&DropItemShow::CanPick>().Method<&DropItemShow::Init>();
}

}  // namespace Orvex
