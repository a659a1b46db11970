#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace engine {
class ParticleSystem;
}

namespace KovraEngine {

class BlackHawkMissileLaunchEffect;
class BlackHawkMissileOld;
class ScriptedSequence;

// A helicopter just for show; BlackHawk is the one that hunts the player. It flies far ahead of the player, turns towards the
// player now and then, and fires missiles that follow the road and cause no damage. AddHarmlessHelicopter puts it into a level.
class BlackHawkOld : public engine::Component {
 public:
  // TrackingPlayer: flies ahead of the player. AttackingPlayer: also turns towards the player, and fires a missile. ExitScene:
  // flies ahead, and disappears at the next respawn. Test: flies to proxyTargetPoint_test.
  ENUM_IN_CLASS(BLACKHAWK_PHASE, TrackingPlayer, AttackingPlayer, ExitScene, Test)
  engine::Ref<BlackHawkMissileOld> missileTemplate;
  engine::Ref<engine::Transform> missileExit;  // where missiles start
  engine::Ref<engine::Transform> rotorMain;
  engine::Ref<engine::Transform> rotorTail;
  engine::Ref<engine::ParticleSystem> launchSmoke;
  engine::Ref<BlackHawkMissileLaunchEffect> launchFlare;
  engine::Ref<ScriptedSequence> attackSequence;  // shown when it fires; null: the player's view stays
  float distanceAheadOfPlayer = 220;             // m; below 0: behind the player
  float missileLockLeadDistance = 67;            // distance in m ahead of the player at which missiles aim
  float missileLockSeekStrenth = 1;              // how fast missiles turn towards the point at which they aim; 1: the normal rate
  bool autoFire = true;

  // Fires at this position immediately, and returns the missile. For BlackhawkMissileEventTrigger.
  engine::Ref<BlackHawkMissileOld> ManualFire(engine::Vector3 target);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;

  // ---- not used by levels yet
  engine::Ref<engine::Transform> proxyTargetPoint_test;  // for tests: the helicopter flies to this point, even without a race
  void ExitScene();                                      // the helicopter disappears at the next respawn
  BLACKHAWK_PHASE Phase() const { return _currentPhase; }

 private:
  void OnPlayerRespawned(engine::Vector3 position);
  void SetPhase(BLACKHAWK_PHASE to) {
    _currentPhase = to;
    _phaseTimer = 0;
  }
  void StartLoopSound();
  void TrackPlayer(float dt);
  void Attack(float dt);
  void FlyToTestTarget(float dt);

  void StayAhead(float dt);
  void FlyTo(engine::Vector3 target, float height, float dt);
  void Sway(float dt);
  void TurnToLookTarget();
  engine::Vector3 GetLookAheadPoint() const;  // the point at which it looks while flying
  float HoverHeight() const;

  bool CanHitPlayer() const;
  void FireAhead();
  engine::Ref<BlackHawkMissileOld> Fire(engine::Vector3 target, float leadDistance);

  BLACKHAWK_PHASE _currentPhase = BLACKHAWK_PHASE::TrackingPlayer;
  float _phaseTimer = 0;        // s since the phase began; slowed down by slow motion
  float _attackTimer = 0;       // s of real time since the attack began, so that slow motion doesn't delay the missile
  bool _attackPrepped = false;  // true from the start of an attack until its missile is fired
  bool _firstMissile = true;
  bool _canPlayLoopAudio = false;  // true once the intro of the race has begun

  float _advancementSin = 0;     // phase in radians of the wave by which the distance to the player varies
  float _swayTimer = 0;          // s
  float _swayDuration = 1;       // s
  engine::Vector3 _swayFrom{0};  // m
  engine::Vector3 _swayTo{0};    // m
  engine::Vector3 _sway{0};      // m

  engine::Vector3 _directionalVel{0, 0, 1};  // direction of flight, with a length of 1
  engine::Vector3 _smoothedVelocity{0};      // m/s
  float _forwardSpeed = 180;                 // m/s
  float _idealHoverHeightEased = 25;         // m, in world space; follows HoverHeight() gradually
  engine::Vector3 _lookTarget{0};            // point towards which its nose turns
};

}  // namespace KovraEngine
