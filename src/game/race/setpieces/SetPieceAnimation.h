#pragma once
#include <string>
#include <vector>
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class Animator;
}

namespace KovraEngine {

// A set piece with an animation and timed explosions. Its animator stays in the state "Hold" until the set piece is triggered, and
// then plays the state "Triggered".
class SetPieceAnimation : public TriggerableSetPiece {
 public:
  // When and where an explosion without damage appears.
  struct PyrotechnicsExplosionTrigger {
    engine::Ref<engine::Transform> origin;
    float delay = 0;  // s after the set piece is triggered
    void Declare(engine::Declaration& d);

    // ---- not used by the game yet
    bool disableShockwave = false;  // has no effect yet: without a damage radius, the shockwave reaches no car
    bool disableShake = false;
  };
  engine::Ref<engine::Animator> animator;
  engine::Ref<Explosion> explosionTemplate;
  std::vector<PyrotechnicsExplosionTrigger> explosionTriggers;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by the game yet
  struct ParticleEvent {
    engine::Ref<engine::ParticleSystem> particleSystem;
    int numToEmit = 0;
    void Declare(engine::Declaration& d);
  };
  std::vector<ParticleEvent> particleEvents;  // particles that are emitted when the set piece is triggered
  std::string triggeredAnimBoolID;            // bool of the animator that is set when the set piece is triggered; "": none
  float triggeredSpeed = 1;                   // speed of the animation; 1 is normal
  // Despite its name, doesn't trigger the set piece: starts the animation of the state "Hold", which otherwise stands still, once
  // the player is nearer than a random distance from 250 to 400 m. Happens only once, also after a reset.
  bool autoTriggerByDistance = false;

 protected:
  void OnTrigger() override;
  void OnReset() override;
  void OnUpdate() override;

 private:
  void UpdateExplosions();
  void Explode(const PyrotechnicsExplosionTrigger& trigger);
  void PlayWhenNear();

  float _timeSinceTrigger = 0;              // s
  float _autoDistanceTriggerThreshold = 0;  // m; the random distance of autoTriggerByDistance
  bool _didPlay = false;                    // autoTriggerByDistance has started the animation
};

}  // namespace KovraEngine
