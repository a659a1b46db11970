#include "game/race/effects/CarLamps.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Lines.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

REGISTER(CarLamps);
REGISTER(TrafficLamps);

static constexpr float minLitWindows = .6f;  // share of lit windows from which it counts as dark
static constexpr float minWetness = .3f;     // share from which a road counts as wet

// Beams and their reflections on the road are hidden beyond these limits.
static constexpr float maxBeamDistance = 70;  // m from the camera
static constexpr float maxAirTime = .15f;     // s

static constexpr float maxGlareDistance = 350;  // m, for the lamps of traffic cars

// True if the viewer's sky is dark, as it also is in tunnels.
static bool IsDark(const engine::Skybox& sky) {
  static const engine::PropertyId litWindows = "_LitWindows";
  return sky.material->GetFloat(litWindows) >= minLitWindows;
}

void CarLamps::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(beam);
  FIELD(mirror);
}

static engine::Color PaintColor(KovraEngine::Vehicles::Vehicle& vehicle) {
  const Ref<engine::Material> paint = vehicle.Materials()->PaintMaterial();
  return paint ? paint->GetColor("_MainColor") : engine::Color{.2f, .2f, .2f};
}

void CarLamps::AfterFrame() {
  static const engine::PropertyId wetness = "_Wet", color = "_Color";
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const Ref<engine::Skybox> sky = camera ? camera->object->Get<engine::Skybox>() : nullptr;
  const Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors);
  if (!sky || !sky->material || !car || !car->vehicle || !car->Handling()) return;
  const Ref<AISteeringNode> lastNode = car->Navigator() ? car->Navigator()->LastNodePassed() : nullptr;
  // A car can be in a tunnel while the viewer is still outside.
  const bool isDark = IsDark(*sky) || (lastNode && lastNode->isInTunnel);
  const bool shouldShine = isDark && !car->vehicle->IsCrashed();
  SwitchTailLamps(tailLamps, "fx_lightRear", *car->vehicle, shouldShine);
  SwitchTailLamps(tailTrails, "fx_lightLine", *car->vehicle, car->Handling()->IsBoosting() && !car->vehicle->IsCrashed());

  const engine::Vector3 fromCamera = object->Transform()->Position() - camera->object->Transform()->Position();
  airTime = car->Handling()->IsTouchingGround() ? 0 : airTime + engine::Clock::delta;
  const bool isNear = airTime < maxAirTime && engine::Magnitude(fromCamera) < maxBeamDistance;
  beam->SetEnabled(shouldShine && isNear);
  const bool isSeenFromBehind = engine::Dot(engine::Normalized(fromCamera), object->Transform()->Forward()) > .7f;
  mirror->SetEnabled(sky->material->GetFloat(wetness) >= minWetness && isNear && isSeenFromBehind);
  // When the reflection appears for the first time, it gets the colour of the car's paint.
  if (!mirror->IsEnabled() || !mirror->GetPropertyBlock().IsEmpty()) return;
  engine::PropertyBlock properties;
  properties.SetColor(color, PaintColor(*car->vehicle));
  mirror->SetPropertyBlock(properties);
}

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
    // Otherwise the trail would continue from its old end.
    if (const Ref<engine::TrailRenderer> trail = lamp->Get<engine::TrailRenderer>()) trail->Clear();
    lamp->SetActive(on);
  }
}

void TrafficLamps::AtFirstFrame() { SetEnabled(UserSettingsData::Quality()->levelQuality != eLevelQuality::Low); }
void TrafficLamps::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const bool shouldShine = camera && engine::Distance(PositionOf(*camera), PositionOf(*this)) < maxGlareDistance;
  for (const auto& lamp : object->Children()) lamp->SetActive(shouldShine);
}
