#pragma once
#include <string>
#include <utility>
#include <vector>
#include "game/data/races/DRace.h"

// Options of FTUETracker::CompleteObjective.
struct ObjectiveOptions {
  using Values = std::vector<std::pair<std::string, std::string>>;  // names and values
  // Once the objective is completed, reports it again each time, if the tutorial lists it in ftueOptionalObjectives.
  bool triggerOptionalObjective = false;
  Values values = {};  // details of the objective, such as the type of account; only the first value is reported
};

// Reports to analytics how new players progress through the tutorial (FTUE: "first-time user experience"): which races they start,
// and which objectives they complete. The device stores what is completed. The ids of the objectives are in
// TutorialMissionSets.tsv.
class FTUETracker {
 public:
  static void CompleteObjective(const std::string& objectiveID, const ObjectiveOptions& options = {});
  static void StartFTUERace(Row<DRace> race);
  static void UpdateFTUERaceComplete(Row<DRace> race);  // call it when a race of the tutorial is won
  static bool IsFTUECompleted();
  static float GetFTUECompletetion();  // share of completed objectives, 0 to 1

  // ---- not called by the game yet
  // Reports that the player begins the objective.
  static void StartObjective(const std::string& objectiveID, const ObjectiveOptions::Values& values = {});
  static void SetAllObjectivesComplete();  // without reporting them
  static int FTUECompleteCount();          // number of completed races
  static void SetFTUECompleteCount(int to);
};
