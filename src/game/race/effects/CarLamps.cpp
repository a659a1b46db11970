#include "game/race/effects/CarLamps.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Lines.h"
#include "engine/storage/Resources.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

REGISTER(CarLamps);

static constexpr float minLitWindows = .6f;  // it is dark when at least this share of the houses' windows is lit
static constexpr float minWetness = .3f;     // wetness of the road, 0 to 1, from which it reflects cars

// The light on the road and the car's reflection are hidden if the car is farther away, or longer in the air, than this.
static constexpr float maxBeamDistance = 70;  // m from the camera
static constexpr float maxAirTime = .15f;     // s

// The reflection lies behind the car, so it is only shown to viewers who see the car's rear: the line of sight and the car's
// direction differ by less than 45 degrees. This is the cosine.
static constexpr float minMirrorCosine = .7f;

// True if the viewer's sky is dark, as it also is in tunnels.
static bool IsDark(const engine::Skybox& sky) {
  static const engine::PropertyId litWindows = "_LitWindows";
  return sky.material->GetFloat(litWindows) >= minLitWindows;
}

// Returns true if this car is in a tunnel, even if the viewer is still outside.
static bool IsInTunnel(const KovraEngine::DriftCar& car) {
  const Ref<AISteeringNode> lastNode = car.Navigator() ? car.Navigator()->LastNodePassed() : nullptr;
  return lastNode && lastNode->isInTunnel;
}

static bool IsWet(const engine::Skybox& sky) {
  static const engine::PropertyId wetness = "_Wet";
  return sky.material->GetFloat(wetness) >= minWetness;
}

void CarLamps::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(beam);
  FIELD(mirror);
}

// Gives the car's reflection the colour of its paint when the reflection first appears.
static void PaintMirror(engine::Projector& mirror, KovraEngine::Vehicles::Vehicle& vehicle) {
  if (!mirror.GetPropertyBlock().IsEmpty()) return;
  const Ref<engine::Material> paint = vehicle.Materials()->PaintMaterial();
  engine::PropertyBlock properties;
  properties.SetColor("_Color", paint ? paint->GetColor("_MainColor") : engine::Color{.2f, .2f, .2f});
  mirror.SetPropertyBlock(properties);
}

void CarLamps::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const Ref<engine::Skybox> sky = camera ? camera->object->Get<engine::Skybox>() : nullptr;
  const Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors);
  if (!sky || !sky->material || !car || !car->vehicle || !car->Handling()) return;  // the race is being set up or removed

  const bool isIntact = !car->vehicle->IsCrashed();
  const bool shouldShine = isIntact && (IsDark(*sky) || IsInTunnel(*car));
  SwitchTailLamps(tailLamps, "fx_lightRear", *car->vehicle, shouldShine);
  SwitchTailLamps(tailTrails, "fx_lightLine", *car->vehicle, isIntact && car->Handling()->IsBoosting());

  airTime = car->Handling()->IsTouchingGround() ? 0 : airTime + engine::Clock::delta;
  const engine::Vector3 fromCamera = engine::PositionOf(*this) - engine::PositionOf(*camera);
  const bool isRoadNear = airTime < maxAirTime && engine::Magnitude(fromCamera) < maxBeamDistance;
  beam->SetEnabled(shouldShine && isRoadNear);

  const bool isSeenFromBehind = engine::Dot(engine::Normalized(fromCamera), object->Transform()->Forward()) > minMirrorCosine;
  mirror->SetEnabled(IsWet(*sky) && isRoadNear && isSeenFromBehind);
  if (mirror->IsEnabled()) PaintMirror(*mirror, *car->vehicle);
}

// Switches the lamps or trails at the places of the brake lights, and creates them on first use.
void CarLamps::SwitchTailLamps(Lamps& lamps, const char* templateName, KovraEngine::Vehicles::Vehicle& vehicle, bool on) {
  if (on && lamps.empty()) {
    const Ref<engine::SceneObject> lamp = engine::Resources::Load<engine::SceneObject>(std::string("Vehicle/FX/") + templateName);
    for (const engine::Vector3& position : vehicle.BrakeLightPositions) {
      lamps.push_back(lamp->Copy(vehicle.TransformBody->object));
      lamps.back()->Transform()->SetLocalPosition(position);
    }
  }
  for (auto& lamp : lamps) {
    if (!lamp || lamp->IsSwitchedOn() == on) continue;
    // Clears the trail, which would otherwise continue from its old end.
    if (const Ref<engine::TrailRenderer> trail = lamp->Get<engine::TrailRenderer>()) trail->Clear();
    lamp->SetActive(on);
  }
}
