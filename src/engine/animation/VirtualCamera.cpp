/*
 * Each frame, the enabled virtual cameras work out a view, and then each brain moves its own
 * object, and the Camera on it, to one of these views. A virtual camera builds its state in fixed
 * stages, with extensions called after each. A brain takes the override camera or else the one
 * with the highest priority, and can blend from its last view when that choice changes. Cameras
 * and brains take part through live lists, which they join when enabled and leave when disabled.
 */
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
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

// The lens and the positions are extrapolated if t is outside 0 to 1, so an override weight has to
// stay in that range for a view between the two.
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

// ---- virtual cameras

const std::vector<VirtualCamera*>& VirtualCamera::Running() { return LiveInstances<VirtualCamera>(); }

// Cameras come first, so that brains read states of the same frame. Without a brain no camera
// updates, and noise and damping stand still.
void UpdateVirtualCameras() {
  if (LiveInstances<CameraBrain>().empty()) return;
  // copies of the lists, since extensions may create or destroy cameras
  const std::vector cameras = LiveInstances<VirtualCamera>();
  for (VirtualCamera* camera : cameras)
    if (!camera->IsDestroyed()) camera->Update(Clock::delta);
  const std::vector brains = LiveInstances<CameraBrain>();
  for (CameraBrain* brain : brains)
    if (!brain->IsDestroyed()) brain->Apply(Clock::delta);
}

void VirtualCamera::AtEnable() {
  // Appending keeps the list in the order of enabling, on which HighestPriority relies for equal
  // priorities.
  LiveInstances<VirtualCamera>().push_back(this);
  // Makes a camera that is enabled again jump to its target instead of gliding there from its old
  // place.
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
  // Rotating the offset makes the noise act along the camera's own axes, which is why aiming has
  // to come first.
  state.positionCorrection += state.rawOrientation * noise->PositionAt(time) * amplitudeGain;
  state.orientationCorrection = state.orientationCorrection * Euler(noise->RotationAt(time) * amplitudeGain);
}

void VirtualCamera::Update(float delta) {
  Transform& transform = *object->Transform();
  if (follow) {
    const Vector3 target = follow->TransformPoint(followOffset);
    const bool jumps = isFirstUpdate || damping <= 0;
    transform.SetPosition(jumps ? target : SmoothDamp(transform.Position(), target, velocity, damping, delta));
  }
  isFirstUpdate = false;
  // Starts afresh from the transform. Noise goes only into the state, so it doesn't add up from
  // frame to frame.
  state = {.lens = lens, .rawPosition = transform.Position(), .rawOrientation = transform.Rotation()};
  RunExtensions(CameraStage::Body, delta);

  // Equal positions give no direction to look in; the camera then keeps its rotation.
  const bool hasDirection = lookAt && lookAt->Position() != state.rawPosition;
  if (hasDirection) {
    state.rawOrientation = LookRotation(lookAt->Position() - state.rawPosition);
    // The next update reads this rotation back, so the camera keeps its last direction if lookAt
    // becomes null.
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
  Cut();
}

void CameraBrain::AtDisable() { std::erase(LiveInstances<CameraBrain>(), this); }
// Takes effect at the next Apply. A null `first` returns the choice to the priorities, and
// `second` counts only together with `first`.
void CameraBrain::SetOverride(Ref<VirtualCamera> first, Ref<VirtualCamera> second, float weight) {
  firstOverride = first;
  secondOverride = second;
  overrideWeight = weight;
}

static Ref<VirtualCamera> HighestPriority() {
  Ref<VirtualCamera> best;
  for (VirtualCamera* camera : LiveInstances<VirtualCamera>())
    if (!best || camera->priority >= best->priority) best = camera;  // if several have the same priority, the latest wins
  return best;
}

// Makes another camera the live one. Blends from the last view, unless the camera was set with SetOverride.
void CameraBrain::TakeOver(Ref<VirtualCamera> camera) {
  const bool blends = blendTime > 0 && !firstOverride;
  // The last view may itself be partly blended, so a change during a blend continues from what was
  // shown. Without a last view, the brain cuts.
  blendStart = blends ? lastState : std::nullopt;
  blendElapsed = 0;
  live = camera;
}

void CameraBrain::Apply(float delta) {
  const Ref<VirtualCamera> camera = firstOverride ? firstOverride : HighestPriority();
  // With no camera running, the last view stays.
  if (!camera) return;
  if (camera != live) TakeOver(camera);

  CameraState state = live->State();
  if (firstOverride && secondOverride) state = CameraState::Lerp(state, secondOverride->State(), overrideWeight);
  blendElapsed += delta;
  // Only the start is frozen; the end follows the live camera. With a blendTime of 2, after 0.5 s
  // the share is SmoothStep of 0.25, about 0.16.
  if (IsBlending()) state = CameraState::Lerp(*blendStart, state, SmoothStep(0, 1, blendElapsed / blendTime));
  else blendStart.reset();

  lastState = state;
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
