#include "game/race/session/intros/RollingStartShots.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp01, engine::PositionOf, engine::Ref, engine::Transform, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

REGISTER(RollingStartIntro_Aerial);
REGISTER(RollingStartIntro_CameraCuts);
REGISTER(RollingStartIntro_FrontOnPassThrough);
REGISTER(RollingStartIntro_OverShoulder);

static constexpr int solidLayers = LayerMasks::EngineWall | LayerMasks::EngineGround;

static constexpr float besideTrail = 5;  // m to the right of the car, whose dust would hide it from behind

static CarCamera& ChaseCamera() { return *GameEngine::Instance()->Camera(); }

// Returns the point at this offset from a place above the car's roof. If a wall stands between, the point is "wallDistance" metres
// in front of the wall.
static Vector3 VisiblePoint(const Transform& car, Vector3 offset, float wallDistance) {
  constexpr float startHeight = 1.5f;  // m above the car's position
  const Vector3 aboveRoof = car.Position() + Vector3Up * startHeight;
  const Vector3 direction = engine::Normalized(offset);
  const engine::RaycastHit wall = engine::Physics::Raycast(aboveRoof, direction, engine::Magnitude(offset), solidLayers);
  return aboveRoof + (wall ? direction * std::max(wall.distance - wallDistance, 0.f) : offset);
}

// Returns the position, raised to this height above the ground if it is lower.
static Vector3 AboveGround(Vector3 position, float height) {
  constexpr float searchHeight = 25;  // m
  const auto groundHeight = GameEngine::Instance()->Level()->getGroundHeightAt(position, searchHeight);
  return groundHeight ? Vector3(position.x, std::max(position.y, *groundHeight + height), position.z) : position;
}

// Returns the field of view in degrees in which the car looks as large as with baseFov at baseDistance (m).
static float FovForDistance(float distance, float baseFov, float baseDistance) {
  constexpr float minDistance = 1;  // m
  return baseFov * baseDistance / std::max(distance, minDistance);
}

// ---- aerial shot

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

// ---- camera cuts

static constexpr float shotDuration = 1.5f;  // s
static constexpr float playerFov = 35;       // field of view of the player's shot in degrees

void RollingStartIntro_CameraCuts::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _carIndex = NumRivalCars() - 1;  // without rivals this is playerIndex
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

// ---- head-on shot

static constexpr float nearDistance = 25;  // m between camera and car at which the camera begins to let the car pass

bool RollingStartIntro_FrontOnPassThrough::Validate() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  return level && level->FirstPiece();
}

void RollingStartIntro_FrontOnPassThrough::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  Sequence->sequenceDuration = 1.5f;  // s in which the camera returns to the chase, once SwingBehind has cleared waitFlag
  _introFOV = 50;
  constexpr float distanceAhead = 250, wallDistance = 25;  // m
  _cameraPosition = VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * distanceAhead + Vector3Up, wallDistance);
}

void RollingStartIntro_FrontOnPassThrough::MoveCamera() {
  constexpr float swingDuration = 3;  // time in s before the end of the intro, in which the camera swings behind the car
  constexpr float minHeight = 2;      // m above the ground
  _aimPosition = PlayerTransform().Position();
  const float timeLeft = std::max(_rollingStartDuration - _introTimer, 0.f);
  const float proximity = ApproachCar(timeLeft / _rollingStartDuration);
  if (timeLeft < swingDuration) {
    const float progress = 1 - timeLeft / swingDuration;
    Sequence->timeScaleMultiplierProgrammatic = SwingTimeScale(proximity, progress);
    SwingBehind(progress);
  }
  _cameraPosition = AboveGround(_cameraPosition, minHeight);
}

// Moves the camera towards a point nearDistance ahead of the car, ever more slowly. Once the car is nearer than that, the camera
// also backs away from it. Returns how near the car is: 1 at the camera, 0 at nearDistance, negative beyond.
float RollingStartIntro_FrontOnPassThrough::ApproachCar(float shareOfTimeLeft) {
  constexpr float initialSpeed = 30;  // m/s; falls to 0
  constexpr float wallDistance = 5;   // m
  const Vector3 pointAhead =
      VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * nearDistance + PlayerTransform().Up(), wallDistance);
  const auto moveAhead = [&](float distance) { _cameraPosition += engine::Normalized(pointAhead - _cameraPosition) * distance; };
  moveAhead(Timers::GameDT() * initialSpeed * shareOfTimeLeft);
  const float proximity = 1 - engine::Distance(_cameraPosition, _aimPosition) / nearDistance;
  if (proximity > 0) moveAhead(proximity * Timers::UIDP());  // the camera moves at most 1 m in a frame of 1/60 s
  return proximity;
}

// Returns the time scale, which equals the proximity: it drops to almost 0 when the car comes within nearDistance, and rises again
// as the car comes nearer.
float RollingStartIntro_FrontOnPassThrough::SwingTimeScale(float proximity, float progress) {
  if (proximity <= 0) return 1;
  // So that time never stands still, a scale below a minimum, which grows to 1, is raised by a sixth of what is missing.
  const float minTimeScale = .95f * progress + .05f;
  const float missing = std::max(minTimeScale - proximity, 0.f);
  constexpr float frameTime = 1 / 60.f, riseRate = 10;  // s; share per second
  return proximity + missing * frameTime * riseRate;
}

// Swings the camera round the car, to about where the race camera is.
void RollingStartIntro_FrontOnPassThrough::SwingBehind(float progress) {
  constexpr float finalDistance = 9, finalFov = 70;  // m, degrees
  constexpr float releaseProgress = .25f;            // progress from which on the sequence may end
  // Share of the remaining way that the camera moves in this frame.
  const float share = Clamp01(progress * progress * Timers::UIDP());
  const engine::Quaternion rotation = engine::LookRotation(_cameraPosition - _aimPosition);
  const engine::Quaternion rotationBehindCar = engine::LookRotation(ChaseCamera().NormalGameplayPosition() - _aimPosition);
  const float angle = engine::Angle(rotation, rotationBehindCar);
  const Vector3 direction = engine::RotateTowards(rotation, rotationBehindCar, share * angle) * engine::Vector3Forward;
  _cameraPosition += (_aimPosition + direction * finalDistance - _cameraPosition) * share;
  _introFOV += share * (finalFov - _introFOV);
  if (progress > releaseProgress) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
}

// ---- over the shoulder

void RollingStartIntro_OverShoulder::Declare(engine::Declaration& d) {
  RollingStartIntro_Base::Declare(d);
  FIELD(overShoulderTimeScale);
}

void RollingStartIntro_OverShoulder::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  SetUpBesidePlayer();
}

void RollingStartIntro_OverShoulder::MoveCamera() {
  constexpr float zoomStart = 2, slowMotionStart = 2.5f, slowMotionEnd = 3.5f, end = 4;  // s
  const Transform& car = PlayerTransform();
  constexpr float distanceBehind = 7, distanceToTheRight = 1.25f, height = 2;  // m
  _cameraPosition = car.Position() - car.Forward() * distanceBehind + car.Right() * distanceToTheRight + Vector3Up * height;
  _aimPosition = PositionOf(*_targetCar);
  constexpr float maxRumble = 2.5f;  // amplitude; the product of three random numbers is mostly small
  ChaseCamera().Rumble(RandomNorv::Value() * RandomNorv::Value() * RandomNorv::Value() * maxRumble);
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
