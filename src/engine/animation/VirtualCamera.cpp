#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Noise.h"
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

CameraState CameraState::Lerp(const CameraState& a, const CameraState& b, float t) {
  auto lerp = [&](auto x, auto y) { return LerpUnclamped(x, y, t); };
  return {{lerp(a.lens.fieldOfView, b.lens.fieldOfView), lerp(a.lens.nearPlane, b.lens.nearPlane),
              lerp(a.lens.farPlane, b.lens.farPlane)},
      lerp(a.rawPosition, b.rawPosition), lerp(a.positionCorrection, b.positionCorrection),
      Slerp(a.rawOrientation, b.rawOrientation, t), Slerp(a.orientationCorrection, b.orientationCorrection, t)};
}

// ---- noise

Vector3 NoiseProfile::Sample(const std::array<std::vector<Wave>, 3>& axes, float time, float seed) {
  Vector3 sum(0);
  for (int axis = 0; axis < 3; ++axis)
    for (size_t i = 0; i < axes[size_t(axis)].size(); ++i) {  // each wave reads another line of the noise, so that none are alike
      const Wave& wave = axes[size_t(axis)][i];
      sum[axis] += (PerlinNoise(time * wave.frequency, seed + float(axis) * 17.3f + float(i) * 5.1f) - .5f) * 2 * wave.amplitude;
    }
  return sum;
}
const NoiseProfile& NoiseProfile::Handheld() {
  // {frequency, amplitude} of the waves along x, y and z, then about these axes
  static const NoiseProfile profile{{{{{.3f, .05f}, {1.1f, .02f}}, {{.35f, .05f}, {1.3f, .02f}}, {{.2f, .03f}}}},
      {{{{.4f, .8f}, {1.7f, .25f}}, {{.3f, 1.f}, {1.4f, .3f}}, {{.25f, .4f}}}}};
  return profile;
}

// ---- virtual cameras

const std::vector<VirtualCamera*>& VirtualCamera::Running() { return LiveInstances<VirtualCamera>(); }

void UpdateVirtualCameras() {
  if (LiveInstances<CameraBrain>().empty()) return;
  for (VirtualCamera* camera : std::vector(LiveInstances<VirtualCamera>()))
    if (!camera->IsDestroyed()) camera->Update(Clock::delta);
  for (CameraBrain* brain : std::vector(LiveInstances<CameraBrain>()))
    if (!brain->IsDestroyed()) brain->Apply(Clock::delta);
}

void VirtualCamera::AtEnable() {
  LiveInstances<VirtualCamera>().push_back(this);
  isFirstUpdate = true;
}
void VirtualCamera::AtDisable() { std::erase(LiveInstances<VirtualCamera>(), this); }

void VirtualCamera::RunExtensions(CameraStage stage, float delta) {
  for (auto& extension : object->All<CameraExtension>())
    if (extension && extension->IsEnabled()) extension->AfterStage(*this, stage, state, delta);
}

void VirtualCamera::Update(float delta) {
  Transform& transform = *object->Transform();
  if (follow) {
    const Vector3 target = follow->TransformPoint(followOffset);
    transform.SetPosition(
        isFirstUpdate || damping <= 0 ? target : SmoothDamp(transform.Position(), target, velocity, damping, delta));
  }
  isFirstUpdate = false;
  state = {lens, transform.Position(), Vector3(0), transform.Rotation(), {1, 0, 0, 0}};
  RunExtensions(CameraStage::Body, delta);
  if (lookAt && lookAt->Position() != state.rawPosition) {
    state.rawOrientation = LookRotation(lookAt->Position() - state.rawPosition);
    transform.SetRotation(state.rawOrientation);
  }
  RunExtensions(CameraStage::Aim, delta);
  constexpr float hour = 3600;
  noiseTime += delta * frequencyGain;
  // The noise runs forwards, then backwards, since a float that grows by frame lengths stops growing after six days.
  if (noiseTime > hour) noiseTime -= 2 * hour;
  if (noise) {
    const float time = std::abs(noiseTime);
    state.positionCorrection += state.rawOrientation * noise->PositionAt(time) * amplitudeGain;
    state.orientationCorrection = state.orientationCorrection * Euler(noise->RotationAt(time) * amplitudeGain);
  }
  RunExtensions(CameraStage::Noise, delta);
  RunExtensions(CameraStage::Finalize, delta);
}

// ---- the brain

void CameraBrain::AtEnable() {
  LiveInstances<CameraBrain>().push_back(this);
  hasLastState = hasBlendStart = false;
}
void CameraBrain::AtDisable() { std::erase(LiveInstances<CameraBrain>(), this); }
void CameraBrain::SetOverride(Ref<VirtualCamera> first, Ref<VirtualCamera> second, float weight) {
  overrides[0] = first;
  overrides[1] = second;
  overrideWeight = weight;
}

void CameraBrain::Apply(float delta) {
  Ref<VirtualCamera> best = overrides[0];
  if (!best)
    for (VirtualCamera* camera : LiveInstances<VirtualCamera>())
      if (!best || camera->priority >= best->priority) best = camera;  // the latest of equal priority
  if (!best) return;
  if (best != live) {
    hasBlendStart = hasLastState && blendTime > 0 && !overrides[0];
    if (hasBlendStart) blendStart = lastState;
    live = best;
    blendElapsed = 0;
  }
  CameraState state = live->State();
  if (overrides[0] && overrides[1]) state = CameraState::Lerp(state, overrides[1]->State(), overrideWeight);
  blendElapsed += delta;
  if (hasBlendStart && blendElapsed < blendTime)
    state = CameraState::Lerp(blendStart, state, SmoothStep(0, 1, blendElapsed / blendTime));
  else hasBlendStart = false;
  lastState = state;
  hasLastState = true;
  object->Transform()->SetPositionAndRotation(state.Position(), state.Orientation());
  if (Ref<Camera> camera = object->Get<Camera>()) {
    camera->fieldOfView = state.lens.fieldOfView;
    camera->nearPlane = state.lens.nearPlane;
    camera->farPlane = state.lens.farPlane;
  }
}

// ---- impulses

struct RunningImpulse {
  ImpulseDefinition definition;
  Vector3 position;
  Vector3 velocity;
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
  Vector3 displacement(0);
  for (const RunningImpulse& i : impulses) {
    const ImpulseDefinition& d = i.definition;
    const float distance = Distance(position, i.position), time = float(Clock::time - i.start) - distance / d.propagationSpeed;
    if (!(d.channel & channels) || time < 0 || time > d.duration || distance >= d.range) continue;
    const float proximity = distance <= d.fullRadius ? 1 : 1 - (distance - d.fullRadius) / (d.range - d.fullRadius);
    displacement += i.velocity * (d.amplitude * proximity * proximity * d.shape.Evaluate(time / d.duration));
  }
  return displacement;
}

void ImpulseListener::AfterStage(VirtualCamera&, CameraStage stage, CameraState& state, float) {
  if (stage == CameraStage::Noise) state.positionCorrection += Impulses::At(state.rawPosition, channels) * gain;
}

}  // namespace engine
