/*
 * Tells the tutorial about a part of a panel through game events. Coming, going and clicks all end
 * in Tell, which names the part by its panel and its Name and raises the event. Outside a panel
 * nothing is raised.
 */
#include "client/ui/panels/GuideElement.h"

#include "client/core/EventMgr.h"
#include "client/ui/panels/PanelBase.h"
#include "client/ui/widgets/SmallWidgets.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"
#include "engine/ui/Button.h"

namespace Orvex {

PanelBase* GuideElement::Panel() {
    engine::Node* parent = GetNode().Parent();
    // The search is repeated until it finds a panel, so an element may be placed in one after its
    // creation.
    if (!m_Panel && parent) m_Panel = parent->Owner().GetInParents<PanelBase>();
    return m_Panel.Get();
}

void GuideElement::OnCreated() {
    if (Name.empty()) Name = Owner().Name();
}

void GuideElement::OnStart() {
    // A listener on the button as well would tell one press twice.
    if (Owner().Get<OnButtonPressed>()) return;  // tells it at the press
    if (auto* button = Owner().Get<engine::Button>())
        button->onClick.Add(engine::Delegate<void()>::Of<&GuideElement::OnButtonClick>(this));
}

// Later, for the panel is still being put together or taken apart.
void GuideElement::OnEnabled() {
    CallLater("OnEnableEvent", 0, [this] { Tell(GE_UI_GUIDE_ENABLE_CHANGE, 1); });
}
void GuideElement::OnDisabled() {
    CallLater("OnDisableEvent", 0, [this] { Tell(GE_UI_GUIDE_ENABLE_CHANGE, 0); });
}

void GuideElement::OnButtonClick() { Tell(GE_UI_GUIDE_CLICK, 0); }

void GuideElement::Tell(GameEvent event, int value) {
    const PanelBase* panel = Panel();
    if (!panel) return;
    // An element Close in the panel UIMain gives "UIMain,Close".
    EventParameterPtr parameter = EventParameter::Get(engine::Format("{0},{1}", panel->mPanelName, Name));
    parameter->intParameter = value;
    Raise(event, parameter);
}

engine::Vec3 GuideElement::GetPosition() {
    PanelBase* panel = Panel();
    // Zero without a panel or a rectangle.
    return panel && Owner().GetRect() ? panel->GetNode().ToLocal(GetNode().Position()) : engine::Vec3(0);
}

void GuideElement::Describe(engine::TypeBuilder<GuideElement>& type) {
    type.Field<&GuideElement::Name>()
        .Property<&GuideElement::Panel>()
        .Method<&GuideElement::OnButtonClick>()
        .Method<&GuideElement::GetPosition>();
}

}  // namespace Orvex
