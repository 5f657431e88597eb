/*
 * Loads small glTF files that the tests build in memory and checks what becomes of their pictures,
 * materials, meshes, skins and clips. SmallFile keeps the JSON and the binary data side by side; a
 * test changes the JSON, GltfTest writes it into a temporary folder and loads it as a Template
 * through the shared Resources. The results are read from the template, from an instance that
 * plays its clips, or from pixels of a rendered frame. The log tells whether something was left
 * out or the file was refused.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include <cmath>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Tree.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Png.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

/// A file as others make them, in a few lines: a triangle with the corners (1, 0, 0), (0, 1, 0), (0, 0, 0).
struct SmallFile {
    // The triangle is accessor 0 in view 0, which the mesh already names, so a fresh SmallFile can
    // be loaded as it is.
    SmallFile() {
        json = Json::parse(R"({"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}],
            "nodes": [{"name": "Flag", "mesh": 0}],
            "meshes": [{"name": "flag", "primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}],
            "materials": [{"name": "cloth"}]})");
        Add("VEC3", {1, 0, 0, 0, 1, 0, 0, 0, 0});
    }

    // Stores floats and describes them with a view and an accessor. The number of parts comes from
    // the type's name: "VEC3" gives 3, so 9 floats count as 3 elements. Callers use the returned
    // view number as the accessor's number, which holds as long as each view so far has had
    // exactly one accessor.
    int Add(const char* type, const std::vector<float>& numbers) {
        int each = std::string(type) == "SCALAR" ? 1 : type[3] - '0';
        int view = View({reinterpret_cast<const uint8_t*>(numbers.data()), numbers.size() * 4});
        json["accessors"].push_back({{"bufferView", view},
                                     {"componentType", 5126},
                                     {"type", type},
                                     {"count", numbers.size() / static_cast<size_t>(each)}});
        return view;
    }
    int View(ByteView bytes) {
        // The offset is the size of the data before the new bytes are added, so this has to come
        // before the insert.
        json["bufferViews"].push_back({{"buffer", 0}, {"byteOffset", data.size()}, {"byteLength", bytes.size()}});
        data.insert(data.end(), bytes.begin(), bytes.end());
        return static_cast<int>(json["bufferViews"].size()) - 1;
    }
    /// Moves a node from one place along x to another.
    void AddClip(const char* name, int node, std::vector<float> times, float from, float to) {
        // x is negated because the loader mirrors this axis between the file's coordinates and the
        // engine's. With 1 and 2 the file holds -1 and -2, and the node is seen moving from 1 to
        // 2. There are two keys, so two times are needed.
        int input = Add("SCALAR", times), output = Add("VEC3", {-from, 0, 0, -to, 0, 0});
        json["animations"].push_back(
            {{"name", name},
             {"samplers", {{{"input", input}, {"output", output}}}},
             {"channels", {{{"sampler", 0}, {"target", {{"node", node}, {"path", "translation"}}}}}}});
    }
    std::string Text() const {
        // Works on a copy and adds the buffer last, when its length is known. The file can
        // therefore be extended and written again afterwards.
        Json whole = json;
        whole["buffers"] = {
            {{"byteLength", data.size()}, {"uri", "data:application/octet-stream;base64," + EncodeBase64(data)}}};
        return whole.dump();
    }

    Json json;
    Bytes data;
};

class GltfTest : public testing::Test, public TestPicture {
protected:
    // Points the shared Resources at this test's own folder, so names are looked up among the
    // files written here.
    GltfTest() : resources(Resources::Current()) { resources.SetFolder(folder.Path()); }

    void Save(const std::string& name, const SmallFile& file) {
        files::WriteText(folder.Path(name + ".gltf"), file.Text());
    }
    AssetPtr<Template> Load(const SmallFile& file) {
        // A new name for each load, Thing0, Thing1 and so on, lets a test change the same
        // SmallFile and load it again as another asset.
        std::string name = "Thing" + std::to_string(count++);
        Save(name, file);
        return resources.Load<Template>(name);
    }
    static MeshRenderer& FirstOf(const AssetPtr<Template>& thing) {
        auto* renderer = thing ? thing->Root().GetFirstInTree<MeshRenderer>(true) : nullptr;
        // Throws instead of returning null, so a failed load ends the test with a message and the
        // callers can use the reference at once.
        if (!renderer) throw std::runtime_error("there is nothing to see");
        return *renderer;
    }

    TestFolder folder;
    Resources& resources;
    int count = 0;
};

Bytes SmallPicture() { return EncodePng({1, 1, {200, 100, 50, 255}}); }

}  // namespace

TEST_F(GltfTest, APictureIsDecodedOnceForAllWhoUseIt) {
    files::Write(folder.Path("wood floor.png"), SmallPicture());
    SmallFile file;
    Json textured{{"pbrMetallicRoughness", {{"baseColorTexture", {{"index", 0}}}}}};
    file.json["materials"] = {textured, textured};
    // A second primitive with the second material; both materials name texture 0, so one picture
    // is asked for twice.
    file.json["meshes"][0]["primitives"].push_back({{"attributes", {{"POSITION", 0}}}, {"material", 1}});
    file.json["textures"] = {{{"source", 0}}};
    // The address is percent-encoded while the file on disk has a real space, so it must be
    // decoded before the file is looked up.
    file.json["images"] = {{{"uri", "wood%20floor.png"}}};
    auto& beside = FirstOf(Load(file));
    ASSERT_TRUE(beside.GetMaterial()->MainTexture()) << log.All();
    EXPECT_EQ(beside.Materials()[1]->MainTexture(), beside.GetMaterial()->MainTexture());
    // The same picture file is shared between separate templates too, not only between the
    // materials of one.
    EXPECT_EQ(FirstOf(Load(file)).GetMaterial()->MainTexture(), beside.GetMaterial()->MainTexture());

    // Now the picture lies in the file's own buffer and has no address by which it could be
    // recognised; the two materials must still share it.
    file.json["images"] = {{{"bufferView", file.View(SmallPicture())}, {"mimeType", "image/png"}}};
    auto& within = FirstOf(Load(file));
    ASSERT_TRUE(within.GetMaterial()->MainTexture()) << log.All();
    EXPECT_EQ(within.Materials()[1]->MainTexture(), within.GetMaterial()->MainTexture());
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(GltfTest, WhatCantBeShownIsLeftOutAndLogged) {
    struct Case {
        const char* name;
        const char* change;  // merged into the small file
        std::initializer_list<std::string_view> logged;
        // Whether a renderer is left. The cases that keep the default lose only a detail and still
        // show their mesh.
        bool shown = true;
    };
    // In the case of the skin, the joint is node 1 while the scene lists only node 0, so the bone
    // never becomes part of the template. The cases with false keep their nodes but get no
    // renderer.
    const Case cases[] = {
        {"loose edges",
         R"({"meshes": [{"name": "wire", "primitives": [{"attributes": {"POSITION": 0}, "mode": 1}]}]})",
         {"lacks", "wire", "lines"},
         false},
        {"a compressed mesh",
         R"({"meshes": [{"name": "flat", "primitives": [{"attributes": {"POSITION": 0},
            "extensions": {"KHR_draco_mesh_compression": {}}}]}]})",
         {"lacks", "flat", "compressed"},
         false},
        {"a skin of another scene",
         R"({"nodes": [{"name": "Coat", "mesh": 0, "skin": 0}, {}],
            "skins": [{"joints": [1]}]})",
         {"lacks", "Coat", "bones"},
         false},
        {"a missing picture",
         R"({"materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
            "textures": [{"source": 0}], "images": [{"uri": "gone.png"}]})",
         {"misses", "gone.png"}},
        {"an unknown picture",
         R"({"materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
            "textures": [{"source": 0}], "images": [{"uri": "data:image/ktx2;base64,AAAA"}]})",
         {"misses", "no image"}},
        {"morph targets",
         R"({"meshes": [{"primitives": [{"attributes": {"POSITION": 0},
            "targets": [{"POSITION": 0}]}]}]})",
         {"without", "morph targets"}},
        {"texture transforms",
         R"({"materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0,
            "extensions": {"KHR_texture_transform": {}}}}}], "textures": [{}]})",
         {"without", "texture transforms"}},
    };
    for (const Case& c : cases) {
        SmallFile file;
        // A merge patch joins objects key by key but replaces arrays whole. A case that gives
        // "materials" therefore drops the old list, while the accessors and views it doesn't
        // mention stay.
        file.json.merge_patch(Json::parse(c.change));
        log.lines.clear();
        auto thing = Load(file);
        // The template itself must load in each case, even where nothing of it can be seen.
        ASSERT_TRUE(thing) << c.name << "\n" << log.All();
        EXPECT_EQ(thing->Root().GetFirstInTree<Renderer>(true) != nullptr, c.shown) << c.name;
        EXPECT_EQ(log.Count(c.logged), 1) << c.name << "\n" << log.All();
    }
}

TEST_F(GltfTest, DamageCrashesNothing) {
    // The data is 36 bytes long, so a view from 30 with a length of 30 runs past its end. An
    // offset of 2^64 - 1 with a length of 2 would wrap round to 1 if simply added, and the huge
    // count overflows in the same way when multiplied by the size of an element.
    const char* changes[] = {
        R"({"images": [{"bufferView": 0}], "bufferViews": [{"buffer": 0, "byteLength": 4000000000}]})",
        R"({"images": [{"bufferView": 0}], "bufferViews": [{"buffer": 0, "byteOffset": 30, "byteLength": 30}]})",
        R"({"images": [{"bufferView": 0}], "bufferViews": [{"buffer": 0, "byteOffset": 18446744073709551615,
            "byteLength": 2}]})",
        R"({"images": [{"bufferView": 7}]})",
        R"({"images": [{"bufferView": -1}]})",
        R"({"images": [{"bufferView": 0}], "bufferViews": [{"buffer": 3, "byteLength": 4}]})",
        R"({"materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 9}}}]})",
        R"({"accessors": [{"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 18446744073709551615}]})",
        R"({"nodes": "none", "meshes": 3})",
    };
    for (const char* change : changes) {
        SmallFile file;
        file.json.merge_patch(Json::parse(change));
        log.lines.clear();
        // Unlike the parts left out in the test above, damage refuses the whole file: there is no
        // template, and one line in the log.
        EXPECT_FALSE(Load(file)) << change;
        EXPECT_EQ(log.Count({"damaged"}), 1) << change << "\n" << log.All();
    }
    // Cut off and with single bytes changed: whatever it gives, the program goes on.
    SmallFile file;
    file.json["images"] = {{{"bufferView", file.View(SmallPicture())}}};
    file.AddClip("wave", 0, {0, 1}, 0, 1);
    std::string whole = file.Text();
    // Steps of 7 alternate between even and odd positions: odd ones cut the text off there, even
    // ones replace the character there.
    for (size_t i = 0; i < whole.size(); i += 7) {
        std::string text = i % 2 ? whole.substr(0, i) : whole;
        // Even positions are multiples of 14, so i / 2 runs through 0, 7, 14 and the index through
        // 0, 7, 6; in time all eight characters get their turn. They are ones that matter to JSON
        // or to numbers.
        if (i % 2 == 0) text[i] = "0-9[{\"x,"[i / 2 % 8];
        files::WriteText(folder.Path("Bad" + std::to_string(i) + ".gltf"), text);
        // The result is ignored on purpose: a damaged file may still load. The test passes if it
        // gets to the end.
        resources.Load<Template>("Bad" + std::to_string(i));
    }
}

TEST_F(GltfTest, ColoursAreShownAsTheirAuthorSawThem) {
    SmallFile file;
    file.json["materials"][0] = Json::parse(R"({"pbrMetallicRoughness": {"baseColorFactor": [0.2, 0, 1, 0.5]},
        "emissiveFactor": [0.2, 0, 0], "alphaMode": "MASK", "alphaCutoff": 0.3})");
    // Three corners with three parts each. There is no alpha in a VEC3, so it has to be filled in
    // with 1, which is checked below.
    file.json["meshes"][0]["primitives"][0]["attributes"]["COLOR_0"] = file.Add("VEC3", std::vector<float>(9, 0.2f));
    auto& renderer = FirstOf(Load(file));
    Color color = renderer.GetMaterial()->GetColor(), glow = renderer.GetMaterial()->GetColor("_EmissionColor");
    // The file's colours are linear and the engine's are sRGB: 1.055 * 0.2^(1/2.4) - 0.055 =
    // 0.4845. Alpha isn't a colour and stays at 0.5.
    EXPECT_NEAR(color.r, 0.4845f, 1e-3f);
    EXPECT_EQ(color.g, 0);
    EXPECT_NEAR(color.b, 1, 1e-3f);
    EXPECT_EQ(color.a, 0.5f);
    EXPECT_NEAR(glow.r, 0.4845f, 1e-3f);
    EXPECT_NEAR(renderer.mesh->Data().colors[0].g, 0.4845f, 1e-3f);
    EXPECT_EQ(renderer.mesh->Data().colors[0].a, 1);

    // On the screen: half opaque is more than the limit, and what glows needs no light.
    AddCamera();
    auto& light = SceneObject::Create("Night").Add<Light>();
    // With light and ambient both black, only the emission can add colour to the picture.
    light.color = light.ambient = {0, 0, 0, 1};
    auto& shown = Instantiate(renderer.Owner());
    shown.GetNode().SetPosition({0, 0, 5});
    shown.GetNode().SetEuler({0, 180, 0});
    shown.GetNode().SetLocalScale(Vec3(5));
    Frame();
    // 0.4845 * 255 is about 124, or 0x7C, in the red channel. Alpha is full because a mask shows a
    // pixel entirely or not at all.
    EXPECT_EQ(At(38, 38), 0x7C0000FFu);
    // The limit of 0.6 is now above the alpha of 0.5, so the pixel is dropped and the black
    // background is seen.
    shown.Get<MeshRenderer>()->OwnMaterial()->SetFloat("_Cutoff", 0.6f);
    Frame();
    EXPECT_EQ(At(38, 38), 0xFFu);
}

TEST_F(GltfTest, MirroredThingsShowTheirOutside) {
    SmallFile file;
    // Two ways to mirror the same mesh along x: a negative scale, and a matrix whose first entry
    // is -1. Mirroring reverses the order of the corners on the screen, so the choice of which
    // side to draw has to be reversed with it.
    file.json["nodes"] = Json::parse(R"([{"children": [1, 2]}, {"name": "scaled", "mesh": 0, "scale": [-1, 1, 1]},
        {"name": "moved", "mesh": 0, "matrix": [-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]}])");
    auto thing = Load(file);
    ASSERT_TRUE(thing) << log.All();
    AddCamera();
    auto& shown = Instantiate(thing->Root());
    shown.GetNode().SetPosition({0, 0, 5});
    shown.GetNode().SetLocalScale(Vec3(5));
    for (const char* name : {"scaled", "moved"}) {
        // Leaves only the node under test active, so the other one can't colour the pixels.
        for (Node* node : shown.GetNode().Child(0).Children()) node->Owner().SetActive(node->Name() == name);
        shown.GetNode().SetEuler({0, 180, 0});
        Frame();
        // The mirrored triangle lies to the left, around x = 26. At x = 38, where the plain
        // triangle of the colour test is seen, there must be only background.
        EXPECT_NE(At(26, 38), 0xFFu) << name;
        EXPECT_EQ(At(38, 38), 0xFFu) << name << " isn't mirrored";
        // Without the half turn the triangle covers the right side but has its back to the camera,
        // so it must not be drawn.
        shown.GetNode().SetEuler({0, 0, 0});
        Frame();
        EXPECT_EQ(At(38, 38), 0xFFu) << name << " shows its back";
    }
}

TEST_F(GltfTest, WithoutNormalsFlatFacesAreFlat) {
    SmallFile file;
    file.json["meshes"][0]["primitives"][0]["attributes"]["POSITION"] =
        file.Add("VEC3", {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1});
    // Indices as single bytes: two triangles that share the corners 0 and 2. After the triangle
    // and the new positions, this is accessor 2 in view 2.
    file.json["accessors"].push_back({{"bufferView", file.View(Bytes{0, 1, 2, 0, 2, 3})},
                                      {"componentType", 5121},
                                      {"type", "SCALAR"},
                                      {"count", 6}});
    file.json["meshes"][0]["primitives"][0]["indices"] = 2;
    const MeshData& data = FirstOf(Load(file)).mesh->Data();
    // The four corners become six, because a shared corner can't hold the different normals of
    // both faces.
    ASSERT_EQ(data.positions.size(), 6u);
    // The second face points along +x in the file; as the loader mirrors x, its normal is (-1, 0,
    // 0) here. The first points along z and is unchanged.
    for (size_t i = 0; i < 6; ++i) EXPECT_EQ(data.normals[i], i < 3 ? Vec3(0, 0, 1) : Vec3(-1, 0, 0)) << i;
}

TEST_F(GltfTest, ABodyTakesClipsFromOtherFiles) {
    SmallFile body;
    body.AddClip("wave", 0, {0, 1}, 5, 6);
    Save("Mesh", body);
    SmallFile moves;
    // Its keys lie at 1 and 2 seconds, not at 0, to show that the empty time before the first key
    // is cut off.
    moves.AddClip("Rig|Idle_A", 0, {1, 2}, 1, 2);
    moves.AddClip("Rig|Hit_A", 0, {1, 2}, 3, 4);
    Save("Moves", moves);
    files::WriteText(folder.Path("Models/Clips.json"), R"({"loops": ["stand"], "first": ["stand"]})");
    // A clip is named by its file, a colon and its name in that file. "die" names a clip that the
    // file doesn't have, which is logged without spoiling the others.
    files::WriteText(folder.Path("Hero.json"), R"({"template": "Mesh", "components": [{"type": "ClipPlayer", "clips":
        {"stand": "Moves:Rig|Idle_A", "hit": "Moves:Rig|Hit_A", "die": "Moves:Rig|Fall"}, "defaultClip": "stand"}]})");
    SceneObject& hero = Instantiate(resources.Load<Template>("Hero")->Root());
    EXPECT_EQ(log.Count({"Hero", "clips", "Rig|Fall"}), 1) << log.All();
    // The components of the JSON are merged into the player that the mesh brought along; a second
    // player would move the same nodes.
    EXPECT_EQ(hero.GetAll<ClipPlayer>().size(), 1u);
    auto& player = *hero.Get<ClipPlayer>();
    // "wave" of the body itself, "stand" and "hit"; the missing "die" gets no entry.
    EXPECT_EQ(player.Names().size(), 3u);
    EXPECT_TRUE(player.Has("wave") && player.Has("hit"));
    Node& flag = hero.GetNode().Child(0);
    // It begins a second after 0, and goes round without a rest.
    for (float seen : {0.5f, 0.9f, 0.1f}) {
        // Runs the world until the clip reaches the wanted time. If that lies behind, it goes on
        // past the end: from 0.9 to 0.1 it passes 1 + 0.1 - 0.9 = 0.2 seconds, as the clip is one
        // second long.
        Pass(player.State("stand")->time < seen ? seen - player.State("stand")->time
                                                : 1 + seen - player.State("stand")->time);
        EXPECT_NEAR(flag.LocalPosition().x, 1 + seen, 0.03f);
    }
    player.Play("hit");
    Pass(0.5f);
    EXPECT_NEAR(flag.LocalPosition().x, 3.5f, 0.03f);

    // Nobody says with which of them to begin.
    SceneObject& many = Instantiate(resources.Load<Template>("Moves")->Root());
    EXPECT_FALSE(many.Get<ClipPlayer>()->IsPlaying());
    // With a single clip there is no choice to make, so it starts by itself.
    EXPECT_TRUE(Instantiate(resources.Load<Template>("Mesh")->Root()).Get<ClipPlayer>()->IsPlaying("wave"));
}

TEST_F(GltfTest, SplinesKeepTheirSlopes) {
    SmallFile file;
    file.AddClip("swing", 0, {0, 2}, 0, 0);
    // Before, at and after each key: it leaves the first one with 1 a second and comes to rest.
    file.json["animations"][0]["samplers"][0]["output"] =
        file.Add("VEC3", {0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    file.json["animations"][0]["samplers"][0]["interpolation"] = "CUBICSPLINE";
    SceneObject& shown = Instantiate(Load(file)->Root());
    shown.Get<ClipPlayer>()->Sample("swing", 1);
    // Halfway, the weight of the first slope is 0.125; times the 2 seconds between the keys and
    // the slope of 1 this gives 0.25. Linear steps would give 0.
    EXPECT_NEAR(shown.GetNode().Child(0).LocalPosition().y, 0.25f, 1e-3f);
}

TEST_F(GltfTest, ClipsFindTheirBonesAmongNodesOfTheSameName) {
    // A mesh is named like the bone that moves it, and another skeleton comes first.
    SmallFile file;
    // Three nodes are named "Hips": the horse's, the one with the mesh and the rider's bone, which
    // is node 5. A search by name alone would find one of the others first.
    file.json["nodes"] = Json::parse(R"([{"name": "World", "children": [1, 3]},
        {"name": "Horse", "children": [2]}, {"name": "Hips"},
        {"name": "Rider", "children": [4, 5]}, {"name": "Hips", "mesh": 0, "skin": 0}, {"name": "Hips"}])");
    file.json["skins"] = Json::parse(R"([{"joints": [5]}])");
    auto& attributes = file.json["meshes"][0]["primitives"][0]["attributes"];
    // All corners follow joint 0, the only one, with four weights of 0.25 that add up to 1.
    attributes["JOINTS_0"] = file.Add("VEC4", std::vector<float>(12, 0));
    attributes["WEIGHTS_0"] = file.Add("VEC4", std::vector<float>(12, 0.25f));
    file.AddClip("run", 5, {0, 1}, 2, 2);
    Save("Pair", file);
    SceneObject& pair = Instantiate(resources.Load<Template>("Pair")->Root());
    ASSERT_EQ(log.lines.size(), 0u) << log.All();
    Frame();
    auto& renderer = *pair.GetFirstInTree<SkinnedRenderer>();
    EXPECT_EQ(renderer.Bones()[0]->LocalPosition().x, 2);
    EXPECT_EQ(renderer.Bones()[0]->Name(), "Hips");
    // The horse's node of the same name must not have been moved by the clip.
    EXPECT_EQ(pair.GetNode().FindChild("World/Horse/Hips")->LocalPosition().x, 0);

    // In other clothes, too.
    renderer.FindBones(*renderer.mesh, *pair.GetNode().FindChild("World/Rider"));
    EXPECT_EQ(renderer.Bones()[0]->LocalPosition().x, 2);
}
