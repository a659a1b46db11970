#pragma once
#include "engine/core/Transform.h"

namespace engine {
class ParticleSystem;
}

// Throws up particles, and loose things, when a car comes past: a gate whose forward side is the far one.
class SDKTriggeredEmitter : public engine::Component {
 public:
  bool flipGateDirection = false, triggerOnceOnly = true;
  engine::Ref<engine::Transform> driver;                                                      // none: the player's car
  std::vector<engine::Ref<engine::SceneObject>> particleSystemTemplates, rigidBodyTemplates;  // one is drawn; each is drawn
  int emitCount = 10, numTemplatesToLaunch = 0;
  float emitRadius = 2.5f;                                  // m over which things start
  float directionalRandom = .2f;                            // how much they scatter
  float rbLaunchForceBase = 5, rbLaunchForceRandom = 2.5f;  // m/s
  engine::Ref<engine::Transform> emitTransform;             // none: its own place
  void Emit();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void EmitParticles(engine::Transform& place);
  void Launch(const engine::Transform& place);
  bool _hasTriggeded = false, _hasSeenDriverBefore = false;
  engine::Ref<engine::ParticleSystem> _particleSystem;  // kept for the next time
};
