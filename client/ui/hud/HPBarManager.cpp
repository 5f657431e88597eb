/*
 * Keeps the bars, name tags and speech bubbles of actors in step with the game's events. Create
 * events take a widget from a pool and note it in a map, by the health model for bars and by
 * server ID for the rest; change events look the bar up there, and destroy events give it back.
 * Bosses may have a bar at the top of the screen, over the head, or both, hence two maps of bars.
 * A timer on the root sorts the bars over heads and hides what overlaps. Loading a scene empties
 * the maps and pools together.
 */
#include "client/ui/hud/HPBarManager.h"

#include <algorithm>
#include <ranges>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/net/game/Hear.h"
#include "client/ui/hud/PanelAreas.h"
#include "engine/core/Describe.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

namespace {

/// What changes a bar, and whether that reaches those at the top of the screen, too.
constexpr struct {
    // Registration adds a listener for each row, and OnGameEventChange takes the first row with
    // the event, so an event may have one row only.
    GameEvent event;
    bool isForBosses;
    // Gets a bar that exists; the model may have lost its actor, as the row for pet levels checks.
    void (*change)(HPBar& bar, const PlayerHP& model, const EventParameter& parameter);
} changes[] = {
    {GE_HPBAR_UPDATE, true,
     [](HPBar& bar, const PlayerHP& model, const EventParameter&) { bar.SetValue(model.HPProgress(), true); }},
    {GE_HPBAR_CHANGENODE, true,
     [](HPBar& bar, const PlayerHP&, const EventParameter& parameter) {
         bar.SetBindNode(parameter.goParameter.Get(), parameter.stringParameter);
     }},
    {GE_HPBAR_PKSTATUS, false, [](HPBar& bar, const PlayerHP&, const EventParameter&) { bar.UpdateGuild(); }},
    {GE_CC_ChangeHeroTitle, false,
     [](HPBar& bar, const PlayerHP&, const EventParameter& parameter) {
         const ConfigRow row = LuaDataConfig::Instance().GetRowData("t_title", parameter.intParameter);
         bar.ChangeHeroTitle(row.Get<std::string>("icon"), row.Get<std::string>("effect"));
     }},
    {GE_CC_ChangeFacion, true,
     [](HPBar& bar, const PlayerHP&, const EventParameter& parameter) { bar.ChangeFaction(parameter.intParameter); }},
    {GE_CC_UpdateGuild, false, [](HPBar& bar, const PlayerHP&, const EventParameter&) { bar.UpdateGuild(); }},
    {GE_CC_UpdateKiller, false,
     [](HPBar& bar, const PlayerHP&, const EventParameter& parameter) {
         bar.ChangeKiller(parameter.intParameter == 1, parameter.stringParameter);
     }},
    {GE_CC_UpdateFlag, true,
     [](HPBar& bar, const PlayerHP&, const EventParameter& parameter) { bar.ChangeFlag(parameter.stringParameter); }},
    {GE_CC_UpdateMateName, false,
     [](HPBar& bar, const PlayerHP&, const EventParameter& parameter) {
         bar.ChangeMateName(parameter.stringParameter);
     }},
    {GE_PET_LEVEL_UPDATE, true,
     [](HPBar& bar, const PlayerHP& model, const EventParameter&) {
         if (const CActorObject* actor = model.Actor()) bar.SetPetLevel(*actor);
     }},
};

/// The events that come from scripts name a player instead.
std::shared_ptr<PlayerHP> ModelOf(const EventParameter& parameter) {
    // An object given here must hold the shared pointer to the model. Without one, longParameter
    // is taken as a server ID, and an unknown player gives null, which callers treat as nothing to
    // do.
    if (parameter.objParameter) return parameter.objParameter.As<std::shared_ptr<PlayerHP>>();
    const CActorObject* player = CoreEntry::gActorMgr()->GetPlayerActorByServerID(parameter.longParameter);
    return player ? player->mHealth : nullptr;
}

const char* TemplateOf(ActorType at) {
    switch (at) {
        case AT_LOCAL_PLAYER:
        case AT_REMOTE_PLAYER:
        case AT_ROBOT:
            return "UI/Prefabs/HPBar/ItemHPBarPlayer";
        case AT_MONSTER:
            return "UI/Prefabs/HPBar/ItemHPBarMonster";
        case AT_BOSS:
            return "UI/Prefabs/HPBar/ItemHPBarBoss";
        case AT_NPC:
        case AT_PET:
            return "UI/Prefabs/HPBar/ItemHPBarNPC";
        default:
            // Other kinds have no bar: PoolOf and GetHPBar pass the null on, and the create event
            // ends there.
            return nullptr;
    }
}

ConfigRow BossRow(const CActorObject& boss) {
    return ConfigDataMgr::Instance().Actor().GetMonsterConfig(boss.m_ConfigID);
}

bool IsFriendly(const CActorObject& actor) {
    // Holds just for monsters and bosses that the local player's IsAimActorType turns down. While
    // there is no local player, nobody counts as friendly.
    const CActorObject* player = MainPlayer();
    return (actor.m_ActorType == AT_MONSTER || actor.m_ActorType == AT_BOSS) && player &&
           !player->IsAimActorType(actor);
}

/// Bars with their rank: the last one is in front of all others.
using Ranked = std::vector<std::pair<std::pair<bool, float>, HPBar*>>;

/// No name or health is shown behind a panel, and of actors' names that lie over one another only the foremost.
void PartBars(const Ranked& bars, const std::map<int64_t, engine::Ref<CollectionInfo>>& things) {
    // The tags of things are tested against the panels alone. They take no place, so they neither
    // hide an actor's name nor are hidden by one.
    const PanelAreas panels;
    for (const auto& [id, thing] : things)
        if (thing && thing->NameRT) thing->NameRT->Owner().SetActive(panels.IsFree(*thing->NameRT));
    // A copy, since names add their own areas to it. Health is still tested against the panels
    // alone, so a name in front doesn't hide it.
    PanelAreas taken = panels;
    // From the foremost backwards: the nearer name claims its place first, and one further back
    // that overlaps it is hidden.
    for (const auto& [rank, bar] : bars | std::views::reverse) {
        const bool isBehindCamera = bar->GetNode().AsRect()->AnchoredPosition3D().z != 0;
        // Such a bar keeps its state and takes no place, or it would hide names that can be seen.
        if (isBehindCamera) continue;
        if (const engine::RectNode* health = bar->HealthFrame())
            health->Owner().GetOrAdd<engine::CanvasGroup>().alpha = panels.IsFree(*health) ? 1 : 0;
        if (!bar->NameRT) continue;
        const bool isShown = taken.IsFree(*bar->NameRT);
        bar->NameRT->Owner().SetActive(isShown);
        if (isShown) taken.Take(*bar->NameRT);
    }
}

template <class Widget>
void Return(WidgetPool<Widget>& pool, std::map<int64_t, engine::Ref<Widget>>& used, int64_t id) {
    auto found = used.find(id);
    if (found == used.end()) return;
    // The entry may hold no widget, if the pool gave none or it is gone; then only the entry is
    // erased.
    if (found->second) pool.Return(*found->second);
    used.erase(found);
}

}  // namespace

void HPBarManager::RegisterGameEventListener() {
    Hear<&HPBarManager::OnGameEventCreate>(GE_HPBAR_CREATE, this);
    Hear<&HPBarManager::OnGameEventDestory>(GE_HPBAR_DESTORY, this);
    // Rows added to the table are heard without further code here. The handler relies on this: it
    // looks up the event without a check for a missing row.
    for (const auto& row : changes)
        CoreEntry::gEventMgr()->AddListener(row.event, EventFunction::Of<&HPBarManager::OnGameEventChange>(this), true);
    Hear<&HPBarManager::OnGameEventCollectInfoCreate>(GE_COLLECT_INFO_CREATE, this);
    Hear<&HPBarManager::OnGameEventCollectInfoDestory>(GE_COLLECT_INFO_DESTORY, this);
    Hear<&HPBarManager::OnGameEventMagickeyInfoCreate>(GE_MAGICKEY_INFO_CREATE, this);
    Hear<&HPBarManager::OnGameEventMagickeyInfoDestroy>(GE_MAGICKEY_INFO_DESTORY, this);
    for (GameEvent event : {GE_BEGIN_LOADSCENE, GE_CLEANUP_USER_DATA, GE_BEGIN_LOADSCENE_LOGIN})
        Hear<&HPBarManager::OnBeginLoadScene>(event, this);
}

engine::Node* HPBarManager::HPBarRoot() {
    constexpr float every = 0.2f;
    // Has to be read before HudRoot, which is handed m_HPBarRoot to fill. So the timer is started
    // once for each root, and again if a new one replaces it.
    const bool isNew = !m_HPBarRoot;
    engine::Node* root = HudRoot(m_HPBarRoot, "UI/Prefabs/HPBar/HPBarRoot");
    if (auto* canvas = isNew && root ? m_HPBarRoot->Get<engine::Canvas>() : nullptr)
        canvas->CallRepeatedly("SortBars", every, every, [this] { SortBars(); });
    return root;
}

void HPBarManager::SortBars() {
    const auto camera = CoreEntry::GetMainCamera();
    if (!camera) return;
    const engine::Vec3 eye = camera->GetNode().Position();
    Ranked bars;
    // Bars at the top of the screen aren't in this map, so they are neither sorted nor hidden.
    // Those whose widget or actor is gone are left out.
    for (const auto& [model, bar] : mActorHPBar)
        if (const CActorObject* actor = bar ? model->Actor() : nullptr)
            bars.emplace_back(std::pair(bar->BarType != AT_NPC, glm::distance(eye, actor->GetPosition())), bar.Get());
    // Unlike `sort` it bears a distance that is no number.
    std::ranges::stable_sort(bars, std::greater(), [](const auto& bar) { return bar.first; });
    // Comes before the early return, since names move and panels open even while the order stays
    // the same.
    PartBars(bars, m_CollectionInfo);
    // All that hangs there is drawn anew after a change.
    if (std::ranges::is_sorted(bars, {}, [](const auto& bar) { return bar.second->GetNode().SiblingIndex(); })) return;
    // Only the order among the bars counted in the test above, so other widgets between them don't
    // cause this step.
    for (size_t i = 0; i < bars.size(); ++i) bars[i].second->GetNode().SetSiblingIndex(static_cast<int>(i));
}

WidgetPool<HPBar>* HPBarManager::PoolOf(ActorType at, bool bMonsterFriend) {
    // Friendly monsters have a pool of their own; for other kinds the flag doesn't affect the
    // choice.
    if (at == AT_MONSTER && bMonsterFriend) return &m_CacheHPBarFriendMonster;
    const char* path = TemplateOf(at);
    // The pool is made at the first request for a kind. Players and robots share a template, yet
    // each kind gets its own pool.
    return path ? &m_CacheHPBar.try_emplace(at, path).first->second : nullptr;
}

HPBar* HPBarManager::GetHPBar(ActorType at, bool bMonsterFriend) {
    WidgetPool<HPBar>* pool = PoolOf(at, bMonsterFriend);
    HPBar* bar = pool ? pool->Take(HPBarRoot()) : nullptr;
    if (!bar) return nullptr;
    bar->BarType = at;
    bar->IsFriend = bMonsterFriend;
    // A bar from the pool may have been hidden by PartBars. One for the top of the screen would
    // stay so, as SortBars doesn't reach it.
    if (bar->NameRT) bar->NameRT->Owner().SetActive(true);
    // This is the only place where it is put, since HPBarBoss doesn't follow its owner.
    if (at == AT_BOSS) bar->GetNode().AsRect()->SetAnchoredPosition({100, 290});
    return bar;
}

void HPBarManager::RemoveHPBar(HPBar& bar) {
    // Only the pool that it came from takes it. Its BarType no longer tells: scripts may write that.
    for (auto& [kind, pool] : m_CacheHPBar) pool.Return(bar);
    m_CacheHPBarFriendMonster.Return(bar);
}

void HPBarManager::Remove(Bars& bars, const Model& model) {
    auto found = bars.find(model);
    if (found == bars.end()) return;
    // Returned before the entry goes, because the map is where the bar is found.
    if (found->second) RemoveHPBar(*found->second);
    bars.erase(found);
}

// Finds the bar over the head only; a boss that just has one at the top gives null. So do IDs of 0
// or less.
HPBar* HPBarManager::GetCurObjBar(int64_t roleId) const {
    const CActorObject* actor = roleId > 0 ? CoreEntry::gActorMgr()->GetActorByServerID(roleId) : nullptr;
    auto found = actor ? mActorHPBar.find(actor->mHealth) : mActorHPBar.end();
    return found == mActorHPBar.end() ? nullptr : found->second.Get();
}

void HPBarManager::OnGameEventCreate(const EventParameter& parameter) {
    const Model model = ModelOf(parameter);
    CActorObject* actor = model ? model->Actor() : nullptr;
    if (!actor) return;
    // A parameter of 1 asks for the bar over a boss's head, which is a monster's bar. Otherwise a
    // boss gets the one at the top.
    const bool isBoss = actor->m_ActorType == AT_BOSS, isOverBoss = isBoss && parameter.intParameter == 1;
    const ConfigRow row = isBoss ? BossRow(*actor) : ConfigRow();
    // At least one layer, also for actors that aren't bosses and have no row.
    const int layers = std::max(1, row.Get<int>("hpCount"));

    // Those that it has show it anew.
    auto renew = [&](Bars& bars) {
        auto found = bars.find(model);
        const bool isThere = found != bars.end() && found->second;
        // With the trail, because the bar already showed this actor and its last value still means
        // something.
        if (isThere) found->second->Init(&actor->Owner(), model->HPProgress(), layers, true);
        return isThere;
    };
    // A request for the bar over the head leaves the one at the top as it is; the other request
    // renews both.
    const bool isOverHead = renew(mActorHPBar), isAtTop = !isOverBoss && renew(mBossHPBar);
    const bool mayHaveBoth = isOverBoss || row.Get<int>("hpNormal") == 1;
    Bars& bars = isBoss && !isOverBoss ? mBossHPBar : mActorHPBar;
    // Ends if the wanted bar is there, or if another is and both aren't allowed. A boss with a bar
    // over its head and hpNormal 0 gets none at the top; with hpNormal 1 it does.
    if ((&bars == &mBossHPBar ? isAtTop : isOverHead) || (!mayHaveBoth && (isOverHead || isAtTop))) return;

    HPBar* bar = GetHPBar(isOverBoss ? AT_MONSTER : actor->m_ActorType, IsFriendly(*actor));
    if (!bar) return;
    bars[model] = bar;
    // Without the trail, since a bar from the pool still holds the health of the actor it showed
    // before.
    bar->Init(&actor->Owner(), model->HPProgress(), layers, false);
}

void HPBarManager::OnGameEventDestory(const EventParameter& parameter) {
    const Model model = ModelOf(parameter);
    if (!model) return;
    const CActorObject* actor = model->Actor();
    // A boss with hpNormal 1 loses only the bar at the top, unless the parameter is 1. If the
    // actor is already gone, both are removed.
    const bool staysOverHead = parameter.intParameter != 1 && actor && actor->m_ActorType == AT_BOSS &&
                               BossRow(*actor).Get<int>("hpNormal") == 1;
    if (!staysOverHead) Remove(mActorHPBar, model);
    Remove(mBossHPBar, model);
}

void HPBarManager::OnGameEventChange(GameEvent ge, EventParameter* parameter) {
    const Model model = parameter ? ModelOf(*parameter) : nullptr;
    if (!model) return;
    const auto& row = *std::ranges::find(changes, ge, [](const auto& change) { return change.event; });
    // A boss may have a bar in both maps, so one event can change two.
    for (Bars* bars : {&mActorHPBar, &mBossHPBar}) {
        if (bars == &mBossHPBar && !row.isForBosses) continue;
        if (auto found = bars->find(model); found != bars->end() && found->second)
            row.change(*found->second, *model, *parameter);
    }
}

void HPBarManager::OnGameEventCollectInfoCreate(const EventParameter& parameter) {
    auto* thing = parameter.objParameter.As<CCollectionObject*>();
    if (!thing || thing->serverID == 0 || thing->Name().empty()) return;
    // The entry is made even if the pool then gives nothing; it stays empty and the next event
    // tries again. A repeated event reuses the tag.
    engine::Ref<CollectionInfo>& tag = m_CollectionInfo[thing->serverID];
    if (!tag) tag = m_CacheCollectionInfo.Take(HPBarRoot());
    if (tag) tag->Init(&thing->Owner(), thing->Name());
}

void HPBarManager::OnGameEventCollectInfoDestory(const EventParameter& parameter) {
    if (auto* thing = parameter.objParameter.As<CCollectionObject*>())
        Return(m_CacheCollectionInfo, m_CollectionInfo, thing->serverID);
}

void HPBarManager::OnGameEventMagickeyInfoCreate(const EventParameter& parameter) {
    auto* master = parameter.objParameter.As<CActorObject*>();
    if (!master || master->serverID == 0) return;
    engine::Ref<CollectionInfo>& tag = m_MagicKeyInfo[master->serverID];
    // One tag for each master: a repeated event keeps the one that is there.
    if (!tag) tag = m_CacheMagicKeyInfo.Take(HPBarRoot());
}

void HPBarManager::OnGameEventMagickeyInfoDestroy(const EventParameter& parameter) {
    if (auto* master = parameter.objParameter.As<CActorObject*>())
        Return(m_CacheMagicKeyInfo, m_MagicKeyInfo, master->serverID);
}

void HPBarManager::OnBeginLoadScene() {
    // Bars needn't be returned one by one, as ReturnAll takes back what each pool has handed out.
    // The maps are emptied too, or they would lead to bars that are free for others.
    for (Bars* bars : {&mActorHPBar, &mBossHPBar}) bars->clear();
    for (auto& [kind, pool] : m_CacheHPBar) pool.ReturnAll();
    m_CacheHPBarFriendMonster.ReturnAll();
    m_MagicKeyInfo.clear();
    m_CacheMagicKeyInfo.ReturnAll();
    m_CollectionInfo.clear();
    m_CacheCollectionInfo.ReturnAll();
    RemoveAllTalk();
}

void HPBarManager::OnCreatePetTalk(CPetObject& pet) {
    engine::Ref<TalkTipPet>& bubble = mPetTalk[pet.serverID];
    if (!bubble) bubble = mCachePetTalk.Take(HPBarRoot());
    // Also for a bubble that exists: it is bound to the pet's present body, which OnDestroyPetTalk
    // compares.
    if (bubble) bubble->Init(&pet.GetNode());
}

void HPBarManager::OnDestroyPetTalk(CPetObject& pet) {
    auto found = mPetTalk.find(pet.serverID);
    // The pet may be back already, with another body.
    if (found == mPetTalk.end() || (found->second && found->second->Speaker() != &pet.GetNode())) return;
    Return(mCachePetTalk, mPetTalk, pet.serverID);
}

void HPBarManager::RemoveAllTalk() {
    mPetTalk.clear();
    mCachePetTalk.ReturnAll();
}

int HPBarManager::Timing(int& known, const char* column) {
    constexpr int petTalk = 574;
    // 0 means not read yet, so a column that really holds 0 is looked up at each call.
    if (known == 0) known = ConfigDataMgr::Instance().Consts().GetValue<int>(petTalk, column);
    return known;
}

void HPBarManager::Describe(engine::TypeBuilder<HPBarManager>& type) {
    type.Property<&HPBarManager::Instance>()
        .Property<&HPBarManager::IsHaveBossBar>()
        .Method<&HPBarManager::GetCurObjBar>();
}

}  // namespace Orvex
