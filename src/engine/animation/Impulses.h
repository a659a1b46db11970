#pragma once
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Curve.h"

namespace engine {

// A shock that spreads from its position and shakes cameras, such as the blast of an explosion.
struct ImpulseDefinition {
  // Strength from the beginning (0) to the end (1): a kick that swings out.
  Curve shape = Curve({{0, 0, 0, 30}, {.1f, 1}, {.3f, -.6f}, {.6f, .25f}, {1, 0}});
  float amplitude = 1;           // factor of the strength
  float duration = .4f;          // s
  float fullRadius = 5;          // m; up to this distance, the impulse has its full strength
  float range = 100;             // m; from this distance on, it has none
  float propagationSpeed = 343;  // m/s; the speed of sound
  int channel = 1;               // bit mask; listeners with one of these channels react
};

// All current impulses.
struct Impulses {
  // displacement: how far the camera moves at full strength, in m
  static void Add(const ImpulseDefinition& definition, Vector3 position, Vector3 displacement);
  static Vector3 At(Vector3 position, int channels);  // current displacement at a position, in m
};

// Moves its virtual camera by the impulses around it.
class ImpulseListener : public CameraExtension {
 public:
  int channels = 1;  // bit mask: see ImpulseDefinition::channel
  void AfterStage(VirtualCamera& camera, CameraStage stage, CameraState& state, float delta) override;
  void Declare(Declaration& d) override;
};

}  // namespace engine
