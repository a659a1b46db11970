#pragma once
#include <string>
#include <utility>
#include <vector>
#include "game/data/races/DRace.h"

// Reports to analytics how new players get through the tutorial: when they begin and reach each of its goals, once for each
// player. What was reported is kept on the device. It knows the goals of the present tutorial only.
class FTUETracker {
 public:
  using Values = std::vector<std::pair<std::string, std::string>>;  // more about it: what, and which

  // A goal that was reached before is reported again as an optional one if it is in that list too.
  static void CompleteObjective(std::string objectiveID, bool triggerOptionalObjective = false, const Values& values = {});
  static void StartObjective(const std::string& objectiveID, const Values& values = {});  // one that isn't reached yet
  static void StartFTUERace(Row<DRace> race);
  static void UpdateFTUERaceComplete(Row<DRace> race);
  static float GetFTUECompletetion();  // share of the goals, 0 to 1
  static bool IsFTUECompleted();
  static void SetAllObjectivesComplete();  // without a report
  static int FTUECompleteCount();          // races of the tutorial that were counted, up to all of them
  static void SetFTUECompleteCount(int to);
};
