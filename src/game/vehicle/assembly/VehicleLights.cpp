#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/rear.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Vehicles {

void Vehicle::SetupLights() {
  const bool hasFlares = Allows(&DQuality::lensFlares);
  // Ghosts, traffic and cars in menus have no brake lights.
  const bool hasBrakeLights = options.Purpose == DPurpose::ePurpose::player || options.Purpose == DPurpose::ePurpose::opponent;
  const engine::Matrix4 toBody = TransformBody ? glm::inverse(TransformBody->LocalToWorld()) : engine::Matrix4(1);
  BrakeLightPositions.clear();
  for (Ref<FxLightFlare> flare : flares) {
    if (!flare) continue;
    const engine::Transform& transform = *flare->object->Transform();
    flare->isFrontLight = transform.LocalPosition().z > 0;  // in front of the part's origin
    flare->SetEnabled(hasFlares);
    flare->billboardCamera = lightsCamera;
    if (hasFlares) {
      flare->Setup(object->Transform()->Forward());
      flare->object->SetActive(lightsEnabled);
    }
    // "Game lights" are brake lights. Their flares only mark the places where DriftCar adds them.
    if (hasBrakeLights && flare->isGameLight && !flare->isFrontLight)
      BrakeLightPositions.push_back(Vector3(toBody * engine::Vector4(transform.Position(), 1)));
  }
  SetLightsIntensityFromParts();
}

// Switches headlights and tail lights, such as for the film after the finish. "Game lights" stay as they are.
void Vehicle::SetLightsEnabled(bool to) {
  lightsEnabled = to;
  for (Ref<FxLightFlare> flare : flares)
    if (flare && !flare->isGameLight) flare->object->SetActive(to);
}
void Vehicle::SetLightsIntensity(float front, float rear) {
  frontLightsIntensity = front;
  rearLightsIntensity = rear;
  for (Ref<FxLightFlare> flare : flares)
    if (flare) {
      flare->intensityMultiplier = lightsIntensityMultiplier;
      flare->intensity = flare->isFrontLight ? front : rear;
    }
}
void Vehicle::SetLightsIntensityFromParts() {
  Row<Data_CarsTypes::Front> front = Visuals()->GetPart<Data_CarsTypes::Front>(DPart::ePartType::Front);
  Row<Data_CarsTypes::Rear> rear = Visuals()->GetPart<Data_CarsTypes::Rear>(DPart::ePartType::Rear);
  SetLightsIntensity(front ? front->lightIntensity : 0, rear ? rear->lightIntensity : 0);
}
void Vehicle::SetLightsIntensityMultiplier(float to) {
  lightsIntensityMultiplier = to;
  SetLightsIntensity(frontLightsIntensity, rearLightsIntensity);
}

// Gives the car strong headlights until the next frame.
void Vehicle::SetupLightsForThumbnailCapture() {
  SetLightsIntensityFromParts();
  for (Ref<FxLightFlare> flare : flares)
    if (flare) flare->HeadlightsOnForThumbnail();
}
void Vehicle::SetLightsCamera(Ref<engine::Camera> to) {
  lightsCamera = to;
  for (Ref<FxLightFlare> flare : flares)
    if (flare) flare->billboardCamera = to;
}

}  // namespace KovraEngine::Vehicles
