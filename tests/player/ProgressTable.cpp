/*
 * Prints the player's progress as one line of titles and one line of values, both generated from
 * the same array. Each entry pairs a title with the function that writes its value, so the two
 * lines agree in order and number of columns, and a new column needs just one entry. The helpers
 * above the array compute values that take a loop, a lookup or a conversion. Values are read from
 * the profile and the data folder at the moment of the call.
 */
#include "tests/player/ProgressTable.h"
#include <algorithm>
#include <sstream>
#include "engine/storage/Files.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"

using namespace engine;

// ---- values that have to be calculated

static int CountUpgrades() {
  // Adds the levels of all stored cars: levels 3 and 5 give 8.
  int count = 0;
  for (auto& [guid, car] : Garage().StoredCars()) count += car->GetUpgradeLevel();
  return count;
}

static int CountCards() {
  int count = 0;
  // Goes by the cars in the garage, so cards of a car that the player doesn't own yet are left
  // out.
  for (auto& [guid, car] : Garage().StoredCars()) count += Storage::User().InventoryData().GetNumberOfCarCards(car->DCar());
  return count;
}

static int BestPI() {
  // Stays 0 if the garage is empty.
  int best = 0;
  for (auto& [guid, car] : Garage().StoredCars()) best = std::max(best, car->CurrentPerformanceIndex());
  return best;
}

static int64_t VersusPoints() {
  const auto versus = Progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  // -1 marks missing versus information, since 0 can be a real score.
  return versus ? versus->Score() : -1;
}

// Returns chapter and mission, both counted from 1: "3.2".
static std::string ChapterOf(Row<DMissionArc> arc) {
  // Both numbers are counted from 0 in the profile: chapter 2 with progress 1 becomes "3.2".
  return std::to_string(Missions().GetMissionArcChapter(arc) + 1) + "." + std::to_string(Missions().GetMissionArcProgress(arc) + 1);
}

static float MaxMissionDifficulty() {
  // Remains 0 if no slot holds a mission.
  float difficulty = 0;
  for (auto& mission : Missions().GetMissions())
    if (mission) difficulty = std::max(difficulty, mission->Difficulty());
  return difficulty;
}

// The division rounds down: a file of 2047 bytes shows as 1.
static int64_t Kilobytes(const std::string& file) { return Files::Size(Files::DataFolder() + "/" + file) / 1024; }

// ---- the table

static const struct {
  const char* title;
  // A plain function pointer, so the lambdas in the array can't capture anything and have to fetch
  // their values from the global profile.
  void (*print)(std::ostream& line);
} columns[] = {
    {"level", [](std::ostream& line) { line << Storage::User().RawLevel(); }},
    {"cars", [](std::ostream& line) { line << Garage().StoredCars().size(); }},
    {"upgrades", [](std::ostream& line) { line << CountUpgrades(); }},
    {"best", [](std::ostream& line) { line << BestPI(); }},
    {"cash", [](std::ostream& line) { line << Storage::User().Cash(); }},
    {"gold", [](std::ostream& line) { line << Storage::User().Gold(); }},
    {"cards", [](std::ostream& line) { line << CountCards(); }},
    {"stars", [](std::ostream& line) { line << Storage::User().Stars(); }},
    {"points", [](std::ostream& line) { line << VersusPoints(); }},
    {"missions", [](std::ostream& line) { line << Missions().TotalMissionsCleared(); }},
    {"campaign", [](std::ostream& line) { line << ChapterOf(Data_Missions::MissionArcs().Campaign()); }},
    {"influencers", [](std::ostream& line) { line << ChapterOf(Data_Missions::MissionArcs().Influencers()); }},
    {"difficulty", [](std::ostream& line) { line << MaxMissionDifficulty(); }},
    {"profile kB", [](std::ostream& line) { line << Kilobytes("settings.json"); }},
    {"server kB", [](std::ostream& line) { line << Kilobytes("server.db"); }},
};

std::string ProgressTitles() {
  std::string line;
  // One operand must be a std::string, because two character pointers can't be added.
  for (auto& column : columns) line += (line.empty() ? "" : "\t") + std::string(column.title);
  return line;
}

std::string ProgressValues() {
  std::ostringstream line;
  for (auto& column : columns) {
    // The loop variable is a reference into the array, so its address identifies the first column,
    // which gets no tab before it.
    if (&column != columns) line << '\t';
    column.print(line);
  }
  return line.str();
}
