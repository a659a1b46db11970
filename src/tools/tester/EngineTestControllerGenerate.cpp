#include <deque>
#include "core/RandomNorv.h"
#include "engine/storage/Resources.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/takedowns/EndlessTakedownModeOverride.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "tools/tester/EngineTestController.h"

namespace KovraEngine {

using ProfileQuery = EngineTestProfileExtensions;
using Profile = EngineTestProfile;
using eRaceMode = DRace::eRaceMode;

// Creates a row that doesn't belong to a data sheet. It exists until the game ends, like those of the sheets.
template <class T> static Row<T> NewRow() {
  static std::deque<T> rows;
  return &rows.emplace_back();
}

// ---- the road

// Levels without a road of their own, for roads that the tester puts together.
static constexpr const char* endlessTestLevel = "track_LA_ALL_prefabTester";       // one piece, repeated
static constexpr const char* fixedTestLevel = "track_LA_ALL_prefabTesterFixed";    // one piece, repeated, up to a finish
static constexpr const char* customTestLevel = "track_LA_ALL_prefabTesterChosen";  // several pieces

static Row<DLevel> NewLevel(const std::string& id) {
  Row<DLevel> level = NewRow<DLevel>();
  level->id = id;
  level->environment = DLevel::GetEnvironmentByName(id);
  return level;
}

// Tells the track manager to build the next road from copies of one piece, and returns a level for it.
static Row<DLevel> GetTrackPieceLevel(const std::string& levelName, const std::string& piece = "", int count = 10) {
  TrackManager::quicktestTrack = TrackManager::QuickTestTrack{
      .id = piece.empty() ? Profile::DEFAULT_TRACK_PIECE : piece,
      .count = std::max(count, 1),
  };
  return NewLevel(levelName);
}

// Tells the track manager to build the next road from the selected pieces, or from ten compatible random pieces, and returns a
// level for it.
static Row<DLevel> GetCustomRoadLevel(const Profile::Level& level) {
  const Row<DLevel> newLevel = NewLevel(customTestLevel);
  const std::string path = ResourceDirectory::engineLevel + newLevel->GetLoadPath();
  // This is the template that the race copies. It keeps its settings between races, so all of them are set each time.
  TrackManager& track = *engine::Resources::Load<LevelController>(path)->trackManager;
  const std::vector<std::string> none;
  track.useFiniteFixedRandomArrangement = level.road == Profile::Road::Ten;
  track.overridePieceList = level.road == Profile::Road::Drawn ? level.pieces : none;
  TrackManager::overrideTrackPieces = level.road == Profile::Road::InTurn ? level.pieces : none;
  return newLevel;
}

// Returns the level that the profile describes, and prepares its road if it has none of its own.
static Row<DLevel> GetLevel(const Profile::Level& level) {
  if (level.mode == Profile::LevelMode::TrackPiece)
    return GetTrackPieceLevel(fixedTestLevel, level.trackPieceTemplate, level.trackPieceCount);
  if (!level.levelTemplate.empty()) {
    const Row<DLevel> existing = Data_Gameplay::Level().Item(level.levelTemplate);
    return existing ? existing : NewLevel(level.levelTemplate);
  }
  return level.road == Profile::Road::Test ? GetTrackPieceLevel(endlessTestLevel) : GetCustomRoadLevel(level);
}

static bool IsRaceLevelEndless(DRace& race) {
  const std::string path = race.GetLevelLoadPath();
  const engine::Ref<LevelController> level =
      path.empty() ? nullptr : engine::Resources::Load<LevelController>(ResourceDirectory::engineLevel + path);
  return level && level->IsEndless();
}

// ---- the rivals

// Returns the id of an opponent. Draws a random number unless the type is Standard.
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

// Copies the template at this path into the scene, and returns its settings, or the default settings if there is no such template.
// Developers can inspect the copy during the race; the next test race destroys it.
static Row<DEndlessTakedown> AddTakedownMode(const std::string& path) {
  const auto modeOverride = path.empty() ? nullptr : engine::Resources::Load<EndlessTakedownModeOverride>(path);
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
      race.endlessTakedownMode = AddTakedownMode(level.takedownOverride);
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

// Applies the profile's module Level, and the settings of the module Gameplay that only generated races have.
static void ApplyLevel(DRace& race, const Profile& profile) {
  const Profile::Level& level = profile.level;
  const Profile::Gameplay& gameplay = profile.gameplay;
  race.timeLimit = ProfileQuery::ValueOrDefault(gameplay, &Profile::Gameplay::timeLimit, 0);
  race.checkpointTimeOffset = ProfileQuery::ValueOrDefault(gameplay, &Profile::Gameplay::checkpointTimeOffset, 0);
  const bool hasIntro = ProfileQuery::HasValue(gameplay, &Profile::Gameplay::introOverride);
  race.introType = hasIntro ? gameplay.introOverride : Profile::DEFAULT_INTRO;

  race.SetDynamicLevelReference(GetLevel(level));
  race.colorGradeOverride = level.colorGradeOverride;
  race.SetSpawnIDs(level.spawnIds);
  race.SetStoryIDs(level.storyIds);
  race.SetEndIDs(level.endIds);
  race.raceMode = level.raceMode;
  SetGoals(race, level);
}

static void ApplyDefaultLevel(DRace& race) {
  race.SetDynamicLevelReference(GetTrackPieceLevel(endlessTestLevel));
  race.raceMode = eRaceMode::RaceAI;
  race.requiredPlacement = 1;
}

Row<DRace> EngineTestController::GenerateRace(const Profile& profile) {
  Row<DRace> race = NewRow<DRace>();
  race->numberOfOpponents = ProfileQuery::ValueOrDefault(profile.rivals, &Profile::Rivals::count, 0);
  for (int i = 0; i < race->numberOfOpponents; ++i) race->opponents.push_back(GetOpponent(profile.rivals));
  race->proceduralDifficulty = ProfileQuery::ValueOrDefault(profile.difficulty, &Profile::Difficulty::proceduralDifficulty, 0);

  if (profile.level.enabled) ApplyLevel(*race, profile);
  else ApplyDefaultLevel(*race);

  if (profile.civilians.enabled) {
    race->civilianMax = profile.civilians.maxTraffic;
    race->civilianFreqMin = float(profile.civilians.spawnFrequency);
  }
  return race;
}

}  // namespace KovraEngine
