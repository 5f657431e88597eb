#include "client/actors/skills/Bullet.h"

#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"

namespace Orvex {

void Bullet::AutoEnd() { CoreEntry::gGameObjPoolMgr()->Destroy(&Owner()); }

}  // namespace Orvex
