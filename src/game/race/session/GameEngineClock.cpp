// The race time, checkpoints and takedowns, and messages to the HUD.
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"
#include "game/services/DAchievements.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/Fader.h"

// Keeps the race clock as a few sums in raceState and turns race events into time, cash, health
// and HUD messages. Time left is not stored but derived from the race's limit, the bonuses added
// and the time elapsed, so a bonus or a rewind takes effect at once. Time bonuses go through
// AddTime and cash through AwardCash, which also tell the HUD. Checkpoints and takedowns are
// registered with LevelGoalCheck as well.
static constexpr float checkpointTime = 30;     // s; bonus for a checkpoint, before AddCheckpointTime reduces it
static constexpr float minCheckpointTime = 15;  // s; least bonus for a checkpoint
static constexpr float takedownTime = 20;       // s
static constexpr float checkpointHealth = 20;   // of 100

// ---- time

float GameEngine::TimeOfStep(float secondsAgo) const {
  const bool isClockRunning = _fixedUpdateLoop;  // false after the player's wreck, although the rivals drive on
  return raceState.timeElapsed + (engine::Clock::isStep && isClockRunning ? raceState.stepTime - secondsAgo : 0);
}
// Falls below zero once the elapsed time exceeds the limit plus all bonuses.
float GameEngine::TimeLeft() const { return currentRace->timeLimit + raceState.timeAdded - raceState.timeElapsed; }
void GameEngine::AddTime(float inAmount) {
  // Bonuses of zero or less are dropped without a HUD message, so timeAdded can only grow here.
  if (inAmount <= 0) return;
  raceState.timeAdded += inAmount;
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::timeAdded, .eventParam = inAmount});
}
void GameEngine::AddCheckpointTime(float inAmount, float minAmount) {
  // Share of the time left that is deducted from the bonus, so that fast players can't save up time without end.
  constexpr float deductedShare = .5f;
  // With a bonus of 30 s and a minimum of 15 s, 20 s left give 30 - 10 = 20 s, while 40 s left
  // would give 10 s and are raised to 15 s.
  AddTime(std::max(inAmount - TimeLeft() * deductedShare, minAmount));
}
// A race's own secondsPerTakedown takes precedence; zero or less selects the default.
void GameEngine::AddTakedownTime() {
  AddTime(currentRace->secondsPerTakedown > 0 ? currentRace->secondsPerTakedown : takedownTime);
}
void GameEngine::RewindTime(float seconds) {
  // The cars may go back further than requested, so the clock follows the returned time instead: a
  // request for 2.5 s that rewinds 4 s takes the clock from 60 to 56. It stops at 0.
  const float rewoundSeconds = _carManager->RewindAllCars(seconds);
  raceState.timeElapsed = std::max(raceState.timeElapsed - rewoundSeconds, 0.f);
  // Must follow the change of timeElapsed, so that the ghosts are updated with the rewound clock.
  _carManager->UpdateGhosts();
}

// ---- checkpoints

void GameEngine::TriggerCheckpoint(KovraEngine::TrackPiece& trackPiece) {
  AddCheckpointTime(currentRace->checkpointTimeOffset + checkpointTime, minCheckpointTime);
  // Comes before the cash lookup, which needs a count of at least 1: number - 1 would wrap round
  // at 0.
  LevelGoalCheck::RegisterCheckpoint();
  const std::vector<int> cash = Storage::User().ProgressData().GetCheckpointCash();
  if (!cash.empty()) {
    // Checkpoints beyond the end of the list pay as much as its last entry.
    const size_t number = std::min<size_t>(LevelGoalCheck::NumCheckpointsHit(), cash.size());
    // With three entries, the fifth checkpoint gives min(5, 3) = 3 and pays cash[2].
    AwardCash(cash[number - 1]);
  }
  if (trackPiece.isHealthRestoreCheckpoint) {
    PlayerCar()->AddHealth(checkpointHealth);
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::playerHealthGain, .eventParam = checkpointHealth});
  }
  Data_Audio::sounds().UIGameCheckpoint()->Play();
  if (UI::Fader::IsInstantiated()) UI::Fader::Instance()->FlashWhite(/*strength=*/.47f, /*durationOut=*/.25f);
}

// Awards cash during a race: in challenges up to a cap, in chain events without a limit, in other modes never.
void GameEngine::AwardCash(int cash) {
  // The HUD announces cash only if the profile accepted it.
  if (cash >= 1 && Storage::User().ProgressData().TryAwardRaceCash(cash))
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::bonusCashAwarded, .eventParam = float(cash)});
}

// ---- HUD

void GameEngine::ShowRaceTimer() {
  if (!currentRace.Get()) return;
  // Survival counts down to zero, time trials count up; other modes send nothing.
  if (currentRace->IsModeSurvivalWithTimer())
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::timerUpdate,
        .eventParam = currentRace->survivalTime - raceState.timeElapsed,
        .eventMessage = "TIME LEFT"});
  else if (currentRace->IsModeTimeTrial())
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::laptimeUpdate, .eventParam = raceState.timeElapsed});
}

void GameEngine::ShowDistance() {
  if (!_currentLevel || !PlayerCar() || !currentRace.Get()) return;
  const float progress = PlayerCar()->TrackProgressVal();
  // Time trials on a track with an end show the distance still to go, endless distance races the
  // distance covered, both through the same event.
  if (!_currentLevel->IsEndless() && currentRace->IsModeTimeTrial())
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::increasedProgress, .eventParam = _currentLevel->EndNodeDistanceValue() - progress});
  else if (_currentLevel->IsEndless() && currentRace->IsModeEndlessDistance()) {
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::increasedProgress, .eventParam = progress});
    const float bestDistance = Storage::User().ProgressData().GetChallengeScore();  // m; -1 outside of challenges
    // The check for -1 is needed because progress from 0 upwards would beat it and report a record
    // outside of challenges.
    if (bestDistance >= 0 && progress > bestDistance)
      SendHUDEvent({.eventType = HUD_EVENT_TYPE::highscoreUpdate, .eventParam = progress, .eventMessage = "m"});
  }
}

void GameEngine::UIUpdateStats(Row<DStatsTracking> stat, float value) {
  SendHUDEvent(
      {.eventType = HUD_EVENT_TYPE::statsUpdate, .eventParam = value, .eventMessage = stat->NameSplit(), .eventObject = stat});
  // Destruction sends a second event that pairs the car's points with the race's target, in this
  // order.
  if (stat->id == Data_Gameplay::StatsTracking().Destruction()->id)
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::destruction,
        .eventObject = std::array{/*points=*/PlayerCar()->DestructionPoints(), /*required=*/currentRace->destructionTarget}});
}
void GameEngine::UpdateRacePositions(const std::vector<Car>& cars) {
  // CurrentRacePosition counts from 0, so the leader is shown as 1.
  if (!IsTakedownMode() && PlayerCar())
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::racePositionsUpdate,
        .eventObject = std::array{/*place=*/PlayerCar()->CurrentRacePosition + 1, /*cars=*/int(cars.size())}});
}

// ---- takedowns

void GameEngine::OnDamageInflicted(const DamageInflictedEvent& ev) {
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::playerInflictedDamage, .eventObject = ev});
}

void GameEngine::OnTakedown(const TakedownEvent& ev) {
  // Takedowns by other cars earn nothing and aren't shown.
  if (ev.SourceCar != PlayerCar()) return;
  // Each takedown advances all four achievements by one.
  for (const char* achievement : {"takedown10", "takedown20", "takedown50", "takedown100"})
    DAchievements::Increment(achievement, 1);
  ev.SourceCar->AddToStatsAndBoost(Data_Gameplay::StatsTracking().Takedowns(), 1);
  LevelGoalCheck::RegisterTakedown();
  if (ev.PlaySequence && takedownSequences) takedownSequences->PlayTakedown(ev);
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = ev});
  AwardCash(ev.TotalCash);
}
