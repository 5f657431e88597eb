#pragma once

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/core/tools/CommonTools.h"

namespace Orvex {

/// For which kind the scripts are asked what to show in place of a model that can't be had.
enum class DefaultModel : int { None, Player, MagicKey, Pet, Monster, NPC, Collection, BiaoChe, Patrol, Trap };

/// An object on its way into the scene. Every loader goes the same way:
///
///     auto* monster = Enter<CMonsterObject>({.modelID = id, .place = Place(record), .otherwise = ...});
///     if (!monster) return nullptr;
///
/// and then adds what only its kind has: attributes, registry, event.
struct Arrival {
    struct Place {
        engine::Vec3 position{0}, euler{0};
    };

    int64_t serverID = 0;
    int configID = 0;
    int modelID = 0;  // the object goes by it even when it has to show another
    Place place;
    float scale = 0;        // of its particles too; 0: as the model is
    bool isSimple = false;  // the model that fights of players show
    DefaultModel otherwise = DefaultModel::None;
    int otherwiseFor = 0;  // the player's job; 0: the model's id
};

/// Where the server's record has it.
template <class Record>
Arrival::Place PlaceOf(const Record& record) {
    return {CommonTools::ServerPosToClient(record.PosX, record.PosY), CommonTools::ServerDirToClient(record.Dir)};
}

/// The model or the one in its place, standing on the ground; null without either.
engine::SceneObject* MakeModel(const Arrival& arrival);
/// The model's own agent doesn't drive it.
void StopAgent(engine::SceneObject& model);
void PutOnGround(engine::SceneObject& model, const Arrival::Place& place);

/// Begins the life of the model as an object of that kind. `before` is for what the kind wants to know at its Init.
template <class Kind, class Before = void (*)(Kind&)>
Kind& Begin(Kind& kind, const Arrival& arrival, Before before = [](Kind&) {}) {
    if constexpr (std::is_base_of_v<CActorObject, Kind>) kind.m_BaseAttr = std::make_shared<BaseAttr>();
    before(kind);
    kind.Init(arrival.modelID, arrival.configID, arrival.serverID, "", false, arrival.isSimple);
    return kind;
}
/// With no trace of what the model was before.
template <class Kind>
Kind& BecomeNew(engine::SceneObject& model, const Arrival& arrival) {
    for (CEntity* before : model.GetAll<CEntity>()) engine::DestroyNow(*before);
    return Begin(model.Add<Kind>(), arrival);
}
/// A component of that kind that the model has from before begins another life.
template <class Kind, class Before = void (*)(Kind&)>
Kind& Become(engine::SceneObject& model, const Arrival& arrival, Before before = [](Kind&) {}) {
    auto* own = dynamic_cast<Kind*>(model.Get<CEntity>());
    if (!own)
        for (CEntity* other : model.GetAll<CEntity>()) engine::DestroyNow(*other);
    return Begin(own ? *own : model.Add<Kind>(), arrival, before);
}

template <class Kind>
Kind* Enter(const Arrival& arrival) {
    engine::SceneObject* model = MakeModel(arrival);
    return model ? &Become<Kind>(*model, arrival) : nullptr;
}

}  // namespace Orvex
