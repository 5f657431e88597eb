#include "client/actors/spawn/ActorLoader.h"

#include "engine/core/Describe.h"

namespace Orvex {

void ActorLoader::Describe(engine::TypeBuilder<ActorLoader>& type) {
    type.Method<&ActorLoader::GetClothesModelID>()
        .Method<&ActorLoader::GetWingModelID>()
        .Method<&ActorLoader::GetWeaponModelID>()
        .Method<&ActorLoader::LoadModelObject>()
        .Method<&ActorLoader::RecycleMagicKey>();
}

}  // namespace Orvex
