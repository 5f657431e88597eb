#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/core/Delegate.h"
#include "engine/core/Type.h"
#include "engine/core/World.h"

namespace engine {

template <class F>
class Listeners;

/// Those who want to hear of something, called in the order of adding. One that fails stops no other, and one whose
/// object is gone is dropped. A copy is a second handle of the same list.
template <class... A>
class Listeners<void(A...)> {
public:
    using Call = Delegate<void(A...)>;

    void Add(Call call) {
        if (call) m_calls->push_back(std::move(call));
    }
    void Remove(const Call& call) { std::erase(*m_calls, call); }
    /// Of several equal ones the last added.
    void RemoveLast(const Call& call) {
        auto found = std::find(m_calls->rbegin(), m_calls->rend(), call);
        if (found != m_calls->rend()) m_calls->erase(std::next(found).base());
    }
    void RemoveAll() { m_calls->clear(); }
    size_t Count() const { return m_calls->size(); }

    /// Listeners may add and remove others meanwhile; that holds from the next call on.
    void operator()(A... arguments) const {
        if (m_calls->empty()) return;
        std::erase_if(*m_calls, [](const Call& call) { return call.IsGone(); });
        for (const Call& call : std::vector(*m_calls))
            if (!call.IsGone()) World::Guarded("Listener", [&] { call(arguments...); });
    }

    // Described in the source that offers it to scripts, which includes engine/core/Describe.h.
    static void Describe(TypeBuilder<Listeners>& type) {
        type.template Method<&Listeners::Add>("AddListener")
            .template Method<&Listeners::Remove>("RemoveListener")
            .template Method<&Listeners::RemoveAll>("RemoveAllListeners")
            .template Method<&Listeners::operator()>("Invoke");
    }

private:
    std::shared_ptr<std::vector<Call>> m_calls = std::make_shared<std::vector<Call>>();
};

}  // namespace engine
