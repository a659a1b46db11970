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
  engine::Ref<engine::Transform> m_Body;    // moves with the truck; parent of the effects
  engine::Ref<engine::SceneObject> m_Trim;  // decoration of the truck until it is destroyed
  std::vector<Stage> m_Stages;
  engine::Ref<Explosion> m_Explosion;                     // template; only a visual effect
  std::vector<engine::Vector3> m_Bursts;                  // positions on the truck of the consecutive explosions at the last blow
  engine::Ref<KovraEngine::Debris> m_Debris;              // template
  engine::Ref<KovraEngine::ScriptedSequence> m_LastBlow;  // the scene that shows the truck's destruction

  void SetTruck(engine::Ref<KovraEngine::DriftCar> truck);
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void ListenToCamera();
  // Prepares the camera for the scene that shows the truck's destruction. distanceAhead: m from the player to the truck, below 0 if
  // the truck is behind the player
  void PrepareShot(float distanceAhead);
  void UpdateLookAt();
  void ShowTrim(bool isVisible);
  void UpdateFires(bool isActive);
  engine::Routine BlowUp();
  void OnCameraLateUpdate();

  engine::Ref<KovraEngine::DriftCar> mTruck;     // still set after the truck has been destroyed
  engine::Ref<CarCamera> mCamera;                // the race's camera
  engine::Ref<engine::Transform> mCameraTarget;  // where the camera looks during the last blow
  engine::Vector3 mTargetFromPlayer{0};          // m from the player to that target
  bool mHasBlownUp = false;
};
