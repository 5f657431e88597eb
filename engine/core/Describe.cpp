/*
 * Fills the tables of a TypeInfo and instantiates the value types that Describe.h declares as
 * extern. The templates there pass on the compiler's text for a member, and MemberName cuts the
 * name out of it when none was given.
 */
#include "engine/core/Describe.h"

#include <cctype>

namespace engine::detail {

// The list has to match the extern declarations in Describe.h: a type declared there but left out
// here may fail to link.
template const ValueType& ValueTypeOf<bool>();
template const ValueType& ValueTypeOf<int8_t>();
template const ValueType& ValueTypeOf<uint8_t>();
template const ValueType& ValueTypeOf<int16_t>();
template const ValueType& ValueTypeOf<int32_t>();
template const ValueType& ValueTypeOf<uint32_t>();
template const ValueType& ValueTypeOf<int64_t>();
template const ValueType& ValueTypeOf<uint64_t>();
template const ValueType& ValueTypeOf<float>();
template const ValueType& ValueTypeOf<std::string>();
template const ValueType& ValueTypeOf<Vec2>();
template const ValueType& ValueTypeOf<Vec3>();
template const ValueType& ValueTypeOf<Quat>();
template const ValueType& ValueTypeOf<Color>();
template const ValueType& ValueTypeOf<std::vector<int32_t>>();
template const ValueType& ValueTypeOf<std::vector<std::string>>();

namespace {

// "mAutoTarget" from "... [with auto Member = (& Orvex::CoreEntry::mAutoTarget); T = ..." of GCC or
// "... [T = ..., Member = &Orvex::CoreEntry::mAutoTarget]" of Clang; template arguments and unnamed namespaces stand
// between brackets.
std::string MemberName(std::string_view given, std::string_view text) {
    if (!given.empty()) return std::string(given);
    // 9 is the length of "Member = ", the name of the template parameter in the TypeBuilder
    // methods.
    text.remove_prefix(text.find("Member = ") + 9);
    if (text.starts_with("(& ")) text.remove_prefix(3);
    std::string name;
    int depth = 0;
    for (char c : text) {
        if (c == '<' || c == '(' || c == '{') ++depth;
        if (depth == 0 && (std::isalnum(static_cast<unsigned char>(c)) || c == '_')) name += c;
        // Each colon drops the qualifier read so far: first Orvex goes, then CoreEntry, and
        // mAutoTarget remains.
        if (depth == 0 && c == ':') name.clear();
        if (depth == 0 && (c == ';' || c == ',' || c == '[' || c == ']')) break;
        // In the form of GCC the bracket opened before the "&" was skipped, so its closing one
        // takes depth to -1 and ends the name.
        if ((c == '>' || c == ')' || c == '}') && --depth < 0) break;
    }
    return name;
}

}  // namespace

void AddField(TypeInfo& type, bool isState, std::string_view name, const char* text, const Field& field) {
    auto& added = (isState ? type.state : type.fields).emplace_back(field);
    added.name = MemberName(name, text);
    // The field keeps this address, so the TypeInfo must not move afterwards.
    added.owner = &type;
}

void AddMethod(TypeInfo& type, std::string_view name, const char* text, const Function& function,
               std::initializer_list<Default> defaults) {
    type.methods.push_back({MemberName(name, text), function, defaults});
}

void AddProperty(TypeInfo& type, std::string_view name, const char* text, const Function& get, const Function& set) {
    type.properties.push_back({MemberName(name, text), get, set});
}

}  // namespace engine::detail
