/*
 * Hands out the stored argument as one loose value, whatever its kind.
 */
#include "client/ui/lua/CommonParam.h"

namespace Orvex {

engine::Any CommonParam::GetValue() const {
    // The numbers share one union, so only the member that was written last, as mValueType tells,
    // may be read.
    switch (mValueType) {
        case ValueType::BoolValue:
            return mNumValue.mBool;
        case ValueType::IntValue:
            return mNumValue.mInt;
        case ValueType::FloatValue:
            return mNumValue.mFloat;
        case ValueType::DoubleValue:
            return mNumValue.mNumber;
        case ValueType::StringValue:
        case ValueType::GameObjectValue:
        case ValueType::OtherObject:
            return mObjValue;
        default:
            return "NoValue";
    }
}

}  // namespace Orvex
