/*
 * Reports a new player's way through the tutorial to analytics and remembers in Storage what was
 * completed. General objectives arrive by id in CompleteObjective, while races arrive as rows that
 * FindObjective turns into ids such as "Race_3". Both paths send their event through Report, apart
 * from the end of the tutorial, and then set a completion flag that later calls check. Reporting
 * begins with ReportedTutorialSet, so players with another set of objectives cause no events.
 */
#include "game/meta/missions/FTUETracker.h"
#include <optional>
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

// Completion is one flag per id, false until stored. General objectives and races share the
// prefix, so their ids must differ.
static bool IsCompleted(const std::string& id) { return Storage::Get("FTUE_" + id, false); }
static void SetCompleted(const std::string& id) { Storage::Set("FTUE_" + id, true); }

// action: "StartObjective" or "CompleteObjective"
static void WarnCompleted(const std::string& action, const std::string& id) {
  engine::LogWarning("[FTUE]: " + action + " '" + id + "' has been completed!");
}
static void WarnUnknown(const std::string& action, const std::string& id) {
  engine::LogWarning("[FTUE]: " + action + " '" + id + "' not found!");
}

static bool Contains(const std::vector<std::string>& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }
static std::string WithoutUnderscores(std::string id) {
  std::ranges::replace(id, '_', ' ');
  return id;
}

static void Report(Row<DTracking> event, const std::string& label, const std::string& detail) {
  // The detail is no parameter of the event: it goes into the shared TYPE, and has to be there
  // before the event is logged. An empty detail leaves TYPE untouched.
  if (!detail.empty()) Analytics::Utilities::TYPE = detail;
  event->LogEvent({.label = {label}});
}

// Returns the value that is reported: analytics have room for one.
static std::string FirstValue(const ObjectiveOptions::Values& values) { return values.empty() ? "" : values.front().second; }

// ---- objectives

// Returns the id under which an objective is reported and stored as completed.
static std::string ReportedID(const std::string& id) {
  // The result depends on the tutorial's current step. A case opened before the second versus race
  // is stored as Case_Open_First, which leaves Case_Open free to be reported later in its own
  // right.
  const bool isBeforeSecondRace = Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::DriveRace;
  if (id == "Case_Open" && isBeforeSecondRace) return "Case_Open_First";
  if (id == "Upgrade_Car") return "Upgrade_Car_First";  // Upgrade_Car itself stays open, so that each upgrade is reported
  return id;
}

static void ReportCompletion(const std::string& id, const std::string& detail) {
  auto& events = Data_Common::Tracking();
  // The end of the tutorial has its own event without label or detail. The flag stored for it
  // below is the one that IsFTUECompleted reads.
  if (id == "Tutorial_Complete") events.Event_FTUE_Complete()->LogEvent({});
  else Report(events.Event_FTUE_Complete_Objective(), WithoutUnderscores(ReportedID(id)), detail);
  // Stores the reported id, not the one passed in. For Upgrade_Car this sets Upgrade_Car_First, so
  // the check in CompleteObjective lets the next upgrade through.
  SetCompleted(ReportedID(id));
}

void FTUETracker::CompleteObjective(const std::string& id, const ObjectiveOptions& options) {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  // Outside the restricted tutorial the call is dropped without a warning, so game code may call
  // this at any time.
  if (!tutorialSet || !Tutorials().IsInRestrictedTutorial()) return;
  const bool isObjective = Contains(tutorialSet->ftueObjectives, id);
  // Tests the id as passed in, before ReportedID renames it.
  if (isObjective && !IsCompleted(id)) return ReportCompletion(id, FirstValue(options.values));

  if (isObjective) WarnCompleted("CompleteObjective", id);
  else WarnUnknown("CompleteObjective", id);
  // Reached only if nothing was reported above. Optional objectives set no flag, so each call that
  // asks for them sends the event again.
  if (options.triggerOptionalObjective && Contains(tutorialSet->ftueOptionalObjectives, id))
    Report(Data_Common::Tracking().Event_FTUE_OptionalObjective(), WithoutUnderscores(id), FirstValue(options.values));
}

bool FTUETracker::IsFTUECompleted() { return ReportedTutorialSet() && IsCompleted("Tutorial_Complete"); }
float FTUETracker::GetFTUECompletetion() {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet) return 0;
  if (IsFTUECompleted()) return 1;
  // Tutorial_Complete can't be among the counted ones, as the line above has already returned 1 in
  // that case. With 11 objectives of which 5 are completed, the result is 5 / 10 = 0.5.
  const auto completedCount = std::ranges::count_if(tutorialSet->ftueObjectives, &IsCompleted);
  const size_t stepCount = tutorialSet->ftueObjectives.size() - 1;  // Tutorial_Complete isn't counted as a step
  return float(completedCount) / float(stepCount);
}

// ---- races

namespace {
struct RaceObjective {
  std::string id;    // "Race_" and the index in the tutorial's ftueRaces
  std::string race;  // name of the race, such as "Training VsWrenna"
};
}  // namespace

// Returns the name that the race may have in ftueRaces; "" for races that are never part of a tutorial.
static std::string NameInTutorial(Row<DRace> race) {
  // Races without a game mode are dropped here, because the switch below reads it.
  if (!race || !race->gameMode) return "";
  switch (race->gameMode->GameMode()) {
    case eGameMode::Training:
    case eGameMode::Mission: return race->id;
    // Endless takedowns share one name whatever their id, so a single entry in ftueRaces covers
    // them.
    case eGameMode::Challenge: return race->IsModeEndlessTakedown() ? "Daily_Takedown" : race->id;
    case eGameMode::Versus:
      // A versus race is named by the tutorial's step, not by the race itself. StartFTUERace and
      // UpdateFTUERaceComplete must therefore both run while the step is still DriveRace; once it
      // has moved on, the name is empty or that of the other race.
      if (Tutorials().GetTutorialProgress(Tutorial::VersusRace1) == VersusStep::DriveRace) return "Versus1";
      if (Tutorials().GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::DriveRace) return "Versus2";
      return "";
    default: return "";
  }
}

// Returns the objective that the player reaches by winning the race; nullopt if the race isn't reported.
static std::optional<RaceObjective> FindObjective(Row<DRace> race) {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet || !Tutorials().IsInRestrictedTutorial()) return {};
  const std::string name = NameInTutorial(race);
  if (name.empty()) return {};

  // Compares the name with its underscores, as listed in the set; they are replaced only for the
  // report.
  const auto found = std::ranges::find(tutorialSet->ftueRaces, name);
  if (found == tutorialSet->ftueRaces.end()) {
    engine::LogWarning("[FTUE]: Race '" + name + "' is not listed as an objective!");
    return {};
  }
  // Counts from 0: if "Versus1" is the fourth entry, its id is "Race_3". Stored flags use this id,
  // so inserting or reordering entries in ftueRaces would assign the flags of existing players to
  // other races.
  const auto index = found - tutorialSet->ftueRaces.begin();
  return RaceObjective{.id = "Race_" + std::to_string(index), .race = WithoutUnderscores(name)};
}

void FTUETracker::StartFTUERace(Row<DRace> race) {
  const std::optional<RaceObjective> objective = FindObjective(race);
  if (!objective) return;
  // A race that was already won is not reported as a restart.
  if (IsCompleted(objective->id)) return WarnCompleted("StartObjective", objective->id);

  auto& events = Data_Common::Tracking();
  // A key apart from the completion flag: "FTUE_Start_Race_3" records the first attempt,
  // "FTUE_Race_3" the victory. A start that finds the first without the second counts as a
  // restart.
  const std::string startedKey = "FTUE_Start_" + objective->id;
  const bool wasStarted = Storage::Get(startedKey, false);
  Report(wasStarted ? events.Event_FTUE_Restart_Objective() : events.Event_FTUE_Start_Objective(), objective->id, objective->race);
  // Written after the read above, or else the first attempt would already be reported as a
  // restart.
  Storage::Set(startedKey, true);
}

// Call it only for a won race, since the result isn't checked here. Winning the same race again is
// ignored silently, and no earlier StartFTUERace is required.
void FTUETracker::UpdateFTUERaceComplete(Row<DRace> race) {
  const std::optional<RaceObjective> objective = FindObjective(race);
  if (!objective || IsCompleted(objective->id)) return;
  Report(Data_Common::Tracking().Event_FTUE_Complete_Objective(), objective->id, objective->race);
  SetCompleted(objective->id);
}

// ---- not called by the game yet

void FTUETracker::StartObjective(const std::string& id, const ObjectiveOptions::Values& values) {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet) return;
  if (!Contains(tutorialSet->ftueObjectives, id)) return WarnUnknown("StartObjective", id);
  if (IsCompleted(id)) return WarnCompleted("StartObjective", id);
  Report(Data_Common::Tracking().Event_FTUE_Start(), WithoutUnderscores(id), FirstValue(values));
}

// Sets the flags without sending events. The ids are stored as listed, without the renaming of
// ReportedID.
void FTUETracker::SetAllObjectivesComplete() {
  if (const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet())
    for (const std::string& id : tutorialSet->ftueObjectives) SetCompleted(id);
}

int FTUETracker::FTUECompleteCount() {
  const Row<DTutorialMissionSet> tutorialSet = ReportedTutorialSet();
  if (!tutorialSet) return 0;
  // A mission counts as a race if it has a race of its own or names a game mode.
  const auto isRace = [](Row<DMission> mission) { return mission->race || !mission->gameMode.empty(); };
  const int raceCount = int(std::ranges::count_if(tutorialSet->tutorialMissions, isRace));
  // The stored count is capped by the current set: a stored 7 with 5 race missions gives 5.
  return std::min(Storage::Get("FTUE_tutorialRaceCount", 0), raceCount);
}
// Stores the number unchecked; the upper limit is applied when it is read.
void FTUETracker::SetFTUECompleteCount(int to) { Storage::Set("FTUE_tutorialRaceCount", to); }
