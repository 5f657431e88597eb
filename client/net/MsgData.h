#pragma once

#include <typeinfo>

namespace engine {
class TypeInfo;
template <class T>
class TypeBuilder;
}  // namespace engine

namespace Orvex {

class NetReadBuffer;
class NetWriteBuffer;
struct RecordLayout;

/// Base of every message record. The records stand in net/records/, each as one row a field.
class MsgData {
public:
    virtual ~MsgData() = default;
    /// Back to the state of a new record.
    virtual void reset() {}
    /// The fields in their order on the wire. Throws when a list is shorter than its count, or the buffer full.
    virtual void pack(NetWriteBuffer& buffer) const;
    /// Throws ReadError when the message ends before the record does.
    virtual void unpack(NetReadBuffer& buffer);
    /// None for a class that packs itself.
    virtual const RecordLayout* Layout() const { return nullptr; }

    static void Describe(engine::TypeBuilder<MsgData>& type);
    /// Null for what is no record of net/records/.
    static const engine::TypeInfo* FindOwnType(const std::type_info& cpp);
};

}  // namespace Orvex
