/*
 * Runs the shown number towards a new value. SetValue stores old and new value and the time left;
 * FrameStep counts that down and shows what lies between. Show writes the text through TextOf,
 * which a derived class can replace.
 */
#include "client/ui/widgets/NumberScroll.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "engine/lua/Script.h"
#include "engine/ui/Text.h"

namespace Orvex {

float NumberScroll::Duration() const {
    // Keeps the divisor in FrameStep above 0, whatever ScrollTime is set to.
    constexpr float shortest = 0.1f;
    return std::max(shortest, ScrollTime);
}

void NumberScroll::SetValue(int64_t value, bool animate) {
    mOldValue = std::exchange(mValue, value);
    mScrollCount = animate ? Duration() : 0;
    if (!animate) Show(value);
}

void NumberScroll::FrameStep() {
    if (mScrollCount <= 0) return;
    mScrollCount = std::max(0.0f, mScrollCount - engine::World::Current().time.delta);
    // From 100 to 200 in 0.5 seconds, with 0.2 left, the part is 0.6 and 160 is shown.
    const double part = 1 - static_cast<double>(mScrollCount / Duration());
    const auto from = static_cast<double>(mOldValue), to = static_cast<double>(mValue);
    // Large numbers end exactly, too.
    const int64_t shown = mScrollCount > 0 ? engine::ToLong(from + (to - from) * part) : mValue;
    // Spares the text a rewrite while the rounded number stays the same.
    if (shown != mShowValue) Show(shown);
}

void NumberScroll::Show(int64_t value) {
    mShowValue = value;
    if (!TextShow) TextShow = Owner().Get<engine::Text>();
    if (TextShow) TextShow->text = TextOf(value);
}

std::string NumberScrollPower::GetPowerText(int64_t value) {
    static engine::lua::LuaFunction<std::string(double)> powerToText("Common.PowerToText");
    std::string text = powerToText(static_cast<double>(value));
    // An empty answer from the script falls back to plain digits.
    return text.empty() ? std::to_string(value) : text;
}

void NumberScroll::Describe(engine::TypeBuilder<NumberScroll>& type) {
    type.Field<&NumberScroll::TextShow>()
        .Field<&NumberScroll::ScrollTime>()
        .Field<&NumberScroll::Type>()
        .Property<&NumberScroll::Value, &NumberScroll::Roll>("Value")
        .Method<&NumberScroll::SetValue>();
}

}  // namespace Orvex
