#include "game/race/effects/GhostFade.h"
#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(GhostFade);

static constexpr float halfWidth = 1, halfLength = 2.3f;  // m, of a car
// Minimum opacity, in linear light and therefore looking higher; s for a full fade.
static constexpr float minOpacity = .14f, fadeTime = .3f;

static Vector3 Flat(Vector3 way) { return way * Vector3(1, 0, 1); }

// Returns how much the car hides the player's car from the camera or overlaps with it, 0 to 1. Calculated in top view.
static float Hides(Vector3 eye, const engine::Transform& player, const engine::Transform& car) {
  const Vector3 way = Flat(player.Position() - eye), to = Flat(car.Position() - eye);
  const float far = std::max(engine::Magnitude(way), .1f);
  const Vector3 ahead = way / far, side = engine::Cross(engine::Vector3Up, ahead);
  const auto half = [&](const engine::Transform& one) {
    return halfWidth * std::abs(engine::Dot(one.Right(), side)) + halfLength * std::abs(engine::Dot(one.Forward(), side));
  };
  const float along = engine::Dot(to, ahead), aside = std::abs(engine::Dot(to, side));
  // Lateral distance in m from which on nothing is hidden.
  const float free = half(car) + half(player) * engine::Clamp01(along / far);
  const auto fall = [](float from, float until, float value) {
    return 1 - engine::SmoothStep(0, 1, (value - from) / (until - from));
  };
  return fall(free - .3f, free + .6f, aside) * fall(far + 2 * halfLength - .6f, far + 2 * halfLength + 1.2f, along);
}

void GhostFade::AfterFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>(), player = GameEngine::PlayerCar();
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!car || !car->vehicle || !player || !camera) return;
  using enum ENGINESTATE;
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool isDriven = state == running || state == wonLevel || state == lostLevel;  // earlier cinematics may show the rival
  const Ref<ScriptedSequence> shot = GameEngine::Instance()->CurrentScriptedSequence();
  const bool isShown = shot && shot->customLookTarget == object->Transform();  // the winner, after the player has lost
  const bool passesThrough = isDriven && !isShown && (object->layer == Layers::EngineGhost || car->IsReplayMode());
  const float hides =
      passesThrough ? Hides(camera->object->Transform()->Position(), *player->object->Transform(), *object->Transform()) : 0;
  const float wanted = 1 - (1 - minOpacity) * hides, step = engine::Clock::delta / fadeTime;
  const float before = std::exchange(opacity, isShown ? 1 : engine::MoveTowards(opacity, wanted, step));
  if (before == 1 && opacity == 1) return;
  if (const auto shadow = car->vehicle->object->Get<Vehicles::VehicleShadow>(engine::Reach::Below)) shadow->strength = opacity;
  for (const Ref<engine::MeshRenderer>& piece : car->vehicle->MeshRenderers())
    if (piece) piece->opacity = opacity;
}

}  // namespace KovraEngine
