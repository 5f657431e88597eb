/*
 * Checks how assets are found in downloaded bundles, with the files built into the client as the
 * fallback. The fixture writes a list of bundles with their dependencies and, separately, the
 * bundle files, so a test can leave one out, damage it or let it arrive late. Loads go through
 * ABMgr, its loader or the resource loader, and the text that comes back tells which source served
 * it. The manager is a singleton that keeps bundles open, so tests release them, or let time pass,
 * before they expect a file to be read afresh.
 */
#include <gtest/gtest.h>

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/update/JsonTool.h"
#include "engine/audio/Audio.h"
#include "engine/resource/Bundle.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::AssetPtr;
using engine::TextAsset;

namespace {

const std::string folder = "assets/resources/";

/// A device with bundles, and the settings that let the client use them.
class BundleTest : public testing::Test, public ClientWorld {
protected:
    // The version names the folder that bundles are read from: with 2, RootDir ends in "/2/Out/".
    BundleTest() { Put("Data/UpSetting.txt", "resversion = 2\n"); }

    /// "text/a" holds the text "a"; `needs` are names of the same kind.
    void PutBundle(const std::string& name, const std::vector<std::string>& needs = {}, bool withFile = true) {
        AssetBundleConfig row{.RelativePath = BundleOf(name)};
        for (const std::string& need : needs) row.Depends.push_back(BundleOf(need));
        // Rows add up over the calls and the whole list is saved each time, so a later bundle
        // doesn't push out an earlier one.
        m_rows.push_back(row);
        JsonTool::SaveABConfig(ABCommon::ABListPath(), m_rows, false);
        if (withFile) PutFile(name);
    }
    // Writes only the file and leaves the list alone, which lets a test deliver a listed bundle
    // late or place one that no list mentions.
    void PutFile(const std::string& name) {
        std::string text = name.substr(name.rfind('/') + 1);
        engine::files::Write(ABCommon::RootDir() + BundleOf(name),
                             engine::MakeBundle({{name + ".txt", engine::Bytes(text.begin(), text.end())}}));
    }
    static std::string BundleOf(const std::string& name) { return folder + name + ".text"; }
    std::string Load(const std::string& path) { return TextOf(manager.Load<TextAsset>(path)); }
    // Takes the base type because asynchronous loads hand over plain assets. A null asset and one
    // of another kind both read as "nothing", which keeps them apart from an empty text.
    static std::string TextOf(const AssetPtr<engine::Asset>& asset) {
        auto text = std::dynamic_pointer_cast<TextAsset>(asset);
        return text ? std::string(engine::AsText(text->Bytes())) : "nothing";
    }
    /// Names of the open bundles.
    std::string Open() {
        std::string all;
        for (auto& [name, data] : std::map(manager.Loader().abLoadDict.begin(), manager.Loader().abLoadDict.end()))
            all += (all.empty() ? "" : " ") + name.substr(folder.size() + 5, name.size() - folder.size() - 10);
        return all;
    }

    ABMgr& manager = ABMgr::Instance();

private:
    std::vector<AssetBundleConfig> m_rows;
};

}  // namespace

TEST_F(BundleTest, PathsBecomeNamesOfBundles) {
    // Names are lower case throughout and end in an extension chosen by the asset's type. With the
    // last argument true the name is that of a scene: it lies directly under "assets/" and ends in
    // ".scene" whatever the type.
    EXPECT_EQ(ABMgr::BundleNameOf("Effect/common/fx_Select", typeid(engine::Template), false),
              "assets/resources/effect/common/fx_select.gameobject");
    EXPECT_EQ(ABMgr::BundleNameOf("Scene/allMap/ui/SceneLogin", typeid(engine::Asset), true),
              "assets/scene/allmap/ui/scenelogin.scene");
    EXPECT_EQ(ABMgr::BundleNameOf("SceneAssets", typeid(engine::Asset), true), "assets/sceneassets.scene");
    EXPECT_EQ(ABMgr::GetAssetBundleName(typeid(engine::Texture)), ".texture");
    EXPECT_EQ(ABMgr::GetAssetBundleName(typeid(engine::AudioClip)), ".sound");
    EXPECT_EQ(ABMgr::GetAssetBundleName(typeid(engine::Material)), ".mat");
    EXPECT_EQ(ABMgr::GetAssetBundleName(typeid(engine::Sprite)), ".asset");
    EXPECT_EQ(ABCommon::RootDir(), data.Path() + "/2/Out/");
}

TEST_F(BundleTest, WithoutAVersionTheLocalFilesGoByZero) {
    Put("Data/UpSetting.txt", "");
    EXPECT_EQ(ABCommon::LocalVersionFilePath(), data.Path() + "/0.0.0/Version.txt");
    EXPECT_EQ(ABCommon::LocalVersion(), "0.0.0");
    // The version was needed twice by now, yet the missing key is reported once.
    EXPECT_EQ(log.Count({"ReSetting contains no key:resversion"}), 1);
    EXPECT_TRUE(ABCommon::WriteLocalVersion("5"));
    EXPECT_EQ(ABCommon::LocalVersion(), "5");
    EXPECT_EQ(engine::files::ReadText(ABCommon::LocalVersionFilePath()), "5");
}

TEST_F(BundleTest, ABundleIsOpenedAfterAllThatItNeeds) {
    PutBundle("text/a", {"text/b", "text/c"});
    PutBundle("text/b", {"text/c", "text/d"});
    PutBundle("text/c");
    // Closes a circle, since a needs b and b needs d. Collecting the needs must end all the same,
    // name each bundle once and put the one asked for last.
    PutBundle("text/d", {"text/e", "text/a"});
    PutBundle("text/e");
    EXPECT_EQ(*manager.Loader().GetAllDependencies(BundleOf("text/a")),
              (std::vector{BundleOf("text/b"), BundleOf("text/c"), BundleOf("text/d"), BundleOf("text/e"),
                           BundleOf("text/a")}));
    EXPECT_EQ(Load("Text/D"), "d");
    // d itself needs only e and a, but a brings in b and c.
    EXPECT_EQ(Open(), "a b c d e");
}

TEST_F(BundleTest, WhatHasNoBundleIsBuiltIn) {
    Put("Text/Here.txt", "built in");
    PutBundle("text/a", {"text/b"});
    // Listed, but without its file: the state of a bundle that is still to be downloaded.
    PutBundle("text/b", {}, false);
    Put("Text/A.txt", "built in a");
    EXPECT_EQ(Load("Text/Here"), "built in");
    EXPECT_EQ(Load("Text/A"), "built in a") << "what it needs is missing";
    EXPECT_EQ(Load("Text/None"), "nothing");
    // The failure above must not be remembered: as soon as b is there, the same path comes from
    // the bundle.
    PutFile("text/b");
    EXPECT_EQ(Load("Text/A"), "a");
    // A file that the list doesn't mention is used as well.
    PutFile("text/unlisted");
    EXPECT_EQ(Load("Text/Unlisted"), "unlisted");
    EXPECT_EQ(manager.Load<TextAsset>("Text/A", true), nullptr);
    // "ext/" matches both "Text/" and "text/", so neither the path nor the bundle name may turn up
    // in the log; falling back is no error.
    EXPECT_EQ(log.Count({"ext/"}), 0) << log.All();
}

TEST_F(BundleTest, ADamagedFileLeavesNoEntry) {
    PutBundle("text/a");
    Put("Text/A.txt", "built in");
    // Starts like a zip file, so a look at the first letters alone would not find the damage.
    engine::files::WriteText(ABCommon::RootDir() + BundleOf("text/a"), "PK but no zip");
    EXPECT_EQ(Load("Text/A"), "built in");
    // No entry may stay behind for the bundle that failed to open, or the good file written next
    // might not be read.
    EXPECT_EQ(Open(), "");
    PutFile("text/a");
    EXPECT_EQ(Load("Text/A"), "a");
}

TEST_F(BundleTest, ADamagedBundleIsFetchedAnewAndMissedByNobody) {
    const std::string scene = R"({"objects": [{"name": "Hall"}]})", box = R"({"name": "Box"})",
                      user = R"({"name": "User", "children": [{"template": "UI/Box"}]})";
    // Four ways to reach a bundle: a direct load, an asynchronous one, a template that refers to a
    // template in another bundle, and a level. Each has a built-in copy, so the caller gets its
    // asset although the bundle is broken.
    const struct {
        std::string bundle, file, content;
        std::function<bool()> isLoaded;
    } cases[] = {
        {"assets/resources/text/a.text", "Text/A.txt", "built in", [&] { return Load("Text/A") == "built in"; }},
        {"assets/resources/ui/box.gameobject", "UI/Box.json", box,
         [&] {
             bool isLoaded = false;
             CoreEntry::gResLoader()->LoadGameObjectAsync(
                 "UI/Box", {&manager, [&](bool, auto asset) { isLoaded = asset != nullptr; }});
             return WaitUntil([&] { return isLoaded; }, 5);
         }},
        {"assets/resources/ui/box.gameobject", "UI/Box.json", box,
         [&] {  // by a template of another bundle
             auto made = manager.Load<engine::Template>("UI/User");
             return made && made->Root().GetNode().ChildCount() == 1 && made->Root().GetNode().Child(0).Name() == "Box";
         }},
        {"assets/scene/hall.scene", "Scenes/Hall.json", scene,
         [&] {
             CoreEntry::gResLoader()->LoadLevel("Scene/Hall", 8);
             return WaitUntil([&] { return world.Find("Hall") != nullptr; }, 5);
         }},
    };
    std::vector<AssetBundleConfig> rows{{.RelativePath = "assets/resources/ui/user.gameobject"}};
    rows[0].Depends = {cases[1].bundle};
    // Case 2 is skipped because it uses the same box bundle as case 1, which would then be listed
    // twice.
    for (size_t i : {0, 1, 3}) rows.push_back({.RelativePath = cases[i].bundle});
    for (auto& one : cases) Put(one.file, one.content);
    JsonTool::SaveABConfig(ABCommon::ABListPath(), rows, false);
    engine::files::Write(ABCommon::RootDir() + rows[0].RelativePath,
                         engine::MakeBundle({{"UI/User.json", engine::Bytes(user.begin(), user.end())}}));
    for (auto& [bundle, path, content, isLoaded] : cases) {
        const std::string file = ABCommon::RootDir() + bundle, list = "PK\1\2";  // behind the last file
        const engine::Bytes whole =
            engine::MakeBundle({{path, engine::Bytes(content.begin(), content.end())}}, bundle.ends_with(".scene"));
        engine::Bytes within = whole, name = whole;
        // "PK\1\2" opens each entry of a zip file's central directory. Two bytes before the first
        // such entry lies the end of what is stored for the file itself, so this damages the
        // content and leaves the directory whole.
        ++*(std::ranges::search(within, list).begin() - 2);
        // The fixed part of a directory entry is 46 bytes long and the name follows it. The
        // archive still opens, but the asset is listed under another name.
        ++*(std::ranges::find_end(name, list).begin() + 46);  // its first letter
        for (const engine::Bytes& damaged : {within, name, engine::Bytes()}) {
            // The flag lives in a singleton and would carry over from the round before.
            ABCommon::Instance().HasDamage = false;
            ABCommon::WriteLocalVersion("5");
            engine::files::Write(file, damaged);
            EXPECT_TRUE(isLoaded()) << path << damaged.size();
            // The file and the version are looked at only after a frame has passed. By then the
            // file must count as empty and the local version must be blank.
            Frame();
            EXPECT_EQ(engine::files::Size(file), 0) << path << damaged.size();
            EXPECT_EQ(ABCommon::LocalVersion(), "") << path << damaged.size();
            // Closes what is open, so the next round reads the newly written file.
            manager.ReleaseAllAssetBundle(true);
        }
    }
}

TEST_F(BundleTest, ADamagedListIsFetchedAnew) {
    PutBundle("text/a");
    ABCommon::WriteLocalVersion("5");
    manager.Loader().UpdateABManifest();
    EXPECT_EQ(ABCommon::LocalVersion(), "5");
    // JSON that breaks off in the middle of a row. The intact list above left the version at 5;
    // this one must blank it.
    engine::files::WriteText(ABCommon::ABListPath(), R"({"Items": [{"Rel)");
    manager.Loader().UpdateABManifest();
    EXPECT_EQ(ABCommon::LocalVersion(), "");
}

TEST_F(BundleTest, EachUseKeepsWhatTheBundleNeeds) {
    PutBundle("text/a", {"text/b"});
    PutBundle("text/b", {"text/c"});
    PutBundle("text/c");
    PutBundle("text/old");
    Load("Text/Old");
    // Opened because something needed it: its own needs live with it all the same.
    Load("Text/A");
    // At the release a was last used 1.8 seconds ago and b 0.9, so the time a bundle is kept lies
    // between the two. Loading b has to renew c as well, or c would go with a.
    Pass(0.9f);
    Load("Text/B");
    Pass(0.9f);
    manager.ReleaseAllAssetBundle(false);
    EXPECT_EQ(Open(), "b c");
    auto held = manager.Load<TextAsset>("Text/B");
    // With true even bundles in recent use are closed, but an asset already handed out stays
    // readable.
    manager.ReleaseAllAssetBundle(true);
    EXPECT_EQ(Open(), "");
    EXPECT_EQ(TextOf(held), "b");
}

TEST_F(BundleTest, WhatTheMainPanelsNeedStaysOpen) {
    auto& loader = manager.Loader();
    // Two kinds of panel are entered by hand: one that lies under uimain and one named by
    // PreloadedPanels. What they need, a and b, goes into the set that ordinary releases pass
    // over.
    loader.allDict["assets/resources/ui/prefabs/uimain/chatinfo.gameobject"].Depends = {BundleOf("text/a")};
    loader.allDict["assets/resources/ui/shop.gameobject"].Depends = {BundleOf("text/b")};
    ABLoader::PreloadedPanels = [] { return std::vector<std::string>{"UI/Shop"}; };
    loader.UpdateABIgnoreSet();
    // The hook is static and would outlive this test; the set has been worked out by now.
    ABLoader::PreloadedPanels = nullptr;
    for (const char* name : {"text/a", "text/b", "text/c"}) PutFile(name), Load(name);
    // Longer than an unused bundle is kept, so c goes and only the ignored ones remain.
    Pass(2);
    manager.ReleaseAllAssetBundle(false);
    EXPECT_EQ(Open(), "a b");
    CoreEntry::gResLoader()->StartRoutine(loader.ReleaseUnusedAssetBundle());
    Load("text/c");
    Frame(0.02f);
    // The routine clears up rarely: after 290 seconds c is still open though long unused, and 80
    // seconds later it is gone.
    for (int i = 0; i < 290; ++i) Frame(1);
    EXPECT_EQ(Open(), "a b c");
    for (int i = 0; i < 80; ++i) Frame(1);
    EXPECT_EQ(Open(), "a b");
    // A full release doesn't spare the ignored ones either.
    manager.ReleaseAllAssetBundle(true);
    EXPECT_EQ(Open(), "");
}

TEST_F(BundleTest, MissingBundlesAreTold) {
    PutBundle("text/a", {"text/b", "text/c"});
    PutBundle("text/b", {}, false);
    PutBundle("text/c", {}, false);
    auto& loader = manager.Loader();
    // a has its own file, so only the two it waits for are named.
    EXPECT_EQ(loader.GetUnfinishAssetBundles(BundleOf("text/a")),
              (std::vector{BundleOf("text/b"), BundleOf("text/c")}));
    EXPECT_FALSE(loader.AssetBundleIsReady(BundleOf("text/a")));
    // A bundle that isn't listed has nothing to wait for and counts as ready.
    EXPECT_TRUE(loader.AssetBundleIsReady(BundleOf("text/built-in")));
    EXPECT_EQ(manager.GetReadyNum({BundleOf("text/a"), BundleOf("text/b"), "../../../2/Out/ABList"}), 1);
    // True means that something is still to be downloaded, here b and c; once they are on disk the
    // answer turns to false.
    EXPECT_TRUE(manager.CheckAssetDownloaded<TextAsset>("Text/A", false));
    PutFile("text/b"), PutFile("text/c");
    EXPECT_FALSE(manager.CheckAssetDownloaded<TextAsset>("Text/A", false));
    EXPECT_TRUE(manager.PrefabIsReady("Text/A") && manager.SceneIsReady("Text/A"));
}

TEST_F(BundleTest, AnAsynchronousLoadWaitsForFilesThatAreStillToCome) {
    PutBundle("text/a", {"text/b"}, false);
    PutBundle("text/b", {}, false);
    Put("Text/Here.txt", "here");
    std::string got;
    auto load = [&](const std::string& path) {
        // Notes for each answer where the asset came from, in the order of arrival.
        CoreEntry::gResLoader()->LoadAsync<TextAsset>(path, {&manager, [&](bool isBundle, const auto& asset) {
                                                                 got += (isBundle ? "bundle:" : "built in:") +
                                                                        TextOf(asset) + " ";
                                                             }});
    };
    load("Text/A");
    // Not in the list, so there is nothing to wait for: the answer comes within the call and
    // overtakes the load before it.
    load("Text/Here");
    EXPECT_EQ(got, "built in:here ");
    // a is complete now, but b isn't, so a second of waiting must change nothing.
    PutFile("text/a");
    Pass(1);
    EXPECT_EQ(got, "built in:here ");
    PutFile("text/b");
    // The waiting load looks for its files again by itself and is served within 0.3 seconds.
    Pass(0.3f);
    EXPECT_EQ(got, "built in:here bundle:a ");
    load("Text/A");
    EXPECT_EQ(got, "built in:here bundle:a bundle:a ") << "at once";
}

TEST_F(BundleTest, InTestModeEverythingIsBuiltIn) {
    // Replaces the settings of the fixture. The bundle file below exists and is still passed over.
    Put("Data/UpSetting.txt", "IsTestMode = 1\nresversion = 2\n");
    PutBundle("text/a");
    Put("Text/A.txt", "built in");
    Put("UI/Box.json", R"({"name": "Box"})");
    EXPECT_EQ(Load("Text/A"), "built in");
    // Not even a path that exists nowhere is reported as waiting for a download.
    EXPECT_FALSE(manager.CheckAssetDownloaded<TextAsset>("Text/Missing", false));
    EXPECT_EQ(manager.GetReadyNum({BundleOf("text/a")}), 1);
    AssetPtr<engine::Asset> got;
    CoreEntry::gResLoader()->LoadGameObjectAsync("UI/Box", {&manager, [&](bool isBundle, auto asset) {
                                                                // Stored only if the asset is reported as built in,
                                                                // so the check below covers the source as well.
                                                                if (!isBundle) got = asset;
                                                            }});
    EXPECT_TRUE(std::dynamic_pointer_cast<engine::Template>(got));
}

TEST_F(BundleTest, ScenesComeFromTheirBundleByName) {
    std::string scene = R"({"objects": [{"name": "FromBundle"}]})";
    // The bundle goes by the whole path in lower case, while the built-in scene further down is
    // found by its last part alone.
    engine::files::Write(
        ABCommon::RootDir() + "assets/scene/allmap/ui/scenerole.scene",
        engine::MakeBundle({{"Scene/allMap/ui/SceneRole.json", engine::Bytes(scene.begin(), scene.end())}}, true));
    Put("Scenes/SceneRole.json", R"({"objects": [{"name": "BuiltIn"}]})");
    auto loader = CoreEntry::gResLoader();
    EXPECT_TRUE(loader->LoadLevel("Scene/allMap/ui/SceneRole", 8));
    Frame();
    EXPECT_TRUE(world.Find("FromBundle"));
    EXPECT_EQ(world.SceneName(), "SceneRole");
    // The open bundle and its file both have to go, or the same path could be served from the
    // bundle again.
    manager.ReleaseAllAssetBundle(true);
    engine::files::Delete(ABCommon::RootDir());
    EXPECT_TRUE(loader->LoadLevel("Scene/allMap/ui/SceneRole", 8));
    Frame();
    EXPECT_TRUE(world.Find("BuiltIn"));
}

TEST_F(BundleTest, ScriptsLoadByPathAndKind) {
    Put("Data/A.txt", "a text");
    Put("UI/Box.json", R"({"name": "Box"})");
    engine::lua::Environment scripts;
    scripts.OfferTypes();
    // Scripts may give a path alone, a path with a number and a string, or a path with the name of
    // a type. An asset that isn't there must reach Lua as nil.
    EXPECT_TRUE(scripts.Run("return Orvex.CoreEntry.gResLoader:LoadResource('UI/Box') ~= nil", "test").As<bool>());
    EXPECT_TRUE(scripts.Run("return Orvex.CoreEntry.gResLoader:Load('UI/Box', 8, '') ~= nil", "test").As<bool>());
    EXPECT_TRUE(scripts.Run("return Orvex.CoreEntry.gResLoader:Load('Data/A', 'TextAsset') ~= nil", "test").As<bool>());
    EXPECT_TRUE(
        scripts.Run("return Orvex.CoreEntry.gResLoader:Load('Data/None', 'TextAsset') == nil", "test").As<bool>());
    // Lets go of assets no longer in use before the asynchronous load asks for the same box.
    engine::Resources::Current().UnloadUnused();
    scripts.Run("Orvex.CoreEntry.gResLoader:LoadGameObjectAsync('UI/Box', function(isBundle, box) got = box end)",
                "test");
    EXPECT_TRUE(RunUntil([&] { return scripts.Run("return got ~= nil", "test").As<bool>(); }));
}

TEST_F(BundleTest, AtlasesGiveSpritesByName) {
    // The sprites are those that ship with the client, not files written by the test.
    world.Module<engine::Resources>().SetFolder("content");
    AtlasManager& atlases = AtlasManager::Instance();
    auto standard = atlases.GetSprite("ItemIco:Default");
    ASSERT_TRUE(standard);
    EXPECT_EQ(atlases.GetSprite("ItemIco:sword")->name, "sword");
    // An unknown sprite, or a path that names no atlas, gives the default picture and a message;
    // an unknown atlas gives null.
    EXPECT_EQ(atlases.GetSprite("ItemIco", "none"), standard);
    EXPECT_EQ(atlases.GetSprite("sword"), standard);
    EXPECT_EQ(atlases.GetSprite("NoAtlas:sword"), nullptr);
    EXPECT_EQ(log.Count({"Can not found sprite(none) in atlas(ItemIco)."}), 1) << log.All();
    EXPECT_EQ(log.Count({"Can not found sprite in path(sword)."}), 1);
    EXPECT_TRUE(atlases.UIGrey() && atlases.UIGrey() == atlases.UIGrey());
}
