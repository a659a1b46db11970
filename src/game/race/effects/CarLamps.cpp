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

static constexpr float dark = .6f, wet = .3f;            // minimum share of lit windows, and minimum wetness of the road
static constexpr float visible = 70, maxAirTime = .15f;  // m; s in the air up to which the beam stays on
static constexpr float trafficVisible = 350;             // m

// True if the viewer's sky is dark, as it also is in tunnels.
static bool IsDark(const engine::Skybox& sky) {
  static const engine::PropertyId litWindows = "_LitWindows";
  return sky.material->GetFloat(litWindows) >= dark;
}

void CarLamps::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(beam);
  FIELD(mirror);
}

static engine::Colour PaintOf(KovraEngine::Vehicles::Vehicle& vehicle) {
  const Ref<engine::Material> paint = vehicle.Materials()->PaintMaterial();
  return paint ? paint->GetColour("_MainColor") : engine::Colour{.2f, .2f, .2f};
}

void CarLamps::AfterFrame() {
  static const engine::PropertyId wetness = "_Wet", colour = "_Color";
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const Ref<engine::Skybox> sky = camera ? camera->object->Get<engine::Skybox>() : nullptr;
  const Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>(engine::Reach::Above);
  if (!sky || !sky->material || !car || !car->vehicle || !car->Handling()) return;
  const Ref<AISteeringNode> passed = car->Navigator() ? car->Navigator()->LastNodePassed() : nullptr;
  const bool isDark = IsDark(*sky) || (passed && passed->isInTunnel);
  const bool shine = isDark && !car->vehicle->IsCrashed();
  SwitchTailLamps(tailLamps, "fx_lightRear", *car->vehicle, shine);
  SwitchTailLamps(tailLines, "fx_lightLine", *car->vehicle, car->Handling()->IsBoosting() && !car->vehicle->IsCrashed());

  const engine::Vector3 way = object->Transform()->Position() - camera->object->Transform()->Position();
  airTime = car->Handling()->IsTouchingGround() ? 0 : airTime + engine::Clock::delta;
  const bool isNear = airTime < maxAirTime && engine::Magnitude(way) < visible;
  beam->SetEnabled(shine && isNear);
  const bool isSeenFromBehind = engine::Dot(engine::Normalized(way), object->Transform()->Forward()) > .7f;
  mirror->SetEnabled(sky->material->GetFloat(wetness) >= wet && isNear && isSeenFromBehind);
  if (!mirror->IsEnabled() || !mirror->GetPropertyBlock().IsEmpty()) return;
  engine::PropertyBlock paint;
  paint.SetColour(colour, PaintOf(*car->vehicle));
  mirror->SetPropertyBlock(paint);
}

void CarLamps::SwitchTailLamps(Lamps& lamps, const char* kind, KovraEngine::Vehicles::Vehicle& vehicle, bool on) {
  if (on && lamps.empty()) {
    const Ref<engine::SceneObject> lamp = engine::Resources::Load<engine::SceneObject>(std::string("Vehicle/FX/") + kind);
    for (const engine::Vector3& place : vehicle.BrakeLightPositions) {
      lamps.push_back(lamp->Copy(vehicle.TransformBody->object));
      lamps.back()->Transform()->SetLocalPosition(place);
    }
  }
  for (auto& lamp : lamps) {
    if (!lamp || lamp->IsSwitchedOn() == on) continue;
    // Otherwise the trail would continue from its old end.
    if (const Ref<engine::TrailRenderer> line = lamp->Get<engine::TrailRenderer>()) line->Clear();
    lamp->SetActive(on);
  }
}

void TrafficLamps::AtFirstFrame() { SetEnabled(UserSettingsData::Quality()->levelQuality != eLevelQuality::Low); }
void TrafficLamps::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const bool shine = camera && engine::Distance(PlaceOf(*camera), PlaceOf(*this)) < trafficVisible;
  for (const auto& lamp : object->Children()) lamp->SetActive(shine);
}
