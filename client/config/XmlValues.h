#pragma once

#include <stdexcept>
#include <string>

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

}  // namespace Orvex
