/*
 * Scales the asset's jolt by the caller's gains and passes it to the engine, with its direction
 * relative to the view or the world.
 */
#include "game/race/cameras/CameraImpulseAsset.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"

using engine::Vector3;

// Converts a direction in the race's picture to world space.
static Vector3 FromViewToWorld(Vector3 direction) {
  const engine::Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  if (!chaseCamera || !chaseCamera->Camera()) return direction;
  return chaseCamera->Camera()->object->Transform()->TransformDirection(direction);
}

void CameraImpulseAsset::GenerateImpulse(Vector3 position, Vector3 velocity, float amplitudeGain, float frequencyGain) const {
  if (!definition) return;
  // A copy, since the gains must not change the shared asset.
  engine::ImpulseDefinition impulse = *definition;
  impulse.amplitude *= amplitudeGain;
  // Gains below .01, even negative ones, count as .01 and make the jolt 100 times as long.
  impulse.duration /= std::max(frequencyGain, .01f);  // avoids a division by 0
  engine::Impulses::Add(impulse, position, useCameraOrientation ? FromViewToWorld(velocity) : velocity);
}
