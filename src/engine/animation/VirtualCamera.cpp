#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Living.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace engine {

REGISTER(VirtualCamera);
REGISTER(CameraBrain);
REGISTER(ImpulseListener);

void CameraLens::Declare(Declaration& d) {
  FIELD(fieldOfView);
  FIELD(nearPlane);
  FIELD(farPlane);
}
void VirtualCamera::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(lens);
  FIELD(priority);
  OPTIONAL(follow);
  OPTIONAL(lookAt);
  FIELD(followOffset);
  FIELD(damping);
  FIELD(amplitudeGain);
  FIELD(frequencyGain);
}
void CameraBrain::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(blendTime);
}
void ImpulseListener::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(gain);
  FIELD(channels);
}

CameraState CameraState::Lerp(const CameraState& a, const CameraState& b, float share) {
  auto mix = [&](auto x, auto y) { return LerpUnclamped(x, y, share); };
  return {
      {mix(a.lens.fieldOfView, b.lens.fieldOfView), mix(a.lens.nearPlane, b.lens.nearPlane), mix(a.lens.farPlane, b.lens.farPlane)},
      mix(a.rawPosition, b.rawPosition), mix(a.positionCorrection, b.positionCorrection),
      Slerp(a.rawOrientation, b.rawOrientation, share), Slerp(a.orientationCorrection, b.orientationCorrection, share)};
}

// ---- noise

Vector3 NoiseProfile::At(const std::array<std::vector<Wave>, 3>& axes, float time, float seed) {
  Vector3 sum(0);
  for (int axis = 0; axis < 3; ++axis)
    for (size_t i = 0; i < axes[size_t(axis)].size(); ++i) {
      const Wave& wave = axes[size_t(axis)][i];
      sum[axis] += (PerlinNoise(time * wave.frequency, seed + float(axis) * 17.3f + float(i) * 5.1f) - .5f) * 2 * wave.amplitude;
    }
  return sum;
}
const NoiseProfile& NoiseProfile::Handheld() {
  static const NoiseProfile profile{{{{{.3f, .05f}, {1.1f, .02f}}, {{.35f, .05f}, {1.3f, .02f}}, {{.2f, .03f}}}},
      {{{{.4f, .8f}, {1.7f, .25f}}, {{.3f, 1.f}, {1.4f, .3f}}, {{.25f, .4f}}}}};
  return profile;
}

// ---- virtual cameras

const std::vector<VirtualCamera*>& VirtualCamera::Running() { return Living<VirtualCamera>(); }

void UpdateVirtualCameras() {
  if (Living<CameraBrain>().empty()) return;
  for (VirtualCamera* camera : std::vector(Living<VirtualCamera>()))
    if (!camera->IsGone()) camera->Update(Clock::delta);
  for (CameraBrain* brain : std::vector(Living<CameraBrain>()))
    if (!brain->IsGone()) brain->Apply(Clock::delta);
}

void VirtualCamera::AtEnable() {
  Living<VirtualCamera>().push_back(this);
  fresh = true;
}
void VirtualCamera::AtDisable() { std::erase(Living<VirtualCamera>(), this); }

void VirtualCamera::Finish(CameraStage stage, float delta) {
  for (auto& part : object->All<CameraExtension>())
    if (part && part->IsEnabled()) part->AfterStage(*this, stage, state, delta);
}

void VirtualCamera::Update(float delta) {
  Transform& at = *object->Transform();
  if (follow) {
    const Vector3 target = follow->TransformPoint(followOffset);
    at.SetPosition(fresh || damping <= 0 ? target : SmoothDamp(at.Position(), target, speed, damping, delta));
  }
  fresh = false;
  state = {lens, at.Position(), Vector3(0), at.Rotation(), {1, 0, 0, 0}};
  Finish(CameraStage::Body, delta);
  if (lookAt && lookAt->Position() != state.rawPosition) {
    state.rawOrientation = LookRotation(lookAt->Position() - state.rawPosition);
    at.SetRotation(state.rawOrientation);
  }
  Finish(CameraStage::Aim, delta);
  constexpr float hour = 3600;
  noiseTime += delta * frequencyGain;
  // The noise runs forwards, then backwards, since a float that grows by frame lengths stops growing after six days.
  if (noiseTime > hour) noiseTime -= 2 * hour;
  if (noise) {
    const float at = std::abs(noiseTime);
    state.positionCorrection += state.rawOrientation * noise->PositionAt(at) * amplitudeGain;
    state.orientationCorrection = state.orientationCorrection * Euler(noise->RotationAt(at) * amplitudeGain);
  }
  Finish(CameraStage::Noise, delta);
  Finish(CameraStage::Finalize, delta);
}

// ---- the brain

void CameraBrain::AtEnable() {
  Living<CameraBrain>().push_back(this);
  hasShown = hasFrom = false;
}
void CameraBrain::AtDisable() { std::erase(Living<CameraBrain>(), this); }
void CameraBrain::SetOverride(Ref<VirtualCamera> first, Ref<VirtualCamera> second, float share) {
  overrides[0] = first;
  overrides[1] = second;
  overrideShare = share;
}

void CameraBrain::Apply(float delta) {
  Ref<VirtualCamera> best = overrides[0];
  if (!best)
    for (VirtualCamera* camera : Living<VirtualCamera>())
      if (!best || camera->priority >= best->priority) best = camera;  // the latest of equal priority
  if (!best) return;
  if (best != live) {
    hasFrom = hasShown && blendTime > 0 && !overrides[0];
    if (hasFrom) from = shown;
    live = best;
    blended = 0;
  }
  CameraState now = live->State();
  if (overrides[0] && overrides[1]) now = CameraState::Lerp(now, overrides[1]->State(), overrideShare);
  blended += delta;
  if (hasFrom && blended < blendTime) now = CameraState::Lerp(from, now, SmoothStep(0, 1, blended / blendTime));
  else hasFrom = false;
  shown = now;
  hasShown = true;
  object->Transform()->SetPositionAndRotation(now.Position(), now.Orientation());
  if (Ref<Camera> camera = object->Get<Camera>()) {
    camera->fieldOfView = now.lens.fieldOfView;
    camera->nearPlane = now.lens.nearPlane;
    camera->farPlane = now.lens.farPlane;
  }
}

// ---- impulses

struct RunningImpulse {
  ImpulseDefinition definition;
  Vector3 position, velocity;
  double start;
};
static Static<std::vector<RunningImpulse>> impulses;

void Impulses::Add(const ImpulseDefinition& definition, Vector3 position, Vector3 velocity) {
  impulses.push_back({definition, position, velocity, Clock::time});
}
void Impulses::Clear() { impulses.clear(); }

Vector3 Impulses::At(Vector3 position, int channels) {
  std::erase_if(impulses, [](const RunningImpulse& i) {  // it has passed everything within its range
    return Clock::time - i.start > i.definition.duration + i.definition.range / i.definition.propagationSpeed;
  });
  Vector3 moved(0);
  for (const RunningImpulse& i : impulses) {
    const ImpulseDefinition& d = i.definition;
    const float distance = Distance(position, i.position), time = float(Clock::time - i.start) - distance / d.propagationSpeed;
    if (!(d.channel & channels) || time < 0 || time > d.duration || distance >= d.range) continue;
    const float proximity = distance <= d.fullRadius ? 1 : 1 - (distance - d.fullRadius) / (d.range - d.fullRadius);
    moved += i.velocity * (d.amplitude * proximity * proximity * d.shape.Evaluate(time / d.duration));
  }
  return moved;
}

void ImpulseListener::AfterStage(VirtualCamera&, CameraStage stage, CameraState& state, float) {
  if (stage == CameraStage::Noise) state.positionCorrection += Impulses::At(state.rawPosition, channels) * gain;
}

}  // namespace engine
