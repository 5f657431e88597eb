#pragma once

#include <concepts>
#include <cstdint>
#include <string>

#include "engine/core/Any.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

enum class ValueType : int32_t {
    NoValue,
    BoolValue,
    IntValue,
    FloatValue,
    DoubleValue,
    StringValue,
    GameObjectValue,
    OtherObject
};

/// One argument of a loosely typed event: a number, or a text or object, and which of the two counts.
class CommonParam {
public:
    // No pointer counts as a flag.
    void SetValue(std::same_as<bool> auto value) { mNumValue.mBool = value, mValueType = ValueType::BoolValue; }
    void SetValue(int32_t value) { mNumValue.mInt = value, mValueType = ValueType::IntValue; }
    void SetValue(float value) { mNumValue.mFloat = value, mValueType = ValueType::FloatValue; }
    void SetValue(double value) { mNumValue.mNumber = value, mValueType = ValueType::DoubleValue; }
    void SetValue(const char* value) { SetValue(std::string(value)); }
    void SetValue(std::string value) { mObjValue = std::move(value), mValueType = ValueType::StringValue; }
    void SetValue(engine::SceneObject* value) { mObjValue = value, mValueType = ValueType::GameObjectValue; }
    void SetValue(engine::Any value) { mObjValue = std::move(value), mValueType = ValueType::OtherObject; }

    /// The text "NoValue" when nothing was set.
    engine::Any GetValue() const;

    union NumUnion {
        double mNumber = 0;
        bool mBool;
        int32_t mInt;
        float mFloat;
    } mNumValue;
    engine::Any mObjValue;
    ValueType mValueType = ValueType::NoValue;
};

}  // namespace Orvex
