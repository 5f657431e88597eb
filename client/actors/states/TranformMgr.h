#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/core/Component.h"
#include "engine/lua/Script.h"

namespace Orvex {

class EventParameter;
enum GameEvent : int;
class MsgData;

/// Players take another shape for a while.
class TranformMgr final : public engine::Component {
public:
    void OnChangeBegin(const MsgData& msg);
    void OnChangeEnd(const MsgData& msg);
    void DoMorphing(int64_t serverID, int changeID);
    void DoMorphingFinish(int64_t serverID);

    bool IsInMorph(int64_t serverID) const;
    /// Another player who came into view in another shape.
    void SetInMorph(int64_t serverID);
    /// 1 for who isn't morphed.
    float GetMorphWeaponScale(int64_t serverID) const;
    void PreLoad();

    // The local player's.
    bool IsMorphing() const { return isMorphing; }
    int MorphModelID() const { return morphModelID; }
    float Scale() const { return morphModelScale; }
    int MorphTime() const { return mMorphTime; }  // milliseconds

    void OnSceneLoadBegin(GameEvent ge, EventParameter* parameter);
    void OnSceneLoaded(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<TranformMgr>& type);

private:
    bool bSceneLoaded = false;
    bool isMorphing = false;
    int morphModelID = 0;
    float morphModelScale = 1;
    int mMorphTime = 20;
    std::unordered_map<int64_t, bool> mMorDict;       // other players
    std::unordered_map<int64_t, int> mMorChangeDict;  // the row of each; 0 after the end
    engine::lua::LuaFunction<int()> mAngleIdFunc{"ModelManager.AngelModel.GetAngelID"};
};

}  // namespace Orvex
