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

static bool Contains(const std::vector<std::string>& list, const std::string& id) {
  return std::ranges::find(list, id) != list.end();
}
static bool IsReported(const std::string& prefix, const std::string& id) { return Storage::Get(prefix + id, false); }
static void Warn(const std::string& id, const char* reason) { engine::LogWarning("[FTUE]: '" + id + "' " + reason); }
static std::string WithoutUnderscores(std::string id) {
  std::ranges::replace(id, '_', ' ');
  return id;
}

static void Log(Row<DTracking> event, const std::vector<std::string>& label = {}) { event->LogEvent({.label = label}); }
static void SetType(const FTUETracker::Values& values) {
  if (!values.empty()) Analytics::Utilities::TYPE = values.front().second;
}

void FTUETracker::CompleteObjective(std::string id, const ObjectiveOptions& options) {
  const Row<DTutorialMissionSet> tutorialSet = GetTutorialSet();
  if (!tutorialSet || id.empty() || !Tutorials().IsInRestrictedTutorial()) return;
  auto& events = Data_Common::Tracking();
  if (const bool isObjective = Contains(tutorialSet->ftueObjectives, id); !isObjective || IsReported("FTUE_", id)) {
    Warn(id, isObjective ? "has been completed!" : "not found!");
    if (!options.triggerOptionalObjective || !Contains(tutorialSet->ftueOptionalObjectives, id)) return;
    SetType(options.values);
    return Log(events.Event_FTUE_OptionalObjective(), {WithoutUnderscores(id)});
  }
  if (id == "Tutorial_Complete") Log(events.Event_FTUE_Complete());
  else {
    if (id == "Case_Open" && Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::DriveRace)
      id = "Case_Open_First";
    if (id == "Upgrade_Car") id = "Upgrade_Car_First";
    SetType(options.values);
    Log(events.Event_FTUE_Complete_Objective(), {WithoutUnderscores(id)});
  }
  Storage::Set("FTUE_" + id, true);
}

void FTUETracker::StartObjective(const std::string& id, const Values& values) {
  const Row<DTutorialMissionSet> tutorialSet = GetTutorialSet();
  if (!tutorialSet || !Contains(tutorialSet->ftueObjectives, id)) return Warn(id, "not found!");
  if (IsReported("FTUE_", id)) return Warn(id, "has been completed!");
  SetType(values);
  Log(Data_Common::Tracking().Event_FTUE_Start(), {WithoutUnderscores(id)});
}

void FTUETracker::SetAllObjectivesComplete() {
  if (const Row<DTutorialMissionSet> tutorialSet = GetTutorialSet())
    for (const std::string& id : tutorialSet->ftueObjectives) Storage::Set("FTUE_" + id, true);
}

// ---- races: objectives named after their index in the list

enum class RaceMoment { Start, End };
// Returns "" for races that aren't part of the tutorial.
static std::string RaceID(Row<DRace> race, RaceMoment moment) {
  if (!race || !race->gameMode) return "";
  switch (race->gameMode->GameMode()) {
    case eGameMode::Training:
    case eGameMode::Mission: return race->id;
    case eGameMode::Challenge:
      if (race->IsModeEndlessTakedown()) return "Daily_Takedown";
      return moment == RaceMoment::End ? "Daily Distance" : race->id;
    case eGameMode::Versus:
      if (Tutorials().GetTutorialProgress(Tutorial::VersusRace1) == VersusStep::DriveRace) return "Versus1";
      return Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::DriveRace ? "Versus2" : "";
    default: return "";
  }
}

static std::string RaceObjective(Row<DRace> race, RaceMoment moment) {
  const Row<DTutorialMissionSet> tutorialSet = GetTutorialSet();
  const std::string id = tutorialSet && Tutorials().IsInRestrictedTutorial() ? RaceID(race, moment) : "";
  if (id.empty()) return "";
  const auto found = std::ranges::find(tutorialSet->ftueRaces, id);
  if (found == tutorialSet->ftueRaces.end()) {
    Warn(id, "is not listed as an objective!");
    return "";
  }
  Analytics::Utilities::TYPE = WithoutUnderscores(id);
  return "Race_" + std::to_string(found - tutorialSet->ftueRaces.begin());
}

void FTUETracker::StartFTUERace(Row<DRace> race) {
  const std::string objective = RaceObjective(race, RaceMoment::Start);
  if (objective.empty()) return;
  if (IsReported("FTUE_", objective)) return Warn(objective, "has been completed!");
  auto& events = Data_Common::Tracking();
  Log(IsReported("FTUE_Start_", objective) ? events.Event_FTUE_Restart_Objective() : events.Event_FTUE_Start_Objective(),
      {objective});
  Storage::Set("FTUE_Start_" + objective, true);
}

void FTUETracker::UpdateFTUERaceComplete(Row<DRace> race) {
  const std::string objective = RaceObjective(race, RaceMoment::End);
  if (objective.empty() || IsReported("FTUE_", objective)) return;
  Log(Data_Common::Tracking().Event_FTUE_Complete_Objective(), {objective});
  Storage::Set("FTUE_" + objective, true);
}

int FTUETracker::FTUECompleteCount() {
  const Row<DTutorialMissionSet> tutorialSet = GetTutorialSet();
  if (!tutorialSet) return 0;
  const auto isRace = [](Row<DMission> mission) { return mission->race || !mission->gameMode.empty(); };
  const int raceCount = int(std::ranges::count_if(tutorialSet->tutorialMissions, isRace));
  return std::min(Storage::Get("FTUE_tutorialRaceCount", 0), raceCount);
}
void FTUETracker::SetFTUECompleteCount(int to) { Storage::Set("FTUE_tutorialRaceCount", to); }

bool FTUETracker::IsFTUECompleted() { return GetTutorialSet() && IsReported("FTUE_", "Tutorial_Complete"); }
float FTUETracker::GetFTUECompletetion() {
  const Row<DTutorialMissionSet> tutorialSet = GetTutorialSet();
  if (!tutorialSet) return 0;
  if (IsFTUECompleted()) return 1;
  return float(std::ranges::count_if(tutorialSet->ftueObjectives, [](auto& id) { return IsReported("FTUE_", id); })) /
      float(tutorialSet->ftueObjectives.size() - 1);  // without Tutorial_Complete
}
