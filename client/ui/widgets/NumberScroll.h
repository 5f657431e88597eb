#pragma once

#include <optional>
#include <string>

#include "engine/core/Component.h"

namespace engine {
class Text;
}

namespace Orvex {

/// Lets a number in a text run from its old to its new value.
class NumberScroll : public engine::Component {
public:
    enum ScrollType : int { Count, PetBit };

    engine::Ref<engine::Text> TextShow;  // none: the one beside it
    float ScrollTime = 0.5f;             // seconds
    ScrollType Type = Count;             // for scripts

    int64_t Value() const { return mValue; }
    void SetValue(int64_t value, bool animate);

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<NumberScroll>& type);

protected:
    virtual std::string TextOf(int64_t value) const { return std::to_string(value); }

private:
    void Roll(int64_t value) { SetValue(value, true); }
    float Duration() const;
    void Show(int64_t value);

    int64_t mValue = 0, mOldValue = 0;
    std::optional<int64_t> mShowValue;  // none: the template's own text still stands there
    float mScrollCount = 0;             // seconds left
};

/// The same for the power in a fight, as the scripts write it.
class NumberScrollPower final : public NumberScroll {
protected:
    std::string TextOf(int64_t value) const override { return GetPowerText(value); }

private:
    static std::string GetPowerText(int64_t value);
};

}  // namespace Orvex
