#pragma once
#include "engine/physics/Contact.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/FormationAttackProjectile.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"

namespace KovraEngine {

class DriftCar;

// A bomb thrown by a boss truck. It rolls along the road, flashes faster and faster during the second half of its fuse time, and
// explodes. A ring on the road shows the damage radius. A car that hits the bomb knocks it away, and is pushed aside.
class TruckBossProjectile : public Gameplay::FormationAttackProjectile {
 public:
  // ---- movement
  engine::Ref<engine::RigidBody> m_RigidBody;
  float m_LaunchAngle = 5;           // degrees above the horizontal
  float m_ContinousPlanarForce = 5;  // acceleration in its direction of movement, in m/s²

  // ---- flashes
  engine::Ref<engine::Transform> m_Flash;  // the bomb's light
  float m_DetonationFlashStart = .5f;      // share of the fuse time after which the bomb flashes
  float m_DetonationFlashSpeed = 2;  // increase of the flashing rate until the explosion; 2: from 1 to 3 times the initial rate
  engine::Ref<Gameplay::FormationAttackTargetMarker> m_Marker;  // marks the road below the bomb

  // ---- explosion
  int m_CollisionMask = 0;  // bit mask of the layers whose objects make it explode
  engine::Ref<Explosion> explosionTemplate;
  float m_ShakeMultiplier = 1;  // factor on the shake of the camera

  void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) override;
  void Launch() override;
  void Explode(engine::Vector3 point);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtContactBegin(const engine::Contact& contact) override;

  // ---- not used by the game yet
  engine::Event<engine::Ref<TruckBossProjectile>, engine::Vector3> Exploded;

 private:
  engine::Vector3 ComputeLaunchVelocity() const;
  void OnCarCollision(const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);
  void StartFlashing();
  void UpdateFlash(float fuseProgress);  // 0 to 1
  void AlignMarker();

  engine::Vector3 mPositionTarget{0};  // where the bomb lands
  bool mArmed = false;                 // true while the bomb flashes
  float mFlashPhase = 0;               // number of flashes so far, with the progress of the current one as its fraction
  engine::Vector3 mFlashScale{1};      // size of the light at the beginning of a flash
};

}  // namespace KovraEngine
