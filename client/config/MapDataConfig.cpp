/*
 * Gives ConfigDataMgr its access to map rows, through Made.
 */
#include "client/config/MapDataConfig.h"

#include "client/config/ConfigDataMgr.h"

namespace Orvex {

MapDataConfig& ConfigDataMgr::Map() { return Made(m_Map); }

}  // namespace Orvex
