/*
 * Three steps of drinking: wait for low life, find or buy a potion, use it. Each node adds its
 * listener in DoStart and then checks or asks at once, so neither the present state nor a quick
 * answer is missed; DoStop removes the listener again. Events change the flags, and DoUpdate turns
 * these into a result. Questions to the server are given up after `patience` seconds, so a lost
 * answer can't block the sequence for good.
 */
#include "client/actors/autofight/PotionNodes.h"

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/TableConfigs.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/items/BagDataLua.h"
#include "client/features/items/ShopData.h"
#include "client/features/player/PlayerData.h"

namespace Orvex::AutoFightAI {

namespace {

constexpr float patience = 5;  // seconds for an answer of the server

}  // namespace

void HPCheckNode::DoStart() {
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_HP, EventFunction::Of<&HPCheckNode::OnHPChange>(this), true);
    DoCheck();
}

void HPCheckNode::DoStop() {
    CoreEntry::gEventMgr()->RemoveListener(GE_PLAYER_HP, EventFunction::Of<&HPCheckNode::OnHPChange>(this));
}

void HPCheckNode::DoCheck() {
    const BaseAttr& role = PlayerData::Instance().Attr();
    // Converted before dividing to keep the fraction. With a limit of 0.5, 40 of 100 gives 0.4 and
    // a potion is due, while exactly 50 isn't low yet. 0 of 0 gives NaN, which compares false.
    const float life = static_cast<float>(role.CurHP()) / static_cast<float>(role.MaxHP());
    m_HPSwitch = life < CoreEntry::gAutoAIMgr()->Config().KeepLifePercent();
}

void PotionCheckNode::DoStart() {
    CoreEntry::gEventMgr()->AddListener(GE_BAG_ITEM_ADD, EventFunction::Of<&PotionCheckNode::OnBagChange>(this), true);
    CheckItem();
}

void PotionCheckNode::DoStop() {
    CoreEntry::gEventMgr()->RemoveListener(GE_BAG_ITEM_ADD, EventFunction::Of<&PotionCheckNode::OnBagChange>(this));
}

void PotionCheckNode::CheckItem() {
    constexpr int stack = 99;
    m_IsAvailable = static_cast<bool>(BagDataLua::Instance().GetPotion());
    if (m_IsAvailable || !CoreEntry::gAutoAIMgr()->Config().BuyPotion()) return;
    m_IsRequestBuyItem = true;
    m_BuyWaitCount = patience;
    const int item = BagDataLua::Instance().GetBuyPotionID();
    if (item > 0) ShopData::SendShoppingRequest(ConfigDataMgr::Instance().Shop().GetShopIDFromItem(item), stack);
}

void PotionCheckNode::OnBagChange(GameEvent, EventParameter*) {
    m_IsAvailable = static_cast<bool>(BagDataLua::Instance().GetPotion());
    // Other items may be added meanwhile; only a potion ends the wait.
    if (!m_IsAvailable) return;
    m_IsRequestBuyItem = false;
    m_BuyWaitCount = 0;
}

BehaviorState PotionCheckNode::DoUpdate() {
    if (m_IsRequestBuyItem) {
        // When the time is up the flag drops, and the next update reports failure because
        // m_IsAvailable is still false.
        m_IsRequestBuyItem = !RunsOut(m_BuyWaitCount);
        return BehaviorState::Running;
    }
    return m_IsAvailable ? BehaviorState::Success : BehaviorState::Failure;
}

void UsePotionNode::DoStart() {
    CoreEntry::gEventMgr()->AddListener(GE_BAG_USE_ITEM, EventFunction::Of<&UsePotionNode::OnUseItem>(this), true);
    TryUseItem();
}

void UsePotionNode::DoStop() {
    CoreEntry::gEventMgr()->RemoveListener(GE_BAG_USE_ITEM, EventFunction::Of<&UsePotionNode::OnUseItem>(this));
}

void UsePotionNode::DoReset() {
    m_CD = 0;
    m_IsRequestUseItem = m_UseSuccee = false;
}

void UsePotionNode::TryUseItem() {
    BagDataLua& bag = BagDataLua::Instance();
    const engine::lua::Table potion = bag.GetPropPotion();
    // Without a request or a cooldown, DoUpdate reports failure after a reset.
    if (!potion) return;
    // Read anew at each try: if the potion is still cooling, DoUpdate counts down again before
    // anything is sent.
    m_CD = bag.GetItemInfoCD(potion.Get<int64_t>("UID"));
    if (m_CD > 0) return;
    m_UseID = potion.Get<int>("ID");
    m_UseWaitCount = patience;
    m_IsRequestUseItem = true;
    bag.SendUseItemRequest(potion.Get<int>("Bag"), potion.Get<int>("Pos"), 1, 0);
}

void UsePotionNode::OnUseItem(GameEvent, EventParameter* parameter) {
    // Replies for other items are ignored, and so are late ones, since m_UseID is 0 after an
    // answer or a timeout.
    if (!parameter || parameter->intParameter1 != m_UseID) return;
    m_UseID = 0;
    m_IsRequestUseItem = false;
    m_UseWaitCount = 0;
    // 0 means success; any other code makes the next update fail.
    m_UseSuccee = parameter->intParameter == 0;
}

BehaviorState UsePotionNode::DoUpdate() {
    if (m_CD > 0) {
        if (RunsOut(m_CD)) TryUseItem();
        return BehaviorState::Running;
    }
    if (!m_IsRequestUseItem) return m_UseSuccee ? BehaviorState::Success : BehaviorState::Failure;
    if (RunsOut(m_UseWaitCount)) {
        m_IsRequestUseItem = m_UseSuccee = false;
        m_UseID = 0;
    }
    return BehaviorState::Running;
}

}  // namespace Orvex::AutoFightAI
