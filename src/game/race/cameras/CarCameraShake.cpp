// The shakes of the chase camera, and its reaction to heavy landings.
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp, engine::Clamp01, engine::Lerp, engine::Vector2, engine::Vector3;

// Amplitudes and durations (in s) that a hit of strength 1 adds to the broad and the fine shake.
struct HitShake {
  float broad;
  float broadSustain;
  float fine = 0;
  float fineSustain = 0;
};
static constexpr HitShake wallKnock{.broad = 1, .broadSustain = .2f};
static constexpr HitShake smashableHit{.broad = .5f, .broadSustain = .33f, .fine = .33f, .fineSustain = .2f};
static constexpr HitShake rivalHit{.broad = .2f, .broadSustain = .2f, .fine = .2f, .fineSustain = .2f};
static constexpr HitShake takedownHit{.broad = .33f, .broadSustain = .15f, .fine = .33f, .fineSustain = .15f};
static constexpr HitShake boostStart{.broad = .2f, .broadSustain = .1f};

// Each hit reduces the shaking of later hits by its factor. The full strength returns within half a second (ShakeCamera).
static constexpr float repeatAfterWallKnock = .25f;  // also weakens the knock itself, since cars touch walls often
static constexpr float repeatAfterHit = .5f;

static void AddHitShake(CarCamera& camera, const HitShake& hit, float strength) {
  camera.ShakeBroad(strength * hit.broad, strength * hit.broadSustain);
  if (hit.fine > 0) camera.ShakeFine(strength * hit.fine, strength * hit.fineSustain);
}

void CarCamera::ClearShakes() {
  for (FadingShake* shake : {&_cameraRumble, &_cameraShakeFine, &_cameraShakeBroad}) shake->Clear();
  _slamTime = _slamScale = 0;
}

// ---- causes of shakes

float CarCamera::SequenceShakeScale() {
  const engine::Ref<KovraEngine::ScriptedSequence> sequence = RunningSequence();
  return sequence ? 1 - sequence->supressEnvironmentalCameraShakes : 1;
}

void CarCamera::Rumble(float inAmplitude) {
  constexpr float rangeX = 5, rangeY = 10;  // large, since the camera moves by the mean of the last 60 jolts
  constexpr float maxBroadShake = .1f;
  constexpr float minSustain = .05f;  // s
  // Each value is the product of two random numbers, so that small jolts are more frequent than large ones.
  const float x = DzMath::rsplit();
  const float shareOfX = RandomNorv::Value();
  const float y = DzMath::rsplit();
  const float shareOfY = RandomNorv::Value();
  _cameraRumble.Add(Vector2(x * shareOfX * rangeX, y * shareOfY * rangeY) * inAmplitude);

  const bool isBroadShakeOver = _cameraShakeBroad.SustainTime() < minSustain;
  if (isBroadShakeOver) ShakeBroad(RandomNorv::Value() * RandomNorv::Value() * maxBroadShake);
}

void CarCamera::ShakeBroad(float inAmplitude, float sustain) {
  _cameraShakeBroad.Add(Vector2(inAmplitude));
  _cameraShakeBroad.Sustain(sustain);
}
void CarCamera::ShakeFine(float inAmplitude, float sustain) {
  _cameraShakeFine.Add(Vector2(inAmplitude));
  _cameraShakeFine.Sustain(sustain);
}
void CarCamera::ShakeImpulse(float amplitudeGain, float frequencyGain) {
  if (shakeSource) shakeSource->GenerateImpulse(Rig().Position(), amplitudeGain, frequencyGain);
}
void CarCamera::ShakeImpulse(Vector3 velocity) {
  if (shakeSource) shakeSource->GenerateImpulse(Rig().Position(), velocity);
}

void CarCamera::BoostStartShake() { AddHitShake(*this, boostStart, 1); }
void CarCamera::Explosion(float magnitude) {
  constexpr float sustain = .75f;  // s
  const engine::Ref<CarCamera> camera = OfRace();
  if (!camera) return;
  camera->ShakeBroad(magnitude, sustain);
  camera->ShakeFine(magnitude, sustain);
}

void CarCamera::WallKnock(float inAmplitude) {
  _wallKnockRepeatBuffer *= repeatAfterWallKnock;  // weakens this shake, too, unlike in the functions below
  AddHitShake(*this, wallKnock, inAmplitude * SequenceShakeScale() * _wallKnockRepeatBuffer);
}
void CarCamera::WallGrind(float inAmplitude) {
  constexpr float rumblePerAmplitude = .88f;
  Rumble(inAmplitude * SequenceShakeScale() * rumblePerAmplitude);
}
void CarCamera::HitSmashable(float inAmplitude) {
  AddHitShake(*this, smashableHit, inAmplitude * SequenceShakeScale() * _wallKnockRepeatBuffer);
  _wallKnockRepeatBuffer *= repeatAfterHit;
}
void CarCamera::HitRival(float inAmplitude) {
  AddHitShake(*this, rivalHit, inAmplitude * SequenceShakeScale() * _wallKnockRepeatBuffer);
  _wallKnockRepeatBuffer *= repeatAfterHit;
}
void CarCamera::TakedownDamageHit() { AddHitShake(*this, takedownHit, SequenceShakeScale()); }

// ---- each frame

void CarCamera::ShakeCamera() {
  constexpr FadingShake::Noise fine{.speed = 9.1f, .spacing = .25f, .strength = 5};
  constexpr FadingShake::Noise broad{.speed = 3.1f, .spacing = .1f, .strength = 2, .keepsLastOffset = true};
  _cameraRumble.UpdateAsRumble();
  _cameraShakeFine.Update(fine);
  _cameraShakeBroad.Update(broad);

  constexpr float knockRecoveryRate = 2;  // per second
  _wallKnockRepeatBuffer = Clamp01(_wallKnockRepeatBuffer + knockRecoveryRate * Timers::GameDT());
  if (!_renderCamera) return;

  // Movement of the camera at a shake of 1. The road runs along z, so the camera only moves across (x) and up.
  constexpr float positionScale = .4f;  // m
  constexpr float rotationScale = 5;    // degrees
  constexpr float yawFactor = .25f;     // relative to the vertical rotation
  engine::Transform& camera = *_renderCamera->object->Transform();
  const Vector2 sum = _cameraRumble.Offset() + _cameraShakeFine.Offset() + _cameraShakeBroad.Offset();
  const Vector3 offset(camera.Right().x * sum.x, camera.Up().y * sum.y, 0);
  if (ShakePosition) camera.SetPosition(camera.Position() + offset * positionScale);
  if (ShakeRotation) camera.Rotate(Vector3(offset.y, offset.x * yawFactor, 0) * rotationScale);
}

// ---- heavy landings

void CarCamera::GroundSlam(float inAmplitude) {
  inAmplitude *= SequenceShakeScale();
  if (inAmplitude <= 0 || !_cameraSlamSettings || !_cameraSlamSettings->enabled) return;
  const float scale = Clamp01(inAmplitude / _cameraSlamSettings->maxAmplitude);
  _cameraSlamSettings->Shake(Rig().Position(), scale);

  // A running slam that is still stronger continues.
  const float remainingScale = _slamTime / _cameraSlamSettings->duration * _slamScale;
  if (_slamTime > 0 && scale < remainingScale) return;
  _slamScale = scale;
  _slamDamping = 1;
  _slamTime = _cameraSlamSettings->duration;
}

// Continues the reaction to a heavy landing: the camera drops to refPosition, its position without the height that jumps, height
// nodes and the view modifier add. It then returns, and meanwhile swings up and down.
void CarCamera::ApplySlam(Vector3& position, Vector3 refPosition, float delta) {
  if (_slamScale <= 0 || _slamTime <= 0 || !_cameraSlamSettings) return;
  const CameraSlamSettings& settings = *_cameraSlamSettings;
  const float progress = 1 - _slamTime / settings.duration;  // from 0 to 1
  _slamTime -= delta;

  const float damping = Lerp(settings.damping, 1.f, _slamScale);  // share of the swing that remains after 1/60 s
  _slamDamping *= std::pow(damping, Timers::GameDP());
  float swing = settings.maxPositionDeviation * _slamScale * _slamDamping;  // m
  if (const engine::Ref<KovraEngine::ScriptedSequence> sequence = RunningSequence()) swing *= sequence->SlamFactor();

  Vector3 slammed = Lerp(refPosition, position, progress * progress);
  slammed = PullTowardsCar(slammed, progress);
  slammed.y += swing * settings.positionOverTime.Evaluate(progress);
  position = Lerp(position, slammed, settings.weightOverTime.Evaluate(progress));
}

// ---- not used by the game yet

// Pulls the camera towards the car, as CameraSlamSettings::cameraPullOverTime describes. slamProgress: 0 to 1
Vector3 CarCamera::PullTowardsCar(Vector3 position, float slamProgress) const {
  const CameraSlamSettings& settings = *_cameraSlamSettings;
  const Vector3 nearCar = SubjectTransform().Position() + _easedCameraDirection * (_camDistCurrent * settings.cameraPullBias);
  return engine::LerpUnclamped(position, nearCar, settings.cameraPullOverTime.Evaluate(slamProgress) * _slamScale);
}
