#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "client/core/ParseNumber.h"
#include "engine/io/Xml.h"

/// Attribute values of the data documents. One that is malformed, or missing where it is needed, throws
/// std::runtime_error with the names of element and attribute.
namespace Orvex {

template <class Number>
Number Need(const engine::XmlNode& element, const char* name) {
    std::string text = element.Attribute(name);
    if (auto value = ParseNumber<Number>(text)) return *value;
    throw std::runtime_error("<" + element.Name() + "> needs a number as " + name + ", not \"" + text + "\"");
}

/// Keeps the value, and returns false, without such an attribute.
template <class Number>
bool Take(const engine::XmlNode& element, const char* name, Number& value) {
    if (!element.HasAttribute(name)) return false;
    value = Need<Number>(element, name);
    return true;
}

/// A whole number; all but 0 is true.
inline void TakeFlag(const engine::XmlNode& element, const char* name, bool& value) {
    if (int number = 0; Take(element, name, number)) value = number != 0;
}

/// "true" and "false" in any case.
void TakeWord(const engine::XmlNode& element, const char* name, bool& value);

inline bool IsTrue(const engine::XmlNode& element, const char* name = "value") {
    return element.Attribute(name) == "true";
}

void LogDamagedRow(const std::string& path, const engine::XmlNode& row, const char* id, const char* error);

/// Each row by itself: a damaged one, for which `read` throws, is left out. The log then names the file, the line and
/// the row by its attribute `id`.
template <class Read>
void ReadEach(const std::string& path, const std::vector<engine::XmlNode>& rows, const char* id, Read&& read) {
    for (const engine::XmlNode& row : rows) {
        try {
            read(row);
        } catch (const std::runtime_error& e) {
            LogDamagedRow(path, row, id, e.what());
        }
    }
}

}  // namespace Orvex
