#pragma once
#include "engine/core/Scene.h"
#include "game/data/races/DEndlessTakedown.h"
#include "game/race/session/GameplayLogic.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

class CarManager;
class ChallengeInfo;
class GameEngine;
class GenericEventNode;
class TruckBossController;

namespace KovraEngine::Gameplay::EndlessTakedown {

class FuryMode;

// What takedowns pay in the events that pay for them: each further one of a kind the next amount of its list.
class EndlessTakedownCashProvider final : public ITakedownEventCashProvider {
 public:
  EndlessTakedownCashProvider();
  bool CanEarnCash() const override;
  int GetBaseValue(TakedownTargetType targetType) const override;
  float GetCashMultiplier(const DTakedown& styleType) const override { return CanEarnCash() ? styleType.cashMultiplier : 0; }

 private:
  engine::Row<DEndlessTakedown> mTakedownMode;
  engine::Shared<ChallengeInfo> mChallengeInfo;  // none in other events
  bool mIsChainEvent = false;
};

// The endless takedown race: targets keep coming from ahead, standard ones always, special ones and boss trucks after so many
// takedowns. Each gives the player time, health and points, and damage fills the car's fury meter. Lies below the race controller,
// which drives it.
class EndlessTakedownLogic : public engine::Component, public IGameplayLogic, public IGameplayOpponentSpawner {
 public:
  using Car = engine::Ref<DriftCar>;
  static engine::Row<DEndlessTakedown> GetActiveEndlessTakedownMode();

  void Initialize() override;
  std::vector<KovraEngine::Vehicles::VehicleDescriptor> Looks(int playerPI) const;  // of the cars that it will spawn
  void SpawnOpponents() override;
  void UpdateLogic() override;
  void Shutdown() override;

  float m_SpawnFrequency = 5, m_CullCheckFrequency = 1;  // s between checks
  float m_OpponentDespawnDistance = 200;                 // m from the player, beyond which a wreck goes
  float m_OpponentTeleportDistance = 100;                // m behind the player, beyond which a target is brought forward
  float m_OpponentTeleportAheadDistance = 300;           // m ahead, to where
  float m_PlayerTakedownDamageCooldown = 1;              // s without damage after a takedown
  engine::Ref<TruckBossController> m_BossController;     // none: the one beside this

  void Declare(engine::Declaration& d) override;

 private:
  // What the kinds of target differ in.
  struct Kind {
    const char* pool;
    int takedownHits;
    float pointsMultiplier;
    int maximum;                    // at a time
    float bonusTime, healthRepair;  // s
  };
  Kind Of(TakedownTargetType type) const;
  std::vector<Car>& Active(TakedownTargetType type) {
    return mActiveTargets[type == TakedownTargetType::None ? TakedownTargetType::Standard : type];
  }
  bool HasRoomFor(TakedownTargetType type) { return int(Active(type).size()) < Of(type).maximum; }

  void InitializeFuryMode();
  void UpdateDynamicSpawnPoint(float aheadDistance);
  Car SpawnOpponent(TakedownTargetType targetType, float aheadDistance, bool dispatchHudEvent);
  void SpawnOpponentIfRequired();
  void SetEvasion(DriftCar& car) const;
  void TeleportOpponentInFrontOfPlayer(DriftCar& car);
  void DespawnOpponent(Car car);
  float ComputeBonusTime(float baseTime) const;  // s, whole ones

  void OnTakedown(const TakedownEvent& event);
  void OnDamageInflicted(const DamageInflictedEvent& event);
  void OnFuryModeStarted();
  void OnFuryModeStopped();

  std::unordered_map<TakedownTargetType, std::vector<Car>> mActiveTargets;  // not yet taken down
  std::unordered_map<TakedownTargetType, int> mTakedowns;
  std::optional<EndlessTakedownCashProvider> mCashProvider;
  engine::Ref<GameEngine> mGame;
  engine::Ref<::CarManager> mCarManager;
  engine::Ref<FuryMode> mPlayerFuryMode;
  engine::Row<DEndlessTakedown> mTakedownMode;
  engine::Ref<GenericEventNode> mSpawnNode;
  int mSpawnCount = 0, mTotalScore = 0, mTakedownCount = 0;
  int mSpecialSpawnCountdown = 0, mBossSpawnCountdown = 0;        // takedowns until the next may come
  float mSpawnTimer = 0, mCullTimer = 0, mFirstTakedownTime = 0;  // s
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
