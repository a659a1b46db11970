#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Noise.h"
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
static constexpr HitShake smashable{.broad = .5f, .broadSustain = .33f, .fine = .33f, .fineSustain = .2f};
static constexpr HitShake rivalHit{.broad = .2f, .broadSustain = .2f, .fine = .2f, .fineSustain = .2f};
static constexpr HitShake takedownHit{.broad = .33f, .broadSustain = .15f, .fine = .33f, .fineSustain = .15f};
static constexpr HitShake boostStart{.broad = .2f, .broadSustain = .1f};
static constexpr float wallGrind = .88f;  // share that becomes rumble

// A hit that soon follows another one shakes the camera with this share of its strength.
static constexpr float repeatAfterWallKnock = .25f;
static constexpr float repeatAfterHit = .5f;

static constexpr float explosionSustain = .75f;  // s

static void Add(CarCamera& camera, const HitShake& hit, float strength) {
  camera.ShakeBroad(strength * hit.broad, strength * hit.broadSustain);
  if (hit.fine > 0) camera.ShakeFine(strength * hit.fine, strength * hit.fineSustain);
}

// ---- causes of shakes

float CarCamera::SequenceShakeScale() const {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  engine::Ref<KovraEngine::ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr;
  return sequence ? 1 - sequence->supressEnvironmentalCameraShakes : 1;
}

void CarCamera::Rumble(float inAmplitude) {
  constexpr float maxX = 5, maxY = 10, maxBroadShake = .1f;
  constexpr float minSustain = .05f;  // s
  const float x = DzMath::rsplit();
  const float shareOfX = RandomNorv::Value();
  const float y = DzMath::rsplit();
  const float shareOfY = RandomNorv::Value();
  _cameraRumble.Add(Vector2(x * shareOfX * maxX, y * shareOfY * maxY) * inAmplitude);
  if (_cameraShakeBroad.sustain < minSustain) ShakeBroad(RandomNorv::Value() * RandomNorv::Value() * maxBroadShake);
}

void CarCamera::ShakeBroad(float inAmplitude, float sustain) {
  _cameraShakeBroad.Add(Vector2(inAmplitude));
  _cameraShakeBroad.sustain = std::max(_cameraShakeBroad.sustain, sustain);
}
void CarCamera::ShakeFine(float inAmplitude, float sustain) {
  _cameraShakeFine.Add(Vector2(inAmplitude));
  _cameraShakeFine.sustain = std::max(_cameraShakeFine.sustain, sustain);
}
void CarCamera::ShakeImpulse(float amplitudeGain, float frequencyGain) {
  if (shakeSource) shakeSource->GenerateImpulse(Rig().Position(), amplitudeGain, frequencyGain);
}
void CarCamera::ShakeImpulse(Vector3 velocity) {
  if (shakeSource) shakeSource->GenerateImpulse(Rig().Position(), velocity);
}
void CarCamera::BoostStartShake(float, bool, float) { Add(*this, boostStart, 1); }
void CarCamera::Explosion(float magnitude) {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (engine::Ref<CarCamera> camera = race ? race->Camera() : nullptr) {
    camera->ShakeBroad(magnitude, explosionSustain);
    camera->ShakeFine(magnitude, explosionSustain);
  }
}

void CarCamera::WallKnock(float inAmplitude, const WallKnockOptions& options) {
  if (options.affectRepeatBuffer) _wallKnockRepeatBuffer *= repeatAfterWallKnock;
  Add(*this, wallKnock, inAmplitude * SequenceShakeScale() * _wallKnockRepeatBuffer);
}
void CarCamera::WallGrind(float inAmplitude, float) { Rumble(inAmplitude * SequenceShakeScale() * wallGrind); }
void CarCamera::HitSmashable(float inAmplitude) {
  Add(*this, smashable, inAmplitude * SequenceShakeScale() * _wallKnockRepeatBuffer);
  _wallKnockRepeatBuffer *= repeatAfterHit;
}
void CarCamera::HitRival(float inAmplitude) {
  Add(*this, rivalHit, inAmplitude * SequenceShakeScale() * _wallKnockRepeatBuffer);
  _wallKnockRepeatBuffer *= repeatAfterHit;
}
void CarCamera::TakedownDamageHit() { Add(*this, takedownHit, SequenceShakeScale()); }

// ---- each frame

// Sums up the entries of a shake, each on its own noise wave, and fades them.
void CarCamera::UpdateShake(Shake& shake, const ShakeNoise& settings) {
  constexpr float negligible = 3e-4f;              // a tenth of a pixel
  constexpr float horizontalFactor = .33f;         // share of the vertical shake
  constexpr float fadeRate = 2.5f, easeRate = 20;  // shares per second
  const float delta = Timers::GameDT();
  const float time = Timers::GameTime();
  Vector2 sum(0);
  float noise = 0;
  for (size_t i = 0; i < shake.entries.size(); ++i) {
    if (std::abs(shake.entries[i].x) + std::abs(shake.entries[i].y) < negligible) {
      shake.entries[i] = Vector2(0);
      continue;
    }
    const float sampleTime = (float(i) * settings.spacing + time) * settings.speed;
    const float row = float(i);
    const Vector2 wave((engine::PerlinNoise(sampleTime, row) - .5f) * shake.entries[i].x * horizontalFactor,
        (engine::PerlinNoise(row, sampleTime) - .5f) * shake.entries[i].y);
    sum += wave * settings.strength;
    noise += (std::abs(wave.x) + std::abs(wave.y)) * .5f;
    shake.entries[i] *= 1 - Clamp01(fadeRate * delta);
  }
  if (noise > 0) sum /= Clamp(noise, 1, float(shake.entries.size()));
  if (noise > 0 || !settings.keepsLastOffset) shake.eased += (sum - shake.eased) * Clamp01(easeRate * delta);
  if (shake.sustain <= 0 || delta <= 0) return;  // a pause would fill all entries
  shake.Add(Vector2(Clamp01(shake.sustain) * Clamp01(shake.sustain)));
  shake.sustain = std::max(shake.sustain - delta, 0.f);
}

void CarCamera::ShakeCamera() {
  constexpr ShakeNoise fine{.speed = 9.1f, .spacing = .25f, .strength = 5};
  constexpr ShakeNoise broad{.speed = 3.1f, .spacing = .1f, .strength = 2, .keepsLastOffset = true};
  constexpr float rumbleFadeRate = 10, rumbleEaseRate = 30;  // shares per second
  // Movement of the camera at a shake of 1.
  constexpr float positionScale = .4f,  // m
      rotationScale = 5,                // degrees
      yawFactor = .25f;                 // relative to the vertical rotation
  const float delta = Timers::GameDT();
  Vector2 rumbleSum(0);
  for (Vector2& entry : _cameraRumble.entries) {
    rumbleSum += entry;
    entry *= 1 - Clamp01(rumbleFadeRate * delta);
  }
  _cameraRumble.eased += (rumbleSum / float(_cameraRumble.entries.size()) - _cameraRumble.eased) * Clamp01(rumbleEaseRate * delta);
  UpdateShake(_cameraShakeFine, fine);
  UpdateShake(_cameraShakeBroad, broad);
  if (!_renderCamera) return;
  engine::Transform& camera = *_renderCamera->object->Transform();
  const Vector2 sum = _cameraRumble.eased + _cameraShakeFine.eased + _cameraShakeBroad.eased;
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
  if (_slamTime > 0 && scale < _slamTime / _cameraSlamSettings->duration * _slamScale) return;  // a stronger slam is still running
  _slamScale = scale;
  _slamDamping = 1;
  _slamTime = _cameraSlamSettings->duration;
}

void CarCamera::ApplySlam(Vector3& position, float delta) {
  if (_slamScale <= 0 || _slamTime <= 0 || !_cameraSlamSettings) return;
  const CameraSlamSettings& settings = *_cameraSlamSettings;
  const float progress = 1 - _slamTime / settings.duration;
  if (delta > 0) _slamDamping *= Lerp(settings.damping, 1.f, _slamScale);
  float deviation = settings.maxPositionDeviation * _slamScale * _slamDamping;
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const engine::Ref<KovraEngine::ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr;
  if (sequence && sequence->affectShakeAndSlam) deviation *= sequence->EvaluateCurve(sequence->shakeAndSlamCurve, 1);
  const Vector3 pulledPosition =
      SubjectTransform().Position() + _easedCameraDirection * (_camDistCurrent * settings.cameraPullBias);
  Vector3 to = engine::LerpUnclamped(Lerp(refPosition, position, progress * progress), pulledPosition,
      settings.cameraPullOverTime.Evaluate(progress) * _slamScale);
  to.y += deviation * settings.positionOverTime.Evaluate(progress);
  position = Lerp(position, to, settings.weightOverTime.Evaluate(progress));
  _slamTime -= delta;
}
