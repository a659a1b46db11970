#pragma once
#include <string>
#include <vector>
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class Animator;
}

namespace KovraEngine {

// A set piece that plays its animator's state "Triggered", with particles and explosions at certain times. Until then, it stays in
// the state "Hold", or optionally starts to move when the player comes near.
class SetPieceAnimation : public TriggerableSetPiece {
 public:
  struct ParticleEvent {
    engine::Ref<engine::ParticleSystem> particleSystem;
    int numToEmit = 0;
    void Declare(engine::Declaration& d);
  };
  // An explosion that causes no damage.
  struct PyrotechnicsExplosionTrigger {
    engine::Ref<engine::Transform> origin;
    float delay = 0;  // s
    bool disableShockwave = false;
    bool disableShake = false;
    float timer = 0;  // s since the set piece was triggered
    bool didTrigger = false;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Animator> animator;
  std::string triggeredAnimBoolID;  // bool of the animator that is set when triggered; "": none
  float triggeredSpeed = 1;

  // Starts the animation, without triggering the set piece, once the player is nearer than a random 250 to 400 m.
  bool autoTriggerByDistance = false;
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
  void UpdateExplosions();
  void PlayWhenNear();
  void Explode(PyrotechnicsExplosionTrigger& trigger);
  float _autoDistanceTriggerThreshold = 150;  // m; random for each set piece
  bool _didPlay = false;
};

}  // namespace KovraEngine
