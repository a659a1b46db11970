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
static constexpr float minOpacity = .14f;  // opacity of a faded car; looks like about .4, since it applies to linear light
static constexpr float fadeTime = .3f;     // time in s in which a car fades out or in completely

// Returns 1 up to "from" and 0 beyond "to", with a smooth transition.
static float FadeOut(float value, float from, float to) { return 1 - engine::SmoothStep(0, 1, (value - from) / (to - from)); }

// Returns how much the car hides the player's car from the camera or overlaps with it, 0 to 1. Calculated in top view.
static float Occlusion(Vector3 cameraPosition, const engine::Transform& player, const engine::Transform& car) {
  const Vector3 toPlayer = DzMath::Horizontal(player.Position() - cameraPosition);
  const Vector3 toCar = DzMath::Horizontal(car.Position() - cameraPosition);
  const float playerDistance = std::max(engine::Magnitude(toPlayer), .1f);
  const Vector3 forward = toPlayer / playerDistance;  // the line of sight to the player's car
  const Vector3 sideways = engine::Cross(engine::Vector3Up, forward);

  // Half the width that a car covers in the picture.
  const auto lateralExtent = [&](const engine::Transform& transform) {
    return halfWidth * std::abs(engine::Dot(transform.Right(), sideways)) +
        halfLength * std::abs(engine::Dot(transform.Forward(), sideways));
  };
  const float carDistance = engine::Dot(toCar, forward);
  const float lateralDistance = std::abs(engine::Dot(toCar, sideways));
  // From above, the camera and the player's car form a triangle. The nearer a car is to the camera, the less of its width hides the
  // player's car.
  const float maxHidingLateral = lateralExtent(car) + lateralExtent(player) * engine::Clamp01(carDistance / playerDistance);
  const float maxHidingDistance = playerDistance + 2 * halfLength;  // from this distance on, the car is ahead of the player's

  // The car fades in gradually, from shortly before these limits to shortly behind them.
  return FadeOut(lateralDistance, maxHidingLateral - .3f, maxHidingLateral + .6f) *
      FadeOut(carDistance, maxHidingDistance - .6f, maxHidingDistance + 1.2f);
}

// Returns true if a scripted sequence shows this car: after a defeat, it shows the winner.
static bool IsFilmed(const DriftCar& car) {
  const Ref<ScriptedSequence> shot = GameEngine::Instance()->CurrentScriptedSequence();
  return shot && shot->customLookTarget == car.object->Transform();
}

static bool CanDriveThroughPlayer(const DriftCar& car) { return car.object->layer == Layers::EngineGhost || car.IsReplayMode(); }

// Returns true from the start on. Before it, cinematics show the rivals, which must not fade.
static bool HasRaceStarted() {
  using enum ENGINESTATE;
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  return state == running || state == wonLevel || state == lostLevel;
}

void GhostFade::AfterFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!car || !car->vehicle || !player || !camera) return;

  const float previousOpacity = opacity;
  if (IsFilmed(*car)) {
    opacity = 1;
  } else {
    const bool canFade = HasRaceStarted() && CanDriveThroughPlayer(*car);
    const float occlusion =
        canFade ? Occlusion(engine::PositionOf(*camera), *player->object->Transform(), *object->Transform()) : 0;
    const float targetOpacity = 1 - (1 - minOpacity) * occlusion;
    opacity = engine::MoveTowards(opacity, targetOpacity, engine::Clock::delta / fadeTime);
  }
  if (previousOpacity == 1 && opacity == 1) return;

  if (const auto shadow = car->vehicle->object->Get<Vehicles::VehicleShadow>(engine::Scope::Descendants))
    shadow->strength = opacity;
  for (const Ref<engine::MeshRenderer>& renderer : car->vehicle->MeshRenderers())
    if (renderer) renderer->opacity = opacity;
}

}  // namespace KovraEngine
