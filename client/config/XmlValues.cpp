#include "client/config/XmlValues.h"

namespace Orvex {

void TakeWord(const engine::XmlNode& element, const char* name, bool& value) {
    if (!element.HasAttribute(name)) return;
    std::string word(Trimmed(element.Attribute(name)));
    for (char& letter : word) letter = static_cast<char>(letter | 0x20);
    if (word != "true" && word != "false")
        throw std::runtime_error("<" + element.Name() + "> needs true or false as " + name);
    value = word == "true";
}

}  // namespace Orvex
