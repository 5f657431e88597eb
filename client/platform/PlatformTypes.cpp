/*
 * Hands the platform's types to the engine's registry in three calls. For classes such as SDKMgr,
 * IAPMgr and PhotoAlbum, their own Describe lists the members that can be reached through it.
 */
#include "client/platform/PlatformTypes.h"

#include "client/platform/DeviceInfo.h"
#include "client/platform/EventLoggerMgr.h"
#include "client/platform/GPSDK.h"
#include "client/platform/GalleryMgr.h"
#include "client/platform/IAPMgr.h"
#include "client/platform/PhotoAlbum.h"
#include "client/platform/SDKMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void RegisterPlatformTypes() {
    engine::RegisterTypes<GPSDK, SDKMgr, Submit_Type, ThirdParty_ParamType>();
    engine::RegisterTypes<BuglyMgr, IAPMgr, PlatformAgent, PlatformTool, XGPush>();
    engine::RegisterTypes<DAAccountType, DAGender, DATaskType, EventLoggerMgr, GalleryMgr, PhotoAlbum>();
}

}  // namespace Orvex
