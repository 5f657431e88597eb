#include "client/world/GameActionMgr.h"

#include "client/world/MapMgr.h"

namespace Orvex {

engine::Routine GameActionMgr::DelayExit() {
    co_await engine::Seconds(0.01f);
    MapMgr::Instance().EnterLoginScene();
}

}  // namespace Orvex
