#include "game/meta/missions/FTUETracker.h"
#include "game/data/missions/DTutorialMissionSet.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/missions/TutorialMissionSets.h"
#include "game/profile/Profile.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DGameMode.h"
#include "game/services/AnalyticsUtilities.h"

// Returns the objectives of the player's tutorial. Null: the player began with another version of the tutorial, which isn't
// reported.
static Row<DTutorialMissionSet> ReportedTutorialSet() {
  const Row<DTutorialMissionSet> set = Tutorials().TutorialMissionSet();
  return set == Data_Missions::TutorialMissionSets().Set_Version2() ? set : nullptr;
}

static bool Contains(const std::vector<std::string>& list, const std::string& id) {
  return std::ranges::find(list, id) != list.end();
}
static bool IsCompleted(const std::string& id) { return Storage::Get("FTUE_" + id, false); }
static void SetCompleted(const std::string& id) { Storage::Set("FTUE_" + id, true); }

static void Warn(const std::string& id, const char* reason) { engine::LogWarning("[FTUE]: '" + id + "' " + reason); }
static void WarnUnknown(const std::string& id) { Warn(id, "not found!"); }
static void WarnCompleted(const std::string& id) { Warn(id, "has been completed!"); }

static std::string WithoutUnderscores(std::string id) {
  std::ranges::replace(id, '_', ' ');
  return id;
}

static void Report(Row<DTracking> event, const std::string& label) { event->LogEvent({.label = {label}}); }

// Analytics have room for one value only.
static void AddToNextEvent(const FTUETracker::Values& values) {
  if (!values.empty()) Analytics::Utilities::TYPE = values.front().second;
}

// Returns the id under which an objective is reported, and its completion stored. The player's first case, opened before the second
// versus race, has an id of its own, and so have upgrades. Since Upgrade_Car itself is never stored as completed, analytics count
// each upgrade.
static std::string ReportedID(const std::string& id) {
  const bool isBeforeSecondRace = Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::DriveRace;
  if (id == "Case_Open" && isBeforeSecondRace) return "Case_Open_First";
  return id == "Upgrade_Car" ? "Upgrade_Car_First" : id;
}

static void ReportCompletion(const std::string& id, const ObjectiveOptions& options) {
  auto& events = Data_Common::Tracking();
  if (id == "Tutorial_Complete") {
    events.Event_FTUE_Complete()->LogEvent({});
  } else {
    AddToNextEvent(options.values);
    Report(events.Event_FTUE_Complete_Objective(), WithoutUnderscores(ReportedID(id)));
  }
  SetCompleted(ReportedID(id));
}

void FTUETracker::CompleteObjective(const std::string& id, const ObjectiveOptions& options) {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet || id.empty() || !Tutorials().IsInRestrictedTutorial()) return;
  const bool isObjective = Contains(tutorialSet->ftueObjectives, id);
  if (isObjective && !IsCompleted(id)) return ReportCompletion(id, options);

  const bool isOptional = Contains(tutorialSet->ftueOptionalObjectives, id);
  if (options.triggerOptionalObjective && isOptional) {
    AddToNextEvent(options.values);
    Report(Data_Common::Tracking().Event_FTUE_OptionalObjective(), WithoutUnderscores(id));
  } else if (isObjective) {
    WarnCompleted(id);
  } else {
    WarnUnknown(id);
  }
}

void FTUETracker::StartObjective(const std::string& id, const Values& values) {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet) return;
  if (!Contains(tutorialSet->ftueObjectives, id)) return WarnUnknown(id);
  if (IsCompleted(id)) return WarnCompleted(id);
  AddToNextEvent(values);
  Report(Data_Common::Tracking().Event_FTUE_Start(), WithoutUnderscores(id));
}

void FTUETracker::SetAllObjectivesComplete() {
  if (const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet())
    for (const std::string& id : tutorialSet->ftueObjectives) SetCompleted(id);
}

// ---- races: objectives named after their index in the list

// Returns the name under which a tutorial may list the race; "" for races that are never part of one.
static std::string RaceID(Row<DRace> race) {
  if (!race || !race->gameMode) return "";
  switch (race->gameMode->GameMode()) {
    case eGameMode::Training:
    case eGameMode::Mission: return race->id;
    case eGameMode::Challenge: return race->IsModeEndlessTakedown() ? "Daily_Takedown" : race->id;
    case eGameMode::Versus:
      if (Tutorials().GetTutorialProgress(Tutorial::VersusRace1) == VersusStep::DriveRace) return "Versus1";
      return Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::DriveRace ? "Versus2" : "";
    default: return "";
  }
}

// Returns the objective for which the race counts, and adds the race to the next event. Returns "" for other races.
static std::string PrepareRaceObjective(Row<DRace> race) {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  const std::string id = tutorialSet && Tutorials().IsInRestrictedTutorial() ? RaceID(race) : "";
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
  const std::string objective = PrepareRaceObjective(race);
  if (objective.empty()) return;
  if (IsCompleted(objective)) return WarnCompleted(objective);
  auto& events = Data_Common::Tracking();
  const std::string startedKey = "FTUE_Start_" + objective;
  const bool wasStarted = Storage::Get(startedKey, false);
  Report(wasStarted ? events.Event_FTUE_Restart_Objective() : events.Event_FTUE_Start_Objective(), objective);
  Storage::Set(startedKey, true);
}

void FTUETracker::UpdateFTUERaceComplete(Row<DRace> race) {
  const std::string objective = PrepareRaceObjective(race);
  if (objective.empty() || IsCompleted(objective)) return;
  Report(Data_Common::Tracking().Event_FTUE_Complete_Objective(), objective);
  SetCompleted(objective);
}

int FTUETracker::FTUECompleteCount() {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet) return 0;
  const auto isRace = [](Row<DMission> mission) { return mission->race || !mission->gameMode.empty(); };
  const int raceCount = int(std::ranges::count_if(tutorialSet->tutorialMissions, isRace));
  return std::min(Storage::Get("FTUE_tutorialRaceCount", 0), raceCount);
}
void FTUETracker::SetFTUECompleteCount(int to) { Storage::Set("FTUE_tutorialRaceCount", to); }

bool FTUETracker::IsFTUECompleted() { return ReportedTutorialSet() && IsCompleted("Tutorial_Complete"); }
float FTUETracker::GetFTUECompletetion() {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet) return 0;
  if (IsFTUECompleted()) return 1;
  const auto completedCount = std::ranges::count_if(tutorialSet->ftueObjectives, &IsCompleted);
  const size_t stepCount = tutorialSet->ftueObjectives.size() - 1;  // Tutorial_Complete isn't counted as a step
  return float(completedCount) / float(stepCount);
}
