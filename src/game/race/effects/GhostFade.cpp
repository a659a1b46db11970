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

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(GhostFade);
REGISTER(WreckFade);

static constexpr float halfWidth = 1, halfLength = 2.3f;  // m, of a car
static constexpr float fading = .3f;                      // s from all to none

static Vector3 Flat(Vector3 way) { return way * Vector3(1, 0, 1); }

// From 0 to 1, as one would see it from above: whether it is between the eye and the player's car, or less than so many m beyond that.
static float Hides(Vector3 eye, const engine::Transform& player, const engine::Transform& car, float beyond) {
  const Vector3 way = Flat(player.Position() - eye), to = Flat(car.Position() - eye);
  const float far = std::max(engine::Magnitude(way), .1f);
  const Vector3 ahead = way / far, side = engine::Cross(engine::Vector3Up, ahead);
  const auto half = [&](const engine::Transform& one) {
    return halfWidth * std::abs(engine::Dot(one.Right(), side)) + halfLength * std::abs(engine::Dot(one.Forward(), side));
  };
  const float along = engine::Dot(to, ahead), aside = std::abs(engine::Dot(to, side));
  const float free = half(car) + half(player) * engine::Clamp01(along / far);  // m aside, from which on it hides nothing
  const auto fall = [](float from, float until, float value) {
    return 1 - engine::SmoothStep(0, 1, (value - from) / (until - from));
  };
  return fall(free - .3f, free + .6f, aside) * fall(far + beyond - .6f, far + beyond + 1.2f, along);
}

// Nothing but splinters of such a car would be seen.
static bool IsAround(const engine::Transform& car, Vector3 eye) {
  constexpr float room = .8f;  // m
  const Vector3 off = car.InverseTransformPoint(eye);
  return std::abs(off.x) < halfWidth + room && std::abs(off.z) < halfLength + room;
}

bool FadesBeforePlayer::Fade(bool mayHide, float beyond, float least, bool atOnce) {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!player || !camera) return false;
  const engine::Transform& place = *object->Transform();
  const Vector3 eye = engine::PlaceOf(*camera);
  const float hides = mayHide ? Hides(eye, *player->object->Transform(), place, beyond) : 0;
  const float wanted = mayHide && IsAround(place, eye) ? 0 : 1 - (1 - least) * hides, step = engine::Clock::delta / fading;
  const float before = std::exchange(opacity, atOnce ? wanted : engine::MoveTowards(opacity, wanted, step));
  return before != 1 || opacity != 1;
}

void GhostFade::AfterFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  if (!car || !car->vehicle || !GameEngine::PlayerCar()) return;
  using enum ENGINESTATE;
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool isDriven = state == running || state == wonLevel || state == lostLevel;  // films before that may be about the rival
  const Ref<ScriptedSequence> shot = GameEngine::Instance()->CurrentScriptedSequence();
  const bool passesThrough = car->IsReplayMode();
  // Films show wrecks whole, and whoever has won.
  const bool isShown = shot && (!passesThrough || shot->customLookTarget == object->Transform());
  if (!Fade(isDriven && !isShown, passesThrough ? 2 * halfLength : 0, passesThrough ? .14f : .5f, isShown)) return;
  if (const auto shadow = car->vehicle->object->Get<Vehicles::VehicleShadow>(engine::Reach::Below)) shadow->strength = opacity;
  for (const Ref<engine::MeshRenderer>& piece : car->vehicle->MeshRenderers())
    if (piece) piece->opacity = opacity;
}

void WreckFade::AfterFrame() {
  constexpr float overhead = 4;  // m above the player's car: there it hides only the sky
  const Ref<CivilianCar> car = object->Get<CivilianCar>();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player || (opacity == 1 && !car->IsCrashed())) return;
  const bool isBefore = engine::PlaceOf(*this).y < engine::PlaceOf(*player).y + overhead;
  if (!Fade(car->IsCrashed() && isBefore, 0, .25f, !car->IsCrashed())) return;
  for (const Ref<engine::MeshRenderer>& piece : object->All<engine::MeshRenderer>(engine::Reach::Below, true))
    piece->opacity = opacity;
}

}  // namespace KovraEngine
