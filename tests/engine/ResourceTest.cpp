/*
 * Checks how assets, templates and scenes are loaded by path, shared, remembered and unloaded. A
 * test writes small files with Put, loads them through Resources, and looks at the result, the
 * number of reads and the log. Results are remembered, failures included, so a file changed on
 * disk isn't seen until UnloadUnused has run. Delayed loads call back in a later frame, which the
 * tests reach with Frame or RunUntil.
 */
#include "engine/resource/Resources.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Note : Asset {
    Note(std::string name, std::string text) : Asset(std::move(name)), text(std::move(text)) {}
    std::string text;
};

struct Reader : Component {
    AssetPtr<Note> note;
    static void Describe(TypeBuilder<Reader>& type) { type.Name("Reader").Field<&Reader::note>(); }
};

// Refers to a template through a component's field, a second way to chain files beside children.
struct Holder : Component {
    AssetPtr<Template> held;
    static void Describe(TypeBuilder<Holder>& type) { type.Name("Holder").Field<&Holder::held>(); }
};

class ResourceTest : public testing::Test, public TestWorld {
protected:
    void SetUp() override {
        resources.SetFolder(dataFolder.Path("content"));
        // Counts before the check for emptiness, so a damaged file counts as read. In a path such
        // as Data/Up:note the part behind the colon picks the text from its first occurrence on:
        // "a note" gives "note". A part that the text lacks makes substr throw, since find returns
        // npos.
        resources.AddKind<Note>({".note", ".txt"}, [this](const AssetFile& file) {
            ++reads;
            const std::string& path = file.path;
            Bytes bytes = file.Bytes();
            if (bytes.empty()) throw std::runtime_error("an empty note");
            std::string text(bytes.begin(), bytes.end());
            size_t colon = path.find(':');
            return std::make_shared<Note>(
                path, colon == std::string::npos ? text : text.substr(text.find(path.substr(colon + 1))));
        });
        RegisterTypes<Reader, Holder>();
    }
    // The name is simply appended, so "../" writes beside the content folder, which the test of
    // misses uses.
    void Put(const std::string& file, std::string_view text) {
        files::Write(dataFolder.Path("content/" + file), AsBytes(text), false);
    }

    Resources& resources = Resources::Current();
    int reads = 0;
};

}  // namespace

TEST_F(ResourceTest, TheKindDecidesTheFileAndWhatItGivesIsShared) {
    Put("Data/Up.txt", "text");
    Put("Data/Up.note", "a note");
    auto note = resources.Load<Note>("Data/Up");
    ASSERT_TRUE(note);
    EXPECT_EQ(note->text, "a note");
    EXPECT_EQ(resources.Load<Note>("Data/Up"), note);
    auto text = resources.Load<TextAsset>("Data/Up");
    ASSERT_TRUE(text);
    // Each reader may change its copy in place.
    auto bytes = text->Bytes();
    bytes[0] = 'n';
    EXPECT_EQ(text->Bytes()[0], 't');
    EXPECT_EQ(resources.Load<Note>("Data/Up:note")->text, "note");
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(ResourceTest, MissesAreRememberedInSilenceAndDamageIsToldOnce) {
    Put("damaged.note", "");
    Put("../outside.note", "secret");
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(resources.Load<Note>("missing"));
        EXPECT_FALSE(resources.Load<Note>("damaged"));
        EXPECT_FALSE(resources.Load<Note>("../outside"));
    }
    // The file exists now, but the miss is remembered. The one read was of the damaged file: the
    // second round didn't try it again, and the path outside the folder was never opened.
    Put("missing.note", "too late");
    EXPECT_FALSE(resources.Load<Note>("missing"));
    EXPECT_EQ(reads, 1);
    EXPECT_EQ(log.Count({"damaged.note", "an empty note"}), 1);
    EXPECT_EQ(log.lines.size(), 1u) << log.All();
}

TEST_F(ResourceTest, WhatLacksADamagedPartIsMadeAnewOnceThatIsWhole) {
    Put("part.note", "");
    Put("door.json", R"({"name": "Door", "components": [{"type": "Reader", "note": "part"}]})");
    Put("house.json", R"({"name": "House", "children": [{"name": "Door", "template": "door"}]})");
    auto held = resources.Load<Template>("house");
    Put("part.note", "whole");
    EXPECT_EQ(resources.Load<Template>("house"), held);
    // Forgets the failed note and also the house built without it, although held still keeps that
    // one alive. The whole house loaded next survives the same call, because it lacks nothing and
    // is held.
    resources.UnloadUnused();
    auto house = resources.Load<Template>("house");
    ASSERT_TRUE(house);
    AssetPtr<Note> note = house->Root().GetFirstInTree<Reader>(true)->note;
    ASSERT_TRUE(note);
    EXPECT_EQ(note->text, "whole");
    resources.UnloadUnused();
    EXPECT_EQ(resources.Load<Template>("house"), house);
}

TEST_F(ResourceTest, WhatNobodyHoldsStaysUntilItIsUnloaded) {
    Put("held.note", "held");
    Put("free.note", "free");
    Put("door.json", R"({"name": "Door", "components": [{"type": "Reader", "note": "free"}]})");
    auto held = resources.Load<Note>("held");
    // Nobody keeps the result, so the cache alone holds the template, and the template holds the
    // note. The load of "free" below shares that note and reads nothing.
    resources.Load<Template>("door");
    resources.Load<Note>("free");
    EXPECT_EQ(reads, 2);
    resources.UnloadUnused();
    EXPECT_EQ(resources.Load<Note>("held"), held);
    EXPECT_EQ(reads, 2);
    // The template went, and with it the last that held the note.
    EXPECT_TRUE(resources.Load<Note>("free"));
    EXPECT_EQ(reads, 3);
}

// The chain a, b, a is cut at the second a: its node B/A is there, and the log tells why it has no
// content.
TEST_F(ResourceTest, ATemplateThatHoldsItselfIsBuiltWithoutIt) {
    Put("a.json", R"({"name": "A", "children": [{"name": "B", "template": "b"}]})");
    Put("b.json", R"({"name": "B", "children": [{"name": "A", "template": "a"}]})");
    auto a = resources.Load<Template>("a");
    ASSERT_TRUE(a);
    EXPECT_TRUE(a->Root().GetNode().FindChild("B/A"));
    EXPECT_TRUE(log.Has("refers to itself"));
}

TEST_F(ResourceTest, AFileMayNeedTheNextOnlySoOften) {
    // Each file needs the next, once through a child's template and once through a component's
    // field. No file refers back, so it is the depth that stops the chain. The first template
    // still loads, with one log line for the whole chain.
    for (int i = 0; i < 50; ++i) {
        const std::string own = std::to_string(i), next = std::to_string(i + 1);
        Put("parts" + own + ".json", R"({"children": [{"template": "parts)" + next + R"("}]})");
        Put("links" + own + ".json", R"({"components": [{"type": "Holder", "held": "links)" + next + R"("}]})");
    }
    for (const std::string kind : {"parts", "links"}) {
        EXPECT_TRUE(resources.Load<Template>(kind + "0"));
        EXPECT_EQ(log.Count({kind, "nested too deeply"}), 1) << log.All();
    }
}

TEST_F(ResourceTest, LaterLoadsAlwaysCallBackAndMayLoadAgain) {
    Put("one.note", "1");
    std::string trace;
    auto load = resources.LoadLater(
        "one", typeid(Note), {&resources, [&](AssetPtr<Asset> asset) {
                                  trace += asset ? "one " : "none ";
                                  resources.LoadLater("two", typeid(Note), {&resources, [&](AssetPtr<Asset> more) {
                                                                                trace += more ? "two " : "none ";
                                                                            }});
                                  // Thrown after the nested load was asked for. The next receiver
                                  // must still be called and the nested load must still answer,
                                  // hence "again " and "none " in the trace.
                                  throw std::runtime_error("a faulty receiver");
                              }});
    resources.LoadLater("one", typeid(Note), {&resources, [&](AssetPtr<Asset>) { trace += "again "; }});
    SceneObject& receiver = SceneObject::Create("receiver");
    resources.LoadLater("one", typeid(Note), {&receiver, [&](AssetPtr<Asset>) { trace += "gone "; }});
    // A receiver that is gone is passed over, so "gone " never shows up.
    DestroyNow(receiver);
    // No callback may run inside LoadLater itself, or a caller would be called before it has the
    // handle.
    EXPECT_EQ(trace, "");
    Frame();
    EXPECT_TRUE(load->done);
    // A slow machine may need a frame more for each.
    EXPECT_TRUE(RunUntil([&] { return trace == "one again none "; })) << trace;
    EXPECT_TRUE(log.Has("a faulty receiver"));
}

// Needs two worlds one after the other, so it doesn't use the fixture, which brings its own. The
// first ends when the lambda returns, before a frame has run; the handle outlives it and stays
// undone.
TEST(ResourceWorldTest, AWorldThatIsGoneIsNotCalledInto) {
    bool called = false;
    auto load = [&] {
        TestWorld world;
        Resources& resources = Resources::Current();
        return resources.LoadLater("x", typeid(TextAsset), {&resources, [&](AssetPtr<Asset>) { called = true; }});
    }();
    TestWorld next;
    next.Pass(0.1f);
    EXPECT_FALSE(called);
    EXPECT_FALSE(load->done);
}

TEST_F(ResourceTest, ASceneIsDoneWhenItsObjectsCanBeFound) {
    Put("Scenes/One.json", R"({"objects": [{"name": "Door"}]})");
    Put("Scenes/Two.json", R"({"objects": [{"name": "Gate"}]})");
    EXPECT_FALSE(resources.LoadScene("None"));
    // A scene that doesn't exist fails at once, without waiting for a frame.
    EXPECT_TRUE(resources.LoadSceneLater("None")->failed);
    auto one = resources.LoadSceneLater("One"), two = resources.LoadSceneLater("Two");
    // Only the last one comes.
    EXPECT_TRUE(one->done && one->failed);
    EXPECT_FALSE(two->done);
    ASSERT_TRUE(RunUntil([&] { return two->done; }));
    EXPECT_FALSE(two->failed);
    EXPECT_TRUE(world.Find("Gate"));
    EXPECT_EQ(world.SceneName(), "Two");
    // Still waiting when LoadScene asks for One. It must be marked as failed and dropped, or Two
    // would replace One in a later frame.
    two = resources.LoadSceneLater("Two");
    EXPECT_TRUE(resources.LoadScene("One"));
    EXPECT_TRUE(two->failed);
    Frame();
    EXPECT_TRUE(world.Find("Door"));
}
