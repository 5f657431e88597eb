/*
 * Loads models, makes objects from them and checks their nodes, meshes, clips and looks. The
 * models under Models/ serve the tests of animation, while Triangle writes small glTF texts that
 * Write stores in a temporary folder and loads again, whole or damaged. A loaded Template is the
 * pattern; Instantiate makes the object in the scene whose ClipPlayer moves the bones and whose
 * SkinnedRenderer bends the mesh after them.
 */
#include <gtest/gtest.h>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestFolder.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

class ModelTest : public testing::Test, public TestPicture {
protected:
    // The bases are built before the members, so this binds to the Resources that are current once
    // TestPicture is set up.
    ModelTest() : resources(Resources::Current()) {}

    AssetPtr<Template> Write(const std::string& text) {
        resources.SetFolder(folder.Path());
        files::WriteText(folder.Path("Thing.gltf"), text);
        return resources.Load<Template>("Thing");
    }

    TestFolder folder;
    Resources& resources;
};

/// One triangle with the corners (1, 0, 0), (0, 1, 0), (0, 0, 0), as a file has them.
std::string Triangle(const std::string& count = "3", const std::string& nodes = R"([{"name": "a/b", "mesh": 0}])") {
    // The three corners take 3 x 3 floats of 4 bytes, which is the 36 bytes of the buffer. The
    // parameters exist so that a test can break this agreement, or the nodes, and leave the rest
    // valid.
    return R"({"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": )" + nodes + R"(,
        "meshes": [{"name": "flag", "primitives": [{"attributes": {"POSITION": 0}}]}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": )" +
           count + R"(}],
        "bufferViews": [{"buffer": 0, "byteLength": 36}],
        "buffers": [{"byteLength": 36, "uri": "data:application/octet-stream;base64,)" +
           "AACAPwAAAAAAAAAAAAAAAAAAgD8AAAAAAAAAAAAAAAAAAAAA" + R"("}]})";
}

}  // namespace

TEST_F(ModelTest, TheStandInsKeepTheContractOfNodesAndClips) {
    for (const char* name : {"Models/Hero", "Models/Monster"}) {
        auto body = resources.Load<Template>(name);
        ASSERT_TRUE(body) << log.All();
        for (const char* direct : {"body", "DM_mount", "E_top", "Wing_E_top", "E_Root"})
            EXPECT_TRUE(body->Root().GetNode().FindChild(direct)) << direct;
        for (const char* deep : {"E_Spine", "E_back", "Bip001", "DM_R_Hand", "DM_L_Hand", "E_head"})
            EXPECT_TRUE(body->Root().GetNode().DeepFindChild(deep)) << deep;
        auto& player = *Instantiate(body->Root()).Get<ClipPlayer>();
        for (const char* clip : {"stand",       "idle",    "run",       "attack_stand", "attack_run", "mount_run",
                                 "mount_stand", "fly_run", "fly_stand", "mount_hit001", "fly_hit001", "hit001",
                                 "hit002",      "hit006",  "hit010",    "hit011",       "hit012",     "hit013",
                                 "hit014",      "die001",  "open",      "fit"})
            EXPECT_TRUE(player.Has(clip)) << clip;
        // Nothing has called Play on this copy; the clip must run from the start.
        EXPECT_TRUE(player.IsPlaying("stand")) << "by itself";
        EXPECT_EQ(player.State("run")->wrapMode, WrapMode::Loop);
        EXPECT_EQ(player.State("die001")->wrapMode, WrapMode::Once);
        EXPECT_GT(player.State("run")->Length(), 0.3f);
    }
    EXPECT_TRUE(resources.Load<Template>("Models/Horse")->Root().GetNode().DeepFindChild("Horse_E_back"));
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(ModelTest, PartsAreSharedAndFoundByName) {
    auto hero = resources.Load<Template>("Models/Hero");
    auto mesh = resources.Load<Mesh>("Models/Hero:body");
    ASSERT_TRUE(mesh && hero) << log.All();
    // These compare the assets themselves and not their contents: the pattern, the copy made from
    // it and the part loaded by name must share one mesh.
    EXPECT_EQ(hero->Root().GetFirstInTree<SkinnedRenderer>(true)->mesh, mesh);
    EXPECT_EQ(Instantiate(hero->Root()).GetFirstInTree<SkinnedRenderer>()->mesh, mesh);
    auto run = resources.Load<Clip>("Models/Hero:run");
    ASSERT_TRUE(run);
    EXPECT_EQ(run->name, "run");
    // Without a part after the colon, asking for a Clip gives the one called stand.
    EXPECT_EQ(resources.Load<Clip>("Models/Hero")->name, "stand");
    EXPECT_FALSE(resources.Load<Clip>("Models/Hero:dance"));
}

TEST_F(ModelTest, BonesMoveTheBody) {
    auto& renderer = *Instantiate(resources.Load<Template>("Models/Hero")->Root()).GetFirstInTree<SkinnedRenderer>();
    auto& player = *renderer.Owner().GetInParents<ClipPlayer>();
    Mesh baked("baked");
    auto top = [&] {
        // Writes the mesh as the bones bend it now into the same scratch mesh each time, so a pose
        // has to be sampled before the call.
        renderer.Bake(baked);
        return baked.GetBounds().max.y;
    };
    player.Sample("stand", 0);
    // The first moment of stand is close to the unbent mesh, so both reach about the same height.
    EXPECT_NEAR(top(), renderer.mesh->GetBounds().max.y, 0.05f);
    player.Sample("die001", 1.1f);
    EXPECT_LT(top(), 0.6f) << "lying";
    EXPECT_EQ(baked.Data().positions.size(), renderer.mesh->Data().positions.size());

    // Another body's mesh on these bones.
    renderer.mesh = resources.Load<Mesh>("Models/Monster:body");
    // The renderer's list of bones belongs to one mesh. After the change it is built again from
    // the names below the player's node, in the order of the new mesh, as index 3 shows.
    renderer.FindBones(*renderer.mesh, player.GetNode());
    EXPECT_EQ(renderer.Bones().size(), renderer.mesh->Bones().size());
    EXPECT_EQ(renderer.Bones()[3]->Name(), renderer.mesh->Bones()[3].name);
    player.Sample("stand", 0);
    EXPECT_GT(top(), 1.7f);
}

TEST_F(ModelTest, ManyAnimatedBodiesAreOneCall) {
    AddCamera();
    auto hero = resources.Load<Template>("Models/Hero");
    // Sets out five rows of ten: x runs from -4.5 to 4.5 and y from -3 to 1.
    for (int i = 0; i < 50; ++i)
        Instantiate(hero->Root())
            .GetNode()
            .SetPosition({static_cast<float>(i % 10) - 4.5f, static_cast<float>(i / 10) - 3.0f, 9});
    Frame();
    EXPECT_EQ(picture.LastFrame().drawCalls, 1);
    EXPECT_GT(picture.LastFrame().triangles, 50 * 1000);
}

TEST_F(ModelTest, ABodyIsPosedOnceItComesIntoView) {
    Camera& camera = AddCamera();
    SceneObject& hero = Instantiate(resources.Load<Template>("Models/Hero")->Root());
    Node& hand = *hero.GetNode().DeepFindChild("DM_R_Hand");
    // The sword has no bones of its own and just hangs on the hand, so its place is right only
    // once the skeleton is posed.
    auto& sword = SceneObject::Create("Sword", &hand).Add<MeshRenderer>();
    sword.mesh = Mesh::Quad();
    auto& player = *hero.Get<ClipPlayer>();
    auto& body = *hero.GetFirstInTree<SkinnedRenderer>();
    hero.GetNode().SetPosition({0, -1, 8});
    camera.GetNode().SetPosition({100, 0, 0});
    player.Play("run");
    Pass(0.3f);
    const Skeleton& skeleton = *Skeleton::Of(*body.Bones()[0]);
    EXPECT_TRUE(skeleton.IsWaiting()) << "nobody has seen it";
    // The clip's time runs on while the bones wait, so the body does not resume an old pose when
    // it is seen again.
    EXPECT_NEAR(player.State("run")->time, 0.3f, 1e-3f);
    EXPECT_FALSE(body.IsVisible() || sword.IsVisible());

    camera.GetNode().SetPosition({0, 0, 0});
    Frame();
    EXPECT_FALSE(skeleton.IsWaiting());
    EXPECT_TRUE(body.IsVisible() && sword.IsVisible());
    Vec3 seen = hand.Position();
    // Poses the bones by hand for the same time. The position was kept before this, so a pose left
    // over from an earlier frame would show as a difference.
    player.Sample("run", player.State("run")->time);
    EXPECT_TRUE(Approximately(seen, hand.Position())) << "in the pose of this frame";
}

TEST_F(ModelTest, AFileIsMirroredIntoTheEnginesSpace) {
    auto thing = Write(Triangle());
    ASSERT_TRUE(thing) << log.All();
    auto& renderer = *thing->Root().GetNode().Child(0).Owner().Get<MeshRenderer>();
    EXPECT_EQ(thing->Root().GetNode().Child(0).Name(), "a_b");
    // The file's first corner is (1, 0, 0): x changes its sign.
    EXPECT_EQ(renderer.mesh->Data().positions[0], Vec3(-1, 0, 0));
    // Counter-clockwise from +z in the file; from there it must be seen here too.
    EXPECT_EQ(renderer.mesh->Data().normals[0], Vec3(0, 0, 1));
    auto& shown = Instantiate(thing->Root());
    shown.GetNode().SetPosition({0, 0, 5});
    // The normal points to +z, away from the camera. Half a turn brings the front to view and puts
    // the corner from -x on the right, where the pixel (38, 38) lies inside the triangle.
    shown.GetNode().SetEuler({0, 180, 0});
    shown.GetNode().SetLocalScale(Vec3(5));
    AddCamera();
    Frame();
    EXPECT_NE(At(38, 38), 0xFFu);
    shown.GetNode().SetEuler({0, 0, 0});
    Frame();
    // Without the turn the triangle lies on the left, so the mirrored pixel (26, 38) is within its
    // outline and stays empty because backs are not drawn.
    EXPECT_EQ(At(26, 38), 0xFFu) << "its back";
}

TEST_F(ModelTest, DamagedFilesAreRefusedWhole) {
    struct Case {
        const char* name;
        std::string text;
    };
    int count = 0;
    // A fourth corner would need 48 bytes of the 36. The huge count would need 48,000,000,000,
    // more than 32 bits can hold, so a size worked out in them would wrap.
    for (const Case& c : {Case{"no file at all", "glTF"}, Case{"beyond the buffer", Triangle("4")},
                          Case{"far beyond the buffer", Triangle("4000000000")},
                          Case{"a node below itself", Triangle("3", R"([{"children": [0]}])")},
                          Case{"a missing node", Triangle("3", R"([{"children": [7]}])")},
                          Case{"a missing mesh", Triangle("3", R"([{"mesh": 3}])")},
                          Case{"a missing skin", Triangle("3", R"([{"mesh": 0, "skin": 3}])")}}) {
        // A name of its own for each case keeps the log lines counted below apart from those of
        // the cases before.
        std::string file = "Bad" + std::to_string(count++);
        resources.SetFolder(folder.Path());
        files::WriteText(folder.Path(file + ".gltf"), c.text);
        EXPECT_FALSE(resources.Load<Template>(file)) << c.name;
        EXPECT_GE(log.Count({file, "damaged"}), 1) << c.name << "\n" << log.All();
    }
}
