// The rolling start that cuts from rival to rival, and finally to the player.
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/intros/RollingStartShots.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::PositionOf, engine::Transform, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

REGISTER(RollingStartIntro_CameraCuts);

static constexpr float shotDuration = 1.5f;  // s
static constexpr float playerFov = 35;       // field of view of the player's shot in degrees

void RollingStartIntro_CameraCuts::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _carIndex = NumRivalCars() - 1;  // playerIndex if there are no rivals
  BeginShot();
}

void RollingStartIntro_CameraCuts::MoveCamera() {
  constexpr float playerShotAfter = 4;  // time in s after which the player is filmed next, even if some rivals weren't shown yet
  if (_currentRSVantagePointStyle == RS_VANTAGE_POINT_STYLE::stationary) WatchCarPass();
  else FollowDepartingCar();
  if (_subTimer <= shotDuration) return;

  _subTimer = 0;  // the next shot begins
  if (_carIndex == playerIndex) {
    engine::LogInfo("RollingStartIntro_CameraCuts is completed");
    return CompleteOnce();
  }
  _carIndex = _introTimer > playerShotAfter ? playerIndex : _carIndex - 1;
  BeginShot();
}

void RollingStartIntro_CameraCuts::WatchCarPass() {
  constexpr float rumbleDistance = 50, maxRumble = 3;  // m; amplitude
  constexpr float panSpeed = .5f;                      // m/s; hardly moves the picture, so that the car drives through it
  constexpr float passedDistance = 10;                 // m

  const Vector3 toCar = PositionOf(*_targetCar) - _cameraPosition;
  const float distance = engine::Magnitude(toCar);
  if (distance < rumbleDistance) ChaseCamera().Rumble((1 - distance / rumbleDistance) * RandomNorv::Value() * maxRumble);
  _aimPosition += engine::Normalized(toCar) * (panSpeed * Timers::UIDT());
  // Ends the shot once the car has passed, since the road is then empty.
  const bool hasPassed = engine::Dot(toCar, _targetCar->object->Transform()->Forward()) > passedDistance;
  if (hasPassed) _subTimer = std::max(_subTimer, shotDuration);
}

// Zooms in as the car drives away, and moves the camera after it: otherwise snow and spray would hide the car.
void RollingStartIntro_CameraCuts::FollowDepartingCar() {
  // Distance in m up to which the field of view stays at playerFov; beyond it, the camera zooms in.
  constexpr float baseDistance = 14;
  constexpr float minFov = 8;         // degrees
  constexpr float height = 2.5f;      // m above the car
  constexpr float followRate = 2.5f;  // share of the way per second

  _aimPosition = PositionOf(*_targetCar);
  _cameraPosition += (_aimPosition + Vector3Up * height - _cameraPosition) * (Timers::GameDT() * followRate);
  const float distance = engine::Distance(_cameraPosition, _aimPosition);
  _introFOV = engine::Clamp(FovForDistance(distance, playerFov, baseDistance), minFov, playerFov);
}

void RollingStartIntro_CameraCuts::BeginShot() {
  ChooseFilmedCar();
  if (_carIndex == playerIndex) FilmPlayer();
  else FilmRival();
}

void RollingStartIntro_CameraCuts::FilmRival() {
  constexpr float distanceAhead = 50;  // m
  constexpr float minLateral = 1.5f;   // m to the side; the car would hit a camera in its path
  constexpr float lateralRange = 10;   // m; up to half of it is added on either side
  constexpr float wallDistance = 3;    // m
  const Transform& car = *_targetCar->object->Transform();
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::stationary;
  _introFOV = wideFov;
  _aimPosition = car.Position();
  const float sideways = lateralRange * DzMath::rsplit();
  const float lateral = sideways + minLateral * engine::Sign(sideways);
  _cameraPosition = VisiblePoint(car, car.Forward() * distanceAhead + car.Right() * lateral, wallDistance);
}

void RollingStartIntro_CameraCuts::FilmPlayer() {
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
  _introFOV = playerFov;
  const Vector3 car = PlayerTransform().Position();
  _aimPosition = car;  // set here so that the first frame is right

  // Tries random places behind the car until no wall hides the car. They are above the road, since flags beside it would hide the
  // car, too.
  constexpr int maxAttempts = 10;
  constexpr float height = 5, distanceBehind = 10;  // m
  constexpr float lateralRange = 8;                 // m; up to half of it to either side
  for (int attempt = 0; attempt < maxAttempts; ++attempt) {
    const Vector3 offset = Vector3Up * height - PlayerTransform().Forward() * distanceBehind +
        PlayerTransform().Right() * (lateralRange * DzMath::rsplit());
    _cameraPosition = car + offset;
    if (!engine::Physics::Raycast(car, engine::Normalized(offset), engine::Magnitude(offset), solidLayers)) return;
  }
  constexpr float fallbackHeight = 20;  // m
  _cameraPosition = car + Vector3Up * fallbackHeight;
}

}  // namespace KovraEngine
