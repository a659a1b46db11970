#include "game/race/effects/GhostFade.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(GhostFade);
REGISTER(WreckFade);

static Vector3 Flat(Vector3 way) { return way * Vector3(1, 0, 1); }

// From 0 to 1, as one would see it from above: whether it is between the eye and the player's car, or less than so many m beyond that.
static float Hides(
    Vector3 eye, const engine::Transform& player, const engine::Transform& car, const engine::Bounds& hull, float beyond) {
  constexpr float halfWidth = 1, halfLength = 2.3f;  // m, of the player's
  const Vector3 way = Flat(player.Position() - eye), to = Flat(car.TransformPoint(hull.center) - eye);
  const float far = std::max(engine::Magnitude(way), .1f);
  const Vector3 ahead = way / far, side = engine::Cross(engine::Vector3Up, ahead);
  const auto half = [&](const engine::Transform& one, float width, float length) {
    return width * std::abs(engine::Dot(one.Right(), side)) + length * std::abs(engine::Dot(one.Forward(), side));
  };
  const float along = engine::Dot(to, ahead), aside = std::abs(engine::Dot(to, side));
  const float free = half(car, hull.extents.x, hull.extents.z) +
      half(player, halfWidth, halfLength) * engine::Clamp01(along / far);  // m aside, from which on it hides nothing
  const auto fall = [](float from, float until, float value) {
    return 1 - engine::SmoothStep(0, 1, (value - from) / (until - from));
  };
  return fall(free - .3f, free + .6f, aside) * fall(far + beyond - .6f, far + beyond + 1.2f, along);
}

// Nothing but splinters of such a car would be seen.
static bool IsAround(const engine::Transform& car, const engine::Bounds& hull, Vector3 eye) {
  constexpr float room = .8f;  // m
  const Vector3 off = glm::abs(car.InverseTransformPoint(eye) - hull.center) - hull.extents;
  return off.x < room && off.z < room;
}

// Share of the picture, as a box would take it.
static float ShareOfPicture(const engine::Camera& camera, const engine::Transform& car, const engine::Bounds& hull) {
  constexpr float nearest = .3f;  // m: what is beside the eye, or behind it, lies beyond the picture's edges
  const float high = std::tan(camera.fieldOfView / 2 * engine::Deg2Rad);
  const float wide = high * Kovra::ScreenDimensions::Current().AspectRatio();
  Vector3 from(1), to(-1);
  for (int corner = 0; corner < 8; ++corner) {
    const Vector3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
    const Vector3 at = camera.object->Transform()->InverseTransformPoint(car.TransformPoint(hull.center + hull.extents * side));
    const Vector3 seen = glm::clamp(at / (std::max(at.z, nearest) * Vector3(wide, high, 1)), -1.f, 1.f);
    from = glm::min(from, seen);
    to = glm::max(to, seen);
  }
  return (to.x - from.x) * (to.y - from.y) / 4;
}

bool FadesBeforePlayer::Fade(Where where, float beyond, float least, bool atOnce) {
  constexpr float little = .2f, much = .45f;     // of the picture
  constexpr float goes = .15f, comesBack = .3f;  // s from all to none, and back
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!player || !camera) return false;
  const engine::Transform& place = *object->Transform();
  const Vector3 eye = engine::PlaceOf(*camera);
  float wanted = 1;
  if (where != Nowhere) {
    const float covers = engine::SmoothStep(0, 1, (ShareOfPicture(*camera, place, hull) - little) / (much - little));
    const float hides = where == BeforePlayer ? Hides(eye, *player->object->Transform(), place, hull, beyond) : 0;
    wanted = IsAround(place, hull, eye) ? 0 : 1 - (1 - least) * std::max(hides, covers);
  }
  const float step = engine::Clock::delta / std::max(engine::Clock::scale, .1f) / (wanted < opacity ? goes : comesBack);
  const float before = std::exchange(opacity, atOnce ? wanted : engine::MoveTowards(opacity, wanted, step));
  return before != 1 || opacity != 1;
}

// A shot that is taken from elsewhere than the player's chase.
static Ref<ScriptedSequence> ShotFromElsewhere() {
  const Ref<ScriptedSequence> shot = GameEngine::Instance()->CurrentScriptedSequence();
  return shot && shot->PositionOffsetPercentage() > 0 ? shot : nullptr;
}

void GhostFade::AfterFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  if (!car || !car->vehicle || !car->vehicle->MeshCollider || !GameEngine::PlayerCar()) return;
  using enum ENGINESTATE;
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool isDriven = state == running || state == wonLevel || state == lostLevel;  // films before that may be about the rival
  const Ref<ScriptedSequence> shot = ShotFromElsewhere();
  const bool passesThrough = car->IsReplayMode();
  const bool isSubject =
      shot && shot->customLookTarget && shot->customLookTarget->object->Get<DriftCar>(engine::Reach::Above) == car;
  const Where where = !isDriven || isSubject ? Nowhere : shot && !passesThrough ? NearEye : BeforePlayer;
  if (const Ref<engine::Mesh> mesh = car->vehicle->MeshCollider->Mesh()) hull = mesh->bounds;
  if (!Fade(where, passesThrough ? 2 * hull.extents.z : 0, passesThrough ? .14f : .5f, bool(shot))) return;
  if (const auto shadow = car->vehicle->object->Get<Vehicles::VehicleShadow>(engine::Reach::Below)) shadow->strength = opacity;
  for (const Ref<engine::MeshRenderer>& piece : car->vehicle->MeshRenderers())
    if (piece) piece->opacity = opacity;
}

void WreckFade::AfterFrame() {
  constexpr float overhead = 4;  // m above the player's car: there it hides only the sky
  const Ref<CivilianCar> car = object->Get<CivilianCar>();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  const Ref<ScriptedSequence> shot = ShotFromElsewhere();
  if (opacity == 1 && !car->IsCrashed() && !shot) return;
  const bool isBefore = engine::PlaceOf(*this).y < engine::PlaceOf(*player).y + overhead;
  const Where where = shot ? NearEye : car->IsCrashed() && isBefore ? BeforePlayer : Nowhere;
  if (!Fade(where, 0, .25f, shot || !car->IsCrashed())) return;
  for (const Ref<engine::MeshRenderer>& piece : object->All<engine::MeshRenderer>(engine::Reach::Below, true))
    piece->opacity = opacity;
}

}  // namespace KovraEngine
