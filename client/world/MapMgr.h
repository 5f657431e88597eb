#pragma once

#include <cstdint>

#include "engine/core/World.h"

namespace Orvex {

/// Which kind of scene the player is in, and the way into the scenes that are no maps.
class MapMgr final : public engine::WorldModule {
public:
    enum MapType : int32_t { Map_None = -2, Map_Login = -1, Map_SelectRole = 0, Map_Common = 1, Map_CrossServer = 2 };

    static MapMgr& Instance() { return engine::World::Current().Module<MapMgr>(); }

    explicit MapMgr(engine::World&) {}
    MapMgr(const MapMgr&) = delete;

    void Init();
    /// Where the scripts start.
    void EnterInitScene();
    void EnterUpdateScene();
    void EnterLoginScene();
    /// Ignored while a map is loading.
    void EnterRoleSelectScene();

    MapType CurMapType = Map_None;
    MapType LastMapType = Map_None;
    int32_t CurMapConfigType = 0;
    int32_t EnterMapId = 0;  // the map that the server has named
    bool IsLoading = false;

    static void Describe(engine::TypeBuilder<MapMgr>& type);

private:
    void EnterFixedScene(MapType type, int beginEvent, const char* level);
};

}  // namespace Orvex
