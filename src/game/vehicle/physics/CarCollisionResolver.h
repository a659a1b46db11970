#pragma once
#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>
#include "engine/physics/Contact.h"

class CarCamera;

namespace KovraEngine {

class CarDamageProcessor;
class CivilianCar;
class DriftCar;
class DriftHandling;

// Replaces the physics engine's response when a race car collides: walls are scraped, traffic is thrown aside, rivals are shoved,
// and breakable objects cost no speed. Also detects stuck cars and throws crashed ones about.
//   CarCollisionResolver.cpp       set-up, obstacles, stuck cars; EachFrame
//   CarCollisionResolverWalls.cpp  walls and landings; EachStep
//   CarCollisionResolverHits.cpp   traffic, rivals, breakable objects, wrecks
class CarCollisionResolver : public engine::Component {
 public:
  // Can be changed on each car's template.
  float smashCollisionImpulseScale = .9f;  // share of its speed that a smashed object keeps
  float smashCollisionVerticalSpeed = 10;  // maximum upward speed in m/s
  float smashCollisionAngularRate = 7;     // rad/s
  float carCollisionImpulseScale = 2;      // factor of the speed with which a hit traffic car flies off
  float carCollisionVerticalSpeed = 10;    // its maximum upward speed in m/s
  float carCollisionPitchRoll = 2;         // rad/s; maximum pitch and roll of its spin
  float carCollisionAngularRate = 6;       // rad/s; minimum yaw of its spin
  float carCollisionFlipScale = 1;         // how strongly it rolls over
  bool AllowFlipOnTakedown = true;         // whether the wreck is thrown into the air after a takedown

  CarCollisionResolver();
  ~CarCollisionResolver() override;
  void Init(engine::Ref<DriftCar> inCar, engine::Ref<DriftHandling> inHandling, engine::Ref<engine::RigidBody> inRB);
  void Reset();
  float GrindTime() const { return _grindTime; }  // 1 during contact with a wall, then counts down in seconds, also below 0
  float AverageWallCrashesPerMinute() const { return _averageWallCrashesPerMinute; }
  void SetRigidBodyMasses(float mass);  // sets the mass of attached bodies such as doors
  void ResetRigidBodyMasses();
  void RigidFlip(engine::Vector3 sourcePoint);  // throws a crashed car up, and away from this point
  void TakedownFlip();                          // throws a car away from the player who has taken it down

  void Declare(engine::Declaration& d) override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtContactStay(const engine::Contact& contact) override;
  void EachStep() override;
  void EachFrame() override;

 private:
  // The speed in m/s of impacts on walls and rivals is clamped to this range. The "strength" of an impact is its speed / maxImpact.
  static constexpr float minImpact = 5;
  static constexpr float maxImpact = 50;

  // CarCollisionResolver.cpp
  bool IsIgnored(const engine::Contact& contact) const;
  void RestoreVelocity();  // restores the velocities that this car had before the collision
  void PushObstacle(const engine::Contact& contact);
  void EmitContactSparks(const engine::Contact& contact);
  bool LiesOnRoof() const;
  void UpdateTimers(float delta);
  void UpdateRoofTimer(float delta);
  void UpdateImmobileTimer(float delta);
  void UpdateRespawnButton(float delta);

  // CarCollisionResolverWalls.cpp
  enum class ContactPhase { Begin, Stay };
  struct WallImpact {
    float speed;            // m/s, between minImpact and maxImpact
    float directionChange;  // turn of the car's velocity as a share of a full reversal; at most 0.8
    float angleFactor;      // the same turn in right angles, from 0.05 to 1.5; determines the damage
    float speedFactor;      // squared change of the horizontal velocity in (20 m/s)²; above 1, a scrape is another crash
    float Severity() const { return std::max(angleFactor, speedFactor); }
  };
  void handleWallPhysicsResponse(const engine::Contact& contact, ContactPhase phase);
  void ScrapeWall(const WallImpact& impact);
  void CrashIntoWall(const WallImpact& impact, engine::Vector3 point);
  float GrindStrength(const WallImpact& impact) const;
  void WallGrind(float magnitude, engine::Vector3 impactPoint);  // shakes the camera and causes sparks
  void SteerOffWall(engine::Vector3 point);
  void UpdateWallCrashRate();
  void DampSpin();
  engine::Ref<CarCamera> CameraOfDriver() const;
  void handleGroundPhysicsResponse();  // when the car's body, not only its wheels, touches the ground
  bool HasSettled() const;
  float LandingStrength(float timeInAir) const;
  void ShowLanding();
  void ShakeOnLanding();

  // CarCollisionResolverHits.cpp
  //   approach: distance in m by which two cars come closer in 1/60 s, which is about 1 at 60 m/s
  //   strength: of the impact on a rival, from 0.1 to 1; see minImpact
  void HitCivilian(const engine::Contact& contact);
  void PlayRepeatedHit(const CivilianCar& civilian, float approach, float lastHitTime);
  void HitNewCivilian(CivilianCar& civilian, float approach);
  void ThrowCivilian(CivilianCar& civilian) const;
  void HitRival(const engine::Contact& contact);
  void BounceOff(engine::Vector3 point);
  void KnockBackRival(const DriftCar& other, float strength);
  void PushRival(const DriftCar& other, float impactSpeed);
  void SteerRivalAside(const DriftCar& other, float strength);
  void DamageRival(engine::Ref<DriftCar> other, float strength);
  void RetainMotion(const DriftCar& other, float strength);
  void ApplyImpactSpin(const DriftCar& other);
  void HitSmashable(const engine::Contact& contact);

  std::vector<engine::Ref<engine::RigidBody>> AttachedBodies() const;
  bool IsMuscle() const;

  engine::Ref<DriftCar> car;
  engine::Ref<DriftHandling> handling;
  engine::Ref<engine::RigidBody> carRB;
  std::unique_ptr<CarDamageProcessor> damageProcessor;
  std::unordered_map<engine::Ref<engine::RigidBody>, float> _originalRBMasses;

  // Times in s that count up
  float _initialSpawnBuffer = 0;          // driving time since the car was placed on the road
  float _airTimeCameraLandingBuffer = 0;  // time in the air; reset when the landing has shaken the camera
  float _sparksLandingBuffer = 0;         // time in the air; reset when the wheels touch the ground
  float _timeSinceLastWallCrash = 0;
  float _flippedScrapeTimer = 0;        // time for which the car has been sliding on its roof
  float _stuckBufferTimerImmobile = 0;  // standing against something, since the last respawn
  float _stuckBufferTimerVerySlow = 0;  // crawling along something, since the last respawn

  // Times in s that count down
  float _grindTime = 0;                   // from 1, since contact with a wall
  float _tdBumpSpeedLossBuffer = 0;       // time until a hit on a takedown target counts as a first hit again
  float _flippedScrapeBuffer = 0;         // time for which the car still counts as lying on its roof after the last contact
  float _stuckBufferInitialImmobile = 0;  // time for which the car still counts as stuck after a contact while standing
  float _stuckBufferInitialVerySlow = 0;  // time for which the car still counts as stuck after a contact while crawling
  // Time until the respawn button disappears; only counts down while the car drives normally.
  float _manualRespawnButtonHideBuffer = 0;

  float _averageWallCrashesPerMinute = 0;
};

}  // namespace KovraEngine
