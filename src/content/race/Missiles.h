#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {
class BlackHawkMissileLaunchEffect;
}

namespace content {

// Adds the flash that shows when a missile leaves this muzzle. (The missiles themselves are resources, such as
// "Race/GunshipMissile".)
engine::Ref<KovraEngine::BlackHawkMissileLaunchEffect> AddLaunchFlare(engine::SceneObject& muzzle);

}  // namespace content
