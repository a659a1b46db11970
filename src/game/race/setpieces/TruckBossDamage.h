#pragma once
#include "engine/particles/ParticleSystem.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/Debris.h"

class CarCamera;

namespace KovraEngine {
class DriftCar;
class ScriptedSequence;
}  // namespace KovraEngine

// What the player sees of a boss truck's health: it smokes, it burns, and the last blow tears it to pieces in slow motion.
// Beside the controller, which says whose truck it is.
class TruckBossDamage : public engine::Component {
 public:
  struct Stage {
    float Health = 0;  // share of its health below which it shows; above 1: always
    engine::Ref<engine::ParticleSystem> Effect;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Transform> m_Body;    // rides with the truck; holds the effects
  engine::Ref<engine::SceneObject> m_Trim;  // what it wears until then
  std::vector<Stage> m_Stages;
  engine::Ref<Explosion> m_Explosion;         // template, for the eye only
  std::vector<engine::Vector3> m_Bursts;      // where it explodes at the last blow, one after the other; on the truck
  engine::Ref<KovraEngine::Debris> m_Debris;  // template
  engine::Ref<KovraEngine::ScriptedSequence> m_LastBlow;

  void Watch(engine::Ref<KovraEngine::DriftCar> truck);
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  engine::Routine Burst();
  void Aim();
  void OnCameraLateUpdate();
  engine::Ref<KovraEngine::DriftCar> mTruck;  // also when it is a wreck
  engine::Ref<CarCamera> mCamera;             // that of the race
  engine::Ref<engine::Transform> mLookAt;     // of the last blow's shot
  engine::Vector3 mLookAtFromPlayer{0};       // m
  bool mBurst = false;
};
