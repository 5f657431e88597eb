#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_document;
struct xml_node_struct;
}  // namespace pugi

namespace engine {

/// An element of a document, or none, which reads as empty. It keeps its document alive.
class XmlNode {
public:
    XmlNode() = default;

    explicit operator bool() const { return m_node != nullptr; }
    bool operator==(const XmlNode& other) const { return m_node == other.m_node; }

    std::string Name() const;
    /// Of the element and all below it.
    std::string InnerText() const;
    /// Where it stood in the text that was parsed; 0 for an element that was made since.
    int Line() const;
    /// Empty without such an attribute.
    std::string Attribute(const std::string& name) const;
    bool HasAttribute(const std::string& name) const;

    /// The elements directly below.
    std::vector<XmlNode> Children() const;
    /// The first at a path relative to this element, "Scene/Actor".
    XmlNode Find(std::string_view path) const;
    std::vector<XmlNode> FindAll(std::string_view path) const;
    XmlNode Parent() const;

    void SetAttribute(const std::string& name, const std::string& value);
    void SetText(const std::string& text);
    /// Puts an element of the same document at the end of this one's children, from wherever it was.
    void Append(const XmlNode& child);
    /// Takes the element out of the document; it can be put in again.
    void Remove();

protected:
    friend class XmlDocument;
    XmlNode(std::shared_ptr<pugi::xml_document> document, pugi::xml_node_struct* node);

    std::shared_ptr<pugi::xml_document> m_document;
    pugi::xml_node_struct* m_node = nullptr;
};

/// The whole document: its one child is the top element, so that paths begin with that element's name.
class XmlDocument : public XmlNode {
public:
    /// Without any element; reads as empty.
    XmlDocument() = default;
    /// With a declaration and an empty top element.
    static XmlDocument Make(const std::string& topName);
    /// Throws std::runtime_error with what is wrong and where.
    static XmlDocument Parse(std::string_view text);

    /// Belongs to the document, but stands nowhere in it until it is appended.
    XmlNode NewElement(const std::string& name);
    std::string Text() const;

private:
    using XmlNode::XmlNode;
};

}  // namespace engine
