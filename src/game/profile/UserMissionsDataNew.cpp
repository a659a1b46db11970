// Chooses the next missions for the board.
#include "core/RandomNorv.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/missions/Settings.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserTutorialData.h"

// Missions of which one is drawn at random.
struct MissionDraw {
  std::vector<Row<DMission>> missions;
  std::vector<float> chances;  // relative probability of each mission

  void Add(Row<DMission> mission, float chance) {
    missions.push_back(mission);
    chances.push_back(chance);
  }
  Row<DMission> Draw() const { return missions.empty() ? nullptr : missions[RandomNorv::ChooseByWeight(chances)]; }
};

UserMissionsData::Missions UserMissionsData::GetPlacedMissions(const Missions& newMissions) const {
  Missions all;
  for (auto* list : {&missions, &newMissions})
    std::ranges::copy_if(*list, std::back_inserter(all), [](const Mission& mission) { return bool(mission); });
  return all;
}

UserMissionsData::Mission UserMissionsData::GenerateNewMission(int slot, const Missions& newMissions) const {
  constexpr int versusSlot = 2;  // the third slot offers a versus race, unless a boss mission is due
  Row<DMission> definition = TryGenerateStoryMission(slot);
  if (!definition) definition = TryGenerateBossMission(newMissions);
  if (!definition && slot == versusSlot)
    definition = TryGenerateRandomMission(newMissions, Data_Gameplay::Versus().Versus_4p()->id);
  if (!definition) definition = TryGenerateRandomMission(newMissions, /*enforcedGameMode=*/"");
  if (!definition) return nullptr;

  constexpr float difficultyVariation = .001f;
  const int seed = RandomNorv::RangeWithNewSeed(-99, -1);  // temporary seed, until the server assigns one
  const float difficulty = globalDifficulty + RandomNorv::RangeWithNewSeed(-difficultyVariation, difficultyVariation);
  const auto mission = engine::MakeShared<MissionData>(slot, definition, seed, engine::Clamp01(difficulty));
  GenerateMissionRestrictions(*mission);
  return mission;
}

// ---- story missions

// Returns a random filler mission of the chapter, if possible not a recent mission. Null if the chapter has no filler missions.
static Row<DMission> ChooseFiller(const DMissionArcChapter& chapter, const std::vector<std::string>& recentMissions) {
  auto fillers = chapter.fillerMissions;
  std::erase_if(fillers, [&](Row<DMission> filler) { return std::ranges::count(recentMissions, filler->id); });
  if (fillers.empty()) fillers = chapter.fillerMissions;
  return fillers.empty() ? nullptr : fillers[size_t(RandomNorv::RangeWithNewSeed(0, int(fillers.size())))];
}

Row<DMission> UserMissionsData::TryGenerateStoryMission(int slot) const {
  for (Row<DMissionArc> arc : Data_Missions::MissionArcs()) {
    if (arc->missionsSlotIndex != slot || !IsMissionArcActive(arc)) continue;
    const Row<DMissionArcChapter> chapter = GetMissionArcLevelData(arc);
    const bool isFillerDue = GetNumberOfFillersForArc(arc) > 0;
    const Row<DMission> filler = isFillerDue ? ChooseFiller(*chapter, previousMissions) : nullptr;
    if (filler) return filler;
    const int nextIndex = GetMissionArcProgress(arc);
    if (nextIndex < int(chapter->storyMissions.size())) return chapter->storyMissions[size_t(nextIndex)];
  }
  return nullptr;
}

// ---- boss and random missions

// False if the reward is cards of a rarity of which the player has no cars.
static bool AreCardRewardsValid(const DMission& mission) {
  return mission.cardsMax <= 0 || mission.cardsRarity == eRarity::Adaptive || mission.cardsRarity == eRarity::None ||
      Storage::User().GarageData().HasAnyCarsOfRarity(mission.cardsRarity);
}

Row<DMission> UserMissionsData::TryGenerateBossMission(const Missions& newMissions) const {
  if (bossMissionCounter < Data_Missions::Settings().Globals()->gapBetweenBossMissions) return nullptr;
  if (std::ranges::any_of(GetPlacedMissions(newMissions), [](const Mission& placed) { return placed->Mission()->IsBossMission(); }))
    return nullptr;
  MissionDraw bosses;
  for (Row<DMission> boss : Data_Missions::BossMissions())
    if (boss->chanceOfOccurring > 0 && boss->IsWithinDifficultyRange(globalDifficulty) && AreCardRewardsValid(*boss))
      bosses.Add(boss, boss->chanceOfOccurring);
  return bosses.Draw();
}

// True if both have the same game mode and goal. Missions to win a race have neither; they are similar if it is the same kind of
// race.
static bool AreMissionsTooSimilar(const DMission& a, const DMission& b) {
  if (a.gameMode != b.gameMode || a.condition != b.condition) return false;
  const bool areRacesToWin = a.gameMode.empty() && a.condition == DMission::eGoalCondition::None;
  return !areRacesToWin || (a.race && b.race && a.race->raceMode == b.race->raceMode);
}

static bool HaveSameCharacter(const DMission& a, const DMission& b) {
  return a.dialogue && b.dialogue && !a.dialogue->storyCharacter.empty() &&
      a.dialogue->storyCharacter == b.dialogue->storyCharacter;
}

// False if the mission requires an upgrade while all cars are at their maximum level, or an event that is still locked.
static bool CanBeDone(const DMission& mission) {
  if (mission.gameMode == Data_Gameplay::Challenges().Daily_Distance()->id && !UserTutorialData::IsDistanceEventUnlocked())
    return false;
  return mission.condition != DMission::eGoalCondition::UpgradeCar ||
      std::ranges::any_of(Storage::User().GarageData().StoredCars(), [](auto& car) { return !car.second->IsMaxUpgradeLevel(); });
}

Row<DMission> UserMissionsData::TryGenerateRandomMission(const Missions& newMissions, const std::string& enforcedGameMode) const {
  const Missions placed = GetPlacedMissions(newMissions);
  const auto isAnyPlaced = [&](auto matches) {
    return std::ranges::any_of(placed, [&](const Mission& placedMission) { return matches(*placedMission->Mission()); });
  };

  const bool isAnyModeAllowed = enforcedGameMode.empty();
  std::vector<Row<DMission>> possible;
  for (Row<DMission> mission : Data_Missions::RandomMissions()) {
    const bool isOffered = mission->chanceOfOccurring > 0 && mission->IsWithinDifficultyRange(globalDifficulty);
    const bool hasRightMode = isAnyModeAllowed || mission->gameMode == enforcedGameMode;
    const bool isPlaced = isAnyPlaced([&](const DMission& other) { return other.id == mission->id; });
    if (isOffered && hasRightMode && !isPlaced && CanBeDone(*mission)) possible.push_back(mission);
  }

  MissionDraw preferred;
  for (const Row<DMission> mission : possible) {
    const bool wasChosenRecently = std::ranges::count(previousMissions, mission->id);
    const bool isTooSimilar = isAnyPlaced([&](const DMission& other) { return AreMissionsTooSimilar(other, *mission); });
    if (wasChosenRecently || isTooSimilar || !AreCardRewardsValid(*mission)) continue;
    const bool hasSameCharacter = isAnyPlaced([&](const DMission& other) { return HaveSameCharacter(other, *mission); });
    constexpr float sameCharacterFactor = .25f;  // makes it less likely that a character offers two missions
    preferred.Add(mission, mission->chanceOfOccurring * (hasSameCharacter ? sameCharacterFactor : 1));
  }
  if (const Row<DMission> mission = preferred.Draw()) return mission;
  // Offers any possible mission rather than none. If a mode is enforced, the caller tries other modes first.
  return isAnyModeAllowed && !possible.empty() ? possible.front() : nullptr;
}

// Remembers the current missions, which aren't chosen again for now.
void UserMissionsData::UpdatePreviousMissions() {
  for (const Mission& mission : missions) {
    if (!mission || mission->IsClaimed()) continue;
    const DMission& definition = *mission->Mission();
    const bool isRepeatable = definition.IsFillerMission() || definition.IsRandomMission();
    if (isRepeatable && !std::ranges::count(previousMissions, definition.id)) previousMissions.push_back(definition.id);
  }
  constexpr int maxRemembered = 10;
  if (previousMissions.size() > maxRemembered)
    previousMissions.erase(previousMissions.begin(), previousMissions.end() - maxRemembered);
  SetArray("missions_previous", previousMissions);
}

// ---- difficulty and car restrictions

// Returns the difficulty after another completed mission. It stays near the performance index of the player's best car.
float UserMissionsData::GetIncreasedGlobalDifficulty() const {
  const auto settings = Data_Missions::Settings().Globals();
  const auto [minPI, maxPI] = DUpgradeData::GetPILimits();
  float bestPI = 0;
  for (auto& [guid, car] : User().GarageData().StoredCars()) bestPI = std::max(bestPI, float(car->CurrentPerformanceIndex()));
  const float cap = bestPI > 0 ? bestPI + settings->missionDifficultySoftCap : minPI;
  return std::min(maxPI * globalDifficulty + settings->missionDifficultyIncrease, cap) / maxPI;
}

static void ApplySheetRestriction(MissionData& mission) {
  const DMission& row = *mission.Mission();
  if (row.restrictedCarType != eCarType::None) mission.SetCarRestriction(row.restrictedCarType, eCarTier::None);
  else if (row.restrictedCarTier != eCarTier::None) mission.SetCarRestriction(eCarType::None, row.restrictedCarTier);
  else if (!row.restrictedCar.empty()) mission.SetCarRestriction(row.restrictedCar);
}

// Restricts the mission to this car, to its type or to its tier, so that the player can use the car.
static void RestrictMissionByCar(MissionData& mission, const DCar& car) {
  const float roll = RandomNorv::Value();
  if (roll < .2f) mission.SetCarRestriction(car.id);                            // 20 %
  else if (roll < .6f) mission.SetCarRestriction(car.carType, eCarTier::None);  // 40 %
  else if (roll < .99f) mission.SetCarRestriction(eCarType::None, car.tier);    // 39 %
  else mission.SetCarRestriction(car.carType, car.tier);                        // 1 %
}

void UserMissionsData::GenerateMissionRestrictions(MissionData& mission) {
  if (mission.LoansCar()) return;
  if (mission.Mission()->HasCarRestriction()) return ApplySheetRestriction(mission);

  const auto& cars = User().GarageData().StoredCars();
  const bool isRestricted = RandomNorv::Value() < mission.Mission()->randomCarRestriction;
  if (!isRestricted || cars.empty()) return;
  const int index = RandomNorv::RangeWithNewSeed(0, int(cars.size()));
  RestrictMissionByCar(mission, *std::next(cars.begin(), index)->second->DCar());
}
