/*
 * Registers the types of this folder in one call, tools and event types included. CoreEntry looks
 * its managers up by registered name, so one that is left out of the list reads as none. The
 * nested LogMgr::LogRecord needs its own entry.
 */
#include "client/core/CoreTypes.h"

#include "client/core/ArborSystem.h"
#include "client/core/CoreEntry.h"
#include "client/core/CurrencyType.h"
#include "client/core/EventMgr.h"
#include "client/core/GameTimeMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/MainHandler.h"
#include "client/core/MonoHelper.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"

namespace Orvex {

void RegisterCoreTypes() {
    engine::RegisterTypes<ArborSystem, BaseTool, CommonTools, CoreEntry, CurrencyType, EventMgr, EventNode,
                          EventParameter, GameEventNames, GameTimeMgr, LogMgr, LogMgr::LogRecord, MainHandler,
                          MonoHelper, UiUtil>();
}

}  // namespace Orvex
