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

static constexpr int solid = LayerMasks::EngineWall | LayerMasks::EngineGround;

static const Transform& Player() { return *GameEngine::PlayerCar()->object->Transform(); }
static Vector3 PlaceOf(const Ref<DriftCar>& car) { return car ? car->object->Transform()->Position() : Vector3(0); }
static CarCamera& Chase() { return *GameEngine::Instance()->Camera(); }

static void RollCars(float share) {
  auto roll = [share](Ref<DriftCar> car) {
    if (car) car->Handling()->SetVelocity(car->object->Transform()->Forward() * car->Handling()->TopSpeed() * share);
  };
  roll(GameEngine::PlayerCar());
  for (Ref<DriftCar> rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
    if (rival != GameEngine::PlayerCar()) roll(rival);
}

// That far from the car, or this much nearer to it than the wall between them.
static Vector3 InSight(const Transform& car, Vector3 way, float nearer) {
  const Vector3 from = car.Position() + Vector3Up * 1.5f, along = engine::Normalized(way);
  const engine::RaycastHit wall = engine::Physics::Raycast(from, along, engine::Magnitude(way), solid);
  return from + (wall ? along * std::max(wall.distance - nearer, 0.f) : way);
}
static Vector3 AboveGround(Vector3 place, float height) {
  const auto ground = GameEngine::Instance()->Level()->getGroundHeightAt(place, 25);
  return ground ? Vector3(place.x, std::max(place.y, *ground + height), place.z) : place;
}

// A finger that still rests from the menu, or is early on the wheel, leaves the film alone.
static bool IsTappedAway(float since) { return since > .6f && engine::Input::IsAnyPressed(); }

// ---- what they share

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
  race->SetScriptedSequence(Sequence, false);
  race->SetEngineState(m_EngineInitialState);
  ScriptedSequence::SequenceDeactivated.Add<&RollingStartIntro_Base::CompleteOnce>(this);  // the first that ends, ends it
  mUpdateLoop = [this] {
    if (IsTappedAway(_introTimer)) CompleteOnce();
    else RollingStartLoop();
  };
  RollingStartLoop();
}

void RollingStartIntro_Base::StartSequence() {
  object->SetActive(true);
  auto point = [this](Ref<Transform>& at, const char* name) {
    if (!at) at = engine::SceneObject::Create(name, object)->Transform();
  };
  point(_cameraTransform, "cameraTransform");
  point(_aimTransform, "aimTransform");
  Sequence->cameraDeviationTransformA = _cameraTransform;
  Sequence->customLookTarget = _aimTransform;
  Sequence->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;  // the last race has released it
  Sequence->timeScaleMultiplierProgrammatic = 1;
  _carIndex = 0;
  _introTimer = _subTimer = 0;
  RollCars(.5f);
  ChooseTarget();
}
void RollingStartIntro_Base::StandBesidePlayer() {
  _introFOV = 75;
  Sequence->sequenceDuration = 1.5f;
  _cameraPosition = Player().Position() - Player().Forward() * 3.f + Player().Right() * 2.5f + Vector3Up * .5f;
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
  Sequence->cameraFOVAdjust = FieldOfViewAtStart(_introFOV);
}

// A sequence that still runs would hold its last shot.
void RollingStartIntro_Base::OnCompleted() {
  StopListening();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->CurrentScriptedSequence() == Sequence) race->RemoveCurrentScriptedSequence();
}

// ---- from the sky

void RollingStartIntro_Aerial::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _cameraPosition = Player().Position() + Vector3Up * 10.f + Player().Right() * 5.f;
}
void RollingStartIntro_Aerial::RollingStartLoop() {
  _aimPosition = Player().Position();
  const Vector3 besideTrail = _aimPosition + Player().Right() * 5.f;  // the car's own dust would hide it
  _cameraPosition += (besideTrail - _cameraPosition) * (Timers::UIDT() * (Clamp01(.5f * _subTimer) + .5f));
  _cameraPosition = AboveGround(_cameraPosition, 5);  // over the rivals
  // keeps the car in the picture as it gets away
  _introFOV = engine::Clamp(75 * 8 / std::max(engine::Distance(_cameraPosition, _aimPosition), 1.f), 13, 60);
  Sequence->timeScaleMultiplierProgrammatic = engine::Clamp(_introTimer / _rollingStartDuration * .75f, 0, .75f) + .25f;
  RollingStartIntro_Base::RollingStartLoop();
}

// ---- in cuts

static constexpr float shot = 1.5f, playersLens = 35;  // s, degrees

void RollingStartIntro_CameraCuts::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  _carIndex = NumRivalCars() - 1;  // without rivals there is only the shot of the player
  Film();
}
void RollingStartIntro_CameraCuts::RollingStartLoop() {
  constexpr float playersTurn = 4;  // s, at the latest
  if (_currentRSVantagePointStyle == RS_VANTAGE_POINT_STYLE::stationary) LetItCome();
  else LetItGo();
  if (_subTimer > shot) {
    _subTimer = 0;
    if (_carIndex < 0) {
      engine::LogInfo("RollingStartIntro_CameraCuts is completed");
      return CompleteOnce();
    }
    _carIndex = _introTimer > playersTurn ? -1 : _carIndex - 1;
    Film();
  }
  RollingStartIntro_Base::RollingStartLoop();
}

void RollingStartIntro_CameraCuts::LetItCome() {
  const Vector3 car = PlaceOf(_targetCar), way = car - _cameraPosition;
  if (const float distance = engine::Magnitude(way); distance < 50) Chase().Rumble((1 - distance / 50) * RandomNorv::Value() * 3);
  _aimPosition += engine::Normalized(way) * (.5f * Timers::UIDT());
  // it is past, and the road empty
  if (engine::Dot(way, _targetCar->object->Transform()->Forward()) > 10) _subTimer = std::max(_subTimer, shot);
}

// It drives off: the lens keeps it as large, and the camera comes after it, or powder and spray would hide it.
void RollingStartIntro_CameraCuts::LetItGo() {
  constexpr float near = 14, longest = 8;  // m, degrees
  _aimPosition = PlaceOf(_targetCar);
  _cameraPosition += (_aimPosition + Vector3Up * 2.5f - _cameraPosition) * (Timers::GameDT() * 2.5f);
  _introFOV =
      engine::Clamp(playersLens * near / std::max(engine::Distance(_cameraPosition, _aimPosition), 1.f), longest, playersLens);
}

void RollingStartIntro_CameraCuts::Film() {
  ChooseTarget();
  if (_carIndex < 0) FilmPlayer();
  else FilmRival();
}
void RollingStartIntro_CameraCuts::FilmRival() {
  const Transform& car = *_targetCar->object->Transform();
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::stationary;
  _introFOV = 75;
  _aimPosition = car.Position();
  constexpr float ahead = 50, least = 1.5f;  // m; the second aside, or it would run into the camera
  const float aside = 10 * DzMath::rsplit();
  _cameraPosition = InSight(car, car.Forward() * ahead + car.Right() * (aside + least * engine::Sign(aside)), 3);
}
void RollingStartIntro_CameraCuts::FilmPlayer() {
  _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
  _introFOV = playersLens;
  const Vector3 car = _aimPosition = Player().Position();  // from its first frame on
  for (int attempt = 0; attempt < 10; ++attempt) {
    // from over the road: flags beside it would hide the car
    const Vector3 way = Vector3Up * 5.f - Player().Forward() * 10.f + Player().Right() * (8 * DzMath::rsplit());
    _cameraPosition = car + way;
    if (!engine::Physics::Raycast(car, engine::Normalized(way), engine::Magnitude(way), solid)) return;
  }
  _cameraPosition = car + Vector3Up * 20.f;
}

// ---- head-on

bool RollingStartIntro_FrontOnPassThrough::Validate() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  return level && level->FirstPiece();
}

void RollingStartIntro_FrontOnPassThrough::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  Sequence->sequenceDuration = 1.5f;
  _introFOV = 50;
  _cameraPosition = InSight(Player(), Player().Forward() * 250.f + Vector3Up, 25);
}

void RollingStartIntro_FrontOnPassThrough::RollingStartLoop() {
  constexpr float swing = 3;  // s, at the end
  _aimPosition = Player().Position();
  const Vector3 ahead = InSight(Player(), Player().Forward() * 25.f + Player().Up(), 5);
  const float left = std::max(_rollingStartDuration - _introTimer, 0.f);
  _cameraPosition += engine::Normalized(ahead - _cameraPosition) * (Timers::GameDT() * 30 * left / _rollingStartDuration);
  float& timeScale = Sequence->timeScaleMultiplierProgrammatic;
  timeScale = 1;
  if (const float distance = engine::Distance(_cameraPosition, _aimPosition); distance < 25) {
    const float near = 1 - distance / 25;
    _cameraPosition += engine::Normalized(ahead - _cameraPosition) * near;
    if (left < swing) timeScale = near;
  }
  if (left < swing) SwingBehind(1 - left / swing);
  _cameraPosition = AboveGround(_cameraPosition, 2);
  RollingStartIntro_Base::RollingStartLoop();
}

// Round the car to where the race is seen from.
void RollingStartIntro_FrontOnPassThrough::SwingBehind(float share) {
  float& timeScale = Sequence->timeScaleMultiplierProgrammatic;
  timeScale += Clamp01((.95f * share + .05f - timeScale) * Timers::UIDT() * 10);
  const engine::Quaternion now = engine::LookRotation(_cameraPosition - _aimPosition);
  const engine::Quaternion there = engine::LookRotation(Chase().NormalGameplayPosition() - _aimPosition);
  const float pull = share * share;
  const Vector3 way = engine::RotateTowards(now, there, pull * engine::Angle(now, there)) * engine::Vector3Forward;
  _cameraPosition += (_aimPosition + way * 9.f - _cameraPosition) * pull;
  _introFOV += pull * (70 - _introFOV);
  if (share > .25f) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
}

// ---- over the shoulder

void RollingStartIntro_OverShoulder::Declare(engine::Declaration& d) {
  RollingStartIntro_Base::Declare(d);
  FIELD(overShoulderTimeScale);
}
void RollingStartIntro_OverShoulder::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  StandBesidePlayer();
}
void RollingStartIntro_OverShoulder::RollingStartLoop() {
  const Transform& car = Player();
  _cameraPosition = car.Position() - car.Forward() * 7.f + car.Right() * 1.25f + Vector3Up * 2.f;
  _aimPosition = PlaceOf(_targetCar);
  Chase().Rumble(RandomNorv::Value() * RandomNorv::Value() * RandomNorv::Value() * 2.5f);
  if (_introTimer > 2) {
    const float away = (_introTimer - 2) * 15;
    const float wholeCar = 2 * std::atan(2.9f / (away + 5)) * engine::Rad2Deg;  // the player's, which stands aside
    _introFOV += (std::max(18.f, wholeCar) - _introFOV) * Clamp01(Timers::UIDT() * 8);
    _cameraPosition -= engine::Normalized(_aimPosition - car.Position()) * away;
  }
  if (_introTimer > 2.5f && _introTimer < 3.5f)
    Sequence->timeScaleMultiplierProgrammatic = overShoulderTimeScale.Evaluate(_introTimer - 2.5f);
  if (_introTimer > 4) return CompleteOnce();
  RollingStartIntro_Base::RollingStartLoop();
}

// ---- along the track piece's path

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
  StandBesidePlayer();
}
static constexpr float longest = 10;  // s, for a car that is held up on its way
void RollingStartIntro_RSRigManaged::RollingStartLoop() {
  _introTimer += Timers::UIDT();
  if (!_rig || _rig->LeadOut() || _introTimer > longest) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
}
void RollingStartIntro_RSRigManaged::OnCompleted() {
  RollingStartIntro_Base::OnCompleted();
  if (_rig) _rig->object->Destroy();
}

// ---- by a timeline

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
  race->SetScriptedSequence(sequence, false);
  race->SetEngineState(m_EngineInitialState);
  RollCars(initialCarSpeed);
  object->SetActive(true);
  if (!director) return;
  director->object->SetActive(true);
  director->stopped.Add<&RollingStartIntro_Director::OnStopped>(this);
  introTime = 0;
  mUpdateLoop = [this] {
    introTime += Timers::UIDT();
    if (IsTappedAway(introTime) || introTime > longest) director->Stop();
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
