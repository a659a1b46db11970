#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Noise.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"

namespace engine {

REGISTER(VirtualCamera);
REGISTER(CameraBrain);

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

CameraState CameraState::Lerp(const CameraState& a, const CameraState& b, float t) {
  auto lerp = [&](auto x, auto y) { return LerpUnclamped(x, y, t); };
  return {
      .lens =
          {
              .fieldOfView = lerp(a.lens.fieldOfView, b.lens.fieldOfView),
              .nearPlane = lerp(a.lens.nearPlane, b.lens.nearPlane),
              .farPlane = lerp(a.lens.farPlane, b.lens.farPlane),
          },
      .rawPosition = lerp(a.rawPosition, b.rawPosition),
      .positionCorrection = lerp(a.positionCorrection, b.positionCorrection),
      .rawOrientation = Slerp(a.rawOrientation, b.rawOrientation, t),
      .orientationCorrection = Slerp(a.orientationCorrection, b.orientationCorrection, t),
  };
}

// ---- noise

Vector3 NoiseProfile::Sample(const std::array<std::vector<Wave>, 3>& axes, float time, float seed) {
  // The noise has two dimensions: the time runs along x, and each wave has a y of its own, so that all waves differ. The distances
  // between these y values aren't multiples of each other.
  constexpr float axisDistance = 17.3f, waveDistance = 5.1f;
  Vector3 sum(0);
  for (int axis = 0; axis < 3; ++axis) {
    const std::vector<Wave>& waves = axes[size_t(axis)];
    for (size_t i = 0; i < waves.size(); ++i) {
      const float y = seed + float(axis) * axisDistance + float(i) * waveDistance;
      sum[axis] += (PerlinNoise(time * waves[i].frequency, y) - .5f) * 2 * waves[i].amplitude;
    }
  }
  return sum;
}
const NoiseProfile& NoiseProfile::Handheld() {
  static const NoiseProfile profile = [] {
    NoiseProfile p;
    p.position[0] = {{.frequency = .3f, .amplitude = .05f}, {.frequency = 1.1f, .amplitude = .02f}};
    p.position[1] = {{.frequency = .35f, .amplitude = .05f}, {.frequency = 1.3f, .amplitude = .02f}};
    p.position[2] = {{.frequency = .2f, .amplitude = .03f}};
    p.rotation[0] = {{.frequency = .4f, .amplitude = .8f}, {.frequency = 1.7f, .amplitude = .25f}};
    p.rotation[1] = {{.frequency = .3f, .amplitude = 1}, {.frequency = 1.4f, .amplitude = .3f}};
    p.rotation[2] = {{.frequency = .25f, .amplitude = .4f}};
    return p;
  }();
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

void VirtualCamera::AddNoise(float delta) {
  constexpr float hour = 3600;
  noiseTime += delta * frequencyGain;
  // The noise runs forwards, then backwards. If its time kept growing, the float would be too imprecise after six days.
  if (noiseTime > hour) noiseTime -= 2 * hour;
  if (!noise) return;
  const float time = std::abs(noiseTime);
  state.positionCorrection += state.rawOrientation * noise->PositionAt(time) * amplitudeGain;
  state.orientationCorrection = state.orientationCorrection * Euler(noise->RotationAt(time) * amplitudeGain);
}

void VirtualCamera::Update(float delta) {
  Transform& transform = *object->Transform();
  if (follow) {
    const Vector3 target = follow->TransformPoint(followOffset);
    transform.SetPosition(
        isFirstUpdate || damping <= 0 ? target : SmoothDamp(transform.Position(), target, velocity, damping, delta));
  }
  isFirstUpdate = false;
  state = {.lens = lens, .rawPosition = transform.Position(), .rawOrientation = transform.Rotation()};
  RunExtensions(CameraStage::Body, delta);
  const bool hasDirection = lookAt && lookAt->Position() != state.rawPosition;
  if (hasDirection) {
    state.rawOrientation = LookRotation(lookAt->Position() - state.rawPosition);
    transform.SetRotation(state.rawOrientation);
  }
  RunExtensions(CameraStage::Aim, delta);
  AddNoise(delta);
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

static Ref<VirtualCamera> HighestPriority() {
  Ref<VirtualCamera> best;
  for (VirtualCamera* camera : LiveInstances<VirtualCamera>())
    if (!best || camera->priority >= best->priority) best = camera;  // if several have the same priority, the latest wins
  return best;
}

// Makes another camera the live one, with a gradual transition from the last view. Cameras in `overrides` take over at once.
void CameraBrain::TakeOver(Ref<VirtualCamera> camera) {
  hasBlendStart = hasLastState && blendTime > 0 && !overrides[0];
  if (hasBlendStart) blendStart = lastState;
  live = camera;
  blendElapsed = 0;
}

void CameraBrain::Apply(float delta) {
  const Ref<VirtualCamera> best = overrides[0] ? overrides[0] : HighestPriority();
  if (!best) return;
  if (best != live) TakeOver(best);
  CameraState state = live->State();
  if (overrides[0] && overrides[1]) state = CameraState::Lerp(state, overrides[1]->State(), overrideWeight);
  blendElapsed += delta;
  if (hasBlendStart && blendElapsed < blendTime)
    state = CameraState::Lerp(blendStart, state, SmoothStep(0, 1, blendElapsed / blendTime));
  else hasBlendStart = false;
  lastState = state;
  hasLastState = true;
  Show(state);
}

void CameraBrain::Show(const CameraState& state) {
  object->Transform()->SetPositionAndRotation(state.Position(), state.Orientation());
  const Ref<Camera> camera = object->Get<Camera>();
  if (!camera) return;
  camera->fieldOfView = state.lens.fieldOfView;
  camera->nearPlane = state.lens.nearPlane;
  camera->farPlane = state.lens.farPlane;
}

}  // namespace engine
