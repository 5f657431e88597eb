#include "engine/core/Ref.h"

#include <vector>

namespace engine {

namespace {

struct Table {
    std::vector<detail::Slot> slots{detail::Slot{}};
    std::vector<uint32_t> free;
    int32_t lastInstance = 0;
};

// Lives as long as the process: objects of static life may be destroyed after any other static.
Table& Objects() {
    static Table& table = *new Table;
    return table;
}

detail::Slot nobody{};

}  // namespace

namespace detail {
Slot* slots = &nobody;
void ThrowEmpty(bool wasSet) { throw EmptyReference(wasSet); }
}  // namespace detail

EmptyReference::EmptyReference(bool wasSet)
    : std::runtime_error(wasSet ? "Used a reference whose object has been destroyed" : "Used a reference never set"),
      wasSet(wasSet) {}

Object::Object() {
    Table& table = Objects();
    m_instanceId = ++table.lastInstance;
    if (table.free.empty()) {
        m_id.slot = static_cast<uint32_t>(table.slots.size());
        table.slots.emplace_back();
        detail::slots = table.slots.data();
    } else {
        m_id.slot = table.free.back();
        table.free.pop_back();
    }
    detail::Slot& slot = table.slots[m_id.slot];
    slot.object = this;
    m_id.generation = ++slot.generation;
}

Object::~Object() { EmptyReferences(); }

void Object::EmptyReferences() {
    Table& table = Objects();
    detail::Slot& slot = table.slots[m_id.slot];
    if (slot.object != this) return;
    slot.object = nullptr;
    ++slot.generation;
    table.free.push_back(m_id.slot);
}

}  // namespace engine
