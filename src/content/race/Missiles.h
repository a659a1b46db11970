#pragma once
#include "engine/render/Renderer.h"

namespace KovraEngine {
class BlackHawkMissileLaunchEffect;
}

// Effects of attacks. Missiles, markers and explosions are resources: "Race/GunshipMissile", "Race/AttackMarker", "Race/Explosion".
namespace content {

// Adds a light that is visible from afar. size: m; color: above 1, it outshines its surroundings
engine::Ref<engine::MeshRenderer> AddFlare(engine::SceneObject& parent, const char* name, float size, engine::Vector3 color);

// Adds the flash that shows when a missile leaves this muzzle.
engine::Ref<KovraEngine::BlackHawkMissileLaunchEffect> AddLaunchFlare(engine::SceneObject& muzzle);

}  // namespace content
