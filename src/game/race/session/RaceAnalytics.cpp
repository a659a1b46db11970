/*
 * Turns the moments of a race into analytics events. Values travel through the static fields of
 * Utilities, such as DISTANCE and TIME, so they have to be written before the event is logged, and
 * they stay until something overwrites them. At the end of a race, the metric event of the game
 * mode goes out first, then an event for series races, and last the general win or fail event.
 */
#include "game/race/session/RaceAnalytics.h"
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

// The events are rows of the data sheet common/Tracking. Besides its texts, an event contains the values that Analytics::Utilities
// has when LogEvent is called.
static auto& Tracking() { return Data_Common::Tracking(); }

// ---- texts and values of several events

static Texts RaceLabels(const std::string& raceId) {
  return {
      Utilities::GetDimensionValue(DimensionIndexes::GAME_MODE), Utilities::GetDimensionValue(DimensionIndexes::RACE_MODE), raceId};
}
static Texts RaceLabels() {
  const Row<DRace> race = Progress().currentRace;
  return RaceLabels(race ? race->id : "");
}

static void SetPlayerCar() {
  const auto car = GameEngine::PlayerCar();
  if (car && car->ghost) Utilities::SetCar(*car->ghost->DCar());  // "ghost": the record of the car's driver, also for the player
}

static float PlayerProgress() {  // m
  const auto car = GameEngine::PlayerCar();
  return car ? car->TrackProgressVal() : 0;
}

// ---- during the race

// Reports a race of a series. The event keeps the name that series had in earlier versions.
static void LogSeriesRace(const char* action, const Texts& labels) {
  // The type of the game mode decides what counts as a series. The cast of a null mode gives null,
  // so such a race sends nothing.
  const Row<DRace> race = Progress().currentRace;
  if (race && dynamic_cast<DSpecialEvent*>(race->gameMode.Get()))
    Tracking().Hero_Escort()->LogEvent({.action = {action}, .label = labels});
}

void RaceAnalytics::LogStart() {
  Tracking().Screen_GameEngine()->LogScreen();
  SetPlayerCar();
  const Row<DRace> race = GameEngine::currentRace;
  // A race without a level is reported with the id "unknown", but its game mode and race mode are
  // still sent.
  const bool hasLevel = race && !race->level.empty();
  const Texts labels = hasLevel ? RaceLabels() : RaceLabels("unknown");
  LogSeriesRace("Race_Start", labels);
  Tracking().Event_GameEngine()->LogEvent({.action = {"Start"}, .label = labels});
}

void RaceAnalytics::LogPause(const char* action) {
  Tracking().Event_GameEngine()->LogEvent({.action = {action}, .label = RaceLabels()});
}

static const char* DifficultyName(const engine::Ref<KovraEngine::TrackPiece>& piece) {
  if (!piece) return "Unknown";
  if (piece->difficulty <= 0) return "Easy";
  return piece->difficulty == 1 ? "Medium" : "Hard";
}

void RaceAnalytics::LogPlayerCrash() {
  const auto level = GameEngine::Instance()->Level();
  const auto track = level ? level->trackManager : nullptr;
  const auto piece = track ? track->GetTrackPieceUnderObject(GameEngine::PlayerCar()->object) : nullptr;
  // The location is relative to the track piece, so crashes can be compared wherever the piece
  // lies: a car at (105, 0, 320) on a piece at (100, 0, 300) gives (5, 0, 20). Without a piece it
  // is zero, and the difficulty "Unknown" tells this from a crash at the piece's origin.
  Utilities::LOCATION = piece ? GameEngine::CarPosition() - engine::PositionOf(*piece) : engine::Vector3Zero;
  Utilities::TEMPLATE_DIFFICULTY = DifficultyName(piece);
  Utilities::DISTANCE = PlayerProgress();
  // Counted before logging, so that the event includes this crash.
  ++Utilities::CRASHES;
  Tracking().Event_Metric_Race_Crash()->LogEvent();
}

// ---- end of the race, by game mode

static void LogChallenge() {
  const Row<DRace> race = Progress().currentRace;
  Utilities::TIME = GameEngine::PlayerCar() ? GameEngine::PlayerCar()->ElapsedTime * 1000 : 0;  // ms
  Utilities::SCORE = int(LevelGoalCheck::EndlessTakedownScore);
  const bool isForDistance = race && race->IsModeEndlessDistance();
  // In endless races for distance, the score of the race is the distance. The fields are filled
  // for other challenges too, though only endless distance and takedown races send an event here.
  Utilities::DISTANCE = isForDistance ? float(DChallenge::GetScoreForRace(race)) : PlayerProgress();
  if (race && race->IsModeEndlessTakedown()) Tracking().Event_Metric_Challenge_Takedown()->LogEvent();
  if (isForDistance) Tracking().Event_Metric_Challenge_Distance()->LogEvent();
}

static void LogVersus(bool isWon) {
  const auto event = isWon ? Tracking().Event_Metric_Versus_Win() : Tracking().Event_Metric_Versus_Fail();
  event->LogEvent();
}

static void LogMission(bool isWon) {
  const auto event = isWon ? Tracking().Event_Metric_Mission_Win() : Tracking().Event_Metric_Mission_Fail();
  const auto mission = Progress().currentMission;
  event->LogEvent({.label = {mission ? mission->Mission()->id : ""}});
}

static void LogEndByMode(bool isWon) {
  const eGameMode mode = Progress().eGameMode;
  // The result of a challenge isn't passed on, and the daily counter below stays as it is.
  if (mode == eGameMode::Challenge) return LogChallenge();
  if (mode != eGameMode::Mission && mode != eGameMode::Versus) return;
  if (isWon) Utilities::DAILY_MISSION_COMPLETE_COUNT.Add(1);  // in spite of its name, it also counts versus races
  SetPlayerCar();
  Utilities::DISTANCE = PlayerProgress();
  if (mode == eGameMode::Versus) LogVersus(isWon);
  else LogMission(isWon);
}

void RaceAnalytics::LogWin() {
  LogEndByMode(/*isWon=*/true);
  // Without a current race, a win ends after the event of its mode, if any. A loss goes on and
  // sends an empty race id.
  if (!Progress().currentRace) return;
  LogSeriesRace("Race_Win", RaceLabels());
  Tracking().Event_GameEngine_Win()->LogEvent({.label = RaceLabels()});
}

void RaceAnalytics::LogLoss() {
  LogEndByMode(/*isWon=*/false);
  LogSeriesRace("Race_Lost", RaceLabels());
  Tracking().Event_GameEngine_Fail()->LogEvent({.label = RaceLabels()});
}
