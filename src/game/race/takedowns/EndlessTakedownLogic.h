#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/core/Scene.h"
#include "game/data/races/DEndlessTakedown.h"
#include "game/race/session/GameplayLogic.h"
#include "game/race/takedowns/EndlessTakedownCashProvider.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

class CarManager;
class GameEngine;
class GenericEventNode;
class TruckBossController;

namespace KovraEngine::Gameplay::EndlessTakedown {

class FuryMode;

// The endless takedown race. Standard targets keep appearing ahead. Special targets and boss trucks appear after a certain number
// of takedowns. Each takedown gives the player time, health and points, and damage to targets fills the car's fury meter.
// This component belongs to an object below the race controller, which calls it each frame.
//   EndlessTakedownLogic.cpp     set-up, rewards, fury mode
//   EndlessTakedownTargets.cpp   creates, moves and removes the targets
class EndlessTakedownLogic : public engine::Component, public IGameplayLogic, public IGameplayOpponentSpawner {
 public:
  using Car = engine::Ref<DriftCar>;
  static engine::Row<DEndlessTakedown> GetActiveEndlessTakedownMode();  // the settings of the current race; null without a race

  void Initialize() override;
  // Returns descriptions of the cars that may appear as targets, so that they can be loaded in advance.
  std::vector<KovraEngine::Vehicles::VehicleDescriptor> OpponentDescriptors(int playerPI) const;
  void SpawnOpponents() override;
  void UpdateLogic() override;
  void Shutdown() override;

  float m_SpawnFrequency = 5;                         // s between two checks whether a new target is needed
  float m_CullCheckFrequency = 1;                     // s between two checks whether a target has fallen behind
  float m_OpponentDespawnDistance = 200;              // distance in m from the player at which wrecks are removed
  float m_OpponentTeleportDistance = 100;             // distance in m behind the player from which on targets are moved ahead
  float m_OpponentTeleportAheadDistance = 300;        // distance in m ahead of the player at which targets appear and reappear
  float m_PlayerTakedownDamageCooldown = 1;           // s without damage after a takedown
  engine::Ref<TruckBossController> m_BossController;  // null: uses the controller on the same object

  void Declare(engine::Declaration& d) override;

 private:
  // ---- EndlessTakedownTargets.cpp

  // The settings of a type of target.
  struct TargetTypeSettings {
    const char* poolName;
    const std::vector<std::string>& opponentIds;  // the cars of the pool, in turn
    int takedownHits;
    float pointsMultiplier;  // has no effect yet: see TakedownOpponentData
    int maxActive;           // largest number of such targets at the same time
    int spareCars;           // further cars of the pool, since wrecks remain until the player is far away
    float bonusTime;         // s
    float healthRepair;      // % of the player's health
    int PoolSize() const { return std::max(maxActive + spareCars, int(opponentIds.size())); }
  };
  TargetTypeSettings SettingsOf(TakedownTargetType type) const;
  // Cars without a type count as standard targets.
  std::vector<Car>& ActiveTargets(TakedownTargetType type) {
    return mActiveTargets[type == TakedownTargetType::None ? TakedownTargetType::Standard : type];
  }
  bool HasRoomFor(TakedownTargetType type) { return int(ActiveTargets(type).size()) < SettingsOf(type).maxActive; }

  // Removes a wreck that is far away, and moves a target that the player has left behind to a place ahead.
  void UpdateOpponent(Car car, engine::Vector3 playerPosition, engine::Vector3 trackDirection);
  void UpdateDynamicSpawnPoint(float aheadDistance);
  struct SpawnOptions {
    bool dispatchHudEvent = false;  // announces a target that appears during the race
  };
  Car SpawnOpponent(TakedownTargetType targetType, float aheadDistance, SpawnOptions options);
  void SpawnOpponentIfRequired();
  void SetEvasion(DriftCar& car) const;  // determines how long and how strongly a new target evades the player
  void TeleportOpponentInFrontOfPlayer(DriftCar& car);
  void DespawnOpponent(Car car);

  // ---- EndlessTakedownLogic.cpp

  void ResetProgress();
  void InitializeFuryMode();
  float ComputeBonusTime(float baseTime) const;  // returns whole seconds

  void OnTakedown(const TakedownEvent& event);
  void CountTakedown(TakedownTargetType type);
  void RewardPlayer(const TargetTypeSettings& settings);
  void OnDamageInflicted(const DamageInflictedEvent& event);
  void OnFuryModeStarted();
  void OnFuryModeStopped();

  std::optional<EndlessTakedownCashProvider> mCashProvider;
  engine::Ref<GameEngine> mGame;
  engine::Ref<::CarManager> mCarManager;
  engine::Ref<FuryMode> mPlayerFuryMode;
  engine::Row<DEndlessTakedown> mTakedownMode;
  engine::Ref<GenericEventNode> mSpawnNode;  // moved to the place of each new target

  // ---- progress of the race: see ResetProgress
  std::unordered_map<TakedownTargetType, std::vector<Car>> mActiveTargets;  // not yet taken down

  int mSpawnCount = 0;             // targets that have appeared
  int mSpecialSpawnCountdown = 0;  // takedowns until the next special target can appear
  int mBossSpawnCountdown = 0;     // takedowns until the next boss can appear
  float mSpawnTimer = 0;           // s until the next check whether a new target is needed
  float mCullTimer = 0;            // s until the next check whether a target has fallen behind

  int mTotalScore = 0;             // points of all takedowns
  int mTakedownCount = 0;          // takedowns of all types of targets
  int mStandardTakedownCount = 0;  // takedowns of standard targets
  float mFirstTakedownTime = 0;    // s from the start of the race to the first takedown
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
