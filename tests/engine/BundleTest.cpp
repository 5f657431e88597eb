/*
 * Writes bundles into a folder of the test, opens them and checks what their assets are called,
 * where references lead and how long things live. A Sign holds a reference to a text, so reading
 * the text on a loaded sign tells which bundle or built-in file it came from. The current
 * Resources are shared by the bundles and the built-in content, and the fixture sets their folder
 * and registers Sign before a template can ask for either.
 */
#include "engine/resource/Bundle.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Sign : Component {
    AssetPtr<TextAsset> text;
    // The templates below use this name as the type and "text" as the key of the reference.
    static void Describe(TypeBuilder<Sign>& type) { type.Name("Sign").Field<&Sign::text>(); }
};

Bytes Text(std::string_view text) { return Bytes(text.begin(), text.end()); }
std::string TextOf(const AssetPtr<TextAsset>& asset) { return asset ? std::string(AsText(asset->Bytes())) : "none"; }

class BundleTest : public testing::Test, public TestWorld {
protected:
    void SetUp() override {
        Resources::Current().SetFolder(dataFolder.Path("content"));
        files::WriteText(dataFolder.Path("content/Data/Built.txt"), "built in");
        RegisterTypes<Sign>();
    }
    std::shared_ptr<Bundle> Open(const std::string& name, std::vector<BundleFile> files, bool isScene = false) {
        files::Write(dataFolder.Path(name), MakeBundle(std::move(files), isScene), false);
        return Bundle::Open(dataFolder.Path(name));
    }
    static BundleFile SignFor(const std::string& path, const std::string& text) {
        // The text goes into the JSON as it is, so it must not contain quotes or backslashes. It
        // is a path without an ending.
        return {path, Text(R"({"name": "S", "components": [{"type": "Sign", "text": ")" + text + R"("}]})")};
    }
    static std::string TextOnSign(const AssetPtr<Template>& sign) {
        return sign ? TextOf(sign->Root().Get<Sign>()->text) : "no sign";
    }
};

}  // namespace

TEST_F(BundleTest, AssetsAreListedInOrderAndTakenByNameAndKind) {
    auto bundle = Open("ui", {{"UI/HPBar.json", Text(R"({"name": "Bar"})")},
                              {"UI/HPBar.txt", Text("about the bar")},
                              {"UI/buffer.bin", Text("only for others"), false},
                              {"UI/v1.2/Icon", Text("icon")}});
    ASSERT_TRUE(bundle) << log.All();
    // Names are in lower case and without their ending, so the two files for the bar share one,
    // and the requested kind decides between them. The dot in "v1.2" belongs to a folder and cuts
    // nothing off. The file marked false isn't listed.
    EXPECT_EQ(bundle->AssetNames(), (std::vector<std::string>{"ui/hpbar", "ui/v1.2/icon"}));
    EXPECT_FALSE(bundle->IsScene());
    auto bar = bundle->Load<Template>("ui/hpbar");
    ASSERT_TRUE(bar);
    EXPECT_EQ(bar->Root().Name(), "Bar");
    // Another spelling gives the very same object, not a second copy.
    EXPECT_EQ(bundle->Load<Template>("UI/HPBar"), bar);
    EXPECT_EQ(TextOf(bundle->Load<TextAsset>("ui/hpbar")), "about the bar");
    EXPECT_EQ(TextOf(bundle->Load<TextAsset>("ui/v1.2/icon")), "icon");
    EXPECT_FALSE(bundle->Load<Template>("ui/v1.2/icon"));
    // The path is part of the name.
    EXPECT_FALSE(bundle->Load<TextAsset>("hpbar"));
}

TEST_F(BundleTest, ReferencesLeadToOpenBundlesAndBuiltInResources) {
    // Each needs the other.
    auto first = Open("a", {SignFor("A/Sign.json", "B/Text"), {"A/Text.txt", Text("a's text")}});
    EXPECT_EQ(TextOnSign(first->Load<Template>("a/sign")), "none");
    // The sign was loaded while "b" was closed, and its reference stays empty. Closing the bundle
    // lets go of that sign, so that opening it again reads a new one.
    first = nullptr;
    first = Bundle::Open(dataFolder.Path("a"));
    auto second = Open(
        "b", {SignFor("B/Sign.json", "A/Text"), {"B/Text.txt", Text("b's text")}, SignFor("B/In.json", "Data/Built")});
    // References are looked up when the sign is loaded, not when its bundle is opened: "a" was
    // opened before "b", and its sign still finds the text there.
    EXPECT_EQ(TextOnSign(first->Load<Template>("a/sign")), "b's text");
    EXPECT_EQ(TextOnSign(second->Load<Template>("b/sign")), "a's text");
    EXPECT_EQ(TextOnSign(second->Load<Template>("b/in")), "built in");
}

TEST_F(BundleTest, TakenAssetsOutliveTheirBundle) {
    auto bundle = Open("a", {SignFor("Sign.json", "Text"), {"Text.txt", Text("text")}, {"Other.txt", Text("other")}});
    auto sign = bundle->Load<Template>("sign");
    std::weak_ptr<Asset> other = bundle->Load<TextAsset>("other");
    Resources::Current().UnloadUnused();
    // Held by nothing but the bundle, the text goes with UnloadUnused. Loaded again, it goes when
    // the bundle does.
    EXPECT_TRUE(other.expired());
    other = bundle->Load<TextAsset>("other");
    bundle.reset();
    EXPECT_TRUE(other.expired());
    EXPECT_EQ(TextOnSign(sign), "text");
    // The copy has its own hold on the text and keeps it when the template is gone.
    SceneObject& copy = Instantiate(sign->Root());
    sign.reset();
    EXPECT_EQ(TextOf(copy.Get<Sign>()->text), "text");
}

TEST_F(BundleTest, ManyThreadsReadAtOnceAlsoWhenTheFileWasReplaced) {
    const Bytes music(3000000, 7);  // takes long to unpack
    auto bundle = Open("a", {{"Music.bytes", music}, {"Small.txt", Text("small")}});
    std::atomic<int> wrong = 0;
    auto read = [&](const std::string& file, const Bytes& expected) {
        // The counter is atomic because seven threads add to it, the main one included.
        for (int i = 0; i < 20; ++i) wrong += bundle->Read(file) != expected;
    };
    std::vector<std::thread> threads;
    // `i` is copied, since the loop changes it while the threads start; the rest is taken by
    // reference and outlives them, as they are joined below.
    for (int i = 0; i < 6; ++i)
        threads.emplace_back([&, i] { i % 2 ? read("music.bytes", music) : read("Small.txt", Text("small")); });
    // The threads are still reading. The open bundle must go on giving the old contents, and just
    // a new Open sees the new ones.
    files::Write(dataFolder.Path("a"), MakeBundle({{"Small.txt", Text("new")}}), false);
    read("Small.txt", Text("small"));
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(wrong, 0);
    EXPECT_EQ(TextOf(Bundle::Open(dataFolder.Path("a"))->Load<TextAsset>("small")), "new");
}

TEST_F(BundleTest, WhatIsPackedAlreadyIsStoredAsItIs) {
    // Ten thousand equal bytes pack to almost nothing, so the size shows whether packing was
    // tried. The contents are the same for all files, so the ending decides, in capitals too.
    const Bytes same(10000, 'a');
    for (const char* file : {"Skin.png", "Skin.JPG", "Theme.ogg", "Theme.opus", "Theme.flac"})
        EXPECT_GT(MakeBundle({{file, same}}).size(), 10000u) << file;
    for (const char* file : {"Step.wav", "Text.txt"}) EXPECT_LT(MakeBundle({{file, same}}).size(), 1000u) << file;
}

TEST_F(BundleTest, AnOpenScenesBundleGivesItsScene) {
    files::WriteText(dataFolder.Path("content/Scenes/SceneRole.json"), R"({"objects": [{"name": "BuiltIn"}]})");
    auto bundle =
        Open("role.scene", {{"Scene/allMap/SceneRole.json", Text(R"({"objects": [{"name": "Role"}]})")}}, true);
    EXPECT_TRUE(bundle->IsScene());
    EXPECT_TRUE(Resources::Current().LoadScene("SceneRole"));
    bundle.reset();  // the scene was asked for while it was open
    Frame();
    EXPECT_TRUE(world.Find("Role")) << log.All();
    EXPECT_EQ(world.SceneName(), "SceneRole");
    // With the bundle closed, the same call leads to the built-in scene.
    Resources::Current().LoadScene("SceneRole");
    Frame();
    EXPECT_TRUE(world.Find("BuiltIn"));
}

TEST_F(BundleTest, WhatIsNoBundleDoesNotOpen) {
    EXPECT_FALSE(Bundle::Open(dataFolder.Path("missing")));
    files::WriteText(dataFolder.Path("text"), "no bundle");
    EXPECT_FALSE(Bundle::Open(dataFolder.Path("text")));
    ZipWriter zip;
    zip.Add("file", Text("no manifest"));
    files::Write(dataFolder.Path("zip"), zip.Finish());
    EXPECT_FALSE(Bundle::Open(dataFolder.Path("zip")));
    EXPECT_EQ(log.Count({"can't be opened"}), 3) << log.All();
    // Names are compared without regard to case, so these two would be one asset.
    EXPECT_THROW(MakeBundle({{"a.txt", {}}, {"A.txt", {}}}), std::runtime_error);
}
