/*
 * Measures whether frames stay short while models and scenes are loaded in the background, and
 * checks when assets are ready, tried again or refused. A test writes its own files, starts a
 * load, runs frames until the load is done and holds the longest frame against the same load done
 * at once. Both have to start with nothing loaded, so references are dropped and unused assets
 * unloaded in between. The last test does without measuring and mixes loads, unloading and the end
 * of a world.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <ctime>

#include "engine/core/Tree.h"
#include "engine/physics/Physics.h"
#include "engine/resource/Bundle.h"
#include "tests/support/engine/LargeModel.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

class LoadingTest : public testing::Test, public TestPicture {
protected:
    LoadingTest() { resources.SetFolder(folder.Path()); }

    void Put(const std::string& file, std::string_view text) { files::WriteText(folder.Path(file), text); }
    /// What the main thread works on it, whoever else uses the machine.
    template <class Call>
    static double WorkOf(Call&& call) {
        // This clock counts the CPU time of the calling thread alone, so neither sleeping nor the
        // workers' share is included.
        auto now = [] {
            timespec time{};
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
        };
        double start = now();
        call();
        return now() - start;
    }

    /// The most that the main thread works on one frame until the load is done.
    template <class Load>
    double LongestFrame(const std::shared_ptr<Load>& load) {
        double longest = 0;
        int frames = 0;
        // With a sleep of a millisecond each, this gives up after a minute at the earliest, so a
        // load that hangs fails the test and doesn't block it.
        for (; !load->done && frames < 60000; ++frames) {
            longest = std::max(longest, WorkOf([&] { world.Frame(0.001f); }));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(load->done) << log.All();
        // A load that was over within a few frames would have nothing to measure.
        EXPECT_GT(frames, 5) << "none waits for the load";
        return longest;
    }
    /// Holds the longest frame of a load against the same load at once; `measure` gives both. One good try is enough: a
    /// driver that has never drawn such things compiles for longer than all of it takes, and a busy machine can hold up
    /// any frame.
    template <class Measure>
    void ExpectShortFrames(Measure&& measure) {
        double longest = 0, atOnce = 0;
        // Both start at 0, and 0 >= 0 lets the first try run. If the load at once takes 30 ms, a
        // longest frame of 9 ms ends the tries, and one of 12 ms asks for another, up to six. A
        // failed expectation inside `measure` ends them too.
        for (int tries = 0; tries < 6 && longest >= atOnce / 3 && !HasFailure(); ++tries) measure(longest, atOnce);
        EXPECT_LT(longest, atOnce / 3);
    }
    /// Ends the scene, and unloads what it showed.
    void Leave() {
        Put("Scenes/Empty.json", R"({"objects": []})");
        // The old scene's objects still use their assets, so the empty scene has to take over
        // before the unloading.
        resources.LoadScene("Empty");
        Frame();
        resources.UnloadUnused();
    }

    TestFolder folder;
    // The base class is constructed before this member, so Current() is asked only after the
    // base's constructor has run.
    Resources& resources = Resources::Current();
};

}  // namespace

TEST_F(LoadingTest, FramesGoOnWhileALargeModelIsLoaded) {
    WriteLargeModel(folder.Path());
    // The model is named by a child, so loading Boss has to bring along what its template refers
    // to.
    Put("Boss.json", R"({"name": "Boss", "children": [{"name": "Body", "template": "Large"}]})");
    Put("Small.txt", "small");
    AddCamera().GetNode().SetPosition({0, 0, -5});
    auto show = [&](const AssetPtr<Asset>& made) {
        SceneObject& boss = Instantiate(std::static_pointer_cast<Template>(made)->Root());
        boss.GetNode().SetLocalEuler({-90, 0, 0});
        // The first frame that draws the model is measured as well, so work put off until then
        // still counts.
        double work = WorkOf([&] { Frame(); });
        // The top byte of the pixel in question is above 50 only if something was drawn there.
        EXPECT_GT(At(32, 32) >> 24, 50u) << "its picture came with it";
        DestroyNow(boss);
        Frame();
        return work;
    };
    std::string order;
    ExpectShortFrames([&](double& longest, double& atOnce) {
        order.clear();
        // Each try has to begin without the assets of the one before.
        resources.UnloadUnused();
        auto load = resources.LoadLater("Boss", typeid(Template), {&resources, [&](auto) { order += "large "; }});
        resources.LoadLater("Small", typeid(TextAsset), {&resources, [&](auto) { order += "small "; }});
        longest = LongestFrame(load);
        // ASSERT leaves only this lambda; the HasFailure() in ExpectShortFrames then stops the
        // tries.
        ASSERT_TRUE(load->asset) << log.All();
        Frame();
        // The small file was asked for second, so its callback comes after that of the large one,
        // however soon it was read.
        EXPECT_EQ(order, "large small ") << "in the order of asking";
        longest = std::max(longest, show(load->asset));

        // Drops the last reference, so that the unloading takes the model. Otherwise the load at
        // once would find it there and take next to no time.
        load->asset = nullptr;
        resources.UnloadUnused();
        atOnce = WorkOf([&] { load->asset = resources.Load<Template>("Boss"); });
        atOnce += show(load->asset);
    });
}

TEST_F(LoadingTest, ASceneBringsWhatItShows) {
    WriteLargeModel(folder.Path());
    Put("Scenes/Arena.json", R"({"objects": [{"name": "Camera", "components": [{"type": "Camera"}]},
        {"name": "Field", "template": "Large", "position": [0, -1, 5]}]})");
    ExpectShortFrames([&](double& longest, double& atOnce) {
        Leave();
        auto load = resources.LoadSceneLater("Arena");
        longest = LongestFrame(load);
        EXPECT_FALSE(load->failed);
        EXPECT_TRUE(world.Find("Field/field")) << log.All();
        // The first frame after the load belongs to the measurement, or a scene that puts off its
        // work until it is shown would pass.
        longest = std::max(longest, WorkOf([&] { Frame(); }));
        Leave();
        atOnce = WorkOf([&] { resources.LoadScene("Arena"), Frame(), Frame(); });
    });
}

TEST_F(LoadingTest, TheGroundIsReadyForPhysicsBeforeItsSceneChanges) {
    RegisterPhysicsTypes();
    WriteLargeModel(folder.Path("Models"), 200);
    const std::string collider = R"("components": [{"type": "MeshCollider", "mesh": "Models/Large:field"}])";
    // The same collider comes once through a template and once from the scene's own object, as the
    // mesh has to be found in advance either way.
    Put("Ground.json", "{" + collider + "}");
    Put("Scenes/Template.json", R"({"objects": [{"name": "Ground", "template": "Ground"}]})");
    Put("Scenes/Own.json", R"({"objects": [{"name": "Ground", )" + collider + "}]}");
    for (const char* scene : {"Template", "Own"})
        // Where the mesh is there already, only its search tree is left to build.
        for (bool isMeshThere : {false, true}) {
            SCOPED_TRACE(std::string(scene) + (isMeshThere ? ", with its mesh there" : ""));
            AssetPtr<Mesh> mesh;
            auto begin = [&] {
                // The reference has to go before Leave(), which would otherwise keep the mesh.
                // Where it should be there already, it is loaded afresh and held until the next
                // begin().
                mesh = nullptr;
                Leave();
                if (isMeshThere) mesh = resources.Load<Mesh>("Models/Large:field");
            };
            ExpectShortFrames([&](double& longest, double& atOnce) {
                begin();
                longest = LongestFrame(resources.LoadSceneLater(scene));
                // Asked without a further frame: the ray from a height of 100 straight down hits
                // only if the collider is ready once the load says it is done.
                EXPECT_TRUE(Physics::Raycast({0, 100, 0}, {0, -1, 0})) << log.All();
                begin();
                atOnce = WorkOf([&] { resources.LoadScene(scene), Frame(); });
            });
        }
}

TEST_F(LoadingTest, WhatCouldNotBeReadIsTriedAgainAfterTheNextUnloading) {
    Put("UI/Box.json", R"({"name": "Box"})");
    EXPECT_TRUE(resources.Load<Template>("ui/box")) << "its case doesn't matter";
    // Both spellings give the same asset, not two copies.
    EXPECT_EQ(resources.Load<Template>("ui/box"), resources.Load<Template>("UI/Box"));
    Put("Skin.png", "half a picture");
    EXPECT_FALSE(resources.Load<Texture>("Skin"));
    WriteLargeModel(folder.Path());
    // The model's files bring a good Skin.png, but the failure is remembered until UnloadUnused(),
    // so a missing asset isn't read again with each request. The one line in the log shows that
    // the second attempt didn't get to the file.
    EXPECT_FALSE(resources.Load<Texture>("Skin"));
    resources.UnloadUnused();
    EXPECT_TRUE(resources.Load<Texture>("Skin"));
    EXPECT_EQ(log.lines.size(), 1u) << log.All();
}

TEST_F(LoadingTest, ADamagedBundleIsReadOnceUntilItChanges) {
    std::string file = folder.Path("a.bundle");
    Put("a.bundle", "no bundle");
    // Three attempts and one message: the failure is remembered for the file as it is, and new
    // contents lead to a new attempt.
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(Bundle::Open(file));
    EXPECT_EQ(log.Count({"can't be opened"}), 1);
    files::Write(file, MakeBundle({{"A.txt", {'a'}}}));
    EXPECT_TRUE(Bundle::Open(file)) << log.All();
}

/// Without a picture: the graphics library's own threads aren't ours to judge.
TEST(LoadingStormTest, WorkersAndTheGameGetAlongWhateverIsLoadedDroppedAndChanged) {
    TestFolder folder;
    WriteLargeModel(folder.Path());
    files::WriteText(folder.Path("Boss.json"), R"({"children": [{"template": "Large"}, {"template": "Small"}]})");
    files::WriteText(folder.Path("Small.json"), R"({"name": "Small"})");
    files::WriteText(folder.Path("Scenes/Arena.json"), R"({"objects": [{"name": "Boss", "template": "Boss"}]})");
    // The bundle holds the template alone; the Large and Small that it names lie in the folder.
    files::Write(folder.Path("a.bundle"), MakeBundle({{"A.json", *files::Read(folder.Path("Boss.json"))}}));
    for (int round = 0; round < 2; ++round) {
        TestWorld world;
        RegisterRenderTypes();
        Resources& resources = Resources::Current();
        resources.SetFolder(folder.Path());
        int done = 0;
        for (int i = 0; i < 12; ++i) {
            // This handle goes at the end of the turn, while the load from the bundle may still be
            // under way.
            auto bundle = Bundle::Open(folder.Path("a.bundle"));
            auto count = [&](const AssetPtr<Asset>& asset) { done += asset ? 1 : 0; };
            resources.LoadLater("A", typeid(Template), {&resources, count}, bundle);
            resources.LoadLater(i % 2 ? "Boss" : "Skin", i % 2 ? typeid(Template) : typeid(Texture),
                                {&resources, count});
            if (i % 3 == 0) resources.LoadSceneLater("Arena");
            // Loads at once what the workers may be loading at the same moment.
            if (i % 4 == 0) EXPECT_TRUE(resources.Load<Template>("Large"));
            if (i % 5 == 0) resources.UnloadUnused();
            world.world.Frame(0.01f);
        }
        // The last world ends with work under way.
        if (round == 0) EXPECT_TRUE(world.WaitUntil([&] { return done == 24 && world.world.Find("Boss"); })) << done;
    }
}
