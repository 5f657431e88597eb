/*
 * Builds one attribute message for an object by copying each pair of type and value, in the order
 * given, into the message's list.
 */
#pragma once

#include <initializer_list>
#include <utility>

#include "client/actors/entity/AttrTypes.h"
#include "client/actors/spawn/EntityType.h"
#include "client/net/records/Scene.h"

namespace demo {

/// Tells a client what an object's attributes are now.
inline Orvex::MsgData_sRoleAttrInfoNotify Attributes(
    int64_t id, Orvex::EntityType kind, std::initializer_list<std::pair<Orvex::EStatType, double>> values) {
    Orvex::MsgData_sRoleAttrInfoNotify change;
    change.RoleID = id;
    change.ObjectType = static_cast<int8_t>(kind);
    for (auto [type, value] : values) {
        auto& attribute = change.AttrList.emplace_back();
        attribute.AttrType = static_cast<int8_t>(type);
        attribute.AttrValue = value;
    }
    // Taken once the list is filled, so that both agree: three pairs give 3, none give 0.
    change.AttrCount = static_cast<uint32_t>(change.AttrList.size());
    return change;
}

}  // namespace demo
