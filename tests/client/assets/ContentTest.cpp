/*
 * Loads the templates that ship with the client, makes an object of each and lets it live for a
 * frame; whatever is logged meanwhile counts as a failure. A second test checks that the two parts
 * of a rider play different clips at the same time.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "client/ui/lua/LuaMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Tree.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// What ships with the client.
class ContentTest : public testing::Test, public ClientWorld {};

}  // namespace

TEST_F(ContentTest, EveryTemplateCanBeMade) {
    // Layers and core services are set up before the first template is made, and the frame lets
    // the greeting pass before the log is emptied.
    Program::NameLayers();
    CoreEntry::CoreInit();
    CoreEntry::netMgr();
    Frame();  // it says hello
    LuaMgr::Instance();
    namespace fs = std::filesystem;
    for (const char* folder : {"Models", "Effect", "Skill", "Scene"})
        for (const auto& file : fs::recursive_directory_iterator("content/" + std::string(folder))) {
            if (file.path().extension() != ".json") continue;  // of the program that makes the models
            if (file.path().stem() == "Clips") continue;       // of the program that makes the models
            // Emptied for each file, so a message belongs to the template named in the failure.
            log.lines.clear();
            // "content/Models/Rider.json" becomes "Models/Rider", the form in which Load takes it.
            std::string name = fs::relative(file.path(), "content").replace_extension().string();
            auto made = engine::Resources::Current().Load<engine::Template>(name);
            ASSERT_TRUE(made) << name << "\n" << log.All();
            engine::Ref<engine::SceneObject> copy = Instantiate(made->Root());
            Frame();
            if (copy) Destroy(*copy);  // a bullet without a caster has ended
            EXPECT_EQ(log.All(), "") << name;
        }
}

TEST_F(ContentTest, ARiderSitsOnTheHorse) {
    engine::SceneObject& rider =
        Instantiate(engine::Resources::Current().Load<engine::Template>("Models/Rider")->Root());
    Frame();
    for (auto [part, clip] : {std::pair{"base", "stand"}, {"upper", "mount_stand"}})
        EXPECT_TRUE(rider.GetNode().FindChild(part)->Owner().Get<engine::ClipPlayer>()->IsPlaying(clip)) << part;
}
