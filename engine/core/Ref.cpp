/*
 * Gives each living object a slot and a generation, so that an id can be checked without touching
 * the object it names. The constructor takes a freed slot before an unused one, and
 * EmptyReferences gives it back. The generation goes up at both events: the first object in a slot
 * gets 1, its end makes that 2, and the next object there gets 3, so old ids no longer match.
 */
#include "engine/core/Ref.h"

#include <vector>

namespace engine {

namespace {

struct Table {
    uint32_t used = 1;  // slots
    std::vector<uint32_t> free;
    int32_t lastInstance = 0;
};

// Lives as long as the process: objects of static life may be destroyed after any other static.
Table& Objects() {
    static Table& table = *new Table;
    return table;
}

}  // namespace

namespace detail {
Slot slots[mostObjects];
void ThrowEmpty(bool wasSet) { throw EmptyReference(wasSet); }
}  // namespace detail

EmptyReference::EmptyReference(bool wasSet)
    : std::runtime_error(wasSet ? "Used a reference whose object has been destroyed" : "Used a reference never set"),
      wasSet(wasSet) {}

Object::Object() {
    Table& table = Objects();
    m_instanceId = ++table.lastInstance;
    if (table.free.empty()) {
        if (table.used == detail::mostObjects) throw std::length_error("Too many objects live at once");
        m_id.slot = table.used++;
    } else {
        m_id.slot = table.free.back();
        table.free.pop_back();
    }
    detail::Slot& slot = detail::slots[m_id.slot];
    slot.object = this;
    m_id.generation = ++slot.generation;
}

Object::~Object() { EmptyReferences(); }

void Object::EmptyReferences() {
    detail::Slot& slot = detail::slots[m_id.slot];
    // The destructor calls this too; after an earlier call the slot may already belong to another
    // object and must not be freed twice.
    if (slot.object != this) return;
    slot.object = nullptr;
    ++slot.generation;
    Objects().free.push_back(m_id.slot);
}

}  // namespace engine
