#pragma once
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
// and breakable objects cost no speed. Also respawns stuck cars, and throws wrecks into the air.
//   CarCollisionResolver.cpp           set-up, choice of the response, wrecks
//   CarCollisionResolverWalls.cpp      walls
//   CarCollisionResolverLandings.cpp   landings after jumps
//   CarCollisionResolverObstacles.cpp  traffic and breakable objects
//   CarCollisionResolverRivals.cpp     rivals
//   CarCollisionResolverStuck.cpp      cars that are stuck or lie on their roof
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
  void Reset();  // called when the car respawns or is reused

  float GrindTime() const { return _grindTime; }  // 1 during contact with a wall, then counts down in seconds, also below 0
  float AverageWallCrashesPerMinute() const { return _averageWallCrashesPerMinute; }

  void RigidFlip(engine::Vector3 sourcePoint);  // throws a crashed car up, and away from this point
  void TakedownFlip();                          // after a takedown: throws the wrecked car away from the player

  void Declare(engine::Declaration& d) override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtContactStay(const engine::Contact& contact) override;
  void EachStep() override;
  void EachFrame() override;

 private:
  enum class ContactPhase { Begin, Stay };
  struct WallImpact;

  // The speed in m/s of impacts on walls and rivals is clamped to this range. The "strength" of an impact is its speed / maxImpact.
  static constexpr float minImpact = 5;
  static constexpr float maxImpact = 50;

  // CarCollisionResolver.cpp
  bool IsIgnored(const engine::Contact& contact) const;
  void EmitContactSparks(const engine::Contact& contact);
  bool IsMuscle() const;
  engine::Ref<CarCamera> CameraOnCar() const;     // null while the camera shows another car
  engine::Ref<CarCamera> CameraOfDriver() const;  // null unless a player is driving this car
  void RestoreVelocity();                         // undoes what the collision has done to the velocities
  void RetainSpin(float share);                   // undoes this share of what the collision has done to the angular velocity
  std::vector<engine::Ref<engine::RigidBody>> AttachedBodies() const;  // such as doors
  void SetRigidBodyMasses(float mass);                                 // of the attached bodies, in tonnes
  void ResetRigidBodyMasses();

  // CarCollisionResolverWalls.cpp
  void handleWallPhysicsResponse(const engine::Contact& contact, ContactPhase phase);
  WallImpact MeasureWallImpact(const engine::Contact& contact) const;
  void ScrapeWall(const WallImpact& impact, engine::Vector3 point);
  void CrashIntoWall(const WallImpact& impact, engine::Vector3 point);
  float GrindStrength(const WallImpact& impact) const;
  virtual void WallGrind(float magnitude, engine::Vector3 impactPoint);  // shakes the camera and causes sparks
  void SteerOffWall(engine::Vector3 point);
  void UpdateWallCrashRate();
  void DampSpin();

  // CarCollisionResolverLandings.cpp
  void handleGroundPhysicsResponse();  // when the car's body, not only its wheels, touches the ground
  void UpdateLandingTimes(float delta);
  void RespondToWheelContact();
  bool HasSettled() const;
  float LandingStrength(float timeInAir) const;
  void ShowLanding();
  void ShakeOnLanding();

  // CarCollisionResolverObstacles.cpp
  //   approach: distance in m by which two cars come closer in 1/60 s, which is 1 at 60 m/s
  void HitCivilian(const engine::Contact& contact);
  void PlayRepeatedHit(const CivilianCar& civilian, float approach, float lastHitTime);
  void HitNewCivilian(CivilianCar& civilian, float approach);
  void ThrowCivilian(CivilianCar& civilian) const;
  void SlowPlayerDown(const CivilianCar& civilian, float approach);
  void HitSmashable(const engine::Contact& contact);
  void ThrowSmashable(engine::RigidBody& body) const;
  void PushObstacle(const engine::Contact& contact);
  void PushCar(const engine::Component& other, engine::Ref<engine::RigidBody> body);
  void PushSmashable(const engine::Contact& contact);

  // CarCollisionResolverRivals.cpp
  //   strength: of the impact, from 0.1 to 1; see minImpact
  void HitRival(const engine::Contact& contact);
  void BounceOff(engine::Vector3 point);
  void RamRival(engine::Ref<DriftCar> rival, const engine::Contact& contact);
  void KnockBackRival(const DriftCar& rival, float strength);
  void PushRival(const DriftCar& rival, float impactSpeed);
  void SteerRivalAside(const DriftCar& rival, float strength);
  void DamageRival(engine::Ref<DriftCar> rival, float strength);
  void RetainMotion(const DriftCar& rival, float strength);
  void ApplyImpactSpin(const DriftCar& rival);

  // CarCollisionResolverStuck.cpp
  void NoteContactOfSlowCar();
  void NoteContactOfOverturnedCar();
  bool IsOverturned() const;
  void RespawnIfOverturned(float delta);
  void RespawnIfStuck(float delta);
  void UpdateRespawnButton(float delta);

  engine::Ref<DriftCar> car;
  engine::Ref<DriftHandling> handling;
  engine::Ref<engine::RigidBody> carRB;
  std::unique_ptr<CarDamageProcessor> damageProcessor;
  std::unordered_map<engine::Ref<engine::RigidBody>, float> _originalRBMasses;  // of the attached bodies

  // All times are in s.

  // walls and rivals
  float _grindTime = 0;               // see GrindTime
  float _timeSinceLastWallCrash = 0;  // counts up
  float _averageWallCrashesPerMinute = 0;
  float _tdBumpSpeedLossBuffer = 0;  // time left until a hit on a takedown target counts as a first hit again

  // landings
  float _initialSpawnBuffer = 0;          // driving time since the car was placed on the road
  float _airTimeCameraLandingBuffer = 0;  // time in the air; reset when the landing has shaken the camera
  float _sparksLandingBuffer = 0;         // time in the air; reset when the wheels touch the ground

  // overturned cars
  float _flippedScrapeBuffer = 0;  // time left for which the last contact of the overturned car counts
  float _flippedScrapeTimer = 0;   // time for which the car has been lying on its roof or side

  // stuck cars
  float _stuckBufferInitialImmobile = 0;  // time left for which the last contact of the standing car counts
  float _stuckBufferTimerImmobile = 0;    // total time for which contacts have blocked the car since its last respawn
  float _stuckBufferInitialVerySlow = 0;  // like _stuckBufferInitialImmobile, but for the player's car while it crawls
  float _stuckBufferTimerVerySlow = 0;    // like _stuckBufferTimerImmobile, but for the player's car while it crawls
  // Time for which the car has to drive fast until the respawn button disappears; negative once the button has been hidden
  float _manualRespawnButtonHideBuffer = 0;
};

}  // namespace KovraEngine
