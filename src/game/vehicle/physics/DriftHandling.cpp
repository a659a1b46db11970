#include "game/vehicle/physics/DriftHandling.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/ForceTuning.h"
#include "game/vehicle/physics/RoadAhead.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

REGISTER(DriftHandling);

engine::Static<int> DriftHandling::TotalCars;

DriftHandling::DriftHandling()
    : wheelLayerMask(LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar) {}

void DriftHandling::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(tuning);
  FIELD(wheelLayerMask);
  FIELD(pMaterial);
  FIELD(crashedPhysicsMaterial);
}

void DriftHandling::AtCreation() {
  _car = object->Get<DriftCar>();
  CurrentFrameOffset = TotalCars++;
}

bool DriftHandling::IsPlayer() const { return _car->IsPlayer; }
bool DriftHandling::DidCrash() const { return _car->DidCrash; }
bool DriftHandling::NavigatorHasControl() const { return _car->Navigator() && _car->Navigator()->HasControl(); }
bool DriftHandling::IsByHand() const { return IsPlayer() && !NavigatorHasControl(); }
bool DriftHandling::IsGrinding() const { return collisionResolver && collisionResolver->GrindTime() > .9f; }

// ---- set-up

void DriftHandling::SetupHandling(Ref<Vehicles::Vehicle> vehicle) {
  _hints.Begin();
  for (auto& wheel : _wheelData) wheel.Reset();
  if (!hollywoodJumpFwdLookTarget) hollywoodJumpFwdLookTarget = engine::SceneObject::Create("forwrdTLocator", object);

  for (Ref<engine::RigidBody> body : vehicle->object->All<engine::RigidBody>(engine::Reach::Below, true)) body->Destroy();
  for (Ref<engine::Collider> collider : vehicle->object->All<engine::Collider>(engine::Reach::Below, true)) {
    collider->SetMaterial(pMaterial);
    if (collider->object != vehicle->TransformCollider->object) collider->SetEnabled(false);
  }
  InitRigidBody();
  carRB->SetMass(vehicle->CarData->mass);
  centerOfMassOffset = vehicle->CarData->centerOfMass;
  UpdateCenterOfMass();

  if (Ref<LevelController> level = GameEngine::Instance()->Level()) {
    carRB->SetVelocity(level->initialVelocity);
    _gearSpeedRaw = level->initialGearSpeed;
  }
  ResetCachedVelocity();
  const Vector3 place = vehicle->TransformCollider->LocalPosition();
  vehicle->TransformCollider->SetLocalPosition({place.x, vehicle->Data.wheelRadius - vehicle->Data.bodyOffsetYGame, place.z});
  SetupWheels(*vehicle);
  _didSetupVehicle = true;
  ReloadBodyDynamicsSettings();
}

void DriftHandling::InitRigidBody() {
  carRB = object->Get<engine::RigidBody>();
  if (!carRB) carRB = object->Add<engine::RigidBody>();
  _carForces = {};
  const bool replay = _car->IsReplayMode();
  carRB->SetInterpolated(!replay);
  carRB->SetContinuous(false);
  carRB->SetFrozen(replay);
  carRB->SetDetectCollisions(!replay);
  carRB->SetKinematic(replay);
  carRB->SetUseGravity(!replay);
}

// The sheet's offset counts from the car's own middle, but for the height, which counts from that of its hull: from the
// hull's middle it would lie just before the rear axle, and the nose would stand up.
void DriftHandling::UpdateCenterOfMass() {
  if (!carRB) return;
  carRB->ResetCenterOfMass();
  carRB->SetCenterOfMass({centerOfMassOffset.x, carRB->CenterOfMass().y + centerOfMassOffset.y, centerOfMassOffset.z});
}

void DriftHandling::Reset(float speedRatio) {
  if (collisionResolver) collisionResolver->Reset();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera() && race->Camera()->cameraSubject == _car) race->Camera()->ResetBoostOutTimer(_boost.IsMaximum());
  _boost.Stop();
  BoostFXStop();
  _topGearLevel = _gearSpeedRaw = _knockFrictionLoss = 0;
  _wall.ForgetLeaning();
  _slide.Forget();
  _outOfSlide = 0;
  _spinOut.Forget();
  _comebackTime = 0;
  _crashedHard = false;
  ReloadBodyDynamicsSettings();
  _carBodyPitch = 0;
  SetSpeed(speedRatio * .25f);
  SetAngularVelocity(engine::Vector3Zero);
  _lastPosition = engine::Vector3Zero;
  _timeInAir = 0;
  CurrentFrameOffset = 0;
}

void DriftHandling::SnapToGround(float castDist) {
  Transform& place = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::Raycast(
      place.Position() + engine::Vector3Up * 2.f, -engine::Vector3Up, castDist, LayerMasks::EngineWall | LayerMasks::EngineGround);
  if (!hit) return;
  place.SetPosition(hit.point);
  _TransformPosition = hit.point;
  _isTouchingGround = true;
}

// ---- velocities

void DriftHandling::SetVelocity(Vector3 to) {
  if (carRB && engine::IsFinite(to)) carRB->SetVelocity(to);
}
void DriftHandling::SetAngularVelocity(Vector3 to) {
  if (carRB && engine::IsFinite(to)) carRB->SetAngularVelocity(to);
}
void DriftHandling::AddVelocity(Vector3 v) {
  if (carRB && engine::IsFinite(v)) carRB->SetVelocity(carRB->Velocity() + v);
}
void DriftHandling::LerpVelocity(Vector3 to, float share) { AddVelocity((to - velocity()) * share); }
void DriftHandling::LerpAngularVelocity(Vector3 to, float share) {
  if (carRB) SetAngularVelocity(carRB->AngularVelocity() + (to - carRB->AngularVelocity()) * share);
}
void DriftHandling::SetSpeed(float share) { SetVelocity(object->Transform()->Forward() * (TopSpeed() * share)); }
void DriftHandling::SetSpeedPlanar(float share) {
  const Vector3 way = object->Transform()->Forward() * (TopSpeed() * share);
  SetVelocity({way.x, velocity().y, way.z});
}

// ---- the step

void DriftHandling::EachStep() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!_didSetupVehicle || !_car || !race || race->EngineState() == ENGINESTATE::paused) return;
  if (_car->IsReplayMode()) {
    Vector3 way = _car->GhostDriver()->ReplaySystem()->GetPlaybackAverageVelocity();
    way.y = 0;
    const float speed = engine::Magnitude(way);
    return _wheelsController->RotateWheels(*this, way, engine::Vector3Zero, speed, Clamp01(speed / TopSpeed()));
  }
  const float step = engine::Clock::delta;
  CacheAxes();
  if (_knockFrictionLoss > 0) _knockFrictionLoss = std::max(_knockFrictionLoss - .33f * step, 0.f);
  _comebackTime -= step;
  SetDrag();
  RightItself(step);
  UpdateStatMeterDrift(step);
  MeasureDrift(step);
  FeelCrash();
  FeelSlide(step);
  MeasureStraightLine(step);
  BuildGears(step);

  _dragCompensationVec = engine::Vector3Zero;
  ++CurrentFrameOffset;
  // That of the step before saves time. A wreck slides and turns too fast for it: what has just stopped it would throw it back.
  // So it would a fast car: from some 55 m/s on it swung to and fro, ever wider, until it was thrown aside.
  constexpr float steadyBelow = 40;  // m/s
  const bool repeatsGrip = !IsPlayer() && !DidCrash() && _rbVelMag < steadyBelow && CurrentFrameOffset % 2 == 0;
  if (!repeatsGrip)
    for (CarForces& forces : _carForces) forces.Clear();
  FeelGround(step, repeatsGrip);
  ApplyDriveForces(step);
  ApplySprings();
  if (!DidCrash()) AddVelocity(-engine::Vector3Up * _hold.Pull(_TransformPosition, velocity(), _numContactWheels > 0, step));
  Steer(step);
  _wasTouchingGround = _isTouchingGround;
  UpdateBodyDynamics(step);
  ResetCachedAngularVelocity();
  ResetCachedVelocity();
  _velDirectionCached = VelocityNormal();
}

void DriftHandling::CacheAxes() {
  const Transform& place = *object->Transform();
  _TransformUp = place.Up();
  _TransformForward = place.Forward();
  _TransformRight = place.Right();
  _TransformPosition = place.Position();
}

void DriftHandling::SetDrag() {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool held = state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro;
  carRB->SetDrag(held ? 10 : 0);
  if (held || !DidCrash()) carRB->SetAngularDrag(held ? 10 : 0);
}

void DriftHandling::RightItself(float step) {
  if (DidCrash()) return;
  if (_TransformUp.y >= 0) {
    _upsideDownBuffer = 0;
    return;
  }
  if (IsPlayer() || _car->DistanceToPlayer() > 60) _upsideDownBuffer += step;
  if (_upsideDownBuffer <= (IsPlayer() ? 4 : 6)) return;
  _upsideDownBuffer = 0;
  _car->Respawn(true);
}

static float Heading(Vector3 way) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, way); }

void DriftHandling::MeasureDrift(float) {
  const Vector3 v = velocity();
  _lastDriftP = _driftP;
  _rbVelMag = std::hypot(v.x, v.z);
  _currentSpeedRatio = Clamp01(_rbVelMag / TopSpeed());
  _driftP = Clamp01(std::abs(DzMath::getShortestAngleDiff(Heading(_TransformForward), Heading(v))) / DzMath::R45);
  if (_rbVelMag < 1) _driftP = 0;
  else if (_rbVelMag < 15) _driftP *= _rbVelMag / 15;
}

bool DriftHandling::IsRivalInControl() const {
  return _car->driverType == DriftCar::DRIVERTYPE::AI && !isBigVehicle && _car->TimeSinceLastHitByPlayer() > 1;
}

// Rivals slide as players do, or they would lean on the walls outside long bends; not just after the player's hit.
void DriftHandling::FeelSlide(float step) {
  const bool isRival = IsRivalInControl(), isByHand = IsByHand();
  if ((!isRival && !isByHand) || DidCrash() || _spinOut.IsOn()) return _slide.Forget();
  const Vector3 v = velocity(), nose = _TransformForward;
  const float way = std::atan2(v.x, v.z), slip = DzMath::getShortestAngleDiff(std::atan2(nose.x, nose.z), way);
  const bool isAtWall = !_wall.IsFree() && !(isByHand && _wall.IsSteeredOff(_car->CInput()->CurrentSteer(), _TransformRight));
  const float grip =
      GameEngine::Instance()->surfaceFrictionMultiplier * (_wheelData[2].SurfaceGrip + _wheelData[3].SurfaceGrip) / 2;
  constexpr float worst = .9f, best = 1.1f;  // with the worst and the best handling
  SlideCharacter its = _character.slide;
  const float boosted = IsBoosting() ? PlayerBoostTuning().bends + PlayerBoostTuning().wellTimedBends * WellTimed() : 1;
  if (isByHand) its.holds *= engine::Lerp(worst, best, _handling_statP) * boosted;
  else its.scrubsThrown = its.scrubs;  // rivals throw it into each bend
  const auto [roomLeft, roomRight] = isByHand ? RoomBeside(*_car) : std::pair{engine::Infinity, engine::Infinity};
  _slide.Feel({_car->CInput()->CurrentSteer(), slip, way, TurnOfRoad(*_car, way), BendOfRoad(*_car), _rbVelMag, grip,
                  isRival || IsBraking() || _throwsFor > 0, !_isTouchingGround, isAtWall, isRival ? 1.f : .5f, roomLeft, roomRight},
      its, step);
  _outOfSlide = std::max(_outOfSlide - step / PlayerBoostTuning().afterSlide, 0.f);
  if (const float paid = _slide.Paid(); paid > 0) {
    _car->ShowSlideEnd(paid);
    if (isByHand) _outOfSlide = std::max(_outOfSlide, Clamp01(paid / PlayerBoostTuning().goodSlide));
  }
  if (isByHand) _straightLineSpeed -= _slide.Scrubs() * step;  // nor does it come back as the bend ends
  _throwsFor -= step;
  AddToBoostMeter(_slide.Fills() * step, .1f);
}

// The speed that the car gets back to after a drift. It is held down to the present one while driving straight only:
// otherwise two seconds of drift would cost half the speed. Players drift from one bend
// into the next, and are rarely straight for long.
void DriftHandling::MeasureStraightLine(float step) {
  const float steadyAfter = IsPlayer() ? .3f : 1;  // s
  if (_driftP < .2f) {
    _straightLineSpeedIncreaseBuffer += step;
    if (_straightLineSpeedIncreaseBuffer > steadyAfter)
      _straightLineSpeed = std::max(_straightLineSpeed, _rbVelMag * (1 - _driftP / .2f));
    _straightLineSpeed = std::min(_straightLineSpeed, _rbVelMag);
  } else _straightLineSpeedIncreaseBuffer = 0;
  if (std::abs(_clampedTurnAngle) > .9f && _straightLineSpeed > 0) _straightLineSpeed -= 5 * step;
}

void DriftHandling::BuildGears(float step) {
  const float width = IsLight() ? .35f : .25f, limit = _handling_statP * width + width;
  const float slowness = IsLight() ? 7 : IsHeavy() ? 5.75f : 8;
  if (_driftP < limit) _gearSpeedRaw += (.25f * _accel_statP + (1 - _driftP / limit) / slowness) * step;
  _gearSpeedRaw = std::min(_gearSpeedRaw, _currentSpeedRatio * _currentSpeedRatio);
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) _gearSpeedRaw = 0;
  _gearSpeedRaw = Clamp(_gearSpeedRaw, .1f, 1);

  if (_gearSpeedRaw > _topGearThreshold)
    _topGearLevel += step / _topGearPeakTime * (.5f * _accel_statP + 1) * 4 * (_gearSpeedRaw - .75f);
  else _topGearLevel -= step / 2.5f;
  // As its players know it: in short steps the level climbs while the car drifts past its limit.
  const float driftLimit = IsHeavy() ? .25f : IsLight() ? .65f : .35f;
  if (_driftP > driftLimit) _topGearLevel = std::max(_topGearLevel - (2 * step * _driftP - driftLimit), 0.f);
  _topGearLevel = Clamp01(std::min(_topGearLevel, _currentSpeedRatio));
}

// ---- steering

void DriftHandling::ApplyPlayerSteering(float steerVal) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() == ENGINESTATE::loading || race->EngineState() == ENGINESTATE::raceIntro) return;
  float steer = steerVal;
  if (linkHandlingToCamera && race->Camera()) {
    auto yaw = [](engine::Quaternion turn) {
      const Vector3 way = turn * engine::Vector3Forward;
      return std::atan2(way.x, way.z);
    };
    steer +=
        .75f * DzMath::getShortestAngleDiff(yaw(race->Camera()->NormalGameplayRotation()), yaw(object->Transform()->Rotation()));
  }
  _clampedTurnAngle = steer;
}

void DriftHandling::ApplyAISteering(float steerVal) {
  const float more = Clamp01((std::abs(steerVal) - .075f) / .2f);
  _clampedTurnAngle = Clamp((2 * more + 1) * steerVal, -1, 1) * (1 - _driftP);
}

float DriftHandling::SteeringPace() const {
  const float scale = engine::Clock::scale;
  const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  return sequence && scale > 0 ? scale + (1 - scale) * (sequence->lowTimeScaleSteeringBoost / scale) : scale;
}

// For a moment a hit takes the wheel from whoever steers. Left to its spin, the car would go on into the next wall; so its nose
// turns to where it goes, and a little as it is steered. Off a wall it can be steered at once, or one outside a bend would hold it.
float DriftHandling::SpinAfterHit(float spin, float steered) const {
  constexpr float slow = 12, mostAstray = 1.2f, rate = 8, obeys = .3f;  // m/s; radians; a second; share
  if (_wall.IsSteeredOff(steered, _TransformRight)) return steered;
  const float astray = DzMath::getShortestAngleDiff(Heading(_TransformForward), Heading(velocity()));
  return _rbVelMag > slow && std::abs(astray) < mostAstray ? rate * astray + obeys * steered : spin;
}

// Whoever flies can aim a little for the road behind the ramp. The nose keeps near the car's way, or it would land sideways.
float DriftHandling::SteerInAir(float spin, float step) {
  constexpr float push = 6, mostAstray = .2f, share = .1f;  // m/s²; radians, fully steered; of what it does on the ground
  _steeringMultiplier = Clamp01(_steeringMultiplier - Clamp(step * 2.5f, .25f, 1));
  float turn = Steered();
  if (IsByHand()) {
    const Vector3 way = velocity();
    const float wheel = _car->CInput()->CurrentSteer(), steer = _wall.Resists(wheel, _TransformRight) ? 0 : wheel;
    AddVelocity(engine::Normalized(engine::Cross(engine::Vector3Up, way)) * (push * steer * step));
    const float astray = DzMath::getShortestAngleDiff(Heading(way), Heading(_TransformForward));
    turn = Clamp(steer - astray / mostAstray, -1, 1);
  } else if (!_car->CInput()->HasInput()) return _noseTurns = spin;
  return _noseTurns = spin + _steerControl * (FullLock() * turn - spin) * share;
}

// Nobody sees the car while a film shows another, so it needn't come out of a bend or a slide by itself: it is given back along the
// road, as fast as it was.
void DriftHandling::DriveThroughFilm(float step) {
  constexpr float rate = 12, sooner = 2;  // a second; times as soon on its way as after a wall
  const Vector3 way = velocity();
  const float turn = sooner * TurnOntoRoad(*_car);
  const Vector3 onwards = engine::AngleAxis(turn * step * engine::Rad2Deg, engine::Vector3Up) * Vector3(way.x, 0, way.z);
  SetVelocity(engine::Normalized(onwards) * _help.Speed() + engine::Vector3Up * way.y);
  const float astray = DzMath::getShortestAngleDiff(Heading(_TransformForward), Heading(onwards));
  SetAngularVelocity({0, turn + rate * astray, 0});
  _wheelsController->RotateWheels(*this, velocity(), carRB->AngularVelocity(), _rbVelMag, _currentSpeedRatio);
}

void DriftHandling::Steer(float step) {
  if (DidCrash()) {
    _help.LetGo();
    const float drag = _isTouchingGround ? .05f : 0;
    carRB->SetDrag(drag);
    carRB->SetAngularDrag(drag);
    return;
  }
  if (IsPlayer()) {
    const Ref<GameEngine> race = GameEngine::Instance();
    const bool isFilm = race->EngineState() == ENGINESTATE::running && race->CurrentScriptedSequenceHasAIControl();
    _help.Feel(isFilm, race->TakedownSequences() && race->TakedownSequences()->ActiveSequence(), _rbVelMag, step);
    if (_help.HasWheel() && _isTouchingGround) return DriveThroughFilm(step);
  }
  _steerControl = Clamp01(_steerControl + 2 * step);
  FeelWall(step);
  const float helped = IsByHand() && _isTouchingGround ? HelpAlongRoad(step) : 0;
  Vector3 spin = carRB->AngularVelocity();
  spin.y = _isTouchingGround ? SteerOnGround(spin.y, helped, step) : SteerInAir(spin.y, step);
  if (_spinOut.Catch(_car->CInput()->CurrentSteer(), OffRoad())) AddVelocity(VelocityNormal() * SpinOut::saved);
  if (_spinOut.IsOn()) spin.y = _spinOut.Turn(step);
  SetAngularVelocity(spin);
  _wheelsController->RotateWheels(*this, velocity(), carRB->AngularVelocity(), _rbVelMag, _currentSpeedRatio);
}

// Held into a wall, full lock would stop the car.
float DriftHandling::Steered() const { return _wall.Resists(_clampedTurnAngle, _TransformRight) ? 0 : _clampedTurnAngle; }

float DriftHandling::FullLock() const {
  const float slow = 1 - engine::Clock::scale, ratio = _currentSpeedRatio;
  return SteeringPace() * _steerSpeed * _character.turns * (ratio + (1 - ratio) * tuning.SteerSpeedPowerCurve.Evaluate(ratio)) *
      (1 + .25f * slow + .5f * _handling_statP * slow);
}

void DriftHandling::FeelWall(float step) {
  const float wheel = _car->CInput()->CurrentSteer();
  const Vector3 way = velocity();
  if (const float kept = IsByHand() ? _wall.SpeedKept(wheel, _TransformRight, _rbVelMag, step) : 1; kept < 1)
    SetVelocity({way.x * kept, way.y, way.z * kept});
  if (IsByHand() || IsRivalInControl()) AddVelocity(_wall.PushOff(wheel, _TransformRight, way) * step);
  _wall.Pass(step);
}

// rad/s that the nose turns besides what its driver steers: off an edge of the road, and straight on after a tap.
float DriftHandling::HelpAlongRoad(float step) {
  constexpr float atOnce = .3f;  // share of it by which the car's way turns, too: else its nose would swing over to the other side
  const Vector3 way = velocity();
  const auto [roomLeft, roomRight] = RoomBeside(*_car);
  _help.FeelEdges(_car->CInput()->CurrentSteer(), roomLeft, roomRight, std::abs(BendOfRoad(*_car)) * _rbVelMag);
  const float leads = std::max(_wall.LeadsOn(), _help.Leads()), led = leads > 0 ? leads * TurnOntoRoad(*_car) : 0;
  const float straightens = StraightenAfterTap(*_car);
  AddVelocity(way * (_help.SpeedKept(led, step) - 1));
  AddVelocity(engine::Cross(engine::Vector3Up, way) * ((led + atOnce * straightens) * step));
  return led + straightens;
}

float DriftHandling::SteerOnGround(float spin, float helped, float step) {
  _steeringMultiplier = Clamp01(_steeringMultiplier + Clamp(step * 10, .25f, 1));
  if (IsByHand()) spin = SpinAfterHit(spin, FullLock() * _clampedTurnAngle);
  const float steered = (FullLock() * Steered() + SteeringPace() * helped) * _steeringMultiplier;
  const float kept = _character.late > 0 ? std::exp(-step / _character.late) : 0;
  _noseTurns = engine::Lerp(_slide.Turn(steered), _noseTurns, kept);
  spin += _steerControl * (_noseTurns - spin);
  constexpr float nearlyHalted = 12;  // m/s: until then the computer steers off a wall by itself
  const float along = _wall.TurnAlong(_TransformForward, _TransformRight, _car->GetPlanarTrackForward());
  if (along != 0 && (IsByHand() || _rbVelMag <= nearlyHalted)) spin = along;
  const float onwards = IsByHand() ? TurnOnwards(_car->CInput()->CurrentSteer()) : 0;
  return onwards > 0 ? std::max(spin, onwards) : onwards < 0 ? std::min(spin, onwards) : spin;
}

}  // namespace KovraEngine
