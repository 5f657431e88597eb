/*
 * Drives the client into maps by raising game events from Lua and records each map that is
 * announced. The fixture's script lays the helpers down as globals, and each case resets the
 * record and the readiness before it plays its events.
 */
#include <gtest/gtest.h>

#include "client/ui/lua/LuaMgr.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The client refuses a map until its scene is there, which the test decides.
struct TravelTest : testing::Test, ClientWorld {
    TravelTest() {
        LuaMgr::Instance();
        // Only SceneIsReady is replaced; __index passes all else on to the former CommonTools.
        // isReady is looked up at each call, so a case can change it midway. The listener notes
        // each announcement, refused or not.
        LuaMgr::DoString(R"(
            t_map[9] = {id = 9, res = ''}
            CommonTools = setmetatable({SceneIsReady = function() return isReady end}, {__index = CommonTools})
            local events, core = Orvex.GameEvent, Orvex.CoreEntry
            function Raise(event, message)
                local parameter = Orvex.EventParameter.Get()
                parameter.msgParameter = message
                core.gEventMgr:TriggerEvent(events[event], parameter)
            end
            function EnterMap(map)
                local message = Orvex.MsgData_sEnterScene()
                message.MapID = map
                Raise('GE_SC_ENTER_SCENE', message)
            end
            entered = ''
            core.gEventMgr:AddListener(events.GE_SC_ENTER_SCENE, function(_, event)
                entered = entered .. event.msgParameter.MapID .. ' '
            end, false))");
    }
};

}  // namespace

TEST_F(TravelTest, ARefusedMapIsEnteredOnceItIsThereUnlessSomethingElseCameUp) {
    struct Case {
        const char *meanwhile, *entered;
    };
    // In the first case the refused entry gives one 9, the download before the scene is ready
    // gives nothing, and the next one gives the second 9. The download after that must add no
    // third. In the other cases what happens meanwhile drops the waiting map.
    const Case cases[] = {{"", "9 9 "},
                          {"EnterMap(77)", "9 77 "},
                          {"Raise('GE_CLEANUP_USER_DATA')", "9 "},
                          // The login ends with a text.
                          {"Login.Start({id = 1, ip = '127.0.0.1', port = 1}, 'Mira', function() end)"
                           "Raise('GE_LOGIN_MSG')",
                           "9 "}};
    for (const Case& c : cases) {
        LuaMgr::DoString("entered, isReady = '', false EnterMap(9) Raise('GE_ASSET_DOWNLOAD_COMPLETE')" +
                         std::string(c.meanwhile) +
                         " isReady = true Raise('GE_ASSET_DOWNLOAD_COMPLETE') Raise('GE_ASSET_DOWNLOAD_COMPLETE')");
        EXPECT_EQ(LuaMgr::DoString("return entered").at(0).As<std::string>(), c.entered) << c.meanwhile << log.All();
    }
}
