#include "game/race/cameras/CarCamera.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/race/cameras/CameraRumble.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp01, engine::Ref, engine::Transform, engine::Vector3;
using KovraEngine::DriftCar, KovraEngine::ScriptedSequence;

REGISTER(CarCamera);

// Effects of speed in the shaders.
static const engine::PropertyId blurId = "_OLZblur";     // blur of the ground
static const engine::PropertyId hasteId = "_Haste";      // strengthens the blur at the edges of the picture
static const engine::PropertyId boostId = "_BoostRush";  // streaks and glow of a boost

void CarCamera::ViewModifier::Declare(engine::Declaration& d) {
  FIELD(Distance);
  FIELD(Height);
  FIELD(Fov);
  FIELD(BrakeFov);
  FIELD(MotionBlurStrength);
  FIELD(MotionBlurDepth);
}

void CarCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(_renderCamera);
  FIELD(_virtualCamera);
  FIELD(_heightBySpeed);
  FIELD(rumble);
  FIELD(shakeSource);
  FIELD(_cameraSlamSettings);

  FIELD(_portraitDefaultModifiers);
  FIELD(_portraitBoostModifiers);
  FIELD(_landscapeDefaultModifiers);
  FIELD(_landscapeBoostModifiers);

  // ---- not used by the game yet
  FIELD(viewMode);
  FIELD(FixFOVJitter);
  FIELD(FixFOV);
  FIELD(_fovBrakeBuffer);
  FIELD(_fovSubjectSpeed);
  FIELD(LimitCameraShake);
  FIELD(ShakePosition);
  FIELD(ShakeRotation);
}

Ref<CarCamera> CarCamera::OfRace() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race ? race->Camera() : nullptr;
}
Ref<ScriptedSequence> CarCamera::RunningSequence() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race ? race->CurrentScriptedSequence() : nullptr;
}
Ref<engine::CameraBrain> CarCamera::Brain() const {
  return object->Get<engine::CameraBrain>(engine::Scope::Descendants, engine::Inactive::Include);
}
Transform& CarCamera::SubjectTransform() const { return *cameraSubject->object->Transform(); }
const KovraEngine::DriftHandling& CarCamera::Handling() const { return *cameraSubject->Handling(); }
float CarCamera::Steer() const { return cameraSubject->CInput()->CurrentSteer(); }

// ---- set-up

void CarCamera::AtCreation() {
  if (!_renderCamera) _renderCamera = object->Get<engine::Camera>(engine::Scope::Descendants, engine::Inactive::Include);
  if (!_virtualCamera) _virtualCamera = object->Get<engine::VirtualCamera>(engine::Scope::Descendants, engine::Inactive::Include);
  mAntiClipSolver = object->Get<CarCameraAntiClipSolver>();
  if (!mAntiClipSolver) mAntiClipSolver = object->Add<CarCameraAntiClipSolver>();

  weatherFx = CameraWeatherFx::Bind(object->Transform());
}

void CarCamera::AtDisable() {
  // Resets the motion effects, which must not affect the next scene. _Haste needs no reset: without _OLZblur, it has no effect.
  for (const engine::PropertyId& id : {blurId, boostId}) engine::ShaderGlobals().SetFloat(id, 0);
  _nearObjectHider.ShowAll();
}
void CarCamera::AtDestruction() {
  OnCameraUpdate.RemoveAll();
  OnCameraLateUpdate.RemoveAll();
}

void CarCamera::Setup(Ref<DriftCar> subject) {
  isLandscape = Kovra::DeviceScreen::IsLandscape();
  if (_virtualCamera) ResetCameraNearClip();
  Reset(subject);
}

void CarCamera::Reset(Ref<DriftCar> subject) {
  cameraSubject = subject;
  ChooseViewModifier();
  _easedViewModifierState = _activeViewModifier;  // its Distance is still a share; PlaceBehindCar replaces it by m
  ClearShakes();
  engine::ShaderGlobals().SetFloat(blurId, 1);

  CenterRenderCamera();
  PlaceBehindCar();
  _normalGameplayPosition = _previousPosition = Rig().Position();
  _normalGameplayRotation = Rig().Rotation();

  constexpr float defaultDrawDistance = 741;  // m
  if (_virtualCamera)
    _virtualCamera->lens.farPlane =
        DeviceConfigurator::IsInstantiated() ? float(DeviceConfigurator::Instance->GetDrawDistance()) : defaultDrawDistance;
}

void CarCamera::CenterRenderCamera() {
  if (!_renderCamera) return;
  _renderCamera->object->Transform()->SetLocalPosition(engine::Vector3Zero);
  _renderCamera->object->Transform()->SetLocalEulerAngles(engine::Vector3Zero);
}

// Chooses the settings for the screen and the boost. They take effect gradually, except after a rotation of the screen.
void CarCamera::ChooseViewModifier() {
  const bool isBoosting = cameraSubject && Handling().IsBoosting();
  const bool hasRotated = isLandscape != Kovra::DeviceScreen::IsLandscape();
  isLandscape = Kovra::DeviceScreen::IsLandscape();
  if (isLandscape) _activeViewModifier = isBoosting ? _landscapeBoostModifiers : _landscapeDefaultModifiers;
  else _activeViewModifier = isBoosting ? _portraitBoostModifiers : _portraitDefaultModifiers;
  if (!hasRotated) return;
  _easedViewModifierState = _activeViewModifier;
  _easedViewModifierState.Distance = ModifierDistance();
}

// ---- each frame

void CarCamera::forceUpdate() {
  ChooseViewModifier();
  const Ref<ScriptedSequence> sequence = RunningSequence();
  if (!sequence) {
    _sequenceCamera.Reset();
    aimsBelowDriverNames = false;
  }
  _updateScriptedSeqFrame = false;
  if (_renderCamera && cameraSubject) MoveCamera(sequence);
  ShakeCamera();
  ApplyAntiClipping(sequence);
  UpdateSpeedEffects();
  _previousPosition = Rig().Position();
  OnCameraUpdate();
}

// Moves the rig behind the car, then the rendering camera to where the running sequence wants it.
void CarCamera::MoveCamera(Ref<ScriptedSequence> sequence) {
  constexpr float speedRate = 10;  // per second
  const float delta = Timers::GameDT();
  _subjectSpeedRatio = Handling().CurrentSpeedRatio();
  Ease(_subjectSpeedRatioEased, _subjectSpeedRatio, speedRate * delta);

  CenterRenderCamera();
  const bool isRigHeld = viewMode != CAMERA_VIEW_MODE::standard || (sequence && sequence->useReverseGameplayCam);  // not used yet
  if (!isRigHeld) FollowCar({.delta = delta});
  _normalGameplayPosition = Rig().Position();
  _normalGameplayRotation = Rig().Rotation();
  KeepCarInPicture();

  const bool isSequenceDue = sequence && sequence->cameraUpdateMode == ScriptedSequence::UpdateMode::EachFrame;
  if (isSequenceDue) _sequenceCamera.RunScriptedSequenceOnCamera(*sequence);
  _updateScriptedSeqFrame = !isSequenceDue;
  RiseOverOthers();
}

void CarCamera::AfterFrame() {
  const Ref<ScriptedSequence> sequence = RunningSequence();
  if (sequence && sequence->cameraUpdateMode == ScriptedSequence::UpdateMode::AfterFrame) ApplySequenceLate(*sequence);
  if (_renderCamera && cameraSubject) _nearObjectHider.HideNearObjects(*_renderCamera, *cameraSubject->object);
  OnCameraLateUpdate();
}

// ---- effects of speed

static float MedianOf(float a, float b, float c) { return std::max(std::min(a, b), std::min(std::max(a, b), c)); }

// Returns the distance in m that the camera moves along the road in 1/60 s: a distance per frame would grow at lower frame rates.
// In cinematics the camera moves with the physics steps: now and then it stands still for a frame, and moves twice as far in the
// next. The median of three frames ignores that.
float CarCamera::MovementForBlur() {
  const float seconds = engine::Clock::delta / std::max(engine::Clock::scale, .01f);
  const float moved = std::abs(Rig().Position().z - _previousPosition.z);  // m along the road; sideways movements don't blur
  const float current = seconds > 0 ? moved / (seconds * 60) : 0;
  const auto [oldest, previous] = std::exchange(_lastDistances, {_lastDistances.second, current});
  return MedianOf(oldest, previous, current);
}

// Returns how much the ground blurs, up to 1. The blur grows in five steps. movement: m in 1/60 s
static float GroundBlur(float movement) {
  constexpr float minMovement = .2f;         // m; corresponds to a speed of 12 m/s
  constexpr float strengthPerMeter = 1.25f;  // full blur at 1 m, which is 60 m/s
  constexpr float steps = 5, minBlur = .05f;
  const float strength = Clamp01((movement - minMovement) * strengthPerMeter);
  return engine::Clamp(std::floor(strength * steps) / steps, minBlur, 1);
}

// Sets the strength of all effects of speed for the shaders. Slow motion weakens the first two.
void CarCamera::UpdateSpeedEffects() {
  constexpr float fullBlur = 25;  // the shaders' value for full strength
  engine::ShaderGlobals().SetFloat(blurId, GroundBlur(MovementForBlur()) * engine::Clock::scale * fullBlur);
  engine::ShaderGlobals().SetFloat(boostId, _boostWidening.Intensity() * engine::Clock::scale);

  // Cars get faster than 60 m/s, so the blur at the edges continues to grow.
  if (!cameraSubject) return;
  constexpr float minHasteSpeed = 40, maxHasteSpeed = 90;  // m/s
  const float haste = Clamp01((Handling().VelocityMagnitude() - minHasteSpeed) / (maxHasteSpeed - minHasteSpeed));
  engine::ShaderGlobals().SetFloat(hasteId, haste);
}

// ---- not used by the game yet: sequences that move the camera after the frame or in the physics steps

void CarCamera::EachStep() {
  const Ref<ScriptedSequence> sequence = RunningSequence();
  if (sequence && sequence->cameraUpdateMode == ScriptedSequence::UpdateMode::EachStep) ApplySequenceLate(*sequence);
}

// Applies the sequence once after each update, even if several physics steps follow.
void CarCamera::ApplySequenceLate(ScriptedSequence& sequence) {
  if (!std::exchange(_updateScriptedSeqFrame, false)) return;
  _sequenceCamera.RunScriptedSequenceOnCamera(sequence);
}
