#pragma once
#include "game/race/session/GameEvents.h"
#include "game/race/setpieces/BlackHawk.h"

namespace engine {
class ParticleSystem;
class TrailRenderer;
}  // namespace engine

namespace KovraEngine {

class BlackHawkMissileOld;
class ScriptedSequence;

// A second helicopter, just for show. It flies far ahead of the player, turns towards the player now and then, and fires missiles
// that follow the road and cause no damage.
class BlackHawkOld : public engine::Component {
 public:
  ENUM_IN_CLASS(BLACKHAWK_PHASE, TrackingPlayer, AttackingPlayer, ExitScene, Test)
  engine::Ref<engine::Transform> proxyTargetPoint_test;  // for tests: it flies there instead, even without a race
  engine::Ref<BlackHawkMissileOld> missileTemplate;
  engine::Ref<engine::Transform> missileExit;
  engine::Ref<engine::Transform> rotorMain;
  engine::Ref<engine::Transform> rotorTail;
  engine::Ref<engine::ParticleSystem> launchSmoke;
  engine::Ref<BlackHawkMissileLaunchEffect> launchFlare;
  engine::Ref<ScriptedSequence> attackSequence;  // shown when it fires; null: the player's view stays
  float distanceAheadOfPlayer = 220;             // m; below 0: behind the player
  float missileLockLeadDistance = 67;            // m ahead of the player at which missiles aim
  float missileLockSeekStrenth = 1;              // how fast missiles follow the movement of this point
  bool autoFire = true;

  void ExitScene();  // the helicopter disappears at the next respawn
  engine::Ref<BlackHawkMissileOld> ManualFire(engine::Vector3 target);
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;
  void EachFrame() override;

  // ---- not called by the game yet
  BLACKHAWK_PHASE Phase() const { return _currentPhase; }

 private:
  void OnPlayerRespawned(engine::Vector3 position);
  void SetPhase(BLACKHAWK_PHASE to) {
    _currentPhase = to;
    _phaseTimer = 0;
  }
  void UpdatePhase(float dt);
  engine::Vector3 GetLookAheadPoint(float swayAmount) const;  // the point at which it looks while flying
  void Sway(float dt);
  void StayAhead(float dt);
  void FlyTo(engine::Vector3 target, float height, float dt);
  void Attack();
  float HoverHeight() const;
  engine::Ref<BlackHawkMissileOld> Fire(engine::Vector3 target, float leadDistance);

  BLACKHAWK_PHASE _currentPhase = BLACKHAWK_PHASE::TrackingPlayer;
  float _phaseTimer = 0;        // s
  float _attackTimer = 0;       // s
  bool _attackPrepped = false;  // the missile of the current attack hasn't been fired yet
  bool _firstMissile = true;
  bool _canPlayLoopAudio = false;

  float _advancementSin = 0;     // phase of the variation of its distance
  float _swayTimer = 0;          // s
  float _swayDuration = 1;       // s
  engine::Vector3 _swayFrom{0};  // m
  engine::Vector3 _swayTo{0};    // m
  engine::Vector3 _sway{0};      // m

  engine::Vector3 _directionalVel{0, 0, 1};  // direction of flight
  engine::Vector3 _smoothedVelocity{0};      // m/s
  engine::Vector3 _lookTarget{0};            // point towards which its nose turns
  float _lateralSpeed = 180;                 // m/s
  float _idealHoverHeightEased = 25;         // m
};

// Follows a point ahead of the player, dives towards the road, and disappears there with a shake of the camera.
class BlackHawkMissileOld : public engine::Component {
 public:
  engine::Vector3 targetPoint{0};
  bool IsHeatSeeking = true;  // the target point moves with the player
  bool AutoExplodeWhenNearTargetPoint = false;
  float leadDistance = 67;   // m ahead of the player at which it aims
  float seekerStrength = 1;  // how fast it follows the movement of this point
  float shakemultiplier = 1;
  engine::Ref<engine::TrailRenderer> missileTrail;
  void SetSpeed(float to) { _speed = to; }  // m/s
  void Explode();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  float _speed = 62;                               // m/s
  float _armedTimer = 0;                           // s
  float _trailTimer = 0;                           // s
  engine::Vector3 _latentPlayerVelocityNormal{0};  // the player's driving direction, eased
};

// For a trigger volume: when the player enters it, the helicopter fires one missile at a certain position.
class BlackhawkMissileEventTrigger : public engine::Component {
 public:
  ENUM_IN_CLASS(MISSILE_ORIGIN, blackhawk, behindCamera, aboveTargetPoint, transform)
  engine::Ref<engine::Transform> targetTransform;  // at which the missile is fired
  engine::Ref<engine::Transform> originTransform;  // for MISSILE_ORIGIN::transform
  MISSILE_ORIGIN missileOrigin = MISSILE_ORIGIN::blackhawk;
  float missileOriginHeight = 50;  // m above the target
  float missileSpeed = 75;         // m/s
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 private:
  bool _didtrigger = false;
};

// Creates an enemy in the first frame of a level.
class EnemySpawner : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> template_;
  bool blackHawkBehindPlayer = false;
  bool blackHawkAutofire = true;

  // For a BlackHawkOld: its distance to the player, and the aim of its missiles.
  float hoverDistanceFromPlayer = 220;
  float missileForwardTargetDistance = 67;
  float missileSeekStrength = 1;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

}  // namespace KovraEngine
