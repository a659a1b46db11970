// Slow-motion sequences for moments that the game doesn't use yet.
#include "core/Timers.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Distance, engine::Ref, engine::Transform;

namespace KovraEngine {

Ref<ScriptedSequence> HollywoodTime::PrepareOtherSequence(HOLLYWOOD_SEQUENCE_TYPE type, const Transform& focus) {
  switch (type) {
    case HOLLYWOOD_SEQUENCE_TYPE::multiCarJump: return multiCarJump;
    case HOLLYWOOD_SEQUENCE_TYPE::opponentCivilianRampage: return opponentCivilianRampage;
    case HOLLYWOOD_SEQUENCE_TYPE::nearMiss: return nearMiss;
    case HOLLYWOOD_SEQUENCE_TYPE::civilianSmash: return civilianSmash;
    case HOLLYWOOD_SEQUENCE_TYPE::opponentDied:
      if (opponentDied) ZoomToWreck(focus);
      return opponentDied;
    case HOLLYWOOD_SEQUENCE_TYPE::massiveDrift:
      if (massiveDrift) MoveOutOfBend(focus);
      return massiveDrift;
    default: return nullptr;
  }
}

// Narrows the field of view for distant wrecks.
void HollywoodTime::ZoomToWreck(const Transform& wreck) {
  constexpr float fieldOfView = 90;           // degrees, for a wreck beside the player
  constexpr float narrowingByDistance = .7f;  // degrees per m
  const float distance = Distance(wreck.Position(), GameEngine::PlayerCar()->object->Transform()->Position());
  opponentDied->cameraFOVAdjust = fieldOfView - narrowingByDistance * distance;
}

// Moves the camera to the outside of the bend through which the car drifts.
void HollywoodTime::MoveOutOfBend(const Transform& car) {
  constexpr float easing = .04f;       // share by which the smoothed steering approaches the real one in a frame of 1/60 s
  constexpr float sideOffset = 1.25f;  // m by which the camera moves aside when the car steers fully
  constexpr float heightOffset = -1;   // m by which the camera also sinks in a left bend, or rises in a right bend
  const Ref<CarInput> input = car.object->Get<CarInput>();
  if (!input) return;
  _easedDriftSteer += (input->CurrentSteer() - _easedDriftSteer) * Clamp01(Timers::GameDP() * easing);

  const engine::Vector3 right = car.Right();
  const engine::Vector3 offset(right.x * sideOffset, heightOffset, right.z * sideOffset);
  massiveDrift->cameraDeviationPositionA = offset * -_easedDriftSteer;
}

// A long drift increases the effect.
void HollywoodTime::StrengthenDriftEffect() {
  constexpr float growthRate = .5f;  // per second of a full drift
  if (_currentType != HOLLYWOOD_SEQUENCE_TYPE::massiveDrift || !massiveDrift || !GameEngine::PlayerCar()) return;
  const float drift = GameEngine::PlayerCar()->Handling()->DriftP();
  massiveDrift->overallMagnitude = Clamp01(massiveDrift->overallMagnitude + drift * Timers::GameDT() * growthRate);
}

}  // namespace KovraEngine
