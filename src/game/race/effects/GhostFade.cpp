#include "game/race/effects/GhostFade.h"
#include "core/DzMath.h"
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

static constexpr float halfWidth = 1;      // m, of a car
static constexpr float halfLength = 2.3f;  // m, of a car
static constexpr float minOpacity = .14f;  // in linear light, so it looks higher
static constexpr float fadeTime = .3f;     // s for a full fade

// Returns how much the car hides the player's car from the camera or overlaps with it, 0 to 1. Calculated in top view.
static float Occlusion(Vector3 cameraPosition, const engine::Transform& player, const engine::Transform& car) {
  const Vector3 toPlayer = DzMath::Horizontal(player.Position() - cameraPosition),
                toCar = DzMath::Horizontal(car.Position() - cameraPosition);
  const float playerDistance = std::max(engine::Magnitude(toPlayer), .1f);
  const Vector3 forward = toPlayer / playerDistance, sideways = engine::Cross(engine::Vector3Up, forward);
  const auto lateralExtent = [&](const engine::Transform& transform) {
    return halfWidth * std::abs(engine::Dot(transform.Right(), sideways)) +
        halfLength * std::abs(engine::Dot(transform.Forward(), sideways));
  };
  const float carDistance = engine::Dot(toCar, forward), lateralDistance = std::abs(engine::Dot(toCar, sideways));
  // Lateral distance in m from which on nothing is hidden.
  const float clearDistance = lateralExtent(car) + lateralExtent(player) * engine::Clamp01(carDistance / playerDistance);
  const auto fadeOut = [](float from, float to, float value) { return 1 - engine::SmoothStep(0, 1, (value - from) / (to - from)); };
  // The car fades gradually within about a metre on both sides of these limits.
  return fadeOut(clearDistance - .3f, clearDistance + .6f, lateralDistance) *
      fadeOut(playerDistance + 2 * halfLength - .6f, playerDistance + 2 * halfLength + 1.2f, carDistance);
}

void GhostFade::AfterFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>(), player = GameEngine::PlayerCar();
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!car || !car->vehicle || !player || !camera) return;
  using enum ENGINESTATE;
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool hasStarted = state == running || state == wonLevel || state == lostLevel;  // earlier cinematics may show the rival
  const Ref<ScriptedSequence> shot = GameEngine::Instance()->CurrentScriptedSequence();
  const bool isFilmed = shot && shot->customLookTarget == object->Transform();  // the winner, after the player has lost
  const bool canFade = hasStarted && !isFilmed && (object->layer == Layers::EngineGhost || car->IsReplayMode());
  const float occlusion =
      canFade ? Occlusion(camera->object->Transform()->Position(), *player->object->Transform(), *object->Transform()) : 0;
  const float targetOpacity = 1 - (1 - minOpacity) * occlusion, step = engine::Clock::delta / fadeTime;
  const float previousOpacity = std::exchange(opacity, isFilmed ? 1 : engine::MoveTowards(opacity, targetOpacity, step));
  if (previousOpacity == 1 && opacity == 1) return;
  if (const auto shadow = car->vehicle->object->Get<Vehicles::VehicleShadow>(engine::Scope::Descendants))
    shadow->strength = opacity;
  for (const Ref<engine::MeshRenderer>& renderer : car->vehicle->MeshRenderers())
    if (renderer) renderer->opacity = opacity;
}

}  // namespace KovraEngine
