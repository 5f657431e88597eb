#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>
#include <utility>

/// The names and values of an enumeration, read from the compiler's own text for them. It is asked for -16 to 255 and
/// the single bits above: name other values, and second names for one value, with `Constant`.
namespace engine::detail {

using EnumeratorVisitor = std::function<void(std::string_view name, int64_t value)>;

/// `text` lists the values' names in their order, a cast in place of a name that isn't there.
void VisitEnumerators(std::string_view text, const int64_t* values, const EnumeratorVisitor& visit);

constexpr int64_t EnumeratorCandidate(size_t index) {
    return index < 272 ? static_cast<int64_t>(index) - 16 : int64_t{1} << (index - 272 + 8);
}
inline constexpr size_t enumeratorCandidates = 272 + 23;  // up to 1 << 30

template <class E, E... V>
void VisitNamed(const EnumeratorVisitor& visit) {
    static constexpr int64_t values[] = {static_cast<int64_t>(V)...};
    VisitEnumerators(__PRETTY_FUNCTION__, values, visit);
}

template <class E>
void EachEnumerator(const EnumeratorVisitor& visit) {
    static_assert(requires { E{0}; }, "give the enumeration an underlying type: enum E : int");
    [&]<size_t... I>(std::index_sequence<I...>) {
        VisitNamed<E, static_cast<E>(EnumeratorCandidate(I))...>(visit);
    }(std::make_index_sequence<enumeratorCandidates>());
}

}  // namespace engine::detail
