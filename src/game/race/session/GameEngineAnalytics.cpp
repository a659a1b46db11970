// Analytics events of a race.
#include "game/data/cars/DCar.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DSpecialEvent.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/physics/DriftCar.h"

using Analytics::DimensionIndexes, Analytics::Utilities;
using Texts = DTracking::Texts;

// Reports the start, pauses, crash and result of a race as analytics events. Labels built from the
// current race are passed along with an event, while details such as distance or the number of
// crashes go into static values of Utilities, so they must be written before the event is logged.
// The end of a race can yield two kinds of event: one chosen by game mode, then a general one for
// every mode.
static auto& Tracking() { return Data_Common::Tracking(); }

// The race's id has to stay the last label, since LogRaceStart replaces it through back(). Without
// a current race it is empty.
static Texts RaceLabels() {
  const Row<DRace> race = Progress().currentRace;
  return {Utilities::GetDimensionValue(DimensionIndexes::GAME_MODE), Utilities::GetDimensionValue(DimensionIndexes::RACE_MODE),
      race ? race->id : ""};
}

// The event keeps the name that series races had in earlier versions.
static void LogSeriesRace(const char* action, const Texts& labels) {
  const Row<DRace> race = Progress().currentRace;
  // The cast gives null for any other kind of game mode, and also for a race without one, so
  // neither logs an event.
  if (race && dynamic_cast<DSpecialEvent*>(race->gameMode.Get()))
    Tracking().Hero_Escort()->LogEvent({.action = {action}, .label = labels});
}

// Events describe the car and the race by the values in Analytics::Utilities, which are set before LogEvent.
static void ReportPlayerCar() {
  const auto car = GameEngine::PlayerCar();
  if (car && car->ghost) Utilities::SetCar(*car->ghost->DCar());  // "ghost": the record of the car's driver, also for the player
}

void GameEngine::LogRaceStart() {
  Tracking().Screen_GameEngine()->LogScreen();
  ReportPlayerCar();
  Texts labels = RaceLabels();
  if (!currentRace || currentRace->level.empty()) labels.back() = "unknown";  // replaces the race's id
  LogSeriesRace("Race_Start", labels);
  Tracking().Event_GameEngine()->LogEvent({.action = {"Start"}, .label = labels});
}

void GameEngine::LogPause(const char* action) {
  Tracking().Event_GameEngine()->LogEvent({.action = {action}, .label = RaceLabels()});
}

static const char* DifficultyName(const engine::Ref<KovraEngine::TrackPiece>& piece) {
  if (!piece) return "Unknown";
  // 0 and below count as easy, 1 as medium, 2 and above as hard.
  if (piece->difficulty <= 0) return "Easy";
  return piece->difficulty == 1 ? "Medium" : "Hard";
}

void GameEngine::LogPlayerCrash() {
  const auto piece = _currentLevel && _currentLevel->trackManager
      ? _currentLevel->trackManager->GetTrackPieceUnderObject(PlayerCar()->object)
      : nullptr;
  // Relative to the origin of the track piece: a crash at x = 10, z = 250 on a piece at x = 0, z =
  // 200 is reported as x = 10, z = 50. The piece's rotation isn't taken out.
  Utilities::LOCATION = piece ? CarPosition() - piece->object->Transform()->Position() : engine::Vector3(0);
  Utilities::TEMPLATE_DIFFICULTY = DifficultyName(piece);
  Utilities::DISTANCE = PlayerCar()->TrackProgressVal();
  // Counted before the event is logged, so that the number includes this crash.
  ++Utilities::CRASHES;
  Tracking().Event_Metric_Race_Crash()->LogEvent();
}

// ---- end of the race, by game mode

static float PlayerProgress() {  // m
  const auto car = GameEngine::PlayerCar();
  return car ? car->TrackProgressVal() : 0;
}

static void LogChallenge() {
  const Row<DRace> race = Progress().currentRace;
  Utilities::TIME = GameEngine::PlayerCar() ? GameEngine::PlayerCar()->ElapsedTime * 1000 : 0;  // ms
  Utilities::SCORE = int(LevelGoalCheck::EndlessTakedownScore);
  const bool isForDistance = race && race->IsModeEndlessDistance();
  // A race for distance reports the challenge's score as its distance; other challenges report how
  // far the car has come.
  Utilities::DISTANCE = isForDistance ? float(DChallenge::GetScoreForRace(race)) : PlayerProgress();
  if (race && race->IsModeEndlessTakedown()) Tracking().Event_Metric_Challenge_Takedown()->LogEvent();
  if (isForDistance) Tracking().Event_Metric_Challenge_Distance()->LogEvent();
}

static void LogEndByMode(bool isWon) {
  const eGameMode mode = Progress().eGameMode;
  // Challenges log the same event whether the race was won or lost.
  if (mode == eGameMode::Challenge) return LogChallenge();
  if (mode != eGameMode::Mission && mode != eGameMode::Versus) return;
  if (isWon) Utilities::DAILY_MISSION_COMPLETE_COUNT.Add(1);  // also counts versus races
  ReportPlayerCar();
  Utilities::DISTANCE = PlayerProgress();
  if (mode == eGameMode::Versus) {
    const auto event = isWon ? Tracking().Event_Metric_Versus_Win() : Tracking().Event_Metric_Versus_Fail();
    event->LogEvent();
  } else {
    const auto event = isWon ? Tracking().Event_Metric_Mission_Win() : Tracking().Event_Metric_Mission_Fail();
    const auto mission = Progress().currentMission;
    event->LogEvent({.label = {mission ? mission->Mission()->id : ""}});
  }
}

void GameEngine::LogRaceWin() {
  LogEndByMode(/*isWon=*/true);
  // Without a current race, only the event by game mode has been sent.
  if (!Progress().currentRace) return;
  LogSeriesRace("Race_Win", RaceLabels());
  Tracking().Event_GameEngine_Win()->LogEvent({.label = RaceLabels()});
}

void GameEngine::LogRaceLoss() {
  LogEndByMode(/*isWon=*/false);
  LogSeriesRace("Race_Lost", RaceLabels());
  Tracking().Event_GameEngine_Fail()->LogEvent({.label = RaceLabels()});
}
