/*
 * Looks up races and missions across the game's data sheets, to list and filter races for testing.
 * ForEachRaceSheet holds the one list of race sheets, used both for the lookup by id and for the
 * groups. Missions point to their race, so TryGetMissionsByRace has to scan the mission sheets;
 * its result can then be handed to SearchContains.
 */
#include "tools/tester/DRaceUtil.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/events/LadderEventRaces.h"
#include "game/data/sheets/events/LeaderboardEventRaces.h"
#include "game/data/sheets/gameplay/ChallengeRaces.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/FillerMissions.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "tools/tester/SearchUtil.h"

namespace KovraEngine {

// The order counts twice: an id that occurs in two sheets is taken from the earlier one, and
// GetTestableRaces returns its groups in this order.
template <class F> static void ForEachRaceSheet(F visit) {
  visit(Data_Missions::MissionRaces(), "Missions");
  visit(Data_Gameplay::TrainingRaces(), "Training");
  visit(Data_Gameplay::VersusRaces(), "Versus");
  visit(Data_Gameplay::ChallengeRaces(), "Daily Races");
  visit(Data_Events::LadderEventRaces(), "Ladder Event Races");
  visit(Data_Events::LeaderboardEventRaces(), "Leaderboard Event Races");
  visit(Data_Events::ChainEventRaces(), "Chain Event Races");
  visit(Data_Series::SeriesRaces(), "Series Races");
}

Row<DRace> DRaceUtil::FindRaceFromId(const std::string& raceId, bool allowStoryMissions) {
  if (raceId.empty()) return nullptr;
  Row<DRace> found;
  // The visitor can't end the loop early, so the remaining sheets are still visited after a hit,
  // but no longer searched.
  ForEachRaceSheet([&](const auto& sheet, const char*) {
    if (!found) found = sheet.Item(raceId);  // the first sheet that has the id decides
  });
  // Story missions are a fallback for an id that no race sheet has. Here raceId is taken as the id
  // of a mission, and the result is the race that this mission points to.
  if (found || !allowStoryMissions) return found;
  const Row<DMission> mission = Data_Missions::StoryMissions().Item(raceId);
  return mission ? mission->race : nullptr;
}

std::vector<DRaceUtil::RaceGroup> DRaceUtil::GetTestableRaces() {
  std::vector<RaceGroup> groups;
  ForEachRaceSheet([&](const auto& sheet, const char* label) {
    const std::string tooltip = std::string(sheet.name) + " (" + std::to_string(sheet.Length()) + ")";
    // The word template is needed because the sheet's type depends on the lambda's parameter;
    // without it, the < after As would be read as a comparison.
    groups.push_back({label, tooltip, sheet.template As<DRace>().List()});
  });
  return groups;
}

bool DRaceUtil::TryGetMissionsByRace(Row<DRace> race, std::vector<Row<DMission>>& missions) {
  // Emptied first, so a caller can reuse one vector for several races without keeping the missions
  // of the last one.
  missions.clear();
  auto add = [&](const auto& sheet) {
    for (Row<DMission> mission : sheet)
      if (mission->race.Get() == race.Get()) missions.push_back(mission);  // the very same row, not one with the same id
  };
  add(Data_Missions::StoryMissions());
  add(Data_Missions::RandomMissions());
  add(Data_Missions::BossMissions());
  add(Data_Missions::TutorialMissions());
  add(Data_Missions::FillerMissions());
  return !missions.empty();
}

// One hit is enough, be it in the race's id, the name of its mode, its level's id or one of the
// missions. That the missions belong to the race is up to the caller and isn't checked here.
bool DRaceUtil::SearchContains(Row<DRace> race, const std::vector<Row<DMission>>& missions, const std::string& searchText) {
  if (!race) return false;
  const auto contains = [&](std::string_view text) { return SearchUtil::StringContains(text, searchText); };
  if (contains(race->id) || contains(engine::EnumNames<DRace::eRaceMode>::Of(race->raceMode))) return true;
  if (race->Level() && contains(race->Level()->id)) return true;
  return SearchUtil::ContainedInArray(
      missions, searchText, [&](Row<DMission> mission, auto&) { return contains(mission->copy()) || contains(mission->id); });
}

}  // namespace KovraEngine
