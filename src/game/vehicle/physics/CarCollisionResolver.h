#pragma once
#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>
#include "engine/physics/Contact.h"

namespace KovraEngine {

class CarDamageProcessor;
class CivilianCar;
class DriftCar;
class DriftHandling;

// Replaces the physics engine's response when a race car collides: walls are scraped, traffic is thrown aside, rivals are shoved,
// and breakable objects cost no speed. Also detects stuck cars and throws crashed ones about.
//   CarCollisionResolver.cpp       set-up, obstacles, stuck cars
//   CarCollisionResolverWalls.cpp  walls and landings
//   CarCollisionResolverHits.cpp   traffic, rivals, breakable objects, wrecks
class CarCollisionResolver : public engine::Component {
 public:
  // Can be changed for each car.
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
  float GrindTime() const { return _grindTime; }  // 1 during contact with a wall, then decreasing
  float AverageWallCrashesPerMinute() const { return _averageWallCrashesPerMinute; }
  virtual void WallGrind(float magnitude, engine::Vector3 impactPoint);
  void SetRigidBodyMasses(float mass);  // of attached bodies such as doors
  void ResetRigidBodyMasses();
  void RigidFlip(engine::Vector3 sourcePoint);  // after a crash
  void TakedownFlip();                          // after a takedown

  void Declare(engine::Declaration& d) override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtContactStay(const engine::Contact& contact) override;
  void EachStep() override;
  void EachFrame() override;

 private:
  enum class ContactPhase { Begin, Stay };
  bool IsIgnored(const engine::Contact& contact) const;

  // CarCollisionResolverWalls.cpp
  struct WallImpact {
    float speed;            // m/s, between minImpact and maxImpact
    float directionChange;  // of the velocity; 1 is a full reversal
    float angleFactor;      // the same change for damage; 1 is a right angle
    float speedChange;      // squared; above 1, a scrape is another crash
    float Strength() const { return std::max(angleFactor, speedChange); }
  };
  void handleWallPhysicsResponse(const engine::Contact& contact, ContactPhase phase);
  void ScrapeWall(const WallImpact& impact);
  void CrashIntoWall(const WallImpact& impact, engine::Vector3 point);
  void SteerOffWall(engine::Vector3 point);
  void UpdateWallCrashRate();
  void DampSpin();
  void handleGroundPhysicsResponse(const engine::Contact& contact);

  // CarCollisionResolverHits.cpp
  void HitCivilian(const engine::Contact& contact);
  void ThrowCivilian(CivilianCar& civilian) const;
  void HitRival(const engine::Contact& contact);
  // In the next three functions, force is the strength of the impact, from 0.1 to 1.
  void KnockBackRival(const DriftCar& other, float force);
  void ShoveRival(const engine::Contact& contact, engine::Ref<DriftCar> other, float force);
  void SteerRivalAside(const DriftCar& other, float force);
  void ApplyImpactSpin(const DriftCar& other);
  void HitSmashable(const engine::Contact& contact);

  // CarCollisionResolver.cpp
  void PushObstacle(const engine::Contact& contact);
  void RestoreVelocity();  // undoes the effect of the collision
  void UpdateStuckTimers(float delta);
  void UpdateCrawlingTimer(float delta);
  std::vector<engine::Ref<engine::RigidBody>> AttachedBodies() const;
  bool IsMuscle() const;

  engine::Ref<DriftCar> car;
  engine::Ref<DriftHandling> handling;
  engine::Ref<engine::RigidBody> carRB;
  std::unique_ptr<CarDamageProcessor> damageProcessor;
  std::unordered_map<engine::Ref<engine::RigidBody>, float> _originalRBMasses;

  // Times in s.
  float _tdBumpSpeedLossBuffer = 0;       // until a hit on a takedown target counts as a first one again
  float _airTimeCameraLandingBuffer = 0;  // s in the air, as counted for the camera's shake
  float _sparksLandingBuffer = 0;         // s in the air, as counted for sparks
  float _initialSpawnBuffer = 0;          // since the car was placed on the road
  float _grindTime = 0;                   // since contact with a wall, counted down from 1

  // For cars that lie on their roof, stand still or crawl.
  float _flippedScrapeBuffer = 0;            // s for which the last contact on the roof counts
  float _flippedScrapeTimer = 0;             // s spent on the roof
  float _stuckBufferInitialImmobile = 0;     // s for which the last contact while standing counts
  float _stuckBufferTimerImmobile = 0;       // s spent standing
  float _stuckBufferInitialVerySlow = 0;     // s for which the last contact while crawling counts
  float _stuckBufferTimerVerySlow = 0;       // s spent crawling
  float _manualRespawnButtonHideBuffer = 0;  // s of normal driving until the respawn button disappears
  float _timeSinceLastWallCrash = 0;         // s
  float _averageWallCrashesPerMinute = 0;
};

}  // namespace KovraEngine
