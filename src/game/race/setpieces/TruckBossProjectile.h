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
  engine::Event<engine::Ref<TruckBossProjectile>, engine::Vector3> Exploded;
  engine::Ref<engine::RigidBody> m_RigidBody;
  int m_CollisionMask = 0;             // bit mask of the layers whose objects make it explode
  float m_LaunchAngle = 5;             // degrees above the horizontal
  float m_ContinousPlanarForce = 5;    // acceleration in its direction of movement, in m/s²
  float m_DetonationFlashStart = .5f;  // fraction of the fuse time after which the bomb flashes
  float m_DetonationFlashSpeed = 2;    // increase of the flashing rate until the explosion; 2: from 1 to 3 times the initial rate
  float m_ShakeMultiplier = 1;
  engine::Ref<Explosion> explosionTemplate;
  engine::Ref<Gameplay::FormationAttackTargetMarker> m_Marker;  // marks the road below the bomb
  engine::Ref<engine::Transform> m_Flash;                       // the bomb's light

  void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) override;
  void Launch() override;
  void Explode(engine::Vector3 point);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

 private:
  engine::Vector3 ComputeLaunchVelocity() const;
  void Flash(float rateFactor);
  void AlignMarker();
  void OnCarCollision(const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);

  engine::Vector3 mPositionTarget{0};
  engine::Vector3 mFlashScale{1};
  float mFlashPhase = 0;  // number of flashes so far
  bool mArmed = false;    // true while the bomb flashes, before it explodes
};

}  // namespace KovraEngine
