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
  const Vector3 from = car.Position() + Vector3Up * 1.5f, direction = engine::Normalized(offset);
  const engine::RaycastHit wall = engine::Physics::Raycast(from, direction, engine::Magnitude(offset), solidLayers);
  return from + (wall ? direction * std::max(wall.distance - wallDistance, 0.f) : offset);
}
static Vector3 AboveGround(Vector3 position, float height) {
  const auto groundHeight = GameEngine::Instance()->Level()->getGroundHeightAt(position, /*yAddBuffer=*/25);
  return groundHeight ? Vector3(position.x, std::max(position.y, *groundHeight + height), position.z) : position;
}

// True if a tap skips the intro. Early taps don't count: a finger may still rest on the screen from the menu, or already steer.
static bool IsSkipped(float elapsed) { return elapsed > .6f && engine::Input::IsAnyPressed(); }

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
  RollCars(/*speedRatio=*/.5f);
  ChooseTarget();
}
void RollingStartIntro_Base::PlaceCameraBesidePlayer() {
  _introFOV = 75;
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
  _aimPosition = PlayerTransform().Position();
  const Vector3 besideTrail = _aimPosition + PlayerTransform().Right() * 5.f;  // the dust behind the car would hide it
  _cameraPosition += (besideTrail - _cameraPosition) * (Timers::UIDT() * (Clamp01(.5f * _subTimer) + .5f));
  _cameraPosition = AboveGround(_cameraPosition, /*height=*/5);  // above the rivals
  // Zooms in on the car as it drives away.
  // The car stays as large as it would be 8 m away in a view of 75 degrees.
  _introFOV = engine::Clamp(75 * 8 / std::max(engine::Distance(_cameraPosition, _aimPosition), 1.f), 13, 60);
  // Time runs at a quarter of its speed at first, and at full speed in the end.
  Sequence->timeScaleMultiplierProgrammatic = engine::Clamp(_introTimer / _rollingStartDuration * .75f, 0, .75f) + .25f;
  RollingStartIntro_Base::RollingStartLoop();
}

// ---- camera cuts

static constexpr float shotDuration = 1.5f,  // s
    playerFov = 35;                          // field of view of the player's shot in degrees

void RollingStartIntro_CameraCuts::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _carIndex = NumRivalCars() - 1;  // -1 without rivals: then there is only the player's shot
  BeginShot();
}
void RollingStartIntro_CameraCuts::RollingStartLoop() {
  constexpr float playerShotAfter = 4;  // s after which the player's shot comes next, even if some rivals weren't shown yet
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
  const Vector3 car = PositionOf(_targetCar), toCar = car - _cameraPosition;
  const float distance = engine::Magnitude(toCar);
  if (distance < 50) ChaseCamera().Rumble((1 - distance / 50) * RandomNorv::Value() * 3);  // the nearer the car, the more
  _aimPosition += engine::Normalized(toCar) * (.5f * Timers::UIDT());
  // Ends the shot once the car has passed, since the road is then empty.
  if (engine::Dot(toCar, _targetCar->object->Transform()->Forward()) > 10) _subTimer = std::max(_subTimer, shotDuration);
}

// Zooms in as the car drives away, and moves after it: otherwise snow and spray would hide the car.
void RollingStartIntro_CameraCuts::FollowDepartingCar() {
  constexpr float baseDistance = 14,  // m at which the field of view is playerFov
      minFov = 8;                     // degrees
  _aimPosition = PositionOf(_targetCar);
  _cameraPosition += (_aimPosition + Vector3Up * 2.5f - _cameraPosition) * (Timers::GameDT() * 2.5f);
  _introFOV =
      engine::Clamp(playerFov * baseDistance / std::max(engine::Distance(_cameraPosition, _aimPosition), 1.f), minFov, playerFov);
}

void RollingStartIntro_CameraCuts::BeginShot() {
  ChooseTarget();
  if (_carIndex < 0) FilmPlayer();
  else FilmRival();
}
void RollingStartIntro_CameraCuts::FilmRival() {
  const Transform& car = *_targetCar->object->Transform();
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::stationary;
  _introFOV = 75;
  _aimPosition = car.Position();
  constexpr float distanceAhead = 50,           // m
      minLateral = 1.5f;                        // m aside, or the car would hit the camera
  const float lateral = 10 * DzMath::rsplit();  // m, to either side
  _cameraPosition = VisiblePoint(
      car, car.Forward() * distanceAhead + car.Right() * (lateral + minLateral * engine::Sign(lateral)), /*wallDistance=*/3);
}
void RollingStartIntro_CameraCuts::FilmPlayer() {
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
  _introFOV = playerFov;
  const Vector3 car = PlayerTransform().Position();
  _aimPosition = car;  // set here so that the first frame is right
  for (int attempt = 0; attempt < 10; ++attempt) {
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
  _cameraPosition = VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * 250.f + Vector3Up, /*wallDistance=*/25);
}

void RollingStartIntro_FrontOnPassThrough::RollingStartLoop() {
  constexpr float swingDuration = 3;  // s at the end of the intro
  _aimPosition = PlayerTransform().Position();
  const Vector3 pointAhead =
      VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * 25.f + PlayerTransform().Up(), /*wallDistance=*/5);
  const float timeLeft = std::max(_rollingStartDuration - _introTimer, 0.f);
  _cameraPosition += engine::Normalized(pointAhead - _cameraPosition) * (Timers::GameDT() * 30 * timeLeft / _rollingStartDuration);
  float& timeScale = Sequence->timeScaleMultiplierProgrammatic;
  timeScale = 1;
  const float distance = engine::Distance(_cameraPosition, _aimPosition);
  // Near the car, the camera is drawn to the point ahead of it. In the last seconds, time also slows down, the more the further
  // away the car is.
  if (distance < 25) {
    const float proximity = 1 - distance / 25;
    _cameraPosition += engine::Normalized(pointAhead - _cameraPosition) * proximity;
    if (timeLeft < swingDuration) timeScale = proximity;
  }
  if (timeLeft < swingDuration) SwingBehind(1 - timeLeft / swingDuration);
  _cameraPosition = AboveGround(_cameraPosition, /*height=*/2);
  RollingStartIntro_Base::RollingStartLoop();
}

// Swings the camera round the car, to the position of the race camera.
void RollingStartIntro_FrontOnPassThrough::SwingBehind(float progress) {
  // Not an easing, since RollingStartLoop sets the scale anew in each frame: it only keeps time from standing still while the
  // camera is still far from the car.
  float& timeScale = Sequence->timeScaleMultiplierProgrammatic;
  timeScale += Clamp01((.95f * progress + .05f - timeScale) * Timers::UIDT() * 10);
  const engine::Quaternion rotation = engine::LookRotation(_cameraPosition - _aimPosition);
  const engine::Quaternion rotationBehindCar = engine::LookRotation(ChaseCamera().NormalGameplayPosition() - _aimPosition);
  const float weight = progress * progress;
  const Vector3 direction =
      engine::RotateTowards(rotation, rotationBehindCar, weight * engine::Angle(rotation, rotationBehindCar)) *
      engine::Vector3Forward;
  _cameraPosition += (_aimPosition + direction * 9.f - _cameraPosition) * weight;
  _introFOV += weight * (70 - _introFOV);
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
  const Transform& car = PlayerTransform();
  _cameraPosition = car.Position() - car.Forward() * 7.f + car.Right() * 1.25f + Vector3Up * 2.f;
  _aimPosition = PositionOf(_targetCar);
  ChaseCamera().Rumble(RandomNorv::Value() * RandomNorv::Value() * RandomNorv::Value() * 2.5f);  // mostly weak
  if (_introTimer > 2) {  // the camera moves back and zooms in on the rival
    const float distance = (_introTimer - 2) * 15;
    const float wholeCarFov =
        2 * std::atan(2.9f / (distance + 5)) * engine::Rad2Deg;  // fits the player's car, which stands off-centre
    _introFOV += (std::max(18.f, wholeCarFov) - _introFOV) * Clamp01(Timers::UIDT() * 8);
    _cameraPosition -= engine::Normalized(_aimPosition - car.Position()) * distance;
  }
  // One second of slow motion.
  if (_introTimer > 2.5f && _introTimer < 3.5f)
    Sequence->timeScaleMultiplierProgrammatic = overShoulderTimeScale.Evaluate(_introTimer - 2.5f);
  if (_introTimer > 4) return CompleteOnce();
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
