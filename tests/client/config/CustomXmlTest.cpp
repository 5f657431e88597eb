/*
 * Checks how XML documents are opened, read, edited and written back. Reading goes through
 * OpenXml, which reports failure by its result and the log, while OpenXmlInEditor works on files
 * and throws when there is none. Edits stay in the object until SaveXml, so the tests open the
 * file again to see them.
 */
#include <gtest/gtest.h>

#include "client/config/CustomXML.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

class CustomXmlTest : public testing::Test, public ClientWorld {};

}  // namespace

TEST_F(CustomXmlTest, OnlyReadableDocumentsReplaceTheOneHeld) {
    Put("Data/Good.xml", "<root><!-- a remark --><row id='1'><part/></row><row id='2'/></root>");
    Put("Data/Bad.xml", "<root><row></root>");
    Put("Data/Other.xml", "<top><row/></top>");
    CustomXML xml;
    EXPECT_TRUE(xml.ReadAll().empty());
    EXPECT_TRUE(xml.OpenXml("Data/Good", true));
    EXPECT_FALSE(xml.OpenXml("Data/Bad", true));
    EXPECT_FALSE(xml.OpenXml("Data/None", true));
    // Two failed attempts later the rows of Good are still there. The remark between them is not
    // counted as a row.
    EXPECT_EQ(xml.ReadAll().size(), 2u);
    // The path starts below the outer element, so a nested part is found only together with its
    // row.
    EXPECT_TRUE(xml.ReadNode("row/part"));
    EXPECT_FALSE(xml.ReadNode("part"));
    EXPECT_EQ(log.Count({"error!  load XML   path:Data/Bad     \n"}), 1) << log.All();
    EXPECT_EQ(log.Count({"Error  加载XML 失败: Data/None"}), 1);
    EXPECT_TRUE(xml.OpenXml("Data/Other", true));
    // Other is well-formed and replaces Good, but its outer element is top instead of root and it
    // yields no rows.
    EXPECT_TRUE(xml.ReadAll().empty());
}

TEST_F(CustomXmlTest, RowsAreEditedInFiles) {
    std::string file = data.Path("Resources/Data/Edited.xml");
    EXPECT_TRUE(CustomXML::CreateXml(file));
    // An existing file is not overwritten.
    EXPECT_FALSE(CustomXML::CreateXml(file));
    CustomXML xml;
    xml.OpenXmlInEditor("Data/Edited");
    // Ids are compared as text: removing "3" takes both rows with it and leaves "03" and "4".
    for (const char* id : {"3", "03", "3", "4"}) {
        engine::XmlNode row = xml.GetEmptyElement("row");
        row.SetAttribute("id", id);
        xml.InsertElement(row);
    }
    xml.RemoveElementsByAttrib("id", "3");
    xml.SaveXml();
    CustomXML again;
    again.OpenXmlInEditor("Data/Edited");
    ASSERT_EQ(again.ReadAll().size(), 2u);
    EXPECT_EQ(again.ReadAll()[0].Attribute("id"), "03");
    EXPECT_TRUE(CustomXML::RemoveAll(file));
    // RemoveAll changed the file, not this object, so it has to be opened again.
    again.OpenXmlInEditor("Data/Edited");
    EXPECT_TRUE(again.ReadAll().empty());
    EXPECT_FALSE(CustomXML::RemoveAll(data.Path("none.xml")));
    EXPECT_THROW(again.OpenXmlInEditor("none"), std::runtime_error);
}

TEST_F(CustomXmlTest, SceneDescriptionsAreReadByPath) {
    engine::files::WriteText(
        data.Path("/scene.xml"),
        "<NXUSTREAM2><NxuPhysicsCollection><NxSceneDesc><NxActorDesc id='a'><name>box</name></NxActorDesc>"
        "<NxActorDesc id='b'/><NxD6JointDesc/></NxSceneDesc></NxuPhysicsCollection></NXUSTREAM2>");
    CustomXmlData scene;
    // With a leading slash the path starts at the data folder itself, whereas Data/Edited above
    // lies in its Resources folder.
    scene.OpenXmlInEditor("/scene");
    EXPECT_EQ(scene.ReadActorDescs().size(), 2u);
    EXPECT_EQ(scene.ReadJointDescs().size(), 1u);
    engine::XmlNode actor = CustomXmlData::GetChildNodeByNameAndAttrib(scene.ReadSceneDesc(), "NxActorDesc", "id", "a");
    EXPECT_EQ(CustomXmlData::GetChildNodeInnerText(actor, "name"), "box");
    EXPECT_EQ(CustomXmlData::GetChildElementAttribValue(scene.ReadSceneDesc(), "NxActorDesc", "id"), "a");
    EXPECT_FALSE(CustomXmlData::GetSingleChildNode(actor, "none"));
}
