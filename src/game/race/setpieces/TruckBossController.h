#pragma once
#include <string>
#include <vector>
#include "core/Ranges.h"
#include "core/ValueBuffers.h"
#include "game/race/session/GameEvents.h"
#include "game/race/setpieces/TruckBossProjectile.h"

// Controls a boss truck: one of the opponents, which the race, a spawner in a level or the endless takedown race assigns to it.
// Gives the truck better stats than the player's car, places it ahead of the player, and throws several bombs at once when the
// player is close behind.
class TruckBossController : public engine::Component {
 public:
  bool m_ManagePosition = true;  // places the truck ahead of the player, initially and after a respawn
  float m_AIParity = .15f;       // how far its stats lie between the player's (0) and the best possible (1); see AIParityValue
  float m_AheadDistance = 200;   // m from the player at which the truck is placed
  engine::Ref<KovraEngine::TruckBossProjectile> m_ProjectileTemplate;
  float m_DropProjectileDistance = 60;         // m; if the player is closer, bombs are simply dropped
  float m_MinAttackDistance = 10;              // m from the truck to the player from which on it attacks
  float m_MaxAttackDistance = 100;             // m from the truck to the player up to which it attacks
  float m_PlayerAheadPredictionTime = 2;       // bombs are aimed at the place where the player will be after this many s
  float m_MaxProjectileLaunchDistance = 20;    // m from the truck at which bombs land at most
  float m_InitialVolleyDelay = 3;              // s
  FloatRange m_VolleyFrequency{3, 5};          // s between volleys
  FloatRange m_ProjectilesPerVolley{3, 5};     // whole numbers; the maximum is exclusive, so 3 or 4
  FloatRange m_ProjectileInterval{.3f, .75f};  // s
  float m_ProjectileDetonationTime = 2;        // s from the throw to the explosion
  float m_ProjectileDamage = 50;               // percent
  float m_ProjectileDamageRadius = 10;         // m

  void Bind(engine::Ref<KovraEngine::DriftCar> car);  // gives it the opponent that it controls
  void Unbind();                                      // bombs in flight continue
  engine::Ref<KovraEngine::DriftCar> Car() const { return mCar; }
  void SetManagePosition(bool to) { m_ManagePosition = to; }
  int ProjectileCount() const { return int(mActiveProjectiles.size()); }
  // Creates the object behind the truck's tail at which its projectiles start.
  static engine::Ref<engine::SceneObject> CreateLaunchOrigin(const KovraEngine::DriftCar& truck);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  bool ManagePosition() const { return m_ManagePosition; }

 private:
  using Projectile = engine::Ref<KovraEngine::Gameplay::FormationAttackProjectile>;
  static constexpr const char* launchOriginName = "ProjectileLaunchOrigin";
  bool IsTruckDead() const;  // taken down, or wrecked
  void MoveAhead(float distance);
  void MoveAheadIfPassed();
  void RestartAttack();
  void WaitForVolley();
  void Attack(float delta);
  void StartVolleyIfDue(float delta);
  bool IsPlayerInAttackZone() const;
  engine::Vector3 ComputeTargetPosition() const;
  void FireProjectile();
  void DestroyProjectiles();
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPlayerRespawned(engine::Vector3);
  void OnTruckCrashed(engine::Ref<KovraEngine::DriftCar> car);
  void OnProjectileDespawned(Projectile projectile);

  std::vector<Projectile> mActiveProjectiles;
  KovraEngine::Vector3CircularBuffer mPlayerVelocityBuffer{10};  // m/s
  engine::Ref<KovraEngine::DriftCar> mCar;
  engine::Ref<engine::SceneObject> mLaunchOrigin;  // point on the truck from which bombs are launched; faces backwards
  int mProjectilesRemaining = 0;                   // number of bombs left in the current volley
  float mVolleyTimer = 0;                          // s
  float mProjectileTimer = 0;                      // s
  bool mActive = false;                            // true while the truck may attack
};
