/*
 * Sets up the flares of a car's lamps and controls their state, brightness and camera. The control
 * methods store each setting in the vehicle and pass it to the present flares. SetupFlare applies
 * the stored camera and on/off state again, so these outlast a new set-up. The flares must be
 * sorted into front and rear before brake lights or intensities are handled.
 */
#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/rear.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Vehicles {

// ---- set-up

void Vehicle::SetupLights() {
  for (Ref<FxLightFlare> flare : flares)
    if (flare) SetupFlare(*flare);
  // Has to follow the loop, since both calls read isFrontLight, which SetupFlare determines.
  SetupBrakeLights();
  SetLightsIntensityFromParts();
}

void Vehicle::SetupFlare(FxLightFlare& flare) {
  const bool hasFlares = Allows(&DQuality::lensFlares);
  // Set even if the quality settings allow no flares, because the brake lights still need it.
  flare.isFrontLight = flare.object->Transform()->LocalPosition().z > 0;  // in front of the part's origin
  flare.SetEnabled(hasFlares);
  flare.billboardCamera = lightsCamera;
  if (!hasFlares) return;
  flare.Setup(object->Transform()->Forward());
  flare.object->SetActive(lightsEnabled);
}

// Finds the places of the brake lights, where DriftCar adds them: the rear flares that are "game lights".
void Vehicle::SetupBrakeLights() {
  BrakeLightPositions.clear();
  // Ghosts, traffic and cars in menus have no brake lights.
  const bool hasBrakeLights = options.Purpose == DPurpose::ePurpose::player || options.Purpose == DPurpose::ePurpose::opponent;
  if (!hasBrakeLights) return;
  // Converts world positions to the body's space, so that the stored places hold wherever the car
  // is during set-up.
  const engine::Matrix4 toBody = TransformBody ? glm::inverse(TransformBody->LocalToWorld()) : engine::Matrix4(1);
  for (Ref<FxLightFlare> flare : flares) {
    if (!flare || !flare->isGameLight || flare->isFrontLight) continue;
    BrakeLightPositions.push_back(Vector3(toBody * engine::Vector4(engine::PositionOf(*flare), 1)));
  }
}

// ---- control

void Vehicle::SetLightsEnabled(bool to) {
  lightsEnabled = to;
  // Flares that are game lights keep their current state here.
  for (Ref<FxLightFlare> flare : flares)
    if (flare && !flare->isGameLight) flare->object->SetActive(to);
}

void Vehicle::SetLightsIntensity(float front, float rear) {
  frontLightsIntensity = front;
  rearLightsIntensity = rear;
  for (Ref<FxLightFlare> flare : flares) {
    if (!flare) continue;
    // Multiplier and intensity are passed separately, so setting a multiplier repeatedly doesn't
    // add up: 2 and then 1 restores the former brightness.
    flare->intensityMultiplier = lightsIntensityMultiplier;
    flare->intensity = flare->isFrontLight ? front : rear;
  }
}

void Vehicle::SetLightsIntensityFromParts() {
  const Row<Data_CarsTypes::Front> front = Visuals()->GetPart<Data_CarsTypes::Front>(DPart::ePartType::Front);
  const Row<Data_CarsTypes::Rear> rear = Visuals()->GetPart<Data_CarsTypes::Rear>(DPart::ePartType::Rear);
  // A missing part gives the intensity 0 for its end of the car.
  SetLightsIntensity(front ? front->lightIntensity : 0, rear ? rear->lightIntensity : 0);
}

void Vehicle::SetLightsIntensityMultiplier(float to) {
  lightsIntensityMultiplier = to;
  SetLightsIntensity(frontLightsIntensity, rearLightsIntensity);
}

void Vehicle::SetLightsCamera(Ref<engine::Camera> to) {
  // Stored as well, for flares that are set up later.
  lightsCamera = to;
  for (Ref<FxLightFlare> flare : flares)
    if (flare) flare->billboardCamera = to;
}

void Vehicle::SetupLightsForThumbnailCapture() {
  SetLightsIntensityFromParts();
  for (Ref<FxLightFlare> flare : flares)
    if (flare) flare->HeadlightsOnForThumbnail();
}

}  // namespace KovraEngine::Vehicles
