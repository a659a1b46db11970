#pragma once
#include "engine/physics/Contact.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/FormationAttackProjectile.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"

namespace KovraEngine {

class DriftCar;

// A bomb that a boss truck throws. It rolls along the road, flashes faster and faster from half of its fuse on, and explodes;
// a ring on the road shows how far that will reach. Whoever drives into it knocks it away, and is knocked aside.
class TruckBossProjectile : public Gameplay::FormationAttackProjectile {
 public:
  engine::Event<engine::Ref<TruckBossProjectile>, engine::Vector3> Exploded;
  engine::Ref<engine::RigidBody> m_RigidBody;
  int m_CollisionMask = 0;             // layers that set it off
  float m_LaunchAngle = 5;             // degrees above the level
  float m_ContinousPlanarForce = 5;    // m/s², along its way
  float m_DetonationFlashStart = .5f;  // share of the fuse
  float m_DetonationFlashSpeed = 2;    // how much faster it flashes at the end
  float m_ShakeMultiplier = 1;
  engine::Ref<Explosion> explosionTemplate;
  engine::Ref<Gameplay::FormationAttackTargetMarker> m_Marker;  // below it
  engine::Ref<engine::Transform> m_Flash;                       // its light

  void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) override;
  void Launch() override;
  void Explode(engine::Vector3 point);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

 private:
  void Flash(float speed);
  void AlignMarker();
  void OnCarCollision(const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);

  engine::Vector3 mPositionTarget{0}, mFlashScale{1};
  float mFlashPhase = 0;  // flashes so far
  bool mArmed = false;
};

}  // namespace KovraEngine
