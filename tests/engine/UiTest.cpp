#include "engine/ui/Ui.h"

#include <gtest/gtest.h>

#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/lua/Script.h"
#include "engine/render/Picture.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/LocalTexts.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "tests/support/engine/TestUi.h"

using namespace engine;

namespace {

class UiTest : public testing::Test, public TestUi {};

struct Editor : Component {
    std::string changes, ends, submits;
    void Change(const std::string& text) { changes += text + "|"; }
    void End(const std::string& text) { ends += text + "|"; }
    void Submit(const std::string& text) { submits += text + "|"; }
};

/// Moves its graphic's triangles up, and adds one.
struct Lift : MeshModifier {
    int calls = 0;
    void ModifyMesh(std::vector<UiVertex>& mesh) override {
        ++calls;
        for (UiVertex& vertex : mesh) vertex.position.y += 100;
        mesh.insert(mesh.end(), {mesh[0], mesh[1], mesh[2]});
    }
};

}  // namespace

TEST_F(UiTest, AnInputFieldTakesTypedTextWhileItIsSelected) {
    auto& field = Add<Image>("field", {0, 0, 200, 40}).Owner().Add<InputField>();
    auto& label = Add<Text>("text", {5, 0, 190, 40}, &field.Owner());
    auto& hint = Add<Text>("hint", {5, 0, 190, 40}, &field.Owner());
    label.raycastTarget = hint.raycastTarget = false;
    field.label = label;
    field.placeholder = hint;
    auto& editor = screen->Add<Editor>();
    field.onValueChanged.Add(Delegate<void(const std::string&)>::Of<&Editor::Change>(&editor));
    field.onEndEdit.Add(Delegate<void(const std::string&)>::Of<&Editor::End>(&editor));
    field.onSubmit.Add(Delegate<void(const std::string&)>::Of<&Editor::Submit>(&editor));
    Type("lost");
    Tap({100, 20});
    Type("a검");
    Type("<b>\x01");
    EXPECT_EQ(label.text, "a검<b>");
    EXPECT_FALSE(hint.Enabled());
    for (int i = 0; i < 4; ++i) Press(Key::Backspace);
    Press(Key::Left);
    Press(Key::Delete);
    Type("剑");
    EXPECT_EQ(field.GetText(), "剑");
    EXPECT_EQ(editor.changes, "a검|a검<b>|a검<b|a검<|a검|a||剑|");
    EXPECT_EQ(editor.ends, "");
    Press(Key::Return);
    Type("late");
    EXPECT_EQ(editor.ends, "剑|");
    field.SetText("剑");
    field.SetText("");
    EXPECT_TRUE(hint.Enabled());
    EXPECT_EQ(editor.changes.substr(editor.changes.size() - 5), "剑||");
    Tap({100, 20});
    Tap({500, 500});
    EXPECT_EQ(editor.ends, "剑||");
    EXPECT_EQ(editor.submits, "剑|") << "only by Return";
}

TEST_F(UiTest, AClickPutsTheCaretBetweenTheCharacters) {
    auto& field = Add<Image>("field", {0, 0, 200, 40}).Owner().Add<InputField>();
    auto& label = Add<Text>("text", {0, 0, 200, 40}, &field.Owner());
    label.raycastTarget = false;
    field.label = label;
    field.SetText("剑MM");
    Frame();
    Tap({20 + label.GetFont()->Advance('M') * 20, 30});
    Type("|");
    EXPECT_EQ(field.GetText(), "剑M|M");
    // A line longer than the field slides along with the caret, and back when the edit ends.
    Type(std::string(50, 'M'));
    EXPECT_LT(label.GetRect().AnchoredPosition().x, -200);
    Press(Key::Home);
    EXPECT_EQ(label.GetRect().AnchoredPosition().x, 0);
    Press(Key::End);
    Press(Key::Return);
    EXPECT_EQ(label.GetRect().AnchoredPosition().x, 0);
}

TEST_F(UiTest, ALayoutGroupFollowsItsChildren) {
    auto& row = Add<LayoutGroup>("row", {0, 0, 10, 10});
    row.spacing = 5;
    row.padding = {10, 1, 20, 2};
    row.fitWidth = row.fitHeight = true;
    RectNode& size = *row.Owner().GetRect();
    SceneObject& a = Element("a", {0, 0, 30, 20}, &row.Owner());
    auto& text = Add<Text>("text", {0, 0, 0, 40}, &row.Owner());
    text.text = "wide";
    text.fitWidth = true;
    SceneObject& c = Element("c", {0, 0, 30, 20}, &row.Owner());
    Frame();
    float wide = text.PreferredWidth();
    EXPECT_NEAR(size.Size().x, 10 + 30 + 5 + wide + 5 + 30 + 20, 0.01f);
    EXPECT_EQ(size.Size().y, 43);
    EXPECT_TRUE(Approximately(a.GetRect()->WorldCorners()[1], {10, 41, 0}));
    EXPECT_NEAR(c.GetRect()->WorldCorners()[0].x, 10 + 30 + 5 + wide + 5, 0.01f);
    text.text = "wider";
    a.SetActive(false);
    Frame();
    EXPECT_NEAR(c.GetRect()->WorldCorners()[0].x, 10 + text.PreferredWidth() + 5, 0.01f);
    row.vertical = true;
    MarkLayout(*c.GetRect());
    Frame();
    EXPECT_EQ(size.Size().y, 1 + 40 + 5 + 20 + 2);
    EXPECT_TRUE(Approximately(c.GetRect()->WorldCorners()[0], {10, 1, 0}));
    row.spacing = 15;
    RebuildLayout(*screen->GetRect());
    EXPECT_EQ(size.Size().y, 1 + 40 + 15 + 20 + 2);
    row.vertical = false;
    row.perLine = 2;
    text.fitWidth = false;
    text.GetRect().SetSize({50, 40});
    a.SetActive(true);
    Frame();
    EXPECT_EQ(size.Size(), Vec2(10 + 30 + 15 + 50 + 20, 1 + 40 + 15 + 20 + 2));
    EXPECT_TRUE(Approximately(c.GetRect()->WorldCorners()[0], {10, 1, 0}));
}

TEST_F(UiTest, ModifiersChangeTheTrianglesOfTheirGraphic) {
    auto& image = Add<Image>("image", {0, 0, 10, 10});
    auto& lift = image.Owner().Add<Lift>();
    Frame();
    EXPECT_EQ(image.Mesh().size(), 9u);
    EXPECT_EQ(image.Mesh()[0].position, Vec3(0, 100, 0));
    // In the order of the components.
    auto& outline = image.Owner().Add<Outline>();
    outline.SetColor({1, 0, 0, 1});
    Frame();
    EXPECT_EQ(image.Mesh().size(), 45u);
    EXPECT_EQ(image.Mesh()[0].position, Vec3(1, 101, 0));
    EXPECT_EQ(image.Mesh()[0].color, 0xFF0000FFu);
    EXPECT_EQ(image.Mesh()[36].color, 0xFFFFFFFFu);
    lift.SetEnabled(false);
    outline.SetEnabled(false);
    Frame();
    EXPECT_EQ(image.Mesh()[0].position, Vec3(0, 0, 0));
    int calls = lift.calls;
    lift.SetEnabled(true);
    image.RebuildNow();
    EXPECT_EQ(lift.calls, calls + 1);
}

TEST_F(UiTest, AChildTakesItsParentsLayer) {
    SceneObject& original = Element("original", {5, 5, 10, 10});
    Element("inner", {0, 0, 10, 10}, &original);
    SceneObject& parent = Element("parent", {0, 0, 10, 10});
    parent.layer = 3;
    SceneObject& made = AddChild(parent.GetNode(), original);
    EXPECT_EQ(made.GetNode().Parent(), &parent.GetNode());
    EXPECT_EQ(made.GetNode().Child(0).Owner().layer, 3);
    EXPECT_EQ(made.GetNode().LocalPosition(), Vec3(0));
}

TEST_F(UiTest, AnElementOutsideOfTheUiIsReported) {
    SceneObject::Create("stone").Add<Image>();
    Frame();
    EXPECT_EQ(log.Count({"\"stone\" is no UI element"}), 1) << log.All();
}

TEST_F(UiTest, ScriptsReadAndWriteTexts) {
    lua::Environment scripts;
    scripts.OfferTypes();
    auto& text = Add<Text>("text", {0, 0, 100, 20});
    scripts.Globals().Set("text", Ref<Text>(text));
    scripts.Run("text.text = 'score ' .. 7; text.fontSize = 30; text.color = {r = 1, g = 0, b = 0, a = 0.5}", "@test",
                scripts.Globals());
    EXPECT_EQ(text.text, "score 7");
    EXPECT_EQ(text.fontSize, 30);
    EXPECT_EQ(text.color, (Color{1, 0, 0, 0.5f}));
    EXPECT_FLOAT_EQ(scripts.Run("return text.preferredWidth", "@test", scripts.Globals()).As<float>(),
                    text.PreferredWidth());
}

TEST_F(UiTest, TheShippedTemplatesMakeAPanelBeforeTheUiCamera) {
    RegisterRenderTypes();
    NameLayers({"Default", "ignore", "ground", "wall", "water", "UI", "outui"});
    auto& resources = world.Module<Resources>();
    auto copy = [&](const char* name, Node* parent = nullptr, Vec2 at = {0, 0}) -> SceneObject& {
        SceneObject& made = Instantiate(resources.Load<Template>(std::string("UI/Prefabs/") + name)->Root(), parent);
        if (parent) made.GetRect()->SetAnchoredPosition(at);
        return made;
    };
    EXPECT_TRUE(resources.Load<Font>("UI/NewFont/simhei"));
    copy("root/UIRoot3D").SetActive(false);
    if (!Picture::Current().Open({.hidden = true})) GTEST_SKIP() << log.All();

    auto& own = *copy("FlyText/FlyTextRoot").Get<Canvas>();
    own.camera = copy("root/uUIRoot").GetFirstInTree<Camera>();
    own.Owner().Add<Raycaster>();
    auto& panel = SceneObject::CreateElement("Panel", &own.GetNode()).Add<Image>();
    panel.sprite = resources.Load<Sprite>("UI/Atlas/Common:panel");
    panel.GetRect().SetSize({640, 430});
    copy("Label", &panel.GetNode(), {0, 180}).Get<Text>()->text = "Bag · 背包 · 가방";
    copy("Button", &panel.GetNode(), {160, -160});
    auto& field = *copy("Field", &panel.GetNode(), {160, 0}).Get<InputField>();
    auto& list = copy("Page", &panel.GetNode(), {-160, 0}).Add<ScrollView>();
    list.GetNode().AsRect()->SetSize({268, 300});
    list.Owner().Add<ClipRect>();
    auto& rows = SceneObject::CreateElement("Rows", &list.GetNode()).Add<LayoutGroup>();
    rows.vertical = rows.fitHeight = true;
    for (int i = 0; i < 20; ++i) copy("Row", &rows.GetNode());
    list.content = rows.GetNode().AsRect();
    panel.Owner().SetLayerOfTree(LayerIndex("UI"));
    Frame();
    Frame();
    // A button's sound is the game's.
    EXPECT_EQ(log.Count({""}), log.Count({"Orvex.UIClickSound"})) << log.All();
    EXPECT_LE(Picture::Current().LastFrame().drawCalls, 6);
    EXPECT_EQ(Picture::Current().PixelAt(875, 320), Color::FromPacked(0x0E1626FF));
    EXPECT_EQ(Picture::Current().PixelAt(900, 320), (Color{0, 0, 0, 1}));

    auto on = [&](const Component& part) { return Vec2(own.camera->WorldToScreen(part.GetNode().Position())); };
    Tap(on(field));
    Type("검");
    EXPECT_EQ(field.GetText(), "검");
    Down(on(list));
    MoveTo(on(list) + Vec2(0, 100));
    MoveTo(on(list) + Vec2(0, 120));
    EXPECT_LT(list.NormalizedPosition().y, 1);
    // To look at it: PANEL_PICTURE=panel.png build/test/engine_tests --gtest_filter=UiTest.*
    if (const char* file = std::getenv("PANEL_PICTURE")) Picture::Current().Save(file);
    NameLayers({"Default"});
}

TEST_F(UiTest, FixedTextsAreFoundByTheirKey) {
    EXPECT_EQ(LocalTexts::Find("cancel"), "取消");
    EXPECT_EQ(LocalTexts::Find("no such key"), "no such key");
    LocalTexts::Find("no such key");
    EXPECT_EQ(log.Count({"no such key"}), 1) << log.All();
}
