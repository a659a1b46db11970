#include "game/race/session/intros/RollingStartIntro.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/cameras/SceneCameras.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Transform, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

REGISTER(RollingStartIntro_Aerial);
REGISTER(RollingStartIntro_CameraCuts);
REGISTER(RollingStartIntro_FrontOnPassThrough);
REGISTER(RollingStartIntro_OverShoulder);
REGISTER(RollingStartIntro_RSRigManaged);
REGISTER(RollingStartIntro_Director);

static constexpr int solidLayers = LayerMasks::EngineWall | LayerMasks::EngineGround;

static constexpr float wideFov = 75;  // degrees

static const Transform& PlayerTransform() { return *GameEngine::PlayerCar()->object->Transform(); }
static Vector3 PositionOf(const Ref<DriftCar>& car) { return car ? car->object->Transform()->Position() : Vector3(0); }
static CarCamera& ChaseCamera() { return *GameEngine::Instance()->Camera(); }

static void RollCars(float speedRatio) {
  auto roll = [speedRatio](Ref<DriftCar> car) {
    if (car) car->Handling()->SetVelocity(car->object->Transform()->Forward() * car->Handling()->TopSpeed() * speedRatio);
  };
  roll(GameEngine::PlayerCar());
  for (Ref<DriftCar> rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
    if (rival != GameEngine::PlayerCar()) roll(rival);
}

// Returns the point at this offset from the car. If a wall stands between, the point is "wallDistance" metres in front of the wall.
static Vector3 VisiblePoint(const Transform& car, Vector3 offset, float wallDistance) {
  constexpr float startHeight = 1.5f;  // m, above the car's roof
  const Vector3 from = car.Position() + Vector3Up * startHeight;
  const Vector3 direction = engine::Normalized(offset);
  const engine::RaycastHit wall = engine::Physics::Raycast(from, direction, engine::Magnitude(offset), solidLayers);
  return from + (wall ? direction * std::max(wall.distance - wallDistance, 0.f) : offset);
}
// Returns the position, raised to this height above the ground if it is lower.
static Vector3 AboveGround(Vector3 position, float height) {
  constexpr float searchHeight = 25;  // m
  const auto groundHeight = GameEngine::Instance()->Level()->getGroundHeightAt(position, searchHeight);
  return groundHeight ? Vector3(position.x, std::max(position.y, *groundHeight + height), position.z) : position;
}

// True if a tap skips the intro. Early taps don't count: a finger may still rest on the screen from the menu, or already steer.
static bool IsSkipped(float elapsed) {
  constexpr float ignoredTime = .6f;  // s
  return elapsed > ignoredTime && engine::Input::IsAnyPressed();
}

// ---- common base

void RollingStartIntro_Base::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Sequence);
  FIELD(m_EngineInitialState);
}

void RollingStartIntro_Base::OnPlay() {
  StartSequence();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  Send(Message::startCarAudio);
  race->SetScriptedSequence(Sequence);
  race->SetEngineState(m_EngineInitialState);
  // The end of any sequence also ends the intro.
  ScriptedSequence::SequenceDeactivated.Add<&RollingStartIntro_Base::CompleteOnce>(this);
  mUpdateLoop = [this] {
    if (IsSkipped(_introTimer)) CompleteOnce();
    else RollingStartLoop();
  };
  RollingStartLoop();
}

void RollingStartIntro_Base::StartSequence() {
  object->SetActive(true);
  auto createPoint = [this](Ref<Transform>& transform, const char* name) {
    if (!transform) transform = engine::SceneObject::Create(name, object)->Transform();
  };
  createPoint(_cameraTransform, "cameraTransform");
  createPoint(_aimTransform, "aimTransform");
  Sequence->cameraDeviationTransformA = _cameraTransform;
  Sequence->customLookTarget = _aimTransform;
  Sequence->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;  // reset, since the last race set it to NONE
  Sequence->timeScaleMultiplierProgrammatic = 1;
  _carIndex = 0;
  _introTimer = _subTimer = 0;
  constexpr float initialSpeed = .5f;  // of the top speed
  RollCars(initialSpeed);
  ChooseTarget();
}
void RollingStartIntro_Base::PlaceCameraBesidePlayer() {
  _introFOV = wideFov;
  Sequence->sequenceDuration = 1.5f;
  _cameraPosition =
      PlayerTransform().Position() - PlayerTransform().Forward() * 3.f + PlayerTransform().Right() * 2.5f + Vector3Up * .5f;
}
void RollingStartIntro_Base::ChooseTarget() {
  _targetCar = GameEngine::Instance()->CarManager()->GetRivalCarNonAlloc(_carIndex);
  if (!_targetCar) _targetCar = GameEngine::PlayerCar();
}
int RollingStartIntro_Base::NumRivalCars() const { return GameEngine::Instance()->CarManager()->HowManyRivalCars(); }

void RollingStartIntro_Base::RollingStartLoop() {
  if (!Sequence->IsPlaying() || GameEngine::Instance()->CurrentScriptedSequence() != Sequence) return CompleteOnce();
  if (!Sequence->IsEnabled() || !Sequence->object->IsActive()) return object->SetActive(false);
  if (!_targetCar) {
    engine::LogError(
        "### RaceIntro " + object->name + " auto-died because the target car was null. Something probably went wrong.");
    Sequence->Expire();
    return CompleteOnce();
  }
  _introTimer += Timers::UIDT();
  _subTimer += Timers::UIDT();
  if (_introTimer > _rollingStartDuration) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
  _cameraTransform->SetPosition(_cameraPosition);
  _aimTransform->SetPosition(_aimPosition);
  Sequence->cameraFOVAdjust = RollingStartFieldOfView(_introFOV);
}

// Removes the sequence, which would otherwise hold its last shot.
void RollingStartIntro_Base::OnCompleted() {
  StopListening();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->CurrentScriptedSequence() == Sequence) race->RemoveCurrentScriptedSequence();
}

// ---- aerial shot

void RollingStartIntro_Aerial::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _cameraPosition = PlayerTransform().Position() + Vector3Up * 10.f + PlayerTransform().Right() * 5.f;
}
void RollingStartIntro_Aerial::RollingStartLoop() {
  constexpr float minHeight = 5;             // m, above the rivals
  constexpr float baseDistance = 8;          // m; the car stays as large as it would be there in a wide view
  constexpr float minFov = 13, maxFov = 60;  // degrees
  constexpr float initialTimeScale = .25f;   // grows to 1
  _aimPosition = PlayerTransform().Position();
  const Vector3 besideTrail = _aimPosition + PlayerTransform().Right() * 5.f;  // the dust behind the car would hide it
  const float approachRate = Clamp01(.5f * _subTimer) + .5f;                   // share of the way per second
  _cameraPosition += (besideTrail - _cameraPosition) * (Timers::UIDT() * approachRate);
  _cameraPosition = AboveGround(_cameraPosition, minHeight);
  const float distance = std::max(engine::Distance(_cameraPosition, _aimPosition), 1.f);
  _introFOV = engine::Clamp(wideFov * baseDistance / distance, minFov, maxFov);
  constexpr float timeScaleGain = 1 - initialTimeScale;
  Sequence->timeScaleMultiplierProgrammatic =
      engine::Clamp(_introTimer / _rollingStartDuration * timeScaleGain, 0, timeScaleGain) + initialTimeScale;
  RollingStartIntro_Base::RollingStartLoop();
}

// ---- camera cuts

static constexpr float shotDuration = 1.5f;  // s
static constexpr float playerFov = 35;       // field of view of the player's shot in degrees

void RollingStartIntro_CameraCuts::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _carIndex = NumRivalCars() - 1;  // -1 without rivals: then there is only the player's shot
  BeginShot();
}
void RollingStartIntro_CameraCuts::RollingStartLoop() {
  constexpr float playerShotAfter = 4;  // s after which the player's shot comes next, even if some rivals weren't shown yet
  if (!_targetCar) return RollingStartIntro_Base::RollingStartLoop();  // which ends the intro
  if (_currentRSVantagePointStyle == RS_VANTAGE_POINT_STYLE::stationary) TrackApproachingCar();
  else FollowDepartingCar();
  if (_subTimer > shotDuration) {
    _subTimer = 0;
    if (_carIndex < 0) {
      engine::LogInfo("RollingStartIntro_CameraCuts is completed");
      return CompleteOnce();
    }
    _carIndex = _introTimer > playerShotAfter ? -1 : _carIndex - 1;
    BeginShot();
  }
  RollingStartIntro_Base::RollingStartLoop();
}

void RollingStartIntro_CameraCuts::TrackApproachingCar() {
  constexpr float rumbleDistance = 50, maxRumble = 3;  // m; amplitude
  constexpr float panSpeed = .5f;                      // m/s
  constexpr float passedDistance = 10;                 // m
  const Vector3 toCar = PositionOf(_targetCar) - _cameraPosition;
  const float distance = engine::Magnitude(toCar);
  if (distance < rumbleDistance) ChaseCamera().Rumble((1 - distance / rumbleDistance) * RandomNorv::Value() * maxRumble);
  _aimPosition += engine::Normalized(toCar) * (panSpeed * Timers::UIDT());
  // Ends the shot once the car has passed, since the road is then empty.
  const bool hasPassed = engine::Dot(toCar, _targetCar->object->Transform()->Forward()) > passedDistance;
  if (hasPassed) _subTimer = std::max(_subTimer, shotDuration);
}

// Zooms in as the car drives away, and moves after it: otherwise snow and spray would hide the car.
void RollingStartIntro_CameraCuts::FollowDepartingCar() {
  constexpr float baseDistance = 14;  // m at which the field of view is playerFov
  constexpr float minFov = 8;         // degrees
  constexpr float height = 2.5f;      // m above the car
  constexpr float followRate = 2.5f;  // share of the way per second
  _aimPosition = PositionOf(_targetCar);
  _cameraPosition += (_aimPosition + Vector3Up * height - _cameraPosition) * (Timers::GameDT() * followRate);
  const float distance = std::max(engine::Distance(_cameraPosition, _aimPosition), 1.f);
  _introFOV = engine::Clamp(playerFov * baseDistance / distance, minFov, playerFov);
}

void RollingStartIntro_CameraCuts::BeginShot() {
  ChooseTarget();
  if (_carIndex < 0) FilmPlayer();
  else FilmRival();
}
void RollingStartIntro_CameraCuts::FilmRival() {
  constexpr float distanceAhead = 50;  // m
  constexpr float minLateral = 1.5f;   // m aside, or the car would hit the camera
  constexpr float wallDistance = 3;    // m
  const Transform& car = *_targetCar->object->Transform();
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::stationary;
  _introFOV = wideFov;
  _aimPosition = car.Position();
  const float random = 10 * DzMath::rsplit();                        // m, to either side
  const float lateral = random + minLateral * engine::Sign(random);  // m
  _cameraPosition = VisiblePoint(car, car.Forward() * distanceAhead + car.Right() * lateral, wallDistance);
}
void RollingStartIntro_CameraCuts::FilmPlayer() {
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
  _introFOV = playerFov;
  const Vector3 car = PlayerTransform().Position();
  _aimPosition = car;  // set here so that the first frame is right
  constexpr int maxAttempts = 10;
  for (int attempt = 0; attempt < maxAttempts; ++attempt) {
    // From above the road, since flags beside the road would hide the car.
    const Vector3 offset =
        Vector3Up * 5.f - PlayerTransform().Forward() * 10.f + PlayerTransform().Right() * (8 * DzMath::rsplit());
    _cameraPosition = car + offset;
    if (!engine::Physics::Raycast(car, engine::Normalized(offset), engine::Magnitude(offset), solidLayers)) return;
  }
  _cameraPosition = car + Vector3Up * 20.f;
}

// ---- head-on shot

bool RollingStartIntro_FrontOnPassThrough::Validate() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  return level && level->FirstPiece();
}

void RollingStartIntro_FrontOnPassThrough::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  Sequence->sequenceDuration = 1.5f;
  _introFOV = 50;
  constexpr float distanceAhead = 250, wallDistance = 25;  // m
  _cameraPosition = VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * distanceAhead + Vector3Up, wallDistance);
}

void RollingStartIntro_FrontOnPassThrough::RollingStartLoop() {
  constexpr float swingDuration = 3;                // s at the end of the intro
  constexpr float nearDistance = 25;                // m
  constexpr float wallDistance = 5, minHeight = 2;  // m
  constexpr float initialSpeed = 30;                // m/s; falls to 0
  _aimPosition = PlayerTransform().Position();
  const Vector3 pointAhead =
      VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * nearDistance + PlayerTransform().Up(), wallDistance);
  const float timeLeft = std::max(_rollingStartDuration - _introTimer, 0.f);
  _cameraPosition +=
      engine::Normalized(pointAhead - _cameraPosition) * (Timers::GameDT() * initialSpeed * timeLeft / _rollingStartDuration);
  float& timeScale = Sequence->timeScaleMultiplierProgrammatic;
  timeScale = 1;
  const float distance = engine::Distance(_cameraPosition, _aimPosition);
  // Near the car, the camera is drawn to the point ahead of it. In the last seconds, time also slows down, the more the further
  // away the car is.
  if (distance < nearDistance) {
    const float proximity = 1 - distance / nearDistance;
    _cameraPosition += engine::Normalized(pointAhead - _cameraPosition) * proximity;
    if (timeLeft < swingDuration) timeScale = proximity;
  }
  if (timeLeft < swingDuration) SwingBehind(1 - timeLeft / swingDuration);
  _cameraPosition = AboveGround(_cameraPosition, minHeight);
  RollingStartIntro_Base::RollingStartLoop();
}

// Swings the camera round the car, to the position of the race camera.
void RollingStartIntro_FrontOnPassThrough::SwingBehind(float progress) {
  constexpr float finalDistance = 9, finalFov = 70;  // m, degrees
  // Not an easing, since RollingStartLoop resets the scale in each frame: it only keeps time from standing still while the
  // camera is still far from the car.
  float& timeScale = Sequence->timeScaleMultiplierProgrammatic;
  timeScale += Clamp01((.95f * progress + .05f - timeScale) * Timers::UIDT() * 10);
  const engine::Quaternion rotation = engine::LookRotation(_cameraPosition - _aimPosition);
  const engine::Quaternion rotationBehindCar = engine::LookRotation(ChaseCamera().NormalGameplayPosition() - _aimPosition);
  const float weight = progress * progress;
  const Vector3 direction =
      engine::RotateTowards(rotation, rotationBehindCar, weight * engine::Angle(rotation, rotationBehindCar)) *
      engine::Vector3Forward;
  _cameraPosition += (_aimPosition + direction * finalDistance - _cameraPosition) * weight;
  _introFOV += weight * (finalFov - _introFOV);
  if (progress > .25f) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;  // the sequence may end
}

// ---- over the shoulder

void RollingStartIntro_OverShoulder::Declare(engine::Declaration& d) {
  RollingStartIntro_Base::Declare(d);
  FIELD(overShoulderTimeScale);
}
void RollingStartIntro_OverShoulder::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  PlaceCameraBesidePlayer();
}
void RollingStartIntro_OverShoulder::RollingStartLoop() {
  constexpr float zoomStart = 2, slowMotionStart = 2.5f, slowMotionEnd = 3.5f, end = 4;  // s
  constexpr float retreatSpeed = 15, minFov = 18, zoomRate = 8;                          // m/s, degrees, share per second
  const Transform& car = PlayerTransform();
  _cameraPosition = car.Position() - car.Forward() * 7.f + car.Right() * 1.25f + Vector3Up * 2.f;
  _aimPosition = PositionOf(_targetCar);
  ChaseCamera().Rumble(RandomNorv::Value() * RandomNorv::Value() * RandomNorv::Value() * 2.5f);  // mostly weak
  if (_introTimer > zoomStart) {  // the camera moves back and zooms in on the rival
    const float distance = (_introTimer - zoomStart) * retreatSpeed;
    const float wholeCarFov =
        2 * std::atan(2.9f / (distance + 5)) * engine::Rad2Deg;  // fits the player's car, which stands off-centre
    _introFOV += (std::max(minFov, wholeCarFov) - _introFOV) * Clamp01(Timers::UIDT() * zoomRate);
    _cameraPosition -= engine::Normalized(_aimPosition - car.Position()) * distance;
  }
  if (_introTimer > slowMotionStart && _introTimer < slowMotionEnd)
    Sequence->timeScaleMultiplierProgrammatic = overShoulderTimeScale.Evaluate(_introTimer - slowMotionStart);
  if (_introTimer > end) return CompleteOnce();
  RollingStartIntro_Base::RollingStartLoop();
}

// ---- camera rig of the track piece

void RollingStartIntro_RSRigManaged::SetRig(Ref<RSCameraRig> rig) {
  _rig = rig;
  if (rig) rig->Activate();
}
void RollingStartIntro_RSRigManaged::OnPlay() {
  engine::LogInfo("rs rig play");
  RollingStartIntro_Base::OnPlay();
  if (_rig) _rig->Activate();
}
void RollingStartIntro_RSRigManaged::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  PlaceCameraBesidePlayer();
}
static constexpr float maxDuration = 10;  // s; ends the intro if a car is held up on its way
void RollingStartIntro_RSRigManaged::RollingStartLoop() {
  _introTimer += Timers::UIDT();
  if (!_rig || _rig->LeadOut() || _introTimer > maxDuration) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
}
void RollingStartIntro_RSRigManaged::OnCompleted() {
  RollingStartIntro_Base::OnCompleted();
  if (_rig) _rig->object->Destroy();
}

// ---- timeline

void RollingStartIntro_Director::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(sequence);
  FIELD(initialCarSpeed);
  FIELD(m_EngineInitialState);
}
void RollingStartIntro_Director::OnPlay() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  Send(Message::startCarAudio);
  race->SetScriptedSequence(sequence);
  race->SetEngineState(m_EngineInitialState);
  RollCars(initialCarSpeed);
  object->SetActive(true);
  if (!director) return;
  director->object->SetActive(true);
  director->stopped.Add<&RollingStartIntro_Director::OnStopped>(this);
  introTime = 0;
  mUpdateLoop = [this] {
    introTime += Timers::UIDT();
    if (IsSkipped(introTime) || introTime > maxDuration) director->Stop();
  };
  director->Play();
}
void RollingStartIntro_Director::OnStopped() {
  director->stopped.Remove<&RollingStartIntro_Director::OnStopped>(this);
  Complete();
}
void RollingStartIntro_Director::OnCompleted() {
  if (Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->RemoveCurrentScriptedSequence();
  if (director) director->object->SetActive(false);
  object->SetActive(false);
  director = nullptr;
}

}  // namespace KovraEngine
