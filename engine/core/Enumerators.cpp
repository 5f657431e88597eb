#include "engine/core/Enumerators.h"

#include <set>

namespace engine::detail {

// GCC: "... [with E = Ease; E ...V = {(Ease)-1, Ease::Linear, ...}]", Clang: "... [E = Ease, V = <(Ease)-1, ...>]".
void VisitEnumerators(std::string_view text, const int64_t* values, const EnumeratorVisitor& visit) {
    text.remove_prefix(text.find("V = ") + 5);
    std::set<int64_t> seen;  // a small underlying type comes round to the same values
    int depth = 0;
    for (size_t at = 0, start = 0; at < text.size() && depth >= 0; ++at) {
        char c = text[at];
        if (c == '(' || c == '<' || c == '{') ++depth;
        if (c == ')' || c == '>' || c == '}') --depth;
        if (depth >= 0 && (depth > 0 || c != ',')) continue;
        std::string_view name = text.substr(start, at - start);
        name.remove_prefix(name.rfind(':') + 1);
        bool isNamed = name.find(')') == std::string_view::npos;
        if (seen.insert(*values).second && isNamed) visit(name, *values);
        ++values;
        start = at + 2;
    }
}

}  // namespace engine::detail
