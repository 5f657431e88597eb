/*
 * Turns notices about drops into widgets and moves those widgets each frame. OnEvent makes name
 * labels, flying icons and gold counts directly, but puts tips into a queue. FollowStep updates
 * what is in use, gives finished widgets back to their pools and starts the next tip when the
 * queue yields one. An icon that arrives sends a tip notice of its own, which comes back through
 * OnEvent into that same queue. A scene change returns everything and empties the queue.
 */
#include "client/ui/hud/DropTipMgr.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "client/features/items/DropMgr.h"
#include "client/net/game/Hear.h"
#include "client/ui/OverScene.h"
#include "client/ui/hud/PanelAreas.h"
#include "client/ui/input/UIEventMgr.h"
#include "engine/core/Describe.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

using engine::Color;
using engine::Vec3;

namespace {

// OnEvent compares by index, so the order here must match its branches; the last one is its else.
constexpr const char* notices[] = {"EU_ADD_DROPITEMTEXT", "EU_REMOVE_DROPITEMTEXT", "EU_SHOW_DROPFLY",
                                   "EU_SHOW_DROPGOLDGFLY", "EU_SHOW_DROPFLYTIP"};

// Adds a full alpha byte behind the colour: 0x8FFF90 becomes 0x8FFF90FF.
Color Rgb(uint32_t rgb) { return Color::FromPacked(rgb << 8 | 0xFF); }

// Qualities outside the table take its nearest end: -3 gets the first colour and 9 the last.
// Quality 7 also lies past the last index, 6, so it has the last colour as its base and a gradient
// on top.
DropColor ColorOf(int quality) {
    constexpr uint32_t mTextColor[] = {0x8FFF90, 0x7BE0F9, 0xFF7EFA, 0xF5D852, 0xFFB351, 0xFE5565, 0xFFB351};
    constexpr int best = std::size(mTextColor) - 1, withGradient = 7;
    DropColor color{Rgb(mTextColor[std::clamp(quality, 0, best)]), {}};
    if (quality == withGradient) color.gradient.emplace(Rgb(0xFF6DE2), Rgb(0x42FFF8));
    return color;
}

template <class T>
T Arg(UIEventParam key) {
    return UIEventMgr::GetArg(key).As<T>();
}
/// Scripts give points as tables.
Vec3 Place(UIEventParam key) {
    const engine::Any place = UIEventMgr::GetArg(key);
    const auto* point = place.As<Vec3*>();
    return point ? *point : place.AsScriptValue().As<Vec3>();
}

engine::Node* DropRoot(engine::Ref<engine::SceneObject>& root, const char* name, int order) {
    // Read before HudRoot fills the reference. Name and sorting order are set only in the call
    // that makes the root.
    const bool isNew = !root;
    engine::Node* node = HudRoot(root, "UI/Prefabs/Drop/DropUIRoot");
    if (!isNew || !node) return node;
    root->SetName(name);
    if (auto* canvas = root->Get<engine::Canvas>()) canvas->sortingOrder = order;
    return node;
}

// Both the height of a label's background and the step from one name to the next in a pile.
constexpr float labelHeight = 35;

/// Of things that lie together each one has its name over that of the one before.
class Pile {
public:
    // Compares a label with the current pile only. With widths of 100, a label at (0, 0) starts a
    // pile whose top is 35. One at (20, 10) overlaps it and is lifted to (20, 35), which makes the
    // top 70. One at (0, 80) lies above that and starts a new pile.
    void Add(engine::RectNode& label, float width) {
        const engine::Vec2 place = label.AnchoredPosition();
        const bool isOnIt =
            std::abs(place.x - m_foot.x) < (width + m_width) / 2 && place.y > m_foot.y - labelHeight && place.y < m_top;
        if (isOnIt) {
            label.SetAnchoredPosition({place.x, m_top});
            // The pile counts as wide as its widest label, measured around its foot.
            m_width = std::max(m_width, width);
        } else {
            m_foot = place;
            m_top = place.y;
            m_width = width;
        }
        m_top += labelHeight;
    }

private:
    engine::Vec2 m_foot{0};
    // So low that the first label can't count as lying on a pile.
    float m_top = std::numeric_limits<float>::lowest();
    float m_width = 0;
};

}  // namespace

void DropTipMgr::DropText::OnCreated() {
    if (engine::Node* node = GetNode().FindChild("Bg")) textBg = node->Owner().Get<engine::Image>();
    if (engine::Node* node = GetNode().FindChild("Text")) text = node->Owner().Get<engine::Text>();
}

bool DropTipMgr::LoadSrv(IModuleBaseMgr& registry) {
    // The registry has to be a ModuleMgr; the cast does not check it.
    static_cast<ModuleMgr&>(registry).GDropTextMgr = this;
    return true;
}

void DropTipMgr::InitializeSrv() {
    for (GameEvent event :
         {GE_AFTER_LOADSCENE, GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN, GE_BEGIN_LOADSCENE_CREATE_ROLE})
        Hear<&DropTipMgr::OnBeginSceneLoad>(event, this);
    Hear<&DropTipMgr::OnShowFlyTips>(GE_DROP_FLY_TIPS, this);
    for (const char* notice : notices)
        UIEventMgr::RegisterEvent(notice, UIEventMgr::UIOnEvent::Of<&DropTipMgr::OnEvent>(this));
    constexpr float every = 0.2f;
    CallRepeatedly("PartLabels", every, every, [this] { PartLabels(); });
}

engine::Node* DropTipMgr::DropTextRoot() { return DropRoot(mDropTextRoot, "DropTextRoot", 500); }
engine::Node* DropTipMgr::DropFlyRoot() { return DropRoot(mDropFlyRoot, "DropFlyRoot", 700); }

// Reads the arguments from the shared slots of UIEventMgr, so each notice has to be handled while
// its own arguments are still in them.
void DropTipMgr::OnEvent() {
    using enum UIEventParam;
    const std::string& event = UIEventMgr::sEvent();
    if (event == notices[0]) {
        // -1 is the quality of a DropItemShow that has not been given its data; it gets no label.
        if (const int quality = Arg<int>(Param3); quality != -1)
            Create(Arg<engine::SceneObject*>(Param1), Arg<std::string>(Param2), quality, Arg<bool>(Param4));
    } else if (event == notices[1]) {
        auto* thing = Arg<engine::SceneObject*>(Param1);
        m_labels.ReturnIf([thing](const DropText& label) { return label.dropItemObj == thing; });
    } else if (event == notices[2]) {
        ShowDropFlyItem(Arg<std::string>(Param1), Place(Param2), Place(Param3), Arg<std::string>(Param4),
                        Arg<int>(Param5));
    } else if (event == notices[3]) {
        ShowDropGoldFlyItem(Arg<int>(Param1), Place(Param2));
    } else {
        // Only queued: FollowStep takes the tips out one at a time, so that they don't cover each
        // other.
        mProcessFlyTips.waiting.push_back({Arg<std::string>(Param1), Arg<int>(Param2)});
    }
}

void DropTipMgr::OnShowFlyTips(const EventParameter& parameter) {
    // The same queue as for the notices, so tips from both sources form one sequence.
    mProcessFlyTips.waiting.push_back({parameter.stringParameter, parameter.intParameter});
}

void DropTipMgr::Create(engine::SceneObject* dropItemObj, const std::string& text, int quality, bool isGold) {
    DropText* label = m_labels.Take(DropTextRoot());
    if (!label) return;
    constexpr float letterWidth = 10;  // for each byte: signs that are wider have more of them
    label->dropItemObj = dropItemObj;
    // "Swordx3" has 7 bytes and gets a background of 70 by 35. Pile later uses this width to find
    // overlaps.
    if (label->textBg) label->textBg->GetRect().SetSize({letterWidth * static_cast<float>(text.size()), labelHeight});
    if (!label->text) return;
    // Money has its own colour whatever its quality. With no gradient given, ApplyTo also switches
    // off one left from the label's last use.
    label->text->text = text;
    (isGold ? DropColor{Rgb(0xFFBA33), {}} : ColorOf(quality)).ApplyTo(*label->text);
}

void DropTipMgr::ShowDropFlyItem(const std::string& icon, Vec3 from, Vec3 to, const std::string& text, int quality) {
    // Starts on the same clock that FollowStep passes to UpdateItem; the time passed is the
    // difference of the two.
    if (DropItemFly* item = m_flies.Take(DropFlyRoot())) item->Init(engine::RealNow(), icon, from, to, text, quality);
}

void DropTipMgr::ShowDropGoldFlyItem(int count, Vec3 position) {
    if (DropGoldFly* gold = m_goldFlies.Take(DropFlyRoot())) gold->Init(engine::RealNow(), count, position);
}

void DropTipMgr::ShowDropFlyTipItem(const std::string& name, int quality) {
    engine::Node* root = DropFlyRoot();
    DropItemGet* line = m_lines.Take(root ? root->FindChild("CenterTopRoot") : nullptr);
    if (line) line->Init(engine::RealNow(), name, ColorOf(quality));
}

// Runs while FollowStep walks through m_flies. The notice it sends leads OnEvent only to the tip
// queue, so that pool is not changed under the walk.
void DropTipMgr::OnArrived(const DropItemFly& item) {
    DoBagTween();
    UIEventMgr::SetArg(UIEventParam::Param1, item.mItemName);
    UIEventMgr::SetArg(UIEventParam::Param2, item.mItemQuality);
    UIEventMgr::SendEvent("EU_SHOW_DROPFLYTIP");
}

void DropTipMgr::DoBagTween() {
    constexpr float larger = 1.2f, seconds = 0.3f;
    auto drops = ModuleMgr::MM().GDropMgr;
    engine::Node* bag = drops ? drops->PickFlyTarget() : nullptr;
    // Icons that arrive during a pulse, 0.6 seconds in all, do not start a second one on top of
    // it.
    if (!bag || engine::Tween::IsTweening(*bag)) return;
    engine::Tween::Sequence(
        {engine::Tween::Scale(*bag, Vec3(larger), seconds), engine::Tween::Scale(*bag, Vec3(1), seconds)});
}

void DropTipMgr::FollowStep() {
    const double now = engine::RealNow();
    m_flies.ReturnIf([&](DropItemFly& item) {
        const bool isOver = item.UpdateItem(now);
        if (isOver) OnArrived(item);
        return isOver;
    });
    m_goldFlies.ReturnIf([now](DropGoldFly& gold) { return gold.UpdateItem(now); });
    // Stands before the lines are updated, so a new line gets its place and look in the frame in
    // which it is taken.
    if (auto next = mProcessFlyTips.Next()) ShowDropFlyTipItem(next->name, next->quality);
    m_lines.ReturnIf([now](DropItemGet& line) { return line.UpdateItem(now); });
    // Made anew each frame, because each label is first put back over its thing and only then
    // lifted.
    Pile pile;
    m_labels.ReturnIf([&pile](DropText& label) {
        // The reference empties when the thing is gone, and the label goes back even if no remove
        // notice came.
        if (!label.dropItemObj) return true;
        constexpr Vec3 DropTextOffset{0, 0.1f, 0};
        const bool isSeen = PlaceOverScene(label.GetNode(), label.dropItemObj->GetNode().Position());
        label.GetNode().SetPosition(label.GetNode().Position() + DropTextOffset);
        // Comes after the offset, since Pile reads the final place. Labels out of sight take no
        // part and so lift no others.
        if (engine::RectNode* rect = label.GetNode().AsRect(); rect && isSeen && label.textBg)
            pile.Add(*rect, label.textBg->GetRect().Size().x);
        return false;
    });
}

// Hides labels without giving them back, so they show again once the panel is gone. It runs on a
// timer, so a change can take up to 0.2 seconds to be seen.
void DropTipMgr::PartLabels() {
    if (m_labels.Used().empty()) return;
    const PanelAreas panels;
    for (const engine::Ref<DropText>& label : m_labels.Used())
        if (label && label->textBg) label->Owner().SetActive(panels.IsFree(label->textBg->GetRect()));
}

void DropTipMgr::OnBeginSceneLoad() {
    m_labels.ReturnAll();
    m_flies.ReturnAll();
    m_goldFlies.ReturnAll();
    m_lines.ReturnAll();
    // Otherwise tips of the old scene would still come up in the new one.
    mProcessFlyTips.waiting.clear();
}

void DropTipMgr::Describe(engine::TypeBuilder<DropTipMgr>& type) {
    type.Base<IModuleBase>()
        .Property<&DropTipMgr::DropTextRoot>()
        .Property<&DropTipMgr::DropFlyRoot>()
        .Method<&DropTipMgr::Create>()
        .Method<&DropTipMgr::ShowDropFlyItem>()
        .Method<&DropTipMgr::ShowDropGoldFlyItem>()
        .Method<&DropTipMgr::ShowDropFlyTipItem>();
}

}  // namespace Orvex
