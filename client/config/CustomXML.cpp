/*
 * Reads, edits and writes XML documents whose rows are the children of `root`. A document comes
 * from a packed asset, a string or a file on disk; edits change only the copy in memory until
 * SaveXml writes it to the remembered path. The static methods work on a file directly, without
 * touching any open document. The second class only reads, and searches nodes by name and
 * attribute.
 */
#include "client/config/CustomXML.h"

#include <stdexcept>

#include "client/assets/bundle/ABMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "engine/io/Files.h"

namespace Orvex {

using engine::XmlDocument;
using engine::XmlNode;

namespace {

// "Data/a" becomes "Data/a.xml" in the Resources folder below the data folder.
std::string FileOf(const std::string& filePath) {
    return engine::files::DataFolder() + "/Resources/" + filePath + ".xml";
}

XmlDocument Read(const std::string& file) {
    auto text = engine::files::ReadText(file);
    if (!text) throw std::runtime_error("There is no file " + file);
    return XmlDocument::Parse(*text);
}

void Write(const std::string& file, const XmlDocument& document) {
    if (!engine::files::WriteText(file, document.Text()))
        throw std::runtime_error("The file can't be written: " + file);
}

// Nodes refer into the document, so removing them changes it even through a const reference.
void RemoveRows(const XmlDocument& document) {
    for (XmlNode& row : document.Find("root").Children()) row.Remove();
}

}  // namespace

bool CustomXML::OpenXml(const std::string& filePath, bool bDecode) {
    auto asset = ABMgr::Instance().Load<engine::TextAsset>(filePath);
    if (!asset) {
        LogMgr::Log("Error  加载XML 失败: {0}", filePath);
        return false;
    }
    engine::Bytes bytes = bDecode ? CommonTools::TextDecode(asset->Bytes()) : asset->Bytes();
    try {
        m_xmlDoc = XmlDocument::Parse(engine::AsText(bytes));
    } catch (const std::runtime_error& e) {
        LogMgr::LogError("error!  load XML   path:{0}     \n{1}", filePath, e.what());
        return false;
    }
    // Set only after parsing succeeded, so a failed open doesn't redirect SaveXml to another file.
    m_filePath = FileOf(filePath);
    return true;
}

bool CustomXML::OpenString(const std::string& text) {
    // m_filePath stays as it was, so SaveXml afterwards still targets the file that was opened
    // before.
    m_xmlDoc = XmlDocument::Parse(text);
    return true;
}

bool CustomXML::OpenXmlInEditor(const std::string& filePath) {
    m_filePath = FileOf(filePath);
    m_xmlDoc = Read(m_filePath);
    return true;
}

bool CustomXML::CreateXml(const std::string& filePath) {
    LogMgr::Log("filepath={0}", filePath);
    // The path is used as given, with no folder or extension added as FileOf does. An existing
    // file is never overwritten.
    if (engine::files::Exists(filePath)) {
        LogMgr::Log("filPath is exist!");
        return false;
    }
    Write(filePath, XmlDocument::Make("root"));
    return true;
}

bool CustomXML::RemoveAll(const std::string& filePath) {
    if (!engine::files::Exists(filePath)) return false;
    XmlDocument document = Read(filePath);
    RemoveRows(document);
    Write(filePath, document);
    return true;
}

void CustomXML::RemoveAllChild() { RemoveRows(m_xmlDoc); }

void CustomXML::RemoveElementsByAttrib(const std::string& attribName, const std::string& attribValue) {
    // ReadAll returns a vector of its own, so removing rows doesn't disturb the loop.
    for (XmlNode& row : ReadAll())
        if (row.Attribute(attribName) == attribValue) row.Remove();
}

void CustomXML::SaveXml() const { Write(m_filePath, m_xmlDoc); }

bool CustomXmlData::OpenXmlInEditor(const std::string& filePath) {
    // Unlike FileOf, this adds neither a separator nor the Resources folder; filePath has to bring
    // what it needs of them.
    m_filePath = engine::files::DataFolder() + filePath + ".xml";
    m_xmlDoc = Read(m_filePath);
    return true;
}

XmlNode CustomXmlData::GetChildNodeByNameAndAttrib(const XmlNode& parentNode, const std::string& nodeName,
                                                   const std::string& attribName, const std::string& attribValue) {
    for (XmlNode& node : parentNode.FindAll(nodeName))
        if (node.Attribute(attribName) == attribValue) return node;
    return {};
}

}  // namespace Orvex
