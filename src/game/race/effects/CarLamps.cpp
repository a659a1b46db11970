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
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

REGISTER(CarLamps);
REGISTER(TrafficLamps);

static constexpr float dark = .5f, wet = .3f;          // shares of lit windows, from dusk on, and of a mirroring road
static constexpr float visible = 95, shortHop = .15f;  // m; s
static constexpr float trafficSeen = 350;              // m

// What the sky says at the place of the viewer; in a tunnel that is night.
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
  const Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>(engine::Reach::Above);
  if (!car || !car->vehicle || !car->Handling()) return;
  if (!car->IsPlayer) ShowBraking(*car);
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const Ref<engine::Skybox> sky = camera ? camera->object->Get<engine::Skybox>() : nullptr;
  if (!sky || !sky->material) return;
  const Ref<AISteeringNode> passed = car->Navigator() ? car->Navigator()->LastNodePassed() : nullptr;
  const bool isDark = IsDark(*sky) || (passed && passed->isInTunnel);
  const bool shine = isDark && !car->vehicle->IsCrashed();
  SwitchTailLamps(tailLamps, "fx_lightRear", *car->vehicle, shine);
  SwitchTailLamps(tailLines, "fx_lightLine", *car->vehicle, car->Handling()->IsBoostShown() && !car->vehicle->IsCrashed());

  const engine::Vector3 way = object->Transform()->Position() - camera->object->Transform()->Position();
  airTime = car->Handling()->IsTouchingGround() ? 0 : airTime + engine::Clock::delta;
  const bool isNear = airTime < shortHop && engine::Magnitude(way) < visible;
  beam->SetEnabled(shine && isNear);
  if (beam->IsEnabled()) ShineOnPlayer(*car);
  const bool isSeenFromBehind = engine::Dot(engine::Normalized(way), object->Transform()->Forward()) > .7f;
  mirror->SetEnabled(sky->material->GetFloat(wetness) >= wet && isNear && isSeenFromBehind);
  if (!mirror->IsEnabled() || !mirror->GetPropertyBlock().IsEmpty()) return;
  engine::PropertyBlock paint;
  paint.SetColour(colour, PaintOf(*car->vehicle));
  mirror->SetPropertyBlock(paint);
}

// Whoever slows down for a bend tells those behind him that it is a tight one.
void CarLamps::ShowBraking(const KovraEngine::DriftCar& car) {
  constexpr float hard = 8, settles = 6;  // m/s²; shares in a second
  const float delta = engine::Clock::delta, before = std::exchange(speed, car.Handling()->VelocityMagnitude());
  if (delta <= 0) return;
  slowsBy += ((before - speed) / delta - slowsBy) * engine::Clamp01(settles * delta);
  for (const Ref<engine::Transform>& light : car.brakeLights) light->object->SetActive(slowsBy > hard && !car.DidCrash);
}

// Whoever follows the player has his high beam on, and it finds him round bends, too: it floods the road beside the player's car, and
// throws its shadow ahead, the brighter the nearer he comes.
void CarLamps::ShineOnPlayer(const KovraEngine::DriftCar& car) {
  static const engine::PropertyId before = "_Before";
  constexpr float length = 25, halfWidth = 4.5f, halfCar = 1;    // m, of the usual beam
  constexpr float farther = 3.4f, lengthens = 3.5f, turns = 90;  // by as much; in a second; degrees in a second
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  engine::Transform& lamps = *beam->object->Transform()->Parent();
  const engine::Vector3 way =
      object->Transform()->InverseTransformPoint(player->object->Transform()->Position()) - lamps.LocalPosition();
  const bool isFollowing = way.z > std::abs(way.x) && way.z < length * farther;
  if (isFollowing && car.CurrentRacePosition > player->CurrentRacePosition + 1) return beam->SetEnabled(false);  // lights add up
  reach = engine::MoveTowards(reach, isFollowing ? farther : 1, lengthens * engine::Clock::delta);
  turn = engine::MoveTowards(turn, isFollowing ? std::atan2(way.x, way.z) * engine::Rad2Deg : 0, turns * engine::Clock::delta);
  lamps.SetLocalScale({reach, 1, reach});
  rise = engine::MoveTowards(rise, isFollowing ? std::atan2(way.y, way.z) * engine::Rad2Deg : 0, turns * engine::Clock::delta);
  lamps.SetLocalEulerAngles({-rise, turn, 0});
  engine::PropertyBlock shade;
  shade.SetVector(before, {isFollowing ? way.z / length / reach : 9, halfCar / halfWidth / reach, 0, 0});
  beam->SetPropertyBlock(shade);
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
    if (const Ref<engine::TrailRenderer> line = lamp->Get<engine::TrailRenderer>()) line->Clear();  // it would begin where it ended
    lamp->SetActive(on);
  }
}

void TrafficLamps::AtFirstFrame() { SetEnabled(UserSettingsData::Quality()->levelQuality != eLevelQuality::Low); }
void TrafficLamps::AfterFrame() {
  constexpr float least = .013f, usual = 1.3f, largest = 2.5f;  // of the picture's height; m; times as large
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const float way = camera ? engine::Distance(PlaceOf(*camera), PlaceOf(*this)) : engine::Infinity;
  const bool shine = way < trafficSeen;
  const float inPicture = shine ? 2 * way / camera->Projection()[1][1] : 0;  // m: its height there
  for (const auto& lamp : object->Children()) {
    lamp->SetActive(shine);
    lamp->Transform()->SetLocalScale(engine::Vector3(engine::Clamp(least * inPicture / usual, 1, largest)));
  }
}
