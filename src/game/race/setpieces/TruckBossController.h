#pragma once
#include <vector>
#include "core/Ranges.h"
#include "core/ValueBuffers.h"
#include "game/race/session/GameEvents.h"
#include "game/race/setpieces/TruckBossProjectile.h"

// Turns an opponent into a boss truck. The race, a spawner of the level or the endless takedown race chooses the opponent and calls
// Bind(). The truck is faster than the player's car and stays ahead of it. While the player is behind the truck, it throws volleys
// of bombs, one bomb after another.
//   TruckBossController.cpp       the truck and its position
//   TruckBossControllerBombs.cpp  its attacks
class TruckBossController : public engine::Component {
 public:
  // ---- the truck
  float m_AIParity = .15f;  // top speed and acceleration, from those of the player's car (0) to the best possible (1)
  // Places the truck ahead of the player: at the start, after a respawn, and when the player has left it far behind. Endless
  // takedown races place it themselves.
  bool m_ManagePosition = true;
  float m_AheadDistance = 200;  // m ahead of the player at which the truck is placed

  // ---- when it attacks
  float m_MinAttackDistance = 10;              // shortest distance in m to a player behind the truck at which a volley begins
  float m_MaxAttackDistance = 100;             // longest distance in m
  float m_InitialVolleyDelay = 3;              // s
  FloatRange m_VolleyFrequency{3, 5};          // in spite of its name, the time in s between volleys
  FloatRange m_ProjectilesPerVolley{3, 5};     // whole numbers; the maximum is exclusive, so 3 or 4
  FloatRange m_ProjectileInterval{.3f, .75f};  // s between the bombs of a volley

  // ---- where its bombs land; they roll on from there
  float m_PlayerAheadPredictionTime = 2;     // bombs are thrown towards the place where the player will be after this many s
  float m_MaxProjectileLaunchDistance = 20;  // greatest distance from the truck in m
  float m_DropProjectileDistance = 60;       // m; if the player is closer, bombs fall straight down behind the truck

  // ---- its bombs
  engine::Ref<KovraEngine::TruckBossProjectile> m_ProjectileTemplate;
  float m_ProjectileDetonationTime = 2;  // s from the throw to the explosion
  float m_ProjectileDamage = 50;         // percent
  float m_ProjectileDamageRadius = 10;   // m

  void Bind(engine::Ref<KovraEngine::DriftCar> car);  // makes this opponent the boss truck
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

  // ---- the truck
  bool IsTruckDead() const;  // taken down, or wrecked
  void MoveAhead(float distance);
  void MoveAheadIfLeftBehind();
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPlayerRespawned(engine::Vector3);
  void OnTruckCrashed(engine::Ref<KovraEngine::DriftCar> car);

  // ---- volleys
  void RestartAttack();
  void EndVolley();
  void Attack(float delta);
  void StartVolleyIfDue(float delta);
  bool IsPlayerInAttackZone() const;

  // ---- bombs
  engine::Vector3 ComputeThrow() const;
  engine::Vector3 ComputeTargetPosition() const;
  void FireProjectile();
  void OnProjectileDespawned(Projectile projectile);
  void DestroyProjectiles();

  engine::Ref<KovraEngine::DriftCar> mCar;
  engine::Ref<engine::SceneObject> mLaunchOrigin;                // on the truck; faces backwards
  KovraEngine::Vector3CircularBuffer mPlayerVelocityBuffer{10};  // m/s, in the last frames

  bool mActive = false;           // the truck attacks when the player is in reach
  int mProjectilesRemaining = 0;  // number of bombs left in the current volley; 0 between volleys
  float mVolleyTimer = 0;         // s until the next volley
  float mProjectileTimer = 0;     // s until the next bomb of the volley
  std::vector<Projectile> mActiveProjectiles;
};
