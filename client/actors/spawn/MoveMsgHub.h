#pragma once

#include <cstdint>
#include <unordered_map>

#include "client/core/GameEvent.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class EventParameter;
class IMoveHandler;

/// Brings the server's moves to the movers of the actors that they are about.
class MoveMsgHub final : public engine::WorldModule {
public:
    static MoveMsgHub& Instance() { return engine::World::Current().Module<MoveMsgHub>(); }
    explicit MoveMsgHub(engine::World&) {}

    /// Listens to the server's moves. Once, with the fight managers.
    void Init();
    /// The first mover of an id stays until it takes itself out or its owner is gone.
    void AddMoveHandler(int64_t id, IMoveHandler& handler, engine::Component& owner);
    /// Nothing when the id has another mover.
    void RemoveHandler(int64_t id, const IMoveHandler& handler);

    /// A teleport is asked for and not answered yet.
    inline static engine::WorldValue<bool> bFly;

private:
    struct Entry {
        IMoveHandler* handler;
        engine::Ref<engine::Component> owner;
    };
    /// Null without one.
    IMoveHandler* Find(int64_t id) const;
    void OnOtherMoveTo(GameEvent, EventParameter* parameter);
    void OnOtherChangeDir(GameEvent, EventParameter* parameter);
    void OnOtherMoveStop(GameEvent, EventParameter* parameter);
    void OnMonsterMoveTo(GameEvent, EventParameter* parameter);
    void OnChangePos(GameEvent, EventParameter* parameter);

    std::unordered_map<int64_t, Entry> mMoveHandlerDict;  // by server id
};

}  // namespace Orvex
