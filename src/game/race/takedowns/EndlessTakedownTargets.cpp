// The targets of endless takedown races: see EndlessTakedownLogic.h.
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;
using enum TakedownTargetType;

namespace KovraEngine::Gameplay::EndlessTakedown {

// The number of hits is the same in all modes; the other values come from the mode's row in the data sheet.
EndlessTakedownLogic::TargetTypeSettings EndlessTakedownLogic::SettingsOf(TakedownTargetType type) const {
  const DEndlessTakedown& mode = *mTakedownMode;
  if (type == Special)
    return {.poolName = "ETD_Special",
        .opponentIds = mode.specialOpponents,
        .takedownHits = 2,
        .pointsMultiplier = mode.pointsMultiplierSpecialTarget,
        .maxActive = mode.maxSpecialTargets,
        .spareCars = mode.maxSpecialTargets,
        .bonusTime = mode.bonusTimeSpecialTarget,
        .healthRepair = mode.healthRepairSpecialTarget};
  if (type == Boss)
    return {.poolName = "ETD_Boss",
        .opponentIds = mode.bossOpponents,
        .takedownHits = 5,
        .pointsMultiplier = mode.pointsMultiplierBossTarget,
        .maxActive = mode.maxBossTargets,
        .spareCars = 1,
        .bonusTime = mode.bonusTimeBossTarget,
        .healthRepair = mode.healthRepairBossTarget};
  const int maxStandardTargets = std::max(mode.maxStandardTargets, 1);
  return {.poolName = "ETD_Standard",
      .opponentIds = mode.standardOpponents,
      .takedownHits = 1,
      .pointsMultiplier = 0,
      .maxActive = maxStandardTargets,
      .spareCars = maxStandardTargets,
      .bonusTime = mode.bonusTimeStandardTarget,
      .healthRepair = mode.healthRepairStandardTarget};
}

// Describes the cars with which SpawnOpponents will fill the pools.
std::vector<Vehicles::VehicleDescriptor> EndlessTakedownLogic::OpponentDescriptors(int playerPI) const {
  std::vector<Vehicles::VehicleDescriptor> descriptors;
  const int seed = mGame->Level()->trackManager->MasterSeed();
  for (const TakedownTargetType type : {Standard, Special, Boss}) {
    const TargetTypeSettings settings = SettingsOf(type);
    if (settings.opponentIds.empty()) continue;
    for (int i = 0; i < settings.PoolSize(); ++i) {
      const std::string& id = settings.opponentIds[size_t(i) % settings.opponentIds.size()];
      const Row<DOpponent> opponent = Data_Gameplay::Opponent().Item(id).Get();
      if (opponent) descriptors.push_back(RaceOpponent::BuildPooledOpponent(opponent, i, playerPI, seed)->VehicleDescriptor());
    }
  }
  return descriptors;
}

// Fills the pools of all types of targets, places the first standard targets on the road, and prepares the player's fury mode.
void EndlessTakedownLogic::SpawnOpponents() {
  const int playerPI = GameEngine::PlayerCar()->PI();
  for (const TakedownTargetType type : {Standard, Special, Boss}) {
    const TargetTypeSettings settings = SettingsOf(type);
    mCarManager->AddRivalCarsToPool(
        settings.poolName, mGame->aiCar, {.count = settings.PoolSize(), .opponentIds = settings.opponentIds, .playerPI = playerPI});
  }

  constexpr float firstDistance = 100;  // m ahead of the player
  constexpr int defaultSpacing = 50;    // m
  // Distances in m from firstDistance to the targets. Repeated if there are more targets than distances.
  const std::vector<int>& headStarts = GameEngine::currentRace->aiHeadStart;
  for (int i = 0; i < SettingsOf(Standard).maxActive; ++i) {
    const int headStart = headStarts.empty() ? defaultSpacing * i : headStarts[i % headStarts.size()];
    SpawnOpponent(Standard, firstDistance + float(headStart), {});
  }

  InitializeFuryMode();  // here, since the player's car doesn't exist yet in Initialize
}

void EndlessTakedownLogic::UpdateOpponent(Car car, Vector3 playerPosition, Vector3 trackDirection) {
  const Vector3 toPlayer = playerPosition - engine::PositionOf(*car);
  const float distance = engine::Magnitude(toPlayer);
  const bool isWreck = car->DidGetTakenDown || car->DidCrash;
  if (isWreck) {
    if (distance > m_OpponentDespawnDistance) DespawnOpponent(car);
    return;
  }
  if (car->DidFallThroughLevel) return TeleportOpponentInFrontOfPlayer(*car);

  const bool isLeftBehind = distance > m_OpponentTeleportDistance && engine::Dot(toPlayer, trackDirection) > 0;
  const bool isCheckDue = mCullTimer <= 0;
  if (!isCheckDue || !isLeftBehind) return;
  TeleportOpponentInFrontOfPlayer(*car);
  mCullTimer = m_CullCheckFrequency;  // ends the check for the other cars: targets reappear one by one, not in a bunch
}

// Places the spawn point ahead of the player: beside the driving line, left and right in turn for new targets.
void EndlessTakedownLogic::UpdateDynamicSpawnPoint(float aheadDistance) {
  constexpr float sideOffset = 5;  // m
  engine::Transform& spawn = *mSpawnNode->object->Transform();
  AISteering::AheadPointData aheadPoint;
  const bool hasRoadAhead = GameEngine::PlayerCar()->Navigator()->TryFindPointAheadOnSteeringPath(aheadDistance, aheadPoint);
  // Without a road ahead, targets wait at the track's origin, until UpdateOpponent finds them far behind and moves them ahead.
  if (!hasRoadAhead) return spawn.SetPositionAndRotation(engine::Vector3Zero, /*rotation=*/{1, 0, 0, 0});

  const Vector3 lateralOffset = engine::Cross(aheadPoint.Forward, engine::Vector3Up) * (mSpawnCount % 2 ? sideOffset : -sideOffset);
  spawn.SetPositionAndRotation(aheadPoint.Position + lateralOffset, engine::LookRotation(aheadPoint.Forward));
}

EndlessTakedownLogic::Car EndlessTakedownLogic::SpawnOpponent(
    TakedownTargetType targetType, float aheadDistance, SpawnOptions options) {
  UpdateDynamicSpawnPoint(aheadDistance);  // moves mSpawnNode
  const TargetTypeSettings settings = SettingsOf(targetType);
  const Car car = mCarManager->SpawnPooledRivalCar(settings.poolName, mSpawnNode->object->Transform(), /*headStart=*/0);
  if (!car) return nullptr;

  car->SetupAsTakedownTarget();
  // Makes each target stronger than the previous target, except for bosses: in these races, SetOpponentStats expects the number of
  // targets so far instead of a PI.
  const int targetsSoFar = targetType == Boss ? 0 : mSpawnCount;
  car->SetOpponentStats(targetsSoFar, settings.takedownHits, car->carUpgradeData);

  Ref<TakedownOpponentData> targetData = car->object->Get<TakedownOpponentData>();
  if (!targetData) targetData = car->object->Add<TakedownOpponentData>();
  targetData->Reset();
  targetData->TargetType = targetType;
  targetData->PointsMultiplier = settings.pointsMultiplier;
  if (targetType != Boss) SetEvasion(*car);
  else if (m_BossController) m_BossController->Bind(car);

  ActiveTargets(targetType).push_back(car);
  if (options.dispatchHudEvent) mGame->SendHUDEvent({.eventType = HUD_EVENT_TYPE::racerSpawned, .eventObject = car});
  ++mSpawnCount;
  return car;
}

void EndlessTakedownLogic::SetEvasion(DriftCar& car) const {
  constexpr float evasionStrength = .35f;
  constexpr float maxFirstEvasion = 10;  // s, until the first takedown
  // After the first takedown, new targets evade the player for 1.5 times the bonus time of a standard target.
  constexpr float evasionPerBonus = 1.5f;

  const float bonusTime = mTakedownMode->bonusTimeStandardTarget;
  const float evasionTime = mTakedownCount > 0 ? bonusTime * evasionPerBonus : std::min(maxFirstEvasion, bonusTime);
  car.takedownEvasionStrength = evasionStrength;
  car.takedownEvasionTimer = std::max(mTakedownMode->bonusTimeMin, evasionTime);
}

// Adds at most one target. A boss that is due takes precedence over special targets, and special targets over standard targets.
void EndlessTakedownLogic::SpawnOpponentIfRequired() {
  const auto spawn = [this](TakedownTargetType type) {
    SpawnOpponent(type, m_OpponentTeleportAheadDistance, {.dispatchHudEvent = true});
  };
  if (mBossSpawnCountdown < 1 && HasRoomFor(Boss)) {
    spawn(Boss);
    mBossSpawnCountdown = mTakedownMode->bossTargetFrequency;
  } else if (mSpecialSpawnCountdown < 1 && HasRoomFor(Special)) {
    spawn(Special);
    mSpecialSpawnCountdown = mTakedownMode->specialTargetFrequency;
  } else if (HasRoomFor(Standard)) {
    spawn(Standard);
  }
}

void EndlessTakedownLogic::TeleportOpponentInFrontOfPlayer(DriftCar& car) {
  UpdateDynamicSpawnPoint(m_OpponentTeleportAheadDistance);
  const engine::Transform& spawn = *mSpawnNode->object->Transform();
  car.TDLogic->ReappearAt(spawn.Position(), spawn.Rotation());
}

void EndlessTakedownLogic::DespawnOpponent(Car car) {
  const Ref<TakedownOpponentData> targetData = car->object->Get<TakedownOpponentData>();
  std::erase(ActiveTargets(targetData ? targetData->TargetType : Standard), car);
  mCarManager->DespawnPooledRivalCar(car);
  mGame->SendHUDEvent({.eventType = HUD_EVENT_TYPE::racerDespawned, .eventObject = car});
}

}  // namespace KovraEngine::Gameplay::EndlessTakedown
