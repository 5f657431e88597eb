/*
 * Shows how the player's attributes change. An event brings the values before and after; a change
 * of Power is shown at once, while the others wait in a queue where successive changes of one
 * attribute are merged. LateStep takes them out and returns finished widgets. Widgets come from
 * four pools whose index tells the kind: 0 and 1 for Power going up and down, 2 and 3 for the
 * rest.
 */
#include "client/ui/hud/FlyAttrManager.h"

#include <algorithm>
#include <memory>

#include "client/net/game/Hear.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Before a role has entered the world, on the login and role selection maps, changes are not
// shown.
bool IsInWorld() {
    const MapMgr::MapType map = MapMgr::Instance().CurMapType;
    return map != MapMgr::Map_Login && map != MapMgr::Map_SelectRole;
}

// For scripts.
std::vector<BaseAttrType> Watched() {
    return {std::begin(FlyAttrManager::ShowAttr), std::end(FlyAttrManager::ShowAttr)};
}
std::vector<std::string> Templates() {
    return {std::begin(FlyAttrManager::Prefabs), std::end(FlyAttrManager::Prefabs)};
}
float Gap() { return FlyAttrManager::ShowAttrGap; }

}  // namespace

// The values follow the order of ShowAttr. OnGameEventAttrChange pairs them with it by index, so
// the lists it receives need the same order.
std::vector<double> FlyAttrManager::GetShowAttr(const BaseAttr& attributes) {
    std::vector<double> values;
    for (BaseAttrType type : ShowAttr) values.push_back(attributes.Attrs()[static_cast<size_t>(type)]);
    return values;
}

bool FlyAttrManager::LoadSrv(IModuleBaseMgr& registry) {
    // Relies on the registry being a ModuleMgr; the cast is unchecked.
    static_cast<ModuleMgr&>(registry).GFlyAttrMgr = this;
    return true;
}

void FlyAttrManager::InitializeSrv() {
    Hear<&FlyAttrManager::OnGameEventAttrChange>(GE_FLY_ATTR, this);
    Hear<&FlyAttrManager::OnSceneBegin>(GE_BEGIN_LOADSCENE, this);
    Hear<&FlyAttrManager::OnSceneFinish>(GE_LOADSCENE_FINISH, this);
}

void FlyAttrManager::OnGameEventAttrChange(const EventParameter& parameter) {
    using Values = std::shared_ptr<std::vector<double>>;
    const auto before = parameter.objParameter.As<Values>(), after = parameter.objParameter1.As<Values>();
    // Changes that arrive at such a time are dropped, not kept for later.
    if (!isSceneLoad || !IsInWorld() || !before || !after) return;
    // Bounded by the shortest of the three, so a list that is too short is not read past its end.
    for (size_t i = 0; i < std::min({std::size(ShowAttr), before->size(), after->size()}); ++i) {
        const double from = before->at(i), to = after->at(i);
        // Skips differences that come to 0 as a whole number, since only whole numbers are shown.
        if (engine::ToLong(to - from) == 0) continue;
        if (ShowAttr[i] == BaseAttrType::Power)
            ShowAttrChange(ShowAttr[i], engine::ToLong(from), engine::ToLong(to), 0);
        else
            AddToNeedShow(ShowAttr[i], engine::ToLong(from), engine::ToLong(to));
    }
}

// Joins a change to the first waiting one of its type if it goes on where that ended. With 100 to
// 120 waiting, 120 to 150 makes it 100 to 150, and 120 to 100 removes it, as nothing has changed
// in the end. A change from 130 does not fit on and waits as its own entry.
void FlyAttrManager::AddToNeedShow(BaseAttrType type, int64_t oldValue, int64_t newValue) {
    auto& waiting = NeedShow.waiting;
    auto found = std::ranges::find(waiting, type, &FlyAttrInfo::AttrType);
    if (found == waiting.end() || found->NewValue != oldValue)
        waiting.push_back({type, oldValue, newValue});
    else if (found->OldValue == newValue)
        waiting.erase(found);
    else
        found->NewValue = newValue;
}

engine::Node* FlyAttrManager::FlyAttrRoot() { return HudRoot(m_FlyAttrRoot, "UI/Prefabs/FlyAttr/FlyAttrRoot"); }

ItemFlyAttr* FlyAttrManager::GetFlyAttr(int showType) {
    ItemFlyAttr* item = m_CacheFlyAttr.at(static_cast<size_t>(showType)).Take(FlyAttrRoot());
    // Remembered so that RemoveFlyAttr can find the pool the widget came from.
    if (item) item->ShowType = showType;
    return item;
}

void FlyAttrManager::ShowAttrChange(BaseAttrType type, int64_t oldValue, int64_t newValue, float delay) {
    if (!IsInWorld()) return;
    const bool isPower = type == BaseAttrType::Power, isMore = newValue > oldValue;
    // A new Power text replaces the one still seen, whether that went up or down.
    if (isPower)
        for (size_t power : {0, 1}) m_CacheFlyAttr[power].ReturnAll();
    // A drop in Power gives 0 + 1 = 1, a rise in another attribute 2 + 0 = 2. Equal values count
    // as a drop.
    ItemFlyAttr* item = GetFlyAttr((isPower ? 0 : 2) + (isMore ? 0 : 1));
    if (!item) return;
    if (isPower)
        item->Init(type, oldValue, newValue, 0, -150, delay);
    else
        item->Init(type, oldValue, newValue, 200, 50, delay);
}

void FlyAttrManager::ShowTextChange(const std::string& text, int64_t oldValue, int64_t newValue, float delay) {
    ItemFlyAttr* item = GetFlyAttr(newValue > oldValue ? 2 : 3);
    if (!item) return;
    // Exp only stands in as the type here; the caller's text is written after Init so that it is
    // the one that stays.
    item->Init(BaseAttrType::Exp, oldValue, newValue, 200, 50, delay);
    if (item->NameText) item->NameText->text = text;
}

// Only for widgets from GetFlyAttr, whose ShowType names their pool.
void FlyAttrManager::RemoveFlyAttr(ItemFlyAttr& item) {
    m_CacheFlyAttr.at(static_cast<size_t>(item.ShowType)).Return(item);
}

void FlyAttrManager::LateStep() {
    // While this is false the queue is left waiting, but widgets already shown still end and go
    // back below.
    if (isSceneLoad)
        if (auto next = NeedShow.Next()) ShowAttrChange(next->AttrType, next->OldValue, next->NewValue, 0);
    for (auto& items : m_CacheFlyAttr)
        items.ReturnIf([](ItemFlyAttr& item) { return !item.AniCurve || item.AniCurve->IsOver(); });
}

void FlyAttrManager::Describe(engine::TypeBuilder<FlyAttrManager>& type) {
    type.Base<IModuleBase>()
        .Method<&FlyAttrManager::ShowAttrChange>()
        .Method<&FlyAttrManager::ShowTextChange>()
        .Method<&FlyAttrManager::GetFlyAttr>()
        .Method<&FlyAttrManager::RemoveFlyAttr>()
        .Property<&Watched>("ShowAttr")
        .Property<&Templates>("Prefabs")
        .Property<&Gap>("ShowAttrGap");
}

}  // namespace Orvex
