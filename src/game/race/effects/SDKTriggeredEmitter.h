#pragma once
#include <vector>
#include "engine/core/Transform.h"

namespace engine {
class ParticleSystem;
}

// Makes birds fly up, or loose objects fly off, when a car passes a gate. The gate is the plane through this object, across its
// forward direction.
class SDKTriggeredEmitter : public engine::Component {
 public:
  bool flipGateDirection = false;         // false: the car has to pass in the object's forward direction
  bool triggerOnceOnly = true;            // false: emits in each frame in which the car is beyond the gate
  engine::Ref<engine::Transform> driver;  // in spite of its name, the car that triggers the emission; null: the player's

  // Templates, chosen at random: one particle system, and one body for each launched object.
  std::vector<engine::Ref<engine::SceneObject>> particleSystemTemplates;
  std::vector<engine::Ref<engine::SceneObject>> rigidBodyTemplates;

  int emitCount = 10;                            // number of particles
  int numTemplatesToLaunch = 0;                  // number of loose objects
  float emitRadius = 2.5f;                       // in spite of its name, width and height in m of the area in which objects start
  float directionalRandom = .2f;                 // how far objects stray upwards and to the right, as a share of their way forwards
  float rbLaunchForceBase = 5;                   // minimum speed of objects in m/s, and the scale of their spin in rad/s
  float rbLaunchForceRandom = 2.5f;              // the same for the random part that is added
  engine::Ref<engine::Transform> emitTransform;  // where particles and objects start; null: at this object
  void Emit();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void EmitParticles(engine::Transform& emitter);
  void Launch(const engine::Transform& emitter);
  bool _hasTriggeded = false;
  bool _wasDriverBeforeGate = false;                    // false: the car can't pass the gate yet
  engine::Ref<engine::ParticleSystem> _particleSystem;  // reused for the next emission
};
