#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/RampageCarTypeDepletion.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/GenericEventNode.h"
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

engine::Row<DEndlessTakedown> EndlessTakedownLogic::GetActiveEndlessTakedownMode() {
  const Row<DRace> race = GameEngine::currentRace;
  if (!race) return nullptr;
  if (race->endlessTakedownMode) return race->endlessTakedownMode;
  return Data_Gameplay::EndlessTakedown().Default();  // for the races of leaderboard events
}

void EndlessTakedownLogic::Initialize() {
  if (!m_BossController) m_BossController = object->Get<TruckBossController>();
  if (m_BossController) m_BossController->SetManagePosition(false);
  if (!mSpawnNode) mSpawnNode = SceneObject::Create("endlesstakedown_spawn", object)->Add<GenericEventNode>();

  mTakedownMode = GetActiveEndlessTakedownMode();
  mGame = GameEngine::Instance();
  mCarManager = mGame->CarManager();

  Shutdown();  // avoids adding the listeners twice if a race is set up again without a Shutdown in between
  auto& takedowns = *mGame->TakedownEventManager();
  takedowns.CashProvider = &mCashProvider.emplace();
  takedowns.OnTakedown.Add<&EndlessTakedownLogic::OnTakedown>(this);
  takedowns.OnDamageInflicted.Add<&EndlessTakedownLogic::OnDamageInflicted>(this);
  LevelGoalCheck::EndlessTakedownScores = takedowns.Scores();
  LevelGoalCheck::EndlessTakedownScore = 0;
  ResetProgress();
}

void EndlessTakedownLogic::ResetProgress() {
  mActiveTargets.clear();

  mSpawnCount = 0;
  mSpecialSpawnCountdown = mTakedownMode->specialTargetFrequency;
  mBossSpawnCountdown = mTakedownMode->bossTargetFrequency;
  mSpawnTimer = m_SpawnFrequency;
  mCullTimer = m_CullCheckFrequency;

  mTotalScore = 0;
  mTakedownCount = 0;
  mStandardTakedownCount = 0;
  mFirstTakedownTime = 0;
}

void EndlessTakedownLogic::Shutdown() {
  if (!mGame) return;
  auto& takedowns = *mGame->TakedownEventManager();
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
  const bool hasMovedNoTarget = mCullTimer <= 0;  // UpdateOpponent restarts the timer when it moves a target that was left behind
  if (hasMovedNoTarget) mCullTimer = m_CullCheckFrequency;

  if (mSpawnTimer > 0) return;
  SpawnOpponentIfRequired();
  mSpawnTimer = m_SpawnFrequency;
}

// ---- takedowns

void EndlessTakedownLogic::OnTakedown(const TakedownEvent& event) {
  const Ref<TakedownOpponentData> targetData = event.TargetCar ? event.TargetCar->object->Get<TakedownOpponentData>() : nullptr;
  if (!targetData) return;
  const TakedownTargetType type = targetData->TargetType;
  std::erase(ActiveTargets(type), event.TargetCar);
  if (type == Boss && m_BossController) m_BossController->Unbind();
  CountTakedown(type);
  mTotalScore += event.TotalPoints();
  LevelGoalCheck::EndlessTakedownScore = float(mTotalScore);
  RewardPlayer(SettingsOf(type));
}

// Counts down to the next boss and the next special target. Takedowns of bosses don't count for the next boss, and only takedowns
// of standard targets count for the next special target.
void EndlessTakedownLogic::CountTakedown(TakedownTargetType type) {
  if (mTakedownCount == 0) mFirstTakedownTime = mGame->TimeElapsed();
  ++mTakedownCount;
  if (type != Boss) --mBossSpawnCountdown;
  if (type == Boss || type == Special) return;
  --mSpecialSpawnCountdown;
  ++mStandardTakedownCount;
}

void EndlessTakedownLogic::RewardPlayer(const TargetTypeSettings& settings) {
  mGame->AddTime(ComputeBonusTime(settings.bonusTime));
  const Car player = GameEngine::PlayerCar();
  if (!player) return;
  if (settings.healthRepair > 0) {
    player->AddHealth(settings.healthRepair);
    mGame->SendHUDEvent({.eventType = HUD_EVENT_TYPE::playerHealthGain, .eventParam = settings.healthRepair});
  }
  player->StartDamageCooldown(m_PlayerTakedownDamageCooldown);
}

// Returns the bonus time in s for a takedown. It decreases with time and with each standard target taken down. In fury mode, where
// takedowns are easy, it is always the minimum.
float EndlessTakedownLogic::ComputeBonusTime(float baseTime) const {
  const float minTime = mTakedownMode->bonusTimeMin;
  if (mPlayerFuryMode && mPlayerFuryMode->State().Active()) return minTime;

  // Falls from 1 at the first takedown to 0 at the ideal length of a session.
  const float remainingFraction =
      1 - engine::InverseLerp(mFirstTakedownTime, mTakedownMode->idealSessionLength, mGame->TimeElapsed());
  const float timeAtThisMoment = engine::Lerp(minTime, std::max(baseTime, minTime), remainingFraction * remainingFraction);
  constexpr float reductionPerTakedown = .25f;  // s
  return std::floor(std::max(timeAtThisMoment - reductionPerTakedown * float(mStandardTakedownCount), minTime));
}

// ---- fury mode

void EndlessTakedownLogic::InitializeFuryMode() {
  const Car player = GameEngine::PlayerCar();
  mPlayerFuryMode = player->object->Get<FuryMode>();
  if (!mPlayerFuryMode) mPlayerFuryMode = player->object->Add<FuryMode>();
  FuryModeState& state = mPlayerFuryMode->State();
  state.SetPool(0);

  // The duration of fury mode depends on the type of the car.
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
  constexpr float minDamage = .25f;  // %; even hits that cost almost nothing fill the meter a little
  // Damage beyond the target's remaining health doesn't count.
  const float damage = event.damageValue < minDamage ? minDamage : std::min(event.damageValue, event.TargetCar->Health());

  const Ref<TakedownOpponentData> targetData = event.TargetCar->object->Get<TakedownOpponentData>();
  const float multiplier = targetData ? targetData->GetRampageMultiplier() : 1;  // "rampage" is another name of fury mode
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
