/*
 * Packs and unpacks two kinds of attribute entries by hand, field by field, without the layout
 * tables that messages use. Pack and Uppack must name the fields in the same order, as nothing in
 * the bytes tells them apart.
 */
#include "client/net/records/EquipVO.h"

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "engine/core/Describe.h"

namespace Orvex {

void EquipSuperVO::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt64(uid);
    buffer.WriteInt32(id);
    buffer.WriteInt32(val);
}

void EquipSuperVO::Uppack(NetReadBuffer& buffer) {
    // Read first because Pack writes it first; with id before it, both would get wrong bits.
    uid = buffer.ReadInt64();
    id = buffer.ReadInt32();
    val = buffer.ReadInt32();
}

void EquipNewSuperVO::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt32(id);
    buffer.WriteInt32(wash);
}

void EquipNewSuperVO::Uppack(NetReadBuffer& buffer) {
    id = buffer.ReadInt32();
    wash = buffer.ReadInt32();
}

void EquipSuperVO::Describe(engine::TypeBuilder<EquipSuperVO>& type) {
    type.Property<&EquipSuperVO::uid>().Property<&EquipSuperVO::id>().Property<&EquipSuperVO::val>();
}

void EquipNewSuperVO::Describe(engine::TypeBuilder<EquipNewSuperVO>& type) {
    type.Property<&EquipNewSuperVO::id>().Property<&EquipNewSuperVO::wash>();
}

}  // namespace Orvex
