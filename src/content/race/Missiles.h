#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {
class BlackHawkMissileLaunchEffect;
}

// Makes the resources "Race/Explosion", "Race/AttackMarker", and the missiles "Race/GunshipMissile", "Race/TurretMissile" and
// "Race/PursuitMissile".
namespace content {

engine::Ref<KovraEngine::BlackHawkMissileLaunchEffect> AddLaunchFlare(engine::SceneObject& muzzle);

}  // namespace content
