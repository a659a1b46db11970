#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include "engine/core/Static.h"
#include "game/data/races/DRace.h"
#include "game/race/session/intros/Tacho.h"

class MissionData;
class TakedownScores;

ENUM(ENUM_FailReason, generic, outOftime, lostRace, targetEscaped, tooMuchDamage)
ENUM(ENUM_ServerInvalidationReason, UnhandledError = -2, Unknown = -1, None = 0, TimeLimit, AirTime, Takedown, RacePosition,
    DestructionPoints, SuvivalTime)
ENUM(ENUM_RaceResultType, NA, Won, Failed)

// Compares what the player has reached with the goals of the running race, and tells whether it is won or lost. The results stay
// readable until the next race starts.
class LevelGoalCheck {
 public:
  static void SetGoalParams(Row<DRace> race);  // called when a race starts
  static bool IsLevelFailed();                 // also sets FailReason
  static bool IsLevelPassed();                 // check IsLevelFailed first, since a race can meet both conditions

  // ---- progress
  static void ReachedNode(int placementAtNode);  // the player has reached the finish or an end trigger; placement 1 is first
  static void RevokeEnd() { record.didReachEnd = false; }  // the player has to reach it again
  static void RegisterTakedown();
  static void RegisterCheckpoint();
  static void AddDestructionPoints(int points) { record.destructionPoints += points; }
  static void AddPlayerDamage(float damage) { record.playerDamage += damage; }  // points, of which a car has 100
  static void AddAirTime(float seconds) { record.airtime += seconds; }
  static void ItemCollected(const std::string& itemID) {
    if (record.race && record.race->itemCollectionID == itemID) ++record.itemsCollected;
  }
  static void SetDistance(float distance);  // m driven

  // ---- counts and limits
  static int NumTakedowns() { return record.takedowns; }
  static int NumCheckpointsHit() { return record.checkpointsHit; }
  static float PlayerDamageTaken() { return record.playerDamage; }
  static int PlayerPlacementAtEnd() { return record.placementAtEnd; }
  static int RequiredTakedowns();
  static int TakedownTargetsRemaining() { return std::max(RequiredTakedowns() - record.takedowns, 0); }
  static float SurvivalTime();  // s; the largest float if there is no limit

  // ---- results
  static void SetLastRaceResult(ENUM_RaceResultType result) { record.result = result; }  // called by GameEngine when the race ends
  static bool WonLastRace() { return record.result == ENUM_RaceResultType::Won; }
  // Returns true if the last race was won, unless the server has rejected the victory. While a race runs: true if it would be won
  // now.
  static bool DidWinRace();
  static ENUM_FailReason FailReason() { return record.failReason; }
  // Marks the result as rejected by the server.
  static void Invalidate(ENUM_ServerInvalidationReason reason) { record.invalidationReason = reason; }
  static ENUM_ServerInvalidationReason ServerInvalidationReason() { return record.invalidationReason; }
  static bool IsVailid() { return record.invalidationReason == ENUM_ServerInvalidationReason::None; }
  static void QuitRace() { record.didQuit = true; }
  static bool DidQuitRace() { return record.didQuit; }
  static void SetTachoResult(::TachoResult result) { record.tachoResult = result; }
  static ::TachoResult TachoResult() { return record.tachoResult; }  // how well the player has revved at the start

  // Updated by EndlessTakedownLogic during endless takedown races.
  static engine::Static<float> EndlessTakedownScore;                            // points
  static engine::Static<engine::Shared<TakedownScores>> EndlessTakedownScores;  // what the points were given for
  static engine::Static<bool> LogWinCondition;   // logs which goal is missing, each time it is checked
  static engine::Static<bool> LogFailCondition;  // logs why the race is lost

  // ---- not called by the game yet
  static float RequiredAirTime() { return record.race ? record.race->requiredAirTime : 0; }  // s
  static void DebugWin(int finishPosition);                                                  // for developers; only logs the call
  static void DebugLose();                                                                   // for developers; loses the race

 private:
  // The record of one race; cleared for the next one.
  struct RaceRecord {
    Row<DRace> race;
    bool didReachEnd = false;  // the finish or an end trigger
    bool didQuit = false;
    int placementAtEnd = 0;
    int takedowns = 0;
    int itemsCollected = 0;
    int checkpointsHit = 0;
    int destructionPoints = 0;
    float distance = 0;                                 // m
    float airtime = 0;                                  // s
    float playerDamage = 0;                             // points, of which a car has 100
    engine::Shared<MissionData> distanceDamageMission;  // an open mission to drive a distance with little damage
    float missionDistanceLimit = 0;                     // m that distanceDamageMission requires
    ::TachoResult tachoResult = ::TachoResult::None;
    ENUM_RaceResultType result = ENUM_RaceResultType::NA;
    ENUM_FailReason failReason = ENUM_FailReason::generic;
    ENUM_ServerInvalidationReason invalidationReason = ENUM_ServerInvalidationReason::None;
  };
  static engine::Static<RaceRecord> record;

  struct Failure {
    ENUM_FailReason reason;
    std::string description;  // for the log
  };
  static std::optional<Failure> FindFailure();  // the reason why the race is lost, if it is
  static void ChooseDistanceDamageMission();
};
