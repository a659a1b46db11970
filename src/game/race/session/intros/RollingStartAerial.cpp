// The rolling start in which the camera falls from the sky towards the player.
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/race/session/intros/RollingStartShots.h"

using engine::Clamp01, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

REGISTER(RollingStartIntro_Aerial);

static constexpr float besideTrail = 5;  // m to the right of the car; from behind, dust would hide the car

void RollingStartIntro_Aerial::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  constexpr float initialHeight = 10;  // m
  _cameraPosition = PlayerTransform().Position() + Vector3Up * initialHeight + PlayerTransform().Right() * besideTrail;
}

void RollingStartIntro_Aerial::MoveCamera() {
  constexpr float minHeight = 5;             // m above the ground, so that the rivals pass below the camera
  constexpr float baseDistance = 8;          // m
  constexpr float minFov = 13, maxFov = 60;  // degrees
  constexpr float initialTimeScale = .25f;   // grows to 1

  _aimPosition = PlayerTransform().Position();
  const Vector3 target = _aimPosition + PlayerTransform().Right() * besideTrail;
  const float approachRate = Clamp01(.5f * _subTimer) + .5f;  // share of the way per second; grows from .5 to 1.5 within 2 s
  _cameraPosition += (target - _cameraPosition) * (Timers::UIDT() * approachRate);
  _cameraPosition = AboveGround(_cameraPosition, minHeight);

  const float distance = engine::Distance(_cameraPosition, _aimPosition);
  _introFOV = engine::Clamp(FovForDistance(distance, wideFov, baseDistance), minFov, maxFov);

  constexpr float timeScaleGain = 1 - initialTimeScale;
  Sequence->timeScaleMultiplierProgrammatic =
      engine::Clamp(_introTimer / _rollingStartDuration * timeScaleGain, 0, timeScaleGain) + initialTimeScale;
}

}  // namespace KovraEngine
