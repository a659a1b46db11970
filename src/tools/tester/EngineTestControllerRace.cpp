#include <deque>
#include "core/RandomNorv.h"
#include "engine/storage/Resources.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/races/DLevel.h"
#include "game/data/races/DTrainingRace.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/opponents/OpponentPIGenerator.h"
#include "game/race/replays/DGhost.h"
#include "game/race/takedowns/EndlessTakedownModeOverride.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "tools/tester/DRaceUtil.h"
#include "tools/tester/EngineTestController.h"

namespace KovraEngine {

using ProfileQuery = EngineTestProfileExtensions;
using Profile = EngineTestProfile;
using eRaceMode = DRace::eRaceMode;

// Levels without a road of their own, for roads that the tester puts together.
static constexpr const char* endlessTestLevel = "track_LA_ALL_prefabTester";       // one piece, repeated
static constexpr const char* fixedTestLevel = "track_LA_ALL_prefabTesterFixed";    // one piece, repeated, up to a finish
static constexpr const char* customTestLevel = "track_LA_ALL_prefabTesterChosen";  // several pieces

template <class T> static Row<T> NewRow() {  // rows are never deleted
  static std::deque<T> rows;
  return &rows.emplace_back();
}

// ---- the level. Some functions also tell the track manager how to build the road of the next race.
//   mode TrackPiece                    one piece, repeated up to a finish
//   mode Level with a levelTemplate    that level with its own road
//   … without one, road Test           the default piece, repeated without end
//   … without one, any other road      several pieces

static Row<DLevel> NewLevel(const std::string& id) {
  Row<DLevel> level = NewRow<DLevel>();
  level->id = id;
  level->environment = DLevel::GetEnvironmentByName(id);
  return level;
}
// Tells the track manager to build the next road from copies of one piece, and returns a level for it.
static Row<DLevel> GetTrackPieceLevel(const std::string& levelName, const std::string& piece = "", int count = 10) {
  TrackManager::quicktestTrack =
      TrackManager::QuickTestTrack{piece.empty() ? Profile::DEFAULT_TRACK_PIECE : piece, std::max(count, 1)};
  return NewLevel(levelName);
}
// Tells the track manager to build the next road from the selected pieces, or from ten compatible random ones, and returns a level
// for it.
static Row<DLevel> PrepareCustomRoad(const Profile::Level& level) {
  const Row<DLevel> newLevel = NewLevel(customTestLevel);
  TrackManager& track =
      *engine::Resources::Load<LevelController>(ResourceDirectory::engineLevel + newLevel->GetLoadPath())->trackManager;
  track.useFiniteFixedRandomArrangement = level.road == Profile::Road::Ten;
  track.overridePieceList = level.road == Profile::Road::Drawn ? level.pieces : std::vector<std::string>();
  TrackManager::overrideTrackPieces = level.road == Profile::Road::InTurn ? level.pieces : std::vector<std::string>();
  return newLevel;
}

static Row<DLevel> GetLevel(const Profile::Level& level) {
  if (level.mode == Profile::LevelMode::TrackPiece)
    return GetTrackPieceLevel(fixedTestLevel, level.trackPieceTemplate, level.trackPieceCount);
  if (level.levelTemplate.empty())
    return level.road == Profile::Road::Test ? GetTrackPieceLevel(endlessTestLevel) : PrepareCustomRoad(level);
  const Row<DLevel> existing = Data_Gameplay::Level().Item(level.levelTemplate);
  return existing ? existing : NewLevel(level.levelTemplate);
}

static bool IsRaceLevelEndless(DRace& race) {
  const std::string path = race.GetLevelLoadPath();
  const engine::Ref<LevelController> level =
      path.empty() ? nullptr : engine::Resources::Load<LevelController>(ResourceDirectory::engineLevel + path);
  return level && level->IsEndless();
}

// ---- the rivals

// Returns the id of an opponent; CustomRandom draws it from the profile's list.
static std::string GetOpponent(const Profile::Rivals& rivals) {
  const std::string standard = Data_Gameplay::Opponent().LA_TDBrakmor_Standard()->id;
  switch (rivals.type) {
    case Profile::RivalType::Random: return Data_Gameplay::Opponent().Random()->id;
    case Profile::RivalType::CustomRandom: {
      if (rivals.customTypes.empty()) return standard;
      const std::string& drawn = rivals.customTypes[RandomNorv::Range(0, int(rivals.customTypes.size()))];
      return drawn.empty() ? standard : drawn;
    }
    default: return standard;
  }
}

// ---- the goals

// Returns the settings of the template at this path, or the usual ones if there is none. Copies the template into the scene, where
// its values can be seen during the race; the next test race destroys the copy.
static Row<DEndlessTakedown> TakedownMode(const std::string& overridePath) {
  const auto modeOverride = overridePath.empty() ? nullptr : engine::Resources::Load<EndlessTakedownModeOverride>(overridePath);
  if (!modeOverride) return Data_Gameplay::EndlessTakedown().Default();
  return modeOverride->object->Copy()->Get<EndlessTakedownModeOverride>()->Mode();
}

static void SetupEndlessRace(DRace& race, const Profile::Level& level, float limit) {
  race.timeLimit = limit;
  race.isEndless = true;
  switch (level.endlessMode) {
    case Profile::EndlessMode::Race:
      race.requiredPlacement = 1;
      race.raceMode = eRaceMode::RaceAI;
      break;
    case Profile::EndlessMode::Distance:
      race.gameMode = Data_Gameplay::Challenges().Daily_Distance();
      race.requiredDistanceReached = std::numeric_limits<int>::max();
      race.raceMode = eRaceMode::Distance;
      break;
    case Profile::EndlessMode::Takedown:
      race.aiHeadStart = {100, 200, 250};  // m along the track, by opponent
      race.endlessTakedownMode = TakedownMode(level.takedownOverride);
      race.raceMode = eRaceMode::Takedown;
      break;
  }
}

static void SetTimeGoal(DRace& race, float limit) {
  race.timeLimit = limit;
  race.survivalTime = limit;
  race.isEndless = IsRaceLevelEndless(race);
}

static void SetGoals(DRace& race, const Profile::Level& level) {
  constexpr float unlimited = std::numeric_limits<float>::max();
  const float limit = race.timeLimit > 0 ? race.timeLimit : unlimited;
  switch (race.raceMode) {
    case eRaceMode::NULL_:  // the profile names no mode
      race.raceMode = eRaceMode::RaceWildcard;
      race.requiredPlacement = 1;
      break;
    case eRaceMode::RaceGhost:
    case eRaceMode::RaceAI:
    case eRaceMode::Catchup:
    case eRaceMode::RaceWildcard: race.requiredPlacement = 1; break;
    case eRaceMode::Survival:
      if (race.timeLimit > 0) SetTimeGoal(race, limit);
      else race.requiredPlacement = 1;  // without a time to survive, the player has to win
      break;
    case eRaceMode::TimeTrial: SetTimeGoal(race, limit); break;
    case eRaceMode::Collection: race.requiredItemCollectionCount = level.requiredItems; break;
    case eRaceMode::Takedown:
      race.numberOfOpponents = std::max(race.numberOfOpponents, 1);
      race.requiredTakedowns = race.numberOfOpponents;
      break;
    case eRaceMode::Endless: SetupEndlessRace(race, level, limit); break;
    case eRaceMode::Airtime: race.requiredAirTime = float(level.requiredAirTime); break;
    case eRaceMode::Destruction: race.destructionTarget = level.destructionTarget; break;
    case eRaceMode::Distance: race.requiredDistanceReached = std::numeric_limits<int>::max(); break;
  }
}

// ---- the race

Row<DRace> EngineTestController::GenerateRace(const Profile& profile) {
  Row<DRace> race = NewRow<DRace>();
  race->numberOfOpponents = ProfileQuery::ValueOrDefault(profile.rivals, &Profile::Rivals::count, 0);
  for (int i = 0; i < race->numberOfOpponents; ++i) race->opponents.push_back(GetOpponent(profile.rivals));
  race->proceduralDifficulty = ProfileQuery::ValueOrDefault(profile.difficulty, &Profile::Difficulty::proceduralDifficulty, 0);
  if (const Profile::Level& level = profile.level; level.enabled) {
    race->raceMode = level.raceMode;
    race->colorGradeOverride = level.colorGradeOverride;
    race->timeLimit = ProfileQuery::ValueOrDefault(profile.gameplay, &Profile::Gameplay::timeLimit, 0);
    race->checkpointTimeOffset = ProfileQuery::ValueOrDefault(profile.gameplay, &Profile::Gameplay::checkpointTimeOffset, 0);
    race->SetSpawnIDs(level.spawnIds);
    race->SetStoryIDs(level.storyIds);
    race->SetEndIDs(level.endIds);
    race->SetDynamicLevelReference(GetLevel(level));
    race->introType = ProfileQuery::HasValue(profile.gameplay, &Profile::Gameplay::introOverride) ? profile.gameplay.introOverride
                                                                                                  : Profile::DEFAULT_INTRO;
    SetGoals(*race, level);
  } else {
    race->SetDynamicLevelReference(GetTrackPieceLevel(endlessTestLevel));
    race->raceMode = eRaceMode::RaceAI;
    race->requiredPlacement = 1;
  }
  if (profile.civilians.enabled) {
    race->civilianMax = profile.civilians.maxTraffic;
    race->civilianFreqMin = float(profile.civilians.spawnFrequency);
  }
  return race;
}

// Sets the performance index (PI) that the race is made for, on which the strength of the rivals depends: the value of the data
// sheet, or the PI of the player's car if the sheet has none. The profile's difficulty can override both.
static void SetIdealPI(DRace& race, const Profile::Difficulty& difficulty, int playerPI) {
  // The data sheet's value for each race, since an earlier test may have overwritten race.IdealPI
  static engine::Static<std::map<const DRace*, int>> originalPIs;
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
  TrackManager::quicktestTrack = TrackManager::QuickTestTrack();
  TrackManager::overrideTrackPieces = std::vector<std::string>();
  const bool isOfSheets = ProfileQuery::HasValue(profile.race, &Profile::Race::raceId);
  Row<DRace> race = isOfSheets ? DRaceUtil::FindRaceFromId(profile.race.raceId) : nullptr;
  if (!race) race = GenerateRace(profile);
  SetIdealPI(*race, profile.difficulty, playerPI);
  if (isOfSheets) SetGameMode(*race);
  if (auto* missionRace = dynamic_cast<DMissionRace*>(race.Get()))
    SetMissionParameters(*missionRace, profile.difficulty, trackSeed);
  race->SetAsCurrentRace(trackSeed);
  race->raceSeed = trackSeed;
  return race;
}

std::vector<engine::Shared<DGhost>> EngineTestController::GetVersusRivals(const DRace& race, int playerPI) {
  if (!race.IsModeGhostRace() || !race.raceOpponents.empty()) return {};
  const Row<DOpponentSet> drivers = Data_Gameplay::OpponentSet().Versus_AI();
  const int driver = RandomNorv::Range(0, int(drivers->characters.size()));
  constexpr int maxDifference = 10;  // maximum difference between the performance indices of rival and player
  return {
      OpponentLeaderboardData::GenerateAIOpponent(playerPI, *drivers, driver, /*score=*/0, -maxDifference, maxDifference)->Ghost()};
}

// ---- the player

engine::Shared<DGhost> EngineTestController::GetPlayerCar(const Profile& profile) {
  const std::string id =
      profile.player.enabled ? DCar::PopupIdToCarId(profile.player.vehicle) : Data_Cars::Settings().Globals()->defaultCar;
  const Row<DCar> car = id.empty() ? DCar::GetRandomCar() : Row<DCar>(Data_Cars::car().Item(id));
  if (!car) throw std::invalid_argument("unknown car: " + id);
  const int level = ProfileQuery::ValueOrDefault(profile.player, &Profile::Player::upgradeLevel, 0);
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  auto driver =
      engine::MakeShared<DGhost>(0, "Default Car", *car->GetDefaultDescriptor(), upgrades ? upgrades->CalculatePI(level) : 0);
  driver->SetUpgradeData(engine::MakeShared<CarUpgradeData>(CarUpgradeData::ForLevel(car, level)));
  return driver;
}

}  // namespace KovraEngine
