#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/gameplay/RampageCarTypeDepletion.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::SceneObject, engine::Vector3;
using enum TakedownTargetType;

namespace KovraEngine::Gameplay::EndlessTakedown {

REGISTER(EndlessTakedownLogic);

void EndlessTakedownLogic::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SpawnFrequency);
  FIELD(m_CullCheckFrequency);
  FIELD(m_OpponentDespawnDistance);
  FIELD(m_OpponentTeleportDistance);
  FIELD(m_OpponentTeleportAheadDistance);
  FIELD(m_PlayerTakedownDamageCooldown);
  OPTIONAL(m_BossController);
}

// The races of leaderboard events don't specify a mode, and use the default.
engine::Row<DEndlessTakedown> EndlessTakedownLogic::GetActiveEndlessTakedownMode() {
  const Row<DRace> race = GameEngine::currentRace;
  if (!race) return nullptr;
  if (race->endlessTakedownMode) return race->endlessTakedownMode;
  return Data_Gameplay::EndlessTakedown().Default();
}

EndlessTakedownLogic::TargetTypeSettings EndlessTakedownLogic::SettingsOf(TakedownTargetType type) const {
  const DEndlessTakedown& mode = *mTakedownMode;
  if (type == Special)
    return {.poolName = "ETD_Special",
        .takedownHits = 2,
        .pointsMultiplier = mode.pointsMultiplierSpecialTarget,
        .maxActive = mode.maxSpecialTargets,
        .bonusTime = mode.bonusTimeSpecialTarget,
        .healthRepair = mode.healthRepairSpecialTarget};
  if (type == Boss)
    return {.poolName = "ETD_Boss",
        .takedownHits = 5,
        .pointsMultiplier = mode.pointsMultiplierBossTarget,
        .maxActive = mode.maxBossTargets,
        .bonusTime = mode.bonusTimeBossTarget,
        .healthRepair = mode.healthRepairBossTarget};
  return {.poolName = "ETD_Standard",
      .takedownHits = 1,
      .maxActive = std::max(mode.maxStandardTargets, 1),
      .bonusTime = mode.bonusTimeStandardTarget,
      .healthRepair = mode.healthRepairStandardTarget};
}

void EndlessTakedownLogic::Initialize() {
  if (!m_BossController) m_BossController = object->Get<TruckBossController>();
  if (m_BossController) m_BossController->SetManagePosition(false);
  if (!mSpawnNode) mSpawnNode = SceneObject::Create("endlesstakedown_spawn", object)->Add<GenericEventNode>();
  mTakedownMode = GetActiveEndlessTakedownMode();
  mGame = GameEngine::Instance();
  mCarManager = mGame->CarManager();
  ::TakedownEventManager& takedowns = *mGame->TakedownEventManager();
  takedowns.CashProvider = &mCashProvider.emplace();
  takedowns.OnTakedown.Remove<&EndlessTakedownLogic::OnTakedown>(this);
  takedowns.OnTakedown.Add<&EndlessTakedownLogic::OnTakedown>(this);
  takedowns.OnDamageInflicted.Remove<&EndlessTakedownLogic::OnDamageInflicted>(this);
  takedowns.OnDamageInflicted.Add<&EndlessTakedownLogic::OnDamageInflicted>(this);
  LevelGoalCheck::EndlessTakedownScores = takedowns.Scores();
  LevelGoalCheck::EndlessTakedownScore = 0;

  mActiveTargets.clear();
  mTakedowns.clear();
  mSpawnCount = mTotalScore = mTakedownCount = 0;
  mFirstTakedownTime = 0;
  mSpawnTimer = m_SpawnFrequency;
  mCullTimer = m_CullCheckFrequency;
  mSpecialSpawnCountdown = mTakedownMode->specialTargetFrequency;
  mBossSpawnCountdown = mTakedownMode->bossTargetFrequency;
}

void EndlessTakedownLogic::Shutdown() {
  if (!mGame) return;
  ::TakedownEventManager& takedowns = *mGame->TakedownEventManager();
  takedowns.CashProvider = nullptr;
  takedowns.OnTakedown.Remove<&EndlessTakedownLogic::OnTakedown>(this);
  takedowns.OnDamageInflicted.Remove<&EndlessTakedownLogic::OnDamageInflicted>(this);
}

void EndlessTakedownLogic::UpdateLogic() {
  const Car player = GameEngine::PlayerCar();
  if (!player) return;
  mSpawnTimer -= Timers::GameDT();
  mCullTimer -= Timers::GameDT();

  const Vector3 playerPosition = engine::PositionOf(*player);
  const Vector3 trackDirection = player->GetPlanarTrackForward();
  const auto cars = mCarManager->GetAllCarsNonAlloc();  // a copy, since cars may be removed
  for (auto car = cars.rbegin(); car != cars.rend(); ++car)
    if (*car && *car != player) UpdateOpponent(*car, playerPosition, trackDirection);
  if (mCullTimer <= 0) mCullTimer = m_CullCheckFrequency;

  if (mSpawnTimer > 0) return;
  SpawnOpponentIfRequired();
  mSpawnTimer = m_SpawnFrequency;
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
  if (mCullTimer > 0 || !isLeftBehind) return;
  TeleportOpponentInFrontOfPlayer(*car);
  mCullTimer = m_CullCheckFrequency;  // only one per check, so that targets don't reappear in a bunch
}

// ---- creating and removing targets

std::vector<Vehicles::VehicleDescriptor> EndlessTakedownLogic::OpponentDescriptors(int playerPI) const {
  std::vector<Vehicles::VehicleDescriptor> descriptors;
  const int seed = mGame->Level()->trackManager->MasterSeed();
  for (auto* opponents : {&mTakedownMode->standardOpponents, &mTakedownMode->specialOpponents, &mTakedownMode->bossOpponents})
    for (size_t i = 0; i < opponents->size(); ++i)
      if (const Row<DOpponent> opponent = Data_Gameplay::Opponent().Item((*opponents)[i]).Get())
        descriptors.push_back(
            RaceOpponent::BuildRaceOpponent(opponent, {.index = -int(i), .racePI = playerPI, .seed = seed})->VehicleDescriptor());
  return descriptors;
}

// The pools hold more cars than can be active, since wrecks remain until the player is far away.
void EndlessTakedownLogic::SpawnOpponents() {
  const DEndlessTakedown& mode = *mTakedownMode;
  const int playerPI = GameEngine::PlayerCar()->PI();
  struct {
    TakedownTargetType type;
    const std::vector<std::string>& opponents;
    int size;
  } pools[] = {{Standard, mode.standardOpponents, SettingsOf(Standard).maxActive * 2},
      {Special, mode.specialOpponents, mode.maxSpecialTargets * 2}, {Boss, mode.bossOpponents, mode.maxBossTargets + 1}};
  for (auto& [type, opponents, size] : pools)
    mCarManager->AddRivalCarsToPool(
        SettingsOf(type).poolName, std::max(size, int(opponents.size())), mGame->aiCar, opponents, playerPI, playerPI);

  constexpr float firstDistance = 100;  // m ahead of the player
  constexpr int defaultSpacing = 50;    // m
  const std::vector<int>& headStarts = GameEngine::currentRace->aiHeadStart;
  for (int i = 0; i < SettingsOf(Standard).maxActive; ++i) {
    const int headStart = headStarts.empty() ? defaultSpacing * i : headStarts[i % headStarts.size()];
    SpawnOpponent(Standard, firstDistance + float(headStart), {});
  }
  InitializeFuryMode();
}

// Places the spawn point on the player's path ahead, alternating between left and right.
void EndlessTakedownLogic::UpdateDynamicSpawnPoint(float aheadDistance) {
  engine::Transform& spawn = *mSpawnNode->object->Transform();
  AISteering::AheadPointData aheadPoint;
  if (!GameEngine::PlayerCar()->Navigator()->TryFindPointAheadOnSteeringPath(aheadDistance, aheadPoint))
    return spawn.SetPositionAndRotation(engine::Vector3Zero, {1, 0, 0, 0});
  constexpr float sideOffset = 5;  // m
  const Vector3 lateralOffset = engine::Cross(aheadPoint.Forward, engine::Vector3Up) * (mSpawnCount % 2 ? sideOffset : -sideOffset);
  spawn.SetPositionAndRotation(aheadPoint.Position + lateralOffset, engine::LookRotation(aheadPoint.Forward));
}

EndlessTakedownLogic::Car EndlessTakedownLogic::SpawnOpponent(
    TakedownTargetType targetType, float aheadDistance, SpawnOptions options) {
  UpdateDynamicSpawnPoint(aheadDistance);
  const TargetTypeSettings settings = SettingsOf(targetType);
  const Car car = mCarManager->SpawnPooledRivalCar(settings.poolName, mSpawnNode->object->Transform(), /*headStart=*/0);
  if (!car) return nullptr;
  car->SetupAsTakedownTarget();
  // Each target is stronger than the last one, except for bosses.
  car->SetOpponentStats(targetType == Boss ? 0 : mSpawnCount, settings.takedownHits, car->carUpgradeData);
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
  constexpr float maxFirstEvasion = 10;    // s, until the first takedown
  constexpr float evasionPerBonus = 1.5f;  // s per second of bonus time, afterwards
  const float bonusTime = mTakedownMode->bonusTimeStandardTarget;
  const float evasionTime = mTakedownCount ? bonusTime * evasionPerBonus : std::min(maxFirstEvasion, bonusTime);
  car.takedownEvasionStrength = evasionStrength;
  car.takedownEvasionTimer = std::max(mTakedownMode->bonusTimeMin, evasionTime);
}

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

// ---- takedowns

void EndlessTakedownLogic::OnTakedown(const TakedownEvent& event) {
  const Ref<TakedownOpponentData> targetData = event.TargetCar ? event.TargetCar->object->Get<TakedownOpponentData>() : nullptr;
  if (!targetData) return;
  const TakedownTargetType type = targetData->TargetType;
  std::erase(ActiveTargets(type), event.TargetCar);
  if (type == Boss) {
    if (m_BossController) m_BossController->Unbind();
  } else {
    --mBossSpawnCountdown;
  }
  const bool isStandard = type != Boss && type != Special;
  if (isStandard) {
    --mSpecialSpawnCountdown;
    ++mTakedowns[Standard];
  }

  if (mTakedownCount == 0) mFirstTakedownTime = mGame->TimeElapsed();
  ++mTakedownCount;
  mTotalScore += event.TotalPoints();
  LevelGoalCheck::EndlessTakedownScore = float(mTotalScore);

  const TargetTypeSettings settings = SettingsOf(type);
  mGame->AddTime(ComputeBonusTime(settings.bonusTime));

  const Car player = GameEngine::PlayerCar();
  if (!player) return;
  if (settings.healthRepair > 0) {
    player->AddHealth(settings.healthRepair);
    mGame->SendHUDEvent({.eventType = HUD_EVENT_TYPE::playerHealthGain, .eventParam = settings.healthRepair});
  }
  player->StartDamageCooldown(m_PlayerTakedownDamageCooldown);
}

// The bonus decreases from the first takedown on, and reaches its minimum at the ideal length of a session. Each standard target
// that has been taken down shortens it further.
float EndlessTakedownLogic::ComputeBonusTime(float baseTime) const {
  const float minTime = mTakedownMode->bonusTimeMin;
  if (mPlayerFuryMode && mPlayerFuryMode->State().Active()) return minTime;
  const float remainingFraction =
      1 - engine::InverseLerp(mFirstTakedownTime, mTakedownMode->idealSessionLength, mGame->TimeElapsed());
  constexpr float reductionPerTakedown = .25f;  // s
  const int standardTakedowns = mTakedowns.contains(Standard) ? mTakedowns.at(Standard) : 0;
  const float timeAtThisMoment = engine::Lerp(minTime, std::max(baseTime, minTime), remainingFraction * remainingFraction);
  return std::floor(std::max(timeAtThisMoment - reductionPerTakedown * float(standardTakedowns), minTime));
}

// ---- fury mode

void EndlessTakedownLogic::InitializeFuryMode() {
  const Car player = GameEngine::PlayerCar();
  mPlayerFuryMode = player->object->Get<FuryMode>();
  if (!mPlayerFuryMode) mPlayerFuryMode = player->object->Add<FuryMode>();
  FuryModeState& state = mPlayerFuryMode->State();
  state.SetPool(0);
  if (const Row<DCar> car = player->ghost ? player->ghost->DCar() : nullptr) {
    const std::string carType(engine::EnumNames<eCarType>::Of(car->carType));
    if (const auto depletion = Data_Gameplay::RampageCarTypeDepletion().Item(carType))
      mPlayerFuryMode->SetMaxDuration(float(depletion->duration));
  }
  state.Started.Add<&EndlessTakedownLogic::OnFuryModeStarted>(this);
  state.Stopped.Add<&EndlessTakedownLogic::OnFuryModeStopped>(this);
}

void EndlessTakedownLogic::OnDamageInflicted(const DamageInflictedEvent& event) {
  if (!mPlayerFuryMode || !event.TargetCar || mPlayerFuryMode->State().Active()) return;
  const Ref<TakedownOpponentData> targetData = event.TargetCar->object->Get<TakedownOpponentData>();
  constexpr float minDamage = .25f;  // %
  const float damage = event.damageValue < minDamage ? minDamage : std::min(event.damageValue, event.TargetCar->Health());
  const float multiplier = targetData ? targetData->GetRampageMultiplier() : 1;
  FuryModeState& state = mPlayerFuryMode->State();
  state.SetPool(state.Pool() + multiplier * damage / event.TargetCar->HealthStarting());
}

void EndlessTakedownLogic::OnFuryModeStarted() {
  LevelGoalCheck::EndlessTakedownScores->RecordFuryModeActivation();
  mGame->SendHUDEvent({.eventType = HUD_EVENT_TYPE::furyModeStarted, .eventObject = &mPlayerFuryMode->State()});
}
void EndlessTakedownLogic::OnFuryModeStopped() {
  mGame->SendHUDEvent({.eventType = HUD_EVENT_TYPE::furyModeStoppped, .eventObject = &mPlayerFuryMode->State()});
}

}  // namespace KovraEngine::Gameplay::EndlessTakedown
