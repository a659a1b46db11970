// The rolling start that looks from beside the player to the rival ahead.
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/intros/RollingStartShots.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp01, engine::PositionOf, engine::Transform, engine::Vector3Up;

namespace KovraEngine {

REGISTER(RollingStartIntro_OverShoulder);

void RollingStartIntro_OverShoulder::Declare(engine::Declaration& d) {
  RollingStartIntro_Base::Declare(d);
  FIELD(overShoulderTimeScale);
}

void RollingStartIntro_OverShoulder::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  SetUpBesidePlayer();
}

void RollingStartIntro_OverShoulder::MoveCamera() {
  constexpr float distanceBehind = 7, distanceToTheRight = 1.25f, height = 2;  // m
  const Transform& car = PlayerTransform();
  _cameraPosition = car.Position() - car.Forward() * distanceBehind + car.Right() * distanceToTheRight + Vector3Up * height;
  _aimPosition = PositionOf(*_targetCar);

  constexpr float maxRumble = 2.5f;  // amplitude
  float rumble = RandomNorv::Value();
  for (int i = 0; i < 2; ++i) rumble *= RandomNorv::Value();  // the product of three random numbers is mostly small
  ChaseCamera().Rumble(rumble * maxRumble);

  constexpr float zoomStart = 2, slowMotionStart = 2.5f, slowMotionEnd = 3.5f, end = 4;  // s
  if (_introTimer > zoomStart) ZoomInOnRival(_introTimer - zoomStart);
  if (_introTimer > slowMotionStart && _introTimer < slowMotionEnd)
    Sequence->timeScaleMultiplierProgrammatic = overShoulderTimeScale.Evaluate(_introTimer - slowMotionStart);
  if (_introTimer > end) CompleteOnce();
}

// Moves the camera back while it zooms in, so that the rival seems to come nearer to the player's car.
void RollingStartIntro_OverShoulder::ZoomInOnRival(float elapsed) {
  constexpr float retreatSpeed = 15;                  // m/s
  constexpr float minFov = 18;                        // degrees
  constexpr float zoomRate = 8;                       // share of the difference per second
  constexpr float halfWidth = 2.9f, carDistance = 5;  // m; the player's car, which stands off-centre, fits into this width
  const float retreat = elapsed * retreatSpeed;
  const float wholeCarFov = 2 * std::atan(halfWidth / (retreat + carDistance)) * engine::Rad2Deg;
  _introFOV += (std::max(minFov, wholeCarFov) - _introFOV) * Clamp01(Timers::UIDT() * zoomRate);
  _cameraPosition -= engine::Normalized(_aimPosition - PlayerTransform().Position()) * retreat;
}

}  // namespace KovraEngine
