#pragma once
#include <vector>
#include "engine/core/Transform.h"

namespace engine {
class ParticleSystem;
}

// Makes birds fly up, or objects fly off, when a car drives through a gate in its forward direction.
class SDKTriggeredEmitter : public engine::Component {
 public:
  bool flipGateDirection = false;
  bool triggerOnceOnly = true;            // otherwise it emits in each frame in which the driver is beyond the gate
  engine::Ref<engine::Transform> driver;  // null: the player's car

  // Templates, chosen at random: one particle system, and one body for each launched object.
  std::vector<engine::Ref<engine::SceneObject>> particleSystemTemplates;
  std::vector<engine::Ref<engine::SceneObject>> rigidBodyTemplates;

  int emitCount = 10;                            // number of particles
  int numTemplatesToLaunch = 0;                  // number of loose objects
  float emitRadius = 2.5f;                       // m; width and height of the area in which objects start
  float directionalRandom = .2f;                 // strength of the scattering
  float rbLaunchForceBase = 5;                   // minimum speed of objects in m/s, and the scale of their spin in rad/s
  float rbLaunchForceRandom = 2.5f;              // the same for the random part that is added
  engine::Ref<engine::Transform> emitTransform;  // null: its own transform
  void Emit();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void EmitParticles(engine::Transform& emitter);
  void Launch(const engine::Transform& emitter);
  bool _hasTriggeded = false;
  bool _wasDriverBeforeGate = false;
  engine::Ref<engine::ParticleSystem> _particleSystem;  // reused for the next emission
};
