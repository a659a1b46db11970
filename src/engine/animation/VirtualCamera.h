#pragma once
#include <optional>
#include <vector>
#include "engine/animation/NoiseProfile.h"
#include "engine/render/Camera.h"

namespace engine {

struct CameraLens {
  float fieldOfView = 60;  // vertical, in degrees
  float nearPlane = .3f;   // m
  float farPlane = 1000;   // m
  void Declare(Declaration& d);
};

// The pose of a camera, and the corrections that noise and impulses add to it.
struct CameraState {
  CameraLens lens;
  Vector3 rawPosition{0};
  Vector3 positionCorrection{0};
  Quaternion rawOrientation{1, 0, 0, 0};
  Quaternion orientationCorrection{1, 0, 0, 0};
  Vector3 Position() const { return rawPosition + positionCorrection; }
  Quaternion Orientation() const { return rawOrientation * orientationCorrection; }
  static CameraState Lerp(const CameraState& a, const CameraState& b, float t);
};

// The stages in which a virtual camera determines its state: position, direction, noise. After each of them, extensions may change
// the state. Finalize changes nothing itself: it is for extensions that have to come last.
enum class CameraStage { Body, Aim, Noise, Finalize };

// A camera pose that draws nothing itself. The CameraBrain of the real camera shows the virtual camera with the highest priority.
class VirtualCamera : public Component {
 public:
  CameraLens lens;
  int priority = 10;                    // the camera with the highest priority is shown; among equals, the last enabled
  Ref<Transform> follow;                // target to keep followOffset from; null: keeps the object's own position
  Ref<Transform> lookAt;                // target to face; null: keeps the object's own rotation
  Vector3 followOffset{0, 0, -10};      // wanted position of the camera, in the local coordinates of `follow`
  float damping = 0;                    // delay in s with which the camera follows its target
  const NoiseProfile* noise = nullptr;  // has to outlive the camera; null: no noise
  float amplitudeGain = 1;              // factor of the noise's strength
  float frequencyGain = 1;              // factor of the noise's speed

  const CameraState& State() const { return state; }    // the camera's position, rotation and lens in this frame
  void Update(float delta);                             // computes the state of this frame; delta: s since the last one
  static const std::vector<VirtualCamera*>& Running();  // all enabled virtual cameras
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  void RunExtensions(CameraStage stage, float delta);
  void AddNoise(float delta);

  CameraState state;
  Vector3 velocity{0};        // m/s, with which it follows its target
  float noiseTime = 0;        // s; see AddNoise
  bool isFirstUpdate = true;  // the next update is the first since the camera was enabled: the camera jumps to its target
};

// A component on a virtual camera's object that can change the camera's state after each stage.
class CameraExtension : public Component {
 public:
  virtual void AfterStage(VirtualCamera& camera, CameraStage stage, CameraState& state, float delta) = 0;  // delta: s
};

// A component of the real camera. After all objects have moved, moves the real camera to the virtual camera that is shown (the live
// one). Blends when another virtual camera becomes live.
class CameraBrain : public Component {
 public:
  float blendTime = .5f;  // s; 0 cuts
  Ref<VirtualCamera> Live() const { return live; }
  bool IsBlending() const { return blendStart && blendElapsed < blendTime; }
  // Ends a blend. If another virtual camera takes over in this frame, there is no blend.
  void Cut() {
    blendStart.reset();
    lastState.reset();
  }
  // Shows these cameras, whatever their priority. weight: from 0, only the first, to 1, only the second. If `first` is null, the
  // priorities decide again.
  void SetOverride(Ref<VirtualCamera> first, Ref<VirtualCamera> second, float weight);
  void Apply(float delta);  // moves the real camera; delta: s since the last frame
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  void TakeOver(Ref<VirtualCamera> camera);
  void Show(const CameraState& state);

  Ref<VirtualCamera> live;
  std::optional<CameraState> lastState;   // shown in the last frame; empty after a cut
  std::optional<CameraState> blendStart;  // the view from which a blend started; empty without a blend
  float blendElapsed = 0;                 // s

  // ---- see SetOverride
  Ref<VirtualCamera> firstOverride;
  Ref<VirtualCamera> secondOverride;
  float overrideWeight = 0;
};

void UpdateVirtualCameras();  // updates all virtual cameras, then all brains; called once per frame

}  // namespace engine
