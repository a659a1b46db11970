#pragma once
#include <vector>
#include "engine/particles/ParticleSystem.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/Debris.h"

class CarCamera;

namespace KovraEngine {
class DriftCar;
class ScriptedSequence;
}  // namespace KovraEngine

// Shows the health of a boss truck: it smokes, it burns, and the last blow tears it to pieces in slow motion. Belongs to the same
// object as the TruckBossController, which assigns the truck.
class TruckBossDamage : public engine::Component {
 public:
  struct Stage {
    float Health = 0;  // the effect is shown while the truck's health, from 0 to 1, is below this value; above 1: always
    engine::Ref<engine::ParticleSystem> Effect;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Transform> m_Body;    // moves with the truck; parent of the effects and the trim
  engine::Ref<engine::SceneObject> m_Trim;  // decoration of the truck until it is destroyed
  std::vector<Stage> m_Stages;

  // ---- the last blow
  engine::Ref<KovraEngine::ScriptedSequence> m_LastBlow;  // the camera sequence that shows the truck's destruction
  engine::Ref<Explosion> m_Explosion;                     // template; only a visual effect
  std::vector<engine::Vector3> m_Bursts;                  // positions of the consecutive explosions on the truck
  engine::Ref<KovraEngine::Debris> m_Debris;              // template

  void SetTruck(engine::Ref<KovraEngine::DriftCar> truck);
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void FollowTruck();
  void ShowTrim(bool isVisible);
  void ListenToCamera();
  void OnCameraLateUpdate();
  float Health() const;            // 0 to 1
  void ShowFires(float atHealth);  // shows the effects for this health; infinite: none

  // ---- the last blow
  void UpdateScene();
  void PlaceCamera(float distanceAhead);
  engine::Routine BlowUp();

  engine::Ref<KovraEngine::DriftCar> mTruck;
  bool mHasBlownUp = false;
  engine::Ref<CarCamera> mCamera;                // the race's camera; null until ListenToCamera has found it
  engine::Ref<engine::Transform> mCameraTarget;  // where the camera looks during the scene
  engine::Vector3 mTargetFromPlayer{0};          // m from the player to that place
};
