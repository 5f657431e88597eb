/*
 * Wraps a pugixml tree in small handles: each XmlNode holds a raw node pointer and a share of the
 * document, which keeps that pointer valid. Parse builds the tree, notes the line ends for later
 * line numbers and refuses a text nested too deeply for the recursive functions. Elements that are
 * new or removed wait below a nameless node, which paths, Children, Parent and Text leave out.
 */
#include "engine/io/Xml.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>

namespace engine {

namespace {

// Elements that stand nowhere in the document are kept below a node without a name, which is not written.
constexpr const char* nowhere = "";

// Made on first use. The parser takes no tag without a name, so a nameless element can't come from
// a text.
pugi::xml_node Nowhere(pugi::xml_document& document) {
    for (pugi::xml_node node : document.children())
        if (node.type() == pugi::node_element && !*node.name()) return node;
    return document.append_child(nowhere);
}

/// Knows where the lines of its text end.
struct ParsedDocument : pugi::xml_document {
    std::vector<std::ptrdiff_t> lineEnds;
};

// Leaves out texts, comments and the nameless node. The document isn't an element either, so the
// top element has no Parent.
bool IsElement(const pugi::xml_node& node) { return node.type() == pugi::node_element && *node.name(); }

// Goes depth first, in document order. For "Scene/Actor" a first Scene without an Actor doesn't
// end the search: the next Scene is tried. An empty step matches nothing.
void Collect(const pugi::xml_node& node, std::string_view path, std::vector<pugi::xml_node>& found, bool firstOnly) {
    size_t slash = path.find('/');
    std::string_view name = path.substr(0, slash);
    for (pugi::xml_node child : node.children()) {
        if (!IsElement(child) || child.name() != name) continue;
        if (slash == std::string_view::npos)
            found.push_back(child);
        else
            Collect(child, path.substr(slash + 1), found, firstOnly);
        if (firstOnly && !found.empty()) return;
    }
}

void AddText(const pugi::xml_node& node, std::string& text) {
    if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) text += node.value();
    for (pugi::xml_node child : node.children()) AddText(child, text);
}

/// Whoever goes through a document calls itself for each level.
struct LevelCheck final : pugi::xml_tree_walker {
    // Counted from 0 at the top, with texts and comments included: an element at depth 99 passes,
    // but a text inside it, at 100, ends the walk.
    bool for_each(pugi::xml_node&) override { return depth() < 100; }
};

}  // namespace

// Without a node the document is let go, so that an empty result keeps nothing alive.
XmlNode::XmlNode(std::shared_ptr<pugi::xml_document> document, pugi::xml_node_struct* node)
    : m_document(node ? std::move(document) : nullptr), m_node(node) {}

std::string XmlNode::Name() const { return pugi::xml_node(m_node).name(); }

int XmlNode::Line() const {
    const std::ptrdiff_t offset = m_node ? pugi::xml_node(m_node).offset_debug() : -1;
    if (offset < 0) return 0;
    // The cast holds because Parse is the one place that makes documents; Make goes through it,
    // too.
    auto& ends = static_cast<const ParsedDocument&>(*m_document).lineEnds;
    return static_cast<int>(std::lower_bound(ends.begin(), ends.end(), offset) - ends.begin()) + 1;
}

std::string XmlNode::InnerText() const {
    std::string text;
    AddText(pugi::xml_node(m_node), text);
    return text;
}

std::string XmlNode::Attribute(const std::string& name) const {
    return pugi::xml_node(m_node).attribute(name.c_str()).value();
}

bool XmlNode::HasAttribute(const std::string& name) const {
    // Here empty() asks whether the attribute is lacking: one that is present with an empty value
    // gives true.
    return !pugi::xml_node(m_node).attribute(name.c_str()).empty();
}

std::vector<XmlNode> XmlNode::Children() const {
    std::vector<XmlNode> children;
    for (pugi::xml_node child : pugi::xml_node(m_node).children())
        if (IsElement(child)) children.push_back(XmlNode(m_document, child.internal_object()));
    return children;
}

XmlNode XmlNode::Find(std::string_view path) const {
    std::vector<pugi::xml_node> found;
    Collect(pugi::xml_node(m_node), path, found, true);
    return found.empty() ? XmlNode() : XmlNode(m_document, found.front().internal_object());
}

std::vector<XmlNode> XmlNode::FindAll(std::string_view path) const {
    std::vector<pugi::xml_node> found;
    Collect(pugi::xml_node(m_node), path, found, false);
    std::vector<XmlNode> nodes;
    for (const pugi::xml_node& node : found) nodes.push_back(XmlNode(m_document, node.internal_object()));
    return nodes;
}

XmlNode XmlNode::Parent() const {
    pugi::xml_node parent = pugi::xml_node(m_node).parent();
    return IsElement(parent) ? XmlNode(m_document, parent.internal_object()) : XmlNode();
}

void XmlNode::SetAttribute(const std::string& name, const std::string& value) {
    pugi::xml_node node(m_node);
    pugi::xml_attribute attribute = node.attribute(name.c_str());
    if (!attribute) attribute = node.append_attribute(name.c_str());
    attribute.set_value(value.c_str());
}

// Replaces the first text directly below or adds one; child elements and later texts stay.
void XmlNode::SetText(const std::string& text) { pugi::xml_node(m_node).text().set(text.c_str()); }

void XmlNode::Append(const XmlNode& child) {
    // pugixml refuses an element of another document, and one that would come to lie below itself.
    if (!pugi::xml_node(m_node).append_move(pugi::xml_node(child.m_node)))
        throw std::invalid_argument("The element \"" + child.Name() + "\" can't be put below \"" + Name() + "\"");
}

void XmlNode::Remove() {
    // Moved, not deleted: other XmlNodes may still point at it or at something below it.
    if (m_node) Nowhere(*m_document).append_move(pugi::xml_node(m_node));
}

XmlDocument XmlDocument::Make(const std::string& topName) {
    // The name goes into the text as it is, so one that XML doesn't allow makes Parse throw.
    return Parse("<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?><" + topName + "/>");
}

XmlDocument XmlDocument::Parse(std::string_view text) {
    auto document = std::make_shared<ParsedDocument>();
    for (size_t end = 0; (end = text.find('\n', end)) != std::string_view::npos; ++end)
        document->lineEnds.push_back(static_cast<std::ptrdiff_t>(end));
    // parse_full keeps the declaration, comments and doctype, so that Text can write them back.
    auto result = document->load_buffer(text.data(), text.size(), pugi::parse_full, pugi::encoding_utf8);
    if (!result) {
        auto at = static_cast<size_t>(std::max<std::ptrdiff_t>(result.offset, 0));
        auto line =
            1 + std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(std::min(at, text.size())), '\n');
        throw std::runtime_error(std::string(result.description()) + " in line " + std::to_string(line));
    }
    if (LevelCheck check; !document->traverse(check)) throw std::runtime_error("Elements are nested too deeply");
    // Fetched first, as the order in which the arguments below are evaluated isn't fixed and the
    // move empties `document`.
    pugi::xml_node_struct* node = document->internal_object();
    return XmlDocument(std::move(document), node);
}

XmlNode XmlDocument::NewElement(const std::string& name) {
    return m_node ? XmlNode(m_document, Nowhere(*m_document).append_child(name.c_str()).internal_object()) : XmlNode();
}

std::string XmlDocument::Text() const {
    std::ostringstream text;
    for (pugi::xml_node child : pugi::xml_node(m_node).children())
        if (child.type() != pugi::node_element || *child.name()) child.print(text, "  ", pugi::format_default);
    return text.str();
}

}  // namespace engine
