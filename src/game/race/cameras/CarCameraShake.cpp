#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp, engine::Clamp01, engine::Lerp, engine::Vector2, engine::Vector3;

// ---- what shakes it

float CarCamera::Unsuppressed() const {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  engine::Ref<KovraEngine::ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr;
  return sequence ? 1 - sequence->supressEnvironmentalCameraShakes : 1;
}

void CarCamera::Rumble(float inAmplitude) {
  const float x = DzMath::rsplit() * RandomNorv::Value() * 5, y = DzMath::rsplit() * RandomNorv::Value() * 10;
  _cameraRumble.Add(Vector2(x, y) * inAmplitude);
  if (_cameraShakeBroad.sustain < .05f) ShakeBroad(RandomNorv::Value() * RandomNorv::Value() * .1f, 0);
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
void CarCamera::BoostStartShake(float, bool, float) { ShakeBroad(.2f, .1f); }
void CarCamera::Explosion(float magnitude) {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (engine::Ref<CarCamera> camera = race ? race->Camera() : nullptr) {
    camera->ShakeBroad(magnitude, .75f);
    camera->ShakeFine(magnitude, .75f);
  }
}

void CarCamera::WallKnock(float inAmplitude, float, bool, bool affectRepeatBuffer, float) {
  if (affectRepeatBuffer) _wallKnockRepeatBuffer *= .25f;
  const float amplitude = inAmplitude * Unsuppressed() * _wallKnockRepeatBuffer;
  ShakeBroad(amplitude, amplitude * .2f);
}
void CarCamera::WallGrind(float inAmplitude, float) { Rumble(inAmplitude * Unsuppressed() * .88f); }
void CarCamera::HitSmashable(float inAmplitude) {
  const float amplitude = inAmplitude * Unsuppressed() * _wallKnockRepeatBuffer;
  ShakeBroad(amplitude * .5f, amplitude * .33f);
  ShakeFine(amplitude * .33f, amplitude * .2f);
  _wallKnockRepeatBuffer *= .5f;
}
void CarCamera::HitRival(float inAmplitude) {
  const float amplitude = inAmplitude * Unsuppressed() * .2f * _wallKnockRepeatBuffer;
  ShakeBroad(amplitude, amplitude);
  ShakeFine(amplitude, amplitude);
  _wallKnockRepeatBuffer *= .5f;
}
void CarCamera::TakedownDamageHit() {
  const float open = Unsuppressed();
  ShakeBroad(.33f * open, .15f * open);
  ShakeFine(.33f * open, .15f * open);
}

// ---- each frame

// Sums a shake's entries, each on its own wave, and lets them fade.
void CarCamera::Wobble(Shake& shake, float speed, float spacing, float strength, bool keepsAtRest) {
  const float delta = Timers::GameDT(), time = Timers::GameTime();
  Vector2 sum(0);
  float noise = 0;
  for (size_t i = 0; i < shake.entries.size(); ++i) {
    if (std::abs(shake.entries[i].x) + std::abs(shake.entries[i].y) < 3e-4f) {  // a tenth of a pixel: nobody sees it any more
      shake.entries[i] = Vector2(0);
      continue;
    }
    const float at = (float(i) * spacing + time) * speed, row = float(i);
    const Vector2 wave((engine::PerlinNoise(at, row) - .5f) * shake.entries[i].x * .33f,
        (engine::PerlinNoise(row, at) - .5f) * shake.entries[i].y);
    sum += wave * strength;
    noise += (std::abs(wave.x) + std::abs(wave.y)) * .5f;
    shake.entries[i] *= 1 - Clamp01(2.5f * delta);
  }
  if (noise > 0) sum /= Clamp(noise, 1, 60);
  if (noise > 0 || !keepsAtRest) shake.eased += (sum - shake.eased) * Clamp01(20 * delta);
  if (shake.sustain <= 0) return;
  shake.Add(Vector2(Clamp01(shake.sustain) * Clamp01(shake.sustain)));
  shake.sustain = std::max(shake.sustain - delta, 0.f);
}

void CarCamera::ShakeCamera() {
  const float delta = Timers::GameDT();
  Vector2 rumbling(0);
  for (Vector2& entry : _cameraRumble.entries) {
    rumbling += entry;
    entry *= 1 - Clamp01(10 * delta);
  }
  _cameraRumble.eased += (rumbling / float(_cameraRumble.entries.size()) - _cameraRumble.eased) * Clamp01(30 * delta);
  Wobble(_cameraShakeFine, 9.1f, .25f, 5, false);
  Wobble(_cameraShakeBroad, 3.1f, .1f, 2, true);
  if (!_renderCamera) return;
  engine::Transform& camera = *_renderCamera->object->Transform();
  const Vector2 sum = _cameraRumble.eased + _cameraShakeFine.eased + _cameraShakeBroad.eased;
  const Vector3 offset(camera.Right().x * sum.x, camera.Up().y * sum.y, 0);
  if (ShakePosition) camera.SetPosition(camera.Position() + offset * .4f);
  if (ShakeRotation) camera.Rotate(Vector3(offset.y, offset.x * .25f, 0) * 5.f);
}

// ---- heavy landings

void CarCamera::GroundSlam(float inAmplitude) {
  inAmplitude *= Unsuppressed();
  if (inAmplitude <= 0 || !_cameraSlamSettings || !_cameraSlamSettings->enabled) return;
  const float scale = Clamp01(inAmplitude / _cameraSlamSettings->maxAmplitude);
  _cameraSlamSettings->Shake(Rig().Position(), scale);
  if (_slamTime > 0 && scale < _slamTime / _cameraSlamSettings->duration * _slamScale) return;  // a stronger one still runs
  _slamScale = scale;
  _slamDamping = 1;
  _slamTime = _cameraSlamSettings->duration;
}

void CarCamera::Slam(Vector3& place, float delta) {
  if (_slamScale <= 0 || _slamTime <= 0 || !_cameraSlamSettings) return;
  const CameraSlamSettings& how = *_cameraSlamSettings;
  const float share = 1 - _slamTime / how.duration;
  _slamDamping *= Lerp(how.damping, 1.f, _slamScale);
  float deviation = how.maxPositionDeviation * _slamScale * _slamDamping;
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (engine::Ref<KovraEngine::ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr;
      sequence && sequence->affectShakeAndSlam)
    deviation *= sequence->At(sequence->shakeAndSlamCurve, 1);
  const Vector3 pulled = SubjectPlace().Position() + _easedCameraDirection * (_camDistCurrent * how.cameraPullBias);
  Vector3 to =
      engine::LerpUnclamped(Lerp(refPosition, place, share * share), pulled, how.cameraPullOverTime.Evaluate(share) * _slamScale);
  to.y += deviation * how.positionOverTime.Evaluate(share);
  place = Lerp(place, to, how.weightOverTime.Evaluate(share));
  _slamTime -= delta;
}
