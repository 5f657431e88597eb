/*
 * Draws a square with a material and reads one pixel back to see which settings took effect. A
 * test builds a shader from text or files, wraps it in a material, puts that on the square, then
 * changes one setting at a time and compares the color after each. Values can come from the
 * renderer, the material, the shader's defaults or the shared ShaderGlobals. The log is the second
 * witness: it shows that faults are told, and how often.
 */
#include <gtest/gtest.h>

#include "engine/io/Files.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestFolder.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

// Colors are packed as red, green, blue, alpha from the highest byte down, so 0x0000FFFF is blue
// with full alpha. Where nothing is drawn a pixel reads 0x000000FF.
constexpr uint32_t isRed = 0xFF0000FF, isGreen = 0x00FF00FF, isBlue = 0x0000FFFF, isWhite = 0xFFFFFFFF;

class MaterialTest : public testing::Test, public TestPicture {
protected:
    uint32_t Shown() {
        Frame();
        return At(32, 32);
    }
    // Makes a shader from its text, without a file. The name Test is what the log lines about
    // faulty code are counted by.
    static AssetPtr<Shader> Code(std::string code) {
        auto shader = std::make_shared<Shader>("Test");
        shader->code = std::move(code);
        return shader;
    }
};

}  // namespace

TEST_F(MaterialTest, AValueComesFromTheRendererThenTheMaterialThenItsShaderThenAll) {
    AddCamera();
    auto shader = Code("uniform vec4 _Mark;\nvec4 Surface(Point p) { return _Mark; }");
    auto& square = AddSquare({0, 0, 5}, 4, {});
    square.SetMaterial(Material::Make(shader));
    auto& globals = ShaderGlobals::Current();
    // The weakest source is set first and stays set, so each later color has to win over the ones
    // before it.
    globals.SetColor("_Mark", {1, 0, 0, 1});
    EXPECT_EQ(Shown(), isRed) << log.All();
    shader->defaults.SetColor("_Mark", {0, 1, 0, 1});
    EXPECT_EQ(Shown(), isGreen);
    square.GetMaterial()->SetColor("_Mark", {0, 0, 1, 1});
    EXPECT_EQ(Shown(), isBlue);
    PropertyId mark("_Mark");
    square.values.SetColor(mark, {1, 1, 1, 1});
    EXPECT_EQ(Shown(), isWhite);
    // Takes back just the renderer's own values; blue returns because the material still holds it.
    square.values.Clear();
    EXPECT_EQ(Shown(), isBlue);
}

TEST_F(MaterialTest, KeywordsOfTheMaterialAndOfAllChooseTheCode) {
    AddCamera();
    auto& square = AddSquare({0, 0, 5}, 4, {});
    square.SetMaterial(Material::Make(Code(R"(vec4 Surface(Point p) {
        vec4 color = vec4(0, 0, 1, 1);
    #ifdef MASK_ON
        color.r = 1.0;
    #endif
    #ifdef DISTORT_OFF
        color.g = 1.0;
    #endif
        return color;
    })")));
    auto& globals = ShaderGlobals::Current();
    EXPECT_EQ(Shown(), isBlue) << log.All();
    square.GetMaterial()->SetKeyword("MASK_ON", true);
    // MASK_ON adds red to the blue, which gives 0xFF00FF; DISTORT_OFF then adds the green that
    // makes it white.
    EXPECT_EQ(Shown(), 0xFF00FFFFu);
    globals.SetKeyword("DISTORT_OFF", true);
    EXPECT_EQ(Shown(), isWhite);
    square.GetMaterial()->SetKeyword("MASK_ON", false);
    globals.SetKeyword("DISTORT_OFF", false);
    EXPECT_EQ(Shown(), isBlue);
}

TEST_F(MaterialTest, ReadsWhatItsShaderSaysWhereItSaysNothing) {
    auto shader = Code("uniform float _Used;");
    shader->state.queue = 2200;
    shader->tags["RenderType"] = "Opaque";
    shader->defaults.SetFloat("_offect", 0.5f);
    auto material = Material::Make(shader);
    EXPECT_EQ(material->Queue(), 2200);
    EXPECT_EQ(material->Tag("RenderType"), "Opaque");
    EXPECT_EQ(material->GetFloat("_offect"), 0.5f);
    // Three ways to have a property: a default of the shader, a uniform in its code, and _Color,
    // which this shader names nowhere.
    EXPECT_TRUE(material->HasProperty("_offect") && material->HasProperty("_Used") && material->HasProperty("_Color"));
    EXPECT_FALSE(material->HasProperty("_TintColor"));
    EXPECT_EQ(material->GetColor(), Color());
    EXPECT_EQ(material->MainTextureScale(), Vec2(1));

    auto copy = material->Copy();
    copy->SetQueue(3001);
    copy->SetTag("RenderType", "Transparent");
    copy->SetFloat("_offect", 0.9f);
    copy->SetMainTextureOffset({0.25f, 0.5f});
    EXPECT_EQ(copy->MainTextureScale(), Vec2(1));
    EXPECT_EQ(material->Queue(), 2200);
    EXPECT_EQ(material->Tag("RenderType"), "Opaque");
    EXPECT_EQ(material->GetFloat("_offect"), 0.5f);
    EXPECT_EQ(material->MainTextureOffset(), Vec2(0));
    // A queue of -1 drops the copy's own value, so the shader's 2200 counts again.
    copy->SetQueue(-1);
    EXPECT_EQ(copy->Queue(), 2200);
}

TEST_F(MaterialTest, WhatIsMissingOrWrongIsToldOnceAndStillSeen) {
    AddCamera();
    auto& square = AddSquare({0, 0, 5}, 4, {});
    for (int i = 0; i < 3; ++i) square.SetMaterial(Material::Make("Nobody/Has This"));
    EXPECT_EQ(log.Count({"Nobody/Has This"}), 1);
    EXPECT_FALSE(Shader::Find("Nobody/Has This"));
    square.GetMaterial()->SetColor({0, 0, 1, 1});
    // The mask keeps blue and alpha. With full alpha, 0xFF would mean no blue at all, so any other
    // value shows that the color set above reached the picture.
    EXPECT_NE(Shown() & isBlue, 0xFFu) << "the standard look";

    // A code's faults are told once in a process, however often the test runs in it.
    static int round = 0;
    square.SetMaterial(
        Material::Make(Code("vec4 Surface(Point p) { return nonsense" + std::to_string(++round) + "; }")));
    square.GetMaterial()->SetColor({0, 0, 1, 1});
    // Shown draws once more, so the faulty code is used for two frames and must still give a
    // single line in the log.
    Frame();
    EXPECT_NE(Shown() & isBlue, 0xFFu);
    EXPECT_EQ(log.Count({"shader Test", "nonsense"}), 1) << log.All();

    square.GetMaterial()->SetShader(nullptr);
    EXPECT_EQ(Shown(), 0xFFu) << "nothing is drawn without a shader";
}

TEST_F(MaterialTest, ShadersAndMaterialsComeFromFiles) {
    TestFolder folder;
    Resources::Current().SetFolder(folder.Path());
    // Game/Simple names no code and is still found; Game/Wrong has an unknown blend and is refused
    // with a line in the log.
    files::WriteText(folder.Path("Shaders/Shaders.json"), R"({
        "Game/Marked": {"code": "Marked", "blend": "add", "detail": 600, "values": {"_Mark": [0, 1, 0]}},
        "Game/Simple": {}, "Game/Wrong": {"blend": "sideways"}})");
    files::WriteText(folder.Path("Shaders/Marked.glsl"),
                     "uniform vec4 _Mark;\nvec4 Surface(Point p) { return _Mark; }");
    files::WriteText(
        folder.Path("Material/Leaf.material"),
        R"({"shader": "Game/Marked", "queue": 2999, "keywords": ["MASK_ON"], "values": {"_MainTex": "None"}})");
    auto leaf = Resources::Current().Load<Material>("Material/Leaf");
    ASSERT_TRUE(leaf) << log.All();
    EXPECT_EQ(leaf->GetShader()->name, "Game/Marked");
    EXPECT_EQ(leaf->Queue(), 2999);
    // Neither file sets this tag; Game/Marked blends by adding and counts as transparent.
    EXPECT_EQ(leaf->Tag("RenderType"), "Transparent");
    EXPECT_TRUE(leaf->HasKeyword("MASK_ON"));
    EXPECT_TRUE(Shader::Find("Game/Simple"));
    EXPECT_FALSE(Shader::Find("Game/Wrong"));
    EXPECT_TRUE(log.Has("Game/Wrong") && log.Has("sideways")) << log.All();
    EXPECT_EQ(log.Count({"Material/Leaf", "texture None"}), 1);

    AddCamera();
    AddSquare({0, 0, 5}, 4, {}).SetMaterial(leaf);
    EXPECT_EQ(Shown(), isGreen);
    // Game/Marked asks for detail 600, which is above the new limit of 500, so its green must no
    // longer appear.
    ShaderGlobals::Current().SetDetailLimit(500);
    EXPECT_NE(Shown(), isGreen);
}

TEST_F(MaterialTest, TheGamesOwnShadersWork) {
    AddCamera();
    auto& square = AddSquare({0, 0, 5}, 4, {});
    for (const char* name : {"QelmMobile/Character", "QelmMobile/CharacterAlpha", "TolvMobile/Character",
                             "YY/VNContour", "Vorn/VNContour", "VertexColor", "Transparent/Diffuse",
                             "Legacy Shaders/Transparent/Diffuse", "Legacy Shaders/Transparent/Cutout/Diffuse",
                             "UI/Grey", "UI/Target", "Effect/Blended", "Effect/Additive", "Effect/Charge"}) {
        ASSERT_TRUE(Shader::Find(name)) << name;
        square.SetMaterial(Material::Make(name));
        Frame();
        // The square turns its front to the camera: a shader with backSides set must leave the
        // background's 0xFF there, and one without it must cover it.
        EXPECT_EQ(At(32, 32) == 0xFF, Shader::Find(name)->state.backSides) << name;
    }
    square.SetMaterial(Material::Make("QelmMobile/CharacterAlpha"));
    square.GetMaterial()->SetFloat("_BodyAlpha", 0);
    EXPECT_EQ(Shown(), 0xFFu);
    square.SetMaterial(Material::Make("UI/Target"));
    square.GetMaterial()->SetColor({1, 1, 1, 0});
    EXPECT_EQ(Shown(), 0xFFu) << "it fades";
    // With these values the fog covers the square in full, so the pixel shows the fog's blue and
    // nothing of the shader's own color.
    ShaderGlobals::Current().SetKeyword("_FOG_ON", true);
    ShaderGlobals::Current().SetVector("_FogParam", {0, -1, 1, 2});
    ShaderGlobals::Current().SetColor("_DistanceFogColor", {0, 0, 1, 1});
    square.SetMaterial(Material::Make("QelmMobile/Character"));
    EXPECT_EQ(Shown(), isBlue);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}
