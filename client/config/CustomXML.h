#pragma once

#include <string>
#include <vector>

#include "engine/io/Xml.h"

namespace Orvex {

/// A data document: the children of its top element `root` are its rows. Files are read and written below the data
/// folder, and what fails there throws std::runtime_error.
class CustomXML {
public:
    /// A text asset by resource path, unscrambled first if `bDecode`. False, with a line in the log, when it is missing
    /// or damaged; the document held before stays.
    bool OpenXml(const std::string& filePath, bool bDecode);
    /// Empty when no document was opened.
    std::vector<engine::XmlNode> ReadAll() const { return Root().Children(); }
    /// The first element at a path below `root`, or none.
    engine::XmlNode ReadNode(const std::string& nodeName) const { return Root().Find(nodeName); }
    /// Throws when the text is no document.
    bool OpenString(const std::string& text);

    bool OpenXmlInEditor(const std::string& filePath);
    /// A new file without rows. False when there is one already.
    static bool CreateXml(const std::string& filePath);
    /// Takes all rows out of a file. False when there is none.
    static bool RemoveAll(const std::string& filePath);
    void RemoveAllChild();
    void RemoveElementsByAttrib(const std::string& attribName, const std::string& attribValue);
    /// Of this document, but nowhere in it until it is inserted.
    engine::XmlNode GetEmptyElement(const std::string& name) { return m_xmlDoc.NewElement(name); }
    void InsertElement(const engine::XmlNode& node) { InsertElement(Root(), node); }
    void InsertElement(engine::XmlNode parent, const engine::XmlNode& node) { parent.Append(node); }
    void SaveXml() const;

private:
    engine::XmlNode Root() const { return m_xmlDoc.Find("root"); }

    std::string m_filePath;
    engine::XmlDocument m_xmlDoc;
};

/// A physics scene description. What isn't there is none or empty.
class CustomXmlData {
public:
    bool OpenXmlInEditor(const std::string& filePath);
    engine::XmlNode ReadSceneDesc() const { return m_xmlDoc.Find("NXUSTREAM2/NxuPhysicsCollection/NxSceneDesc"); }
    std::vector<engine::XmlNode> ReadActorDescs() const { return ReadSceneDesc().FindAll("NxActorDesc"); }
    std::vector<engine::XmlNode> ReadJointDescs() const { return ReadSceneDesc().FindAll("NxD6JointDesc"); }

    static std::string GetChildNodeInnerText(const engine::XmlNode& parentNode, const std::string& childName) {
        return parentNode.Find(childName).InnerText();
    }
    static std::string GetChildElementAttribValue(const engine::XmlNode& parentNode,
                                                  const std::string& childElementName, const std::string& attribName) {
        return parentNode.Find(childElementName).Attribute(attribName);
    }
    static std::string GetAttribValue(const engine::XmlNode& node, const std::string& attribName) {
        return node.Attribute(attribName);
    }
    static engine::XmlNode GetSingleChildNode(const engine::XmlNode& parentNode, const std::string& childName) {
        return parentNode.Find(childName);
    }
    static engine::XmlNode GetChildNodeByNameAndAttrib(const engine::XmlNode& parentNode, const std::string& nodeName,
                                                       const std::string& attribName, const std::string& attribValue);

private:
    std::string m_filePath;
    engine::XmlDocument m_xmlDoc;
};

}  // namespace Orvex
