/*
 * Holds the parts of the attribute helpers that need no template: the log line for a skipped row,
 * and the reading of true or false.
 */
#include "client/config/XmlValues.h"

#include "client/core/LogMgr.h"

namespace Orvex {

void LogDamagedRow(const std::string& path, const engine::XmlNode& row, const char* id, const char* error) {
    LogMgr::ErrorLog(engine::Format("{0}, line {1}: <{2} {3}=\"{4}\"> is left out: {5}", path, row.Line(), row.Name(),
                                    id, row.Attribute(id), error));
}

void TakeWord(const engine::XmlNode& element, const char* name, bool& value) {
    if (!element.HasAttribute(name)) return;
    std::string word(Trimmed(element.Attribute(name)));
    // Setting this bit turns an ASCII capital into its small letter: 'T' (0x54) becomes 't'
    // (0x74). No other character turns into a letter by it.
    for (char& letter : word) letter = static_cast<char>(letter | 0x20);
    if (word != "true" && word != "false")
        throw std::runtime_error("<" + element.Name() + "> needs true or false as " + name);
    value = word == "true";
}

}  // namespace Orvex
