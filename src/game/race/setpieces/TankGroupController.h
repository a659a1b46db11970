#pragma once
#include <vector>
#include "core/MonoSingleton.h"
#include "core/Ranges.h"
#include "core/ValueBuffers.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {

class TankTurretBase;

// Decides which of the race's tanks fires, and when. Only one tank fires at a time. Near tanks are more likely to be chosen, and
// the tank that fired last is less likely.
class TankGroupController : public MonoSingleton<TankGroupController> {
 public:
  float m_InitialWaitPeriod = 3;      // no tank attacks for this many s after the race has started or the player has respawned
  FloatRange m_AttackCooldown{1, 3};  // pause in s before each attack
  float m_MaxAttackRange = 300;       // m
  float m_MinAttackRange = 6;         // m

  void Register(engine::Ref<TankTurretBase> turret) { mActiveTurrets.push_back(turret); }
  void Deregister(engine::Ref<TankTurretBase> turret);
  engine::Vector3 PlayerAverageVelocity() const { return mPlayerVelocityBuffer.Average(); }  // m/s, over the last frames

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not called by the game yet
  engine::Ref<TankTurretBase> AttackingTurret() const { return mAttackingTurret; }

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPlayerRespawned(engine::Vector3);

  // ---- the course of an attack
  void PrepareAttack();  // chooses the next tank
  void UpdateAttack();   // starts the attack after its pause, and ends it when the tank has fired
  void EndAttack();      // also cancels an attack that hasn't started yet

  // ---- the choice of a tank
  engine::Ref<TankTurretBase> ChooseTurret() const;
  float Score(const TankTurretBase& turret) const;

  std::vector<engine::Ref<TankTurretBase>> mActiveTurrets;
  Vector3CircularBuffer mPlayerVelocityBuffer{10};
  bool mRunning = false;        // from the start of the race to its end
  float mInitialWaitTimer = 0;  // s until tanks may attack

  engine::Ref<TankTurretBase> mAttackingTurret;      // chosen for the current attack; null between attacks
  float mAttackCooldownTimer = 0;                    // s until the current attack starts
  bool mAttackStarted = false;                       // true once the current attack has started
  engine::Ref<TankTurretBase> mPrevAttackingTurret;  // the last choice; during an attack, the attacking tank
};

}  // namespace KovraEngine
