#pragma once
#include <array>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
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

// The stages in which a virtual camera determines its state: position, direction, noise, and an empty last one. After each of them,
// extensions may change the state.
enum class CameraStage { Body, Aim, Noise, Finalize };

// The slow movement of a hand-held camera: several waves of Perlin noise for each axis.
struct NoiseProfile {
  struct Wave {
    float frequency = 0;  // Hz
    float amplitude = 0;  // m; of a rotation: degrees
  };
  std::array<std::vector<Wave>, 3> position;
  std::array<std::vector<Wave>, 3> rotation;
  Vector3 PositionAt(float time) const { return Sample(position, time, /*seed=*/0); }
  Vector3 RotationAt(float time) const { return Sample(rotation, time, /*seed=*/100); }
  static const NoiseProfile& Handheld();

 private:
  static Vector3 Sample(const std::array<std::vector<Wave>, 3>& axes, float time, float seed);
};

// A camera pose that draws nothing itself. The CameraBrain of the real camera shows the virtual camera with the highest priority.
class VirtualCamera : public Component {
 public:
  CameraLens lens;
  int priority = 10;                // the highest one is shown; of equal ones, the camera that was enabled last
  Ref<Transform> follow;            // target to keep followOffset from; null: keeps the object's own position
  Ref<Transform> lookAt;            // target to face; null: keeps the object's own rotation
  Vector3 followOffset{0, 0, -10};  // wanted position of the camera, in the local coordinates of `follow`
  float damping = 0;                // delay in s with which the camera follows its target
  const NoiseProfile* noise = nullptr;
  float amplitudeGain = 1;  // factor of the noise's strength
  float frequencyGain = 1;  // factor of its speed

  const CameraState& State() const { return state; }  // the camera's position, rotation and lens in this frame
  void Update(float delta);
  static const std::vector<VirtualCamera*>& Running();
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  void RunExtensions(CameraStage stage, float delta);
  void AddNoise(float delta);
  CameraState state;
  Vector3 velocity{0};
  float noiseTime = 0;
  bool isFirstUpdate = true;
};

// A component on a virtual camera's object that can change the camera's state after each stage.
class CameraExtension : public Component {
 public:
  virtual void AfterStage(VirtualCamera& camera, CameraStage stage, CameraState& state, float delta) = 0;
};

// A component of the real camera: applies the live virtual camera after all objects have moved, and blends when another takes over.
class CameraBrain : public Component {
 public:
  float blendTime = .5f;  // s; 0 cuts
  Ref<VirtualCamera> Live() const { return live; }
  bool IsBlending() const { return blendElapsed < blendTime && hasBlendStart; }
  void Cut() { hasBlendStart = hasLastState = false; }  // ends a blend; the next virtual camera takes over without one
  // Shows these cameras, whatever their priority. weight: 0 shows the first, 1 the second, and others blend them. Null ends the
  // override.
  void SetOverride(Ref<VirtualCamera> first, Ref<VirtualCamera> second, float weight);
  void Apply(float delta);
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  void TakeOver(Ref<VirtualCamera> camera);
  void Show(const CameraState& state);
  Ref<VirtualCamera> live;
  Ref<VirtualCamera> overrides[2];  // see SetOverride
  CameraState blendStart;
  CameraState lastState;
  float overrideWeight = 0;
  float blendElapsed = 0;  // s
  bool hasBlendStart = false;
  bool hasLastState = false;
};

// ---- impulses: shocks that spread from their position to all listeners

struct ImpulseDefinition {
  Curve shape = Curve({{0, 0, 0, 30}, {.1f, 1}, {.3f, -.6f}, {.6f, .25f}, {1, 0}});  // strength over its duration
  float amplitude = 1;                                                               // factor of the strength
  float duration = .4f;                                                              // s
  float fullRadius = 5;          // m; up to this distance, the impulse has its full strength
  float range = 100;             // m; from this distance on, it has none
  float propagationSpeed = 343;  // m/s
  int channel = 1;               // bit mask; a listener reacts to its own channels
};

struct Impulses {
  // displacement: m, for an amplitude of 1
  static void Add(const ImpulseDefinition& definition, Vector3 position, Vector3 displacement);
  static Vector3 At(Vector3 position, int channels);  // current displacement at a position, m
};

// Moves its virtual camera by the impulses around it.
class ImpulseListener : public CameraExtension {
 public:
  float gain = 1;    // factor of the movement
  int channels = 1;  // bit mask: see ImpulseDefinition
  void AfterStage(VirtualCamera& camera, CameraStage stage, CameraState& state, float delta) override;
  void Declare(Declaration& d) override;
};

void UpdateVirtualCameras();  // updates them and all brains; called once per frame

}  // namespace engine
