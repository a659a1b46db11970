#pragma once
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class Animator;
}

namespace KovraEngine {

// A set piece that plays its animator's state "Triggered", with bursts of particles and explosions on the way. Until then it
// holds still, in the state "Hold", or already runs when the player comes near.
class SetPieceAnimation : public TriggerableSetPiece {
 public:
  struct ParticleEvent {
    engine::Ref<engine::ParticleSystem> particleSystem;
    int numToEmit = 0;
    void Declare(engine::Declaration& d);
  };
  // It hurts nobody.
  struct PyrotechnicsExplosionTrigger {
    engine::Ref<engine::Transform> origin;
    float delay = 0;  // s
    bool disableShockwave = false, disableShake = false;
    float timer = 0;  // s since the set piece went off
    bool didTrigger = false;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Animator> animator;
  std::string triggeredAnimBoolID;  // its bool that says so; "": none
  float triggeredSpeed = 1;
  bool autoTriggerByDistance = false;  // it runs, and yet hasn't gone off, once the player is 250 to 400 m away
  std::vector<ParticleEvent> particleEvents;
  engine::Ref<Explosion> explosionTemplate;
  std::vector<PyrotechnicsExplosionTrigger> explosionTriggers;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 protected:
  void OnTrigger() override;
  void OnReset() override;
  void OnUpdate() override;

 private:
  void Explode(PyrotechnicsExplosionTrigger& trigger);
  float _autoDistanceTriggerThreshold = 150;  // m
  bool _didPlay = false;
};

}  // namespace KovraEngine
