#include "game/race/cameras/CameraImpulseAsset.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"

using engine::Vector3;

void CameraImpulseAsset::Emit(const engine::ImpulseDefinition& impulse, Vector3 position, Vector3 velocity) const {
  const engine::Ref<CarCamera> chaseCamera = useCameraOrientation ? CarCamera::OfRace() : nullptr;
  if (chaseCamera && chaseCamera->Camera()) velocity = chaseCamera->Camera()->object->Transform()->TransformDirection(velocity);
  engine::Impulses::Add(impulse, position, velocity);
}

void CameraImpulseAsset::GenerateImpulse(Vector3 position, Vector3 velocity) const {
  if (definition) Emit(*definition, position, velocity);
}
void CameraImpulseAsset::GenerateImpulse(Vector3 position, float amplitudeGain, float frequencyGain) const {
  GenerateImpulse(position, -engine::Vector3Up, amplitudeGain, frequencyGain);
}

void CameraImpulseAsset::GenerateImpulse(Vector3 position, Vector3 velocity, float amplitudeGain, float frequencyGain) const {
  if (!definition) return;
  engine::ImpulseDefinition impulse = *definition;
  impulse.amplitude *= amplitudeGain;
  impulse.duration /= std::max(frequencyGain, .01f);  // avoids a division by 0
  Emit(impulse, position, velocity);
}
