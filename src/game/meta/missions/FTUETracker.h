#pragma once
#include <string>
#include <utility>
#include <vector>
#include "game/data/races/DRace.h"

// Options of FTUETracker::CompleteObjective.
struct ObjectiveOptions {
  using Values = std::vector<std::pair<std::string, std::string>>;
  // Once the objective is completed, reports it again each time, if the tutorial lists it in ftueOptionalObjectives.
  bool triggerOptionalObjective = false;
  Values values = {};  // additional data: name and value
};

// Reports to analytics how new players progress through the tutorial (FTUE: "first-time user experience"): the start of races, and
// the first completion of each objective, which is stored on the device. Ids: the objectives in TutorialMissionSets.tsv.
class FTUETracker {
 public:
  using Values = ObjectiveOptions::Values;
  static void CompleteObjective(const std::string& objectiveID, const ObjectiveOptions& options = {});
  static void StartFTUERace(Row<DRace> race);
  static void UpdateFTUERaceComplete(Row<DRace> race);  // call it when a race of the tutorial is won
  static float GetFTUECompletetion();                   // fraction of completed objectives, 0 to 1

  // ---- not called by the game yet
  static bool IsFTUECompleted();
  static void StartObjective(const std::string& objectiveID, const Values& values = {});  // only reports that the objective begins
  static void SetAllObjectivesComplete();                                                 // without reporting them
  static int FTUECompleteCount();                                                         // number of completed races
  static void SetFTUECompleteCount(int to);
};
