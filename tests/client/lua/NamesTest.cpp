/*
 * Holds the names and text numbers that the sources ask for against what the Lua scripts really
 * have. FindInSources reads the sources as plain text and maps each find to a place that asks for
 * it, and the tests look these up through LuaMgr or LocalizeDocument. A list of names still to
 * come excuses gaps and has to shrink as they close. The other tests run short scripts and calls
 * in the environment that the fixture brings up first.
 */
#include <gtest/gtest.h>

#include <regex>
#include <set>
#include <sstream>

#include "client/actors/entity/BaseAttr.h"
#include "client/config/LocalizeDocument.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/lua/LuaMgr.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

constexpr const char* namesToCome = "tests/client/lua/NamesToCome.txt";

/// The places by what the pattern's groups find in the sources of that folder. Only lines with the mark are searched.
std::map<std::string, std::string> FindInSources(const std::string& folder, std::string_view mark,
                                                 const std::regex& pattern) {
    // The place found first stays, since try_emplace leaves a known key alone. A failure thus
    // names one use, however many there are.
    std::map<std::string, std::string> found;
    for (const std::string& file : engine::files::List(folder)) {
        std::istringstream text(engine::files::ReadText(folder + "/" + file).value());
        std::string line;
        for (int number = 1; std::getline(text, line); ++number) {
            if (line.find(mark) == std::string::npos) continue;
            // A line can match more than once. Group 0 is the whole match and is passed over;
            // groups of alternatives that took no part are unset and would give empty names.
            for (std::sregex_iterator match(line.begin(), line.end(), pattern), end; match != end; ++match)
                for (size_t group = 1; group < match->size(); ++group)
                    if ((*match)[group].matched)
                        found.try_emplace((*match)[group], folder + "/" + file + ":" + std::to_string(number));
        }
    }
    return found;
}

// A name is the whole line, so even a blank at its end makes it another name.
std::set<std::string> ReadNamesToCome() {
    std::set<std::string> names;
    std::istringstream text(engine::files::ReadText(namesToCome).value());
    for (std::string line; std::getline(text, line);)
        if (!line.empty() && line[0] != '#') names.insert(line);
    return names;
}

struct NamesTest : testing::Test, ClientWorld {
    NamesTest() { LuaMgr::Instance(); }
};

}  // namespace

TEST_F(NamesTest, TheScriptsHaveWhatTheSourcesAskThemFor) {
    // Tables, what lies in tables, and plain functions.
    const std::regex asked(R"re("(t_\w+)"|"([A-Z]\w*(?:\.\w+)+)"|LuaFunction<[^"]*"(\w+)"|->Find\("(\w+)"\))re");
    // Types of the client, file names and texts of the log look alike.
    const std::regex other(R"(Orvex\..*|AutoAI.*|.*\.(txt|xml|bytes)(_\w+)?)");
    std::set<std::string> toCome = ReadNamesToCome();
    // Each form in the pattern contains a quote, so lines without one can be passed over.
    for (const auto& [name, place] : FindInSources("client", "\"", asked)) {
        if (std::regex_match(name, other)) continue;
        const bool isThere = static_cast<bool>(LuaMgr::GetLuaEnv()->Find(name));
        // Erasing takes out each name that is asked for, so what is left after the loop is asked
        // for by nothing. Just one of the two flags may be true: both mean a stale line, neither
        // means a gap.
        const bool isToCome = toCome.erase(name) > 0;
        EXPECT_FALSE(isThere && isToCome) << name << " has come: take its line out of " << namesToCome;
        EXPECT_TRUE(isThere || isToCome) << place << " asks the scripts for " << name
                                         << ", and goes on without it in silence.\nAdd it to "
                                         << "content/Lua. Only if its feature is still to come, add a line to "
                                         << namesToCome;
    }
    for (const std::string& name : toCome)
        ADD_FAILURE() << "Nothing asks for " << name << " any more: take its line out of " << namesToCome;
}

TEST_F(NamesTest, EveryTextThatIsAskedForByItsNumberHasWords) {
    // Only digits right behind the parenthesis count; a number that is worked out at run time
    // isn't found.
    const std::regex asked(R"re(GetDoc\((\d+))re");
    for (const char* folder : {"client", "content/Lua"})
        for (const auto& [number, place] : FindInSources(folder, "GetDoc(", asked))
            EXPECT_FALSE(LocalizeDocument::GetDoc(std::stoi(number)).starts_with("#"))
                << place << " asks for text " << number << ", which content/Lua/Text lacks";
    for (int type = 0; type <= static_cast<int>(BaseAttrType::Max); ++type)
        EXPECT_FALSE(BaseAttr::GetBasicAttrName(type).starts_with("#")) << BaseAttr::GetBasicAttrName(type);
}

TEST_F(NamesTest, ScriptsReachTheToolsOfPanelsAndGetNilForNone) {
    // The script gathers the labels of failed checks and returns them as one text, so a single run
    // tells all that is wrong and an empty text means success. 3725 seconds are 1 hour, 2 minutes
    // and 5 seconds. The two clocks are read one after the other, hence the tolerance.
    auto wrong = LuaMgr::DoString(R"(local tools, wrong = Orvex.UiUtil, {}
        local function Check(what, holds) if not holds then wrong[#wrong + 1] = what end end
        Check('times', tools.GetTimeString(3725, true) == '01:02:05' and math.abs(tools.GetNowTimeStamp() - os.time()) < 2)
        Check('bytes', tools.GetNetString('Mo\0\0') == 'Mo')
        local image = SceneObject.Create('picture'):AddComponent('Image')
        tools.SetImageGrey(image, true)
        Check('grey', image.material ~= nil)
        Check('steps of the link', Orvex.NetMgr.loginok == 1)
        Check('mate', CommonTools.GetMateName() == nil)
        Check('model', CommonTools.GetDefaultModelPath(99) == nil and CommonTools.GetDefaultModelPath(1) ~= nil)
        return table.concat(wrong, ', '))");
    EXPECT_EQ(wrong.at(0).As<std::string>(), "") << log.All();
}

TEST_F(NamesTest, SkillsGrowWithTheProfessionOfWhoCastsThem) {
    EXPECT_EQ(BaseAttr::GetTransferLevel(2), 2);
    PlayerData::Instance().RoleID = 7;
    PlayerData::Instance().Attr().TransferLevel = 2;
    EXPECT_EQ(BaseAttr::GetTransferSkillLv(7, 1002), 2);
    EXPECT_EQ(BaseAttr::GetTransferSkillLv(8, 1002), 0);  // nobody's role
    EXPECT_EQ(BaseAttr::GetTransferSkillID(7, 1002), 0);
    // With level 2 the second entry is picked, 32, where the same call gave 0 before the list was
    // set.
    LuaMgr::DoString("t_skill[1002].transfer_skills = {31, 32}");
    EXPECT_EQ(BaseAttr::GetTransferSkillID(7, 1002), 32);
    EXPECT_FALSE(log.Has("traceback")) << log.All();
}
