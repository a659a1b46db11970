#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {
class BlackHawkMissileLaunchEffect;
}

// Makes the resources "Race/GunshipMissile" and "Race/TurretMissile", "Race/Explosion", "Race/AttackMarker".
namespace content {

engine::Ref<KovraEngine::BlackHawkMissileLaunchEffect> AddLaunchFlare(engine::SceneObject& muzzle);

}  // namespace content
