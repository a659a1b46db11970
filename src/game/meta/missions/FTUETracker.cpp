#include "game/meta/missions/FTUETracker.h"
#include "game/data/missions/DTutorialMissionSet.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/missions/TutorialMissionSets.h"
#include "game/profile/Profile.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DGameMode.h"
#include "game/services/AnalyticsUtilities.h"

static Row<DTutorialMissionSet> GetTutorialSet() {  // null: another version of the tutorial
  const Row<DTutorialMissionSet> set = Tutorials().TutorialMissionSet();
  return set == Data_Missions::TutorialMissionSets().Set_Version2() ? set : nullptr;
}

static bool IsIn(const std::vector<std::string>& list, const std::string& id) { return std::ranges::find(list, id) != list.end(); }
static bool IsReported(const std::string& kind, const std::string& id) { return Storage::Get(kind + id, false); }
static void Warn(const std::string& id, const char* what) { engine::LogWarning("[FTUE]: '" + id + "' " + what); }
static std::string Spaced(std::string id) {
  std::ranges::replace(id, '_', ' ');
  return id;
}

static void Log(Row<DTracking> event, const std::vector<std::string>& label = {}) { event->LogEvent({}, {}, label); }
static void SetType(const FTUETracker::Values& values) {
  if (!values.empty()) Analytics::Utilities::TYPE = values.front().second;
}

void FTUETracker::CompleteObjective(std::string id, bool triggerOptionalObjective, const Values& values) {
  const Row<DTutorialMissionSet> goals = GetTutorialSet();
  if (!goals || id.empty() || !Tutorials().IsInRestrictedTutorial()) return;
  auto& events = Data_Common::Tracking();
  if (const bool isGoal = IsIn(goals->ftueObjectives, id); !isGoal || IsReported("FTUE_", id)) {
    Warn(id, isGoal ? "has been completed!" : "not found!");
    if (!triggerOptionalObjective || !IsIn(goals->ftueOptionalObjectives, id)) return;
    SetType(values);
    return Log(events.Event_FTUE_OptionalObjective(), {Spaced(id)});
  }
  if (id == "Tutorial_Complete") Log(events.Event_FTUE_Complete());
  else {
    if (id == "Case_Open" && Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == 1) id = "Case_Open_First";
    if (id == "Upgrade_Car") id = "Upgrade_Car_First";
    SetType(values);
    Log(events.Event_FTUE_Complete_Objective(), {Spaced(id)});
  }
  Storage::Set("FTUE_" + id, true);
}

void FTUETracker::StartObjective(const std::string& id, const Values& values) {
  const Row<DTutorialMissionSet> goals = GetTutorialSet();
  if (!goals || !IsIn(goals->ftueObjectives, id)) return Warn(id, "not found!");
  if (IsReported("FTUE_", id)) return Warn(id, "has been completed!");
  SetType(values);
  Log(Data_Common::Tracking().Event_FTUE_Start(), {Spaced(id)});
}

void FTUETracker::SetAllObjectivesComplete() {
  if (const Row<DTutorialMissionSet> goals = GetTutorialSet())
    for (const std::string& id : goals->ftueObjectives) Storage::Set("FTUE_" + id, true);
}

// ---- races: objectives named after their index in the list

// Returns "" for races that aren't part of the tutorial.
static std::string RaceID(Row<DRace> race, bool isOver) {
  if (!race || !race->gameMode) return "";
  switch (race->gameMode->GameMode()) {
    case eGameMode::Training:
    case eGameMode::Mission: return race->id;
    case eGameMode::Challenge:
      if (race->IsModeEndlessTakedown()) return "Daily_Takedown";
      return isOver ? "Daily Distance" : race->id;
    case eGameMode::Versus:
      if (Tutorials().GetTutorialProgress(Tutorial::VersusRace1) == 1) return "Versus1";
      return Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == 1 ? "Versus2" : "";
    default: return "";
  }
}

static std::string RaceGoal(Row<DRace> race, bool isOver) {
  const Row<DTutorialMissionSet> goals = GetTutorialSet();
  const std::string id = goals && Tutorials().IsInRestrictedTutorial() ? RaceID(race, isOver) : "";
  if (id.empty()) return "";
  const auto found = std::ranges::find(goals->ftueRaces, id);
  if (found == goals->ftueRaces.end()) {
    Warn(id, "is not listed as an objective!");
    return "";
  }
  Analytics::Utilities::TYPE = Spaced(id);
  return "Race_" + std::to_string(found - goals->ftueRaces.begin());
}

void FTUETracker::StartFTUERace(Row<DRace> race) {
  const std::string goal = RaceGoal(race, false);
  if (goal.empty()) return;
  if (IsReported("FTUE_", goal)) return Warn(goal, "has been completed!");
  auto& events = Data_Common::Tracking();
  Log(IsReported("FTUE_Start_", goal) ? events.Event_FTUE_Restart_Objective() : events.Event_FTUE_Start_Objective(), {goal});
  Storage::Set("FTUE_Start_" + goal, true);
}

void FTUETracker::UpdateFTUERaceComplete(Row<DRace> race) {
  const std::string goal = RaceGoal(race, true);
  if (goal.empty() || IsReported("FTUE_", goal)) return;
  Log(Data_Common::Tracking().Event_FTUE_Complete_Objective(), {goal});
  Storage::Set("FTUE_" + goal, true);
}

int FTUETracker::FTUECompleteCount() {
  const Row<DTutorialMissionSet> goals = GetTutorialSet();
  const auto isRace = [](Row<DMission> mission) { return mission->race || !mission->gameMode.empty(); };
  return goals ? std::min(Storage::Get("FTUE_tutorialRaceCount", 0), int(std::ranges::count_if(goals->tutorialMissions, isRace)))
               : 0;
}
void FTUETracker::SetFTUECompleteCount(int to) { Storage::Set("FTUE_tutorialRaceCount", to); }

bool FTUETracker::IsFTUECompleted() { return GetTutorialSet() && IsReported("FTUE_", "Tutorial_Complete"); }
float FTUETracker::GetFTUECompletetion() {
  const Row<DTutorialMissionSet> goals = GetTutorialSet();
  if (!goals) return 0;
  if (IsFTUECompleted()) return 1;
  return float(std::ranges::count_if(goals->ftueObjectives, [](auto& id) { return IsReported("FTUE_", id); })) /
      float(goals->ftueObjectives.size() - 1);
}
