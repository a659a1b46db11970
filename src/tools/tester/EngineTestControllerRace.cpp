#include "core/RandomNorv.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/races/DTrainingRace.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/opponents/OpponentPIGenerator.h"
#include "game/race/replays/DGhost.h"
#include "game/race/track/TrackManager.h"
#include "tools/tester/DRaceUtil.h"
#include "tools/tester/EngineTestController.h"

namespace KovraEngine {

using ProfileQuery = EngineTestProfileExtensions;
using Profile = EngineTestProfile;

// ---- the race

// Sets the performance index (PI) that the race is made for, on which the strength of the rivals depends: the value of the data
// sheet, or the PI of the player's car if the sheet has none. The profile's difficulty can override both.
static void SetIdealPI(DRace& race, const Profile::Difficulty& difficulty, int playerPI) {
  static engine::Static<std::map<const DRace*, int>> originalPIs;  // values of the data sheet, which tests overwrite
  const int originalPI = originalPIs.emplace(&race, race.IdealPI).first->second;
  race.IdealPI = originalPI > 0 ? originalPI : playerPI;

  const int tier = ProfileQuery::ValueOrDefault(difficulty, &Profile::Difficulty::difficultyOverride, -1);
  if (tier < 0) return;
  race.IdealPI = OpponentPIGenerator::GetBaseOpponentPI(race.proceduralDifficulty, playerPI, Opponent_PI_Tier(tier));
}

// Races of the sheets need a game mode, which defines takedowns, bosses and the race's end. The game's menus would set it.
static void SetGameMode(DRace& race) {
  if (race.gameMode) return;
  std::vector<Row<DMission>> missions;
  if (dynamic_cast<DTrainingRace*>(&race)) race.gameMode = DTraining::Training();
  else if (DRaceUtil::TryGetMissionsByRace(Row<DRace>(&race), missions)) race.gameMode = missions.front();
  else race.gameMode = Data_Missions::RandomMissions().Item(0);  // any mission does
}

static void SetMissionParameters(DMissionRace& race, const Profile::Difficulty& difficulty, int trackSeed) {
  // This random number is drawn even if the profile sets the difficulty, so that the following random numbers don't depend on the
  // profile.
  const float randomDifficulty = RandomNorv::RangeWithNewSeed(0.f, 1.f);
  const float missionDifficulty =
      ProfileQuery::ValueOrDefault(difficulty, &Profile::Difficulty::missionDifficultyOverride, randomDifficulty);
  race.SetMissionParameters(missionDifficulty, trackSeed, race.IdealPI);
}

Row<DRace> EngineTestController::GetRace(const Profile& profile, int trackSeed, int playerPI) {
  // Removes the road of the last test race; GenerateRace may define a new one.
  TrackManager::quicktestTrack = TrackManager::QuickTestTrack();
  TrackManager::overrideTrackPieces = std::vector<std::string>();

  const bool hasRaceId = ProfileQuery::HasValue(profile.race, &Profile::Race::raceId);
  Row<DRace> race = hasRaceId ? DRaceUtil::FindRaceFromId(profile.race.raceId) : nullptr;
  if (race) SetGameMode(*race);
  else race = GenerateRace(profile);

  SetIdealPI(*race, profile.difficulty, playerPI);
  if (auto* missionRace = dynamic_cast<DMissionRace*>(race.Get()))
    SetMissionParameters(*missionRace, profile.difficulty, trackSeed);
  race->SetAsCurrentRace(trackSeed);
  race->raceSeed = trackSeed;  // SetAsCurrentRace has replaced -1 by the seed of the event or mission
  return race;
}

std::vector<engine::Shared<DGhost>> EngineTestController::GetVersusRivals(const DRace& race, int playerPI) {
  if (!race.IsModeGhostRace() || !race.raceOpponents.empty()) return {};
  constexpr int maxDifference = 10;  // between the performance indices of rival and player
  const Row<DOpponentSet> drivers = Data_Gameplay::OpponentSet().Versus_AI();
  const int driver = RandomNorv::Range(0, int(drivers->characters.size()));
  const auto rival =
      OpponentLeaderboardData::GenerateAIOpponent(playerPI, *drivers, driver, /*score=*/0, -maxDifference, maxDifference);
  return {rival->Ghost()};
}

// ---- the player

engine::Shared<DGhost> EngineTestController::GetPlayerCar(const Profile& profile) {
  const std::string id =
      profile.player.enabled ? DCar::PopupIdToCarId(profile.player.vehicle) : Data_Cars::Settings().Globals()->defaultCar;
  const Row<DCar> car = id.empty() ? DCar::GetRandomCar() : Row<DCar>(Data_Cars::car().Item(id));
  if (!car) throw std::invalid_argument("unknown car: " + id);

  const int level = ProfileQuery::ValueOrDefault(profile.player, &Profile::Player::upgradeLevel, 0);
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  const int pi = upgrades ? upgrades->CalculatePI(level) : 0;
  auto driver = engine::MakeShared<DGhost>(/*id=*/0, "Default Car", *car->GetDefaultDescriptor(), pi);
  driver->SetUpgradeData(engine::MakeShared<CarUpgradeData>(CarUpgradeData::ForLevel(car, level)));
  return driver;
}

}  // namespace KovraEngine
