// The track tester, a developer tool, runs single races that a profile describes.
#include "engine/core/Text.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/race/takedowns/EndlessTakedownModeOverride.h"
#include "game/race/track/TrackManager.h"
#include "tests/World.h"
#include "tools/tester/DRaceUtil.h"
#include "tools/tester/EngineTestController.h"
#include "tools/tester/EngineTestSetupPanel.h"

using namespace engine;
using namespace KovraEngine;
using eRaceMode = DRace::eRaceMode;
using Endless = EngineTestProfile::EndlessMode;

// Time trials and endless takedown races without a time limit must hold exactly this value, while
// the other modes keep 0 if the profile sets none.
constexpr float unlimited = std::numeric_limits<float>::max();
constexpr int noSeed = -1;

// ---- profiles

TEST(Tester, ShippedProfilesCanBeRun) {
  // The minimum keeps the loop below from passing without having checked a single profile.
  EXPECT_GE(EngineTestProfile::Names().size(), 3u);
  for (const std::string& name : EngineTestProfile::Names()) {
    const EngineTestProfile profile = EngineTestProfile::Load(name);
    // A disabled section may name a level or race that doesn't exist. The car and the list of
    // rivals are checked even if their sections are disabled.
    EXPECT_TRUE(!profile.level.enabled || Data_Gameplay::Level().ContainsKey(profile.level.levelTemplate)) << name;
    EXPECT_TRUE(!profile.race.enabled || DRaceUtil::FindRaceFromId(profile.race.raceId)) << name;
    // A profile may store its car together with a group, as in "Muscle/gtx", so the text must be
    // converted to a car id before the sheet is searched.
    EXPECT_TRUE(Data_Cars::car().ContainsKey(DCar::PopupIdToCarId(profile.player.vehicle))) << name;
    for (const std::string& id : profile.rivals.customTypes) EXPECT_TRUE(Data_Gameplay::Opponent().ContainsKey(id)) << name;
    EXPECT_FALSE(profile.description.empty()) << name;
  }
}

TEST(Tester, ProfileNamesCannotLeadOutOfTheirFolder) { EXPECT_THROW(EngineTestProfile::Load("../fonts"), std::invalid_argument); }

TEST(Tester, StoredProfilesAreReadBack) {
  EngineTestProfile one, other;
  one.level.raceMode = eRaceMode::Airtime;
  one.level.endIds = {NODE_ID::B, NODE_ID::D};
  one.rivals.customTypes = {"LA_Varsk"};
  one.gameplay.timeLimit = 12.5f;
  one.cars.enabled = false;
  // Read returns the paths of the values that it didn't accept. An empty list therefore shows that
  // it knows each key that ToValue has written for this profile.
  EXPECT_TRUE(other.Read(ReadJson(WriteJson(one.ToValue()))).empty());
  EXPECT_EQ(other.ToValue(), one.ToValue());
  EXPECT_EQ(one.ToValue()["level"]["raceMode"], Value(int(eRaceMode::Airtime)));  // stored as a number
}

TEST(Tester, UnknownValuesOfAProfileAreReportedAndIgnored) {
  EngineTestProfile other;
  // This value is set beforehand to show that a wrong text leaves the old number in place instead
  // of resetting it.
  other.gameplay.timeLimit = 12.5f;
  // Unknown names, a misspelt one, and a text instead of a number
  const auto unknown = other.Read(ReadJson(
      R"({"level": {"raceMode": "Takedown", "mode": 7, "trackPieceCuont": 3}, "gameplay": {"timeLimit": "long"}, "rival": {}})"));
  // The number 7 is no known level mode, and the misspelt key is reported with its section. An
  // unknown section is reported by its name alone, even if it's empty. The race mode isn't in the
  // list, because Read also takes the name of a mode, although ToValue writes a number.
  EXPECT_EQ(unknown, (std::vector<std::string>{"level.mode", "level.trackPieceCuont", "gameplay.timeLimit", "rival"}));
  EXPECT_EQ(other.level.raceMode, eRaceMode::Takedown);
  EXPECT_EQ(other.gameplay.timeLimit, 12.5f);
}

TEST(Tester, KeepsOneProfileInTheSettings) {
  EngineTestProfile one, other;
  // This must come before the first call of Save, as it checks that a missing profile leaves the
  // defaults untouched.
  EngineTestSetupPanel::Load(other);  // there is no saved profile
  EXPECT_EQ(other.ToValue(), one.ToValue());
  one.player.vehicle = "Muscle/gtx";
  one.rivals.count = 3;
  EngineTestSetupPanel::Save(one);
  EngineTestSetupPanel::Load(other);
  EXPECT_EQ(other.ToValue(), one.ToValue());
}

TEST(Tester, ADamagedProfileInTheSettingsChangesNothing) {
  world::CapturedLog log;
  EngineTestProfile profile;
  // The count differs from that of a new profile, so the test would also notice if Load replaced
  // the profile with the defaults.
  profile.rivals.count = 3;
  const Value before = profile.ToValue();
  // The text breaks off after the first key, so parsing it fails. Load has to report this in the
  // log and keep all values of the profile that it was given.
  Settings::SetText(EngineTestSetupPanel::SAVE_ID, "{\"player\": ");
  EngineTestSetupPanel::Load(profile);
  EXPECT_EQ(profile.ToValue(), before);
  EXPECT_TRUE(log.Has("can't be read"));
}

// ---- the race that a profile describes

TEST(Tester, ARaceHasTheGoalsOfItsMode) {
  // A goal that a case doesn't mention stays 0, which means that the generated race must not have
  // it.
  struct Goals {
    std::optional<eRaceMode> otherMode;  // if the race gets another mode than the profile has
    int placement = 0;
    int takedowns = 0;
    float survivalTime = 0;
    float timeLimit = 0;
  };
  struct Case {
    eRaceMode mode;
    float timeLimit = 0;
    Endless endlessMode = {};
    Goals goals;
  };
  // The time limit can change the kind of goal. Survival without a limit is won by placement, but
  // with a limit of 30 the player has to survive for 30 seconds, and the race ends then too. A
  // normal takedown race requires one takedown, an endless one none.
  const Case cases[] = {
      {.mode = eRaceMode::NULL_, .goals = {.otherMode = eRaceMode::RaceWildcard, .placement = 1}},  // without a mode
      {.mode = eRaceMode::RaceAI, .timeLimit = 40, .goals = {.placement = 1, .timeLimit = 40}},
      {.mode = eRaceMode::TimeTrial, .goals = {.survivalTime = unlimited, .timeLimit = unlimited}},
      {.mode = eRaceMode::Survival, .goals = {.placement = 1}},
      {.mode = eRaceMode::Survival, .timeLimit = 30, .goals = {.survivalTime = 30, .timeLimit = 30}},
      {.mode = eRaceMode::Takedown, .timeLimit = 30, .goals = {.takedowns = 1, .timeLimit = 30}},
      {.mode = eRaceMode::Endless,
          .endlessMode = Endless::Takedown,
          .goals = {.otherMode = eRaceMode::Takedown, .timeLimit = unlimited}},
      {.mode = eRaceMode::Endless,
          .timeLimit = 20,
          .endlessMode = Endless::Race,
          .goals = {.otherMode = eRaceMode::RaceAI, .placement = 1, .timeLimit = 20}},
  };
  for (const auto& [mode, timeLimit, endlessMode, goals] : cases) {
    // Some modes occur in several cases, so a failure is only clear with the time limit next to
    // the mode.
    SCOPED_TRACE(std::string(EnumNames<eRaceMode>::Of(mode)) + " " + std::to_string(timeLimit));
    EngineTestProfile profile;
    profile.level.levelTemplate = "track_LA_RVR_QRY_redRiver";
    profile.level.raceMode = mode;
    profile.level.endlessMode = endlessMode;
    profile.gameplay.timeLimit = timeLimit;
    const Row<DRace> race = EngineTestController::GenerateRace(profile);
    EXPECT_EQ(race->raceMode, goals.otherMode.value_or(mode));
    EXPECT_EQ(race->requiredPlacement, goals.placement);
    EXPECT_EQ(race->requiredTakedowns, goals.takedowns);
    EXPECT_EQ(race->numberOfOpponents, goals.takedowns);  // the profiles have no opponents, but each takedown needs one
    EXPECT_EQ(race->survivalTime, goals.survivalTime);
    EXPECT_EQ(race->timeLimit, goals.timeLimit);
    // This compares with the mode of the profile, because the race itself no longer shows it: an
    // endless profile yields a race with the mode Takedown or RaceAI, and only this flag tells it
    // from a normal one.
    EXPECT_EQ(race->isEndless, mode == eRaceMode::Endless);
  }
}

// This object at file level registers the template before the tests run. Its path is the link to
// the profile, which names the same path in takedownOverride.
static const ResourceMaker takedownOverride("Test/TakedownOverride", [](const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("override");
  object->Add<EndlessTakedownModeOverride>()->SetMode(Data_Gameplay::EndlessTakedown().Siberia());
  return object;
});

TEST(Tester, AProfileCanReplaceTheSettingsOfATakedownRace) {
  EngineTestProfile profile;
  profile.level.levelTemplate = "track_LA_RVR_QRY_redRiver";
  profile.level.raceMode = eRaceMode::Endless;
  profile.level.endlessMode = Endless::Takedown;
  // The first race is generated without an override and gets the default settings. The same
  // profile is then used again, so that the override is the only difference.
  EXPECT_EQ(EngineTestController::GenerateRace(profile)->endlessTakedownMode, Data_Gameplay::EndlessTakedown().Default());
  profile.level.takedownOverride = "Test/TakedownOverride";
  EXPECT_EQ(EngineTestController::GenerateRace(profile)->endlessTakedownMode, Data_Gameplay::EndlessTakedown().Siberia());
}

TEST(Tester, ARaceHasTheRivalsOfItsProfile) {
  EngineTestProfile profile;
  profile.rivals.count = 2;
  profile.rivals.type = EngineTestProfile::RivalType::CustomRandom;
  const char* const usualRival = "LA_TDBrakmor_Standard";
  EXPECT_THAT(EngineTestController::GenerateRace(profile)->opponents, testing::ElementsAre(usualRival, usualRival))
      << "without a list of rivals, the usual one isn't taken";
  // With a single type in the list, a random choice can have only one result, which makes the
  // expectation independent of the draw.
  profile.rivals.customTypes = {"LA_Varsk"};
  EXPECT_THAT(EngineTestController::GenerateRace(profile)->opponents, testing::Each("LA_Varsk"));
}

// The window lets developers disable each section of a profile.
TEST(Tester, DisabledSectionsAreIgnored) {
  EngineTestProfile profile;
  // The count and the car differ from the defaults, so the test would notice if a disabled section
  // were still read.
  profile.rivals.count = 2;
  profile.player.vehicle = "gtx";
  profile.rivals.enabled = profile.level.enabled = profile.player.enabled = false;
  const Row<DRace> race = EngineTestController::GetRace(profile, noSeed, /*playerPI=*/500);
  EXPECT_EQ(race->raceSeed, noSeed);
  // Section "Rivals"
  EXPECT_TRUE(race->raceOpponents.empty());
  // Section "Level": the default road
  EXPECT_EQ(race->LevelName(), "track_LA_ALL_prefabTester");
  // The road isn't part of the race. It's held in a static member of TrackManager, which outlives
  // this test, so other tests must not rely on its earlier value.
  EXPECT_EQ(TrackManager::quicktestTrack.id, EngineTestProfile::DEFAULT_TRACK_PIECE);
  EXPECT_EQ(TrackManager::quicktestTrack.count, 10);
  // Section "Player": the default car
  EXPECT_EQ(EngineTestController::GetPlayerCar(profile)->carID, "civic");
}

// Returns the performance index (PI) of the rivals in one of the game's races.
static int RivalPI(EngineTestProfile profile, const std::string& raceId, int playerPI) {
  // The profile is passed by value, so the id changes only this copy, and callers can pass {} for
  // the defaults.
  profile.race.raceId = raceId;
  return EngineTestController::GetRace(profile, noSeed, playerPI)->IdealPI;
}

TEST(Tester, RivalsMatchTheRaceOrThePlayersCar) {
  const Row<DRace> series = Data_Series::SeriesRaces().Item(0);
  const int racePI = series->IdealPI;
  // Without a PI of its own, the series race couldn't show that its value takes precedence over
  // that of the player's car.
  ASSERT_GT(racePI, 0);
  // Two cars are needed: if the PI of the race happened to equal one of these values, the other
  // would still show which of the two is used.
  for (const int playerPI : {500, 700}) {
    EXPECT_EQ(RivalPI({}, series->id, playerPI), racePI);
    EXPECT_EQ(RivalPI({}, Data_Missions::MissionRaces().Item(0)->id, playerPI), playerPI);
  }
}

// An easy rival is 75 points weaker than the player's car, an elite one 10 points stronger.
TEST(Tester, AProfileCanSetTheStrengthOfRivals) {
  const Row<DRace> series = Data_Series::SeriesRaces().Item(0);
  const int racePI = series->IdealPI;
  constexpr int playerPI = 900;
  constexpr int easy = 0, elite = 3, strengthOfRace = -1;
  // With a car of 900 points, an easy rival gets 825 and an elite one 910, although the series
  // race has its own PI. The value -1 turns the override off, so the PI of the race applies again.
  for (const auto& [difficulty, expectedPI] : {std::pair(easy, playerPI - 75), {elite, playerPI + 10}, {strengthOfRace, racePI}}) {
    EngineTestProfile profile;
    profile.difficulty.difficultyOverride = difficulty;
    EXPECT_EQ(RivalPI(profile, series->id, playerPI), expectedPI) << difficulty;
  }
}

TEST(Tester, FindsRacesInAllSheets) {
  const Row<DRace> mission = Data_Missions::MissionRaces().Item(0);
  EXPECT_EQ(DRaceUtil::FindRaceFromId(mission->id), mission);
  for (const DRaceUtil::RaceGroup& group : DRaceUtil::GetTestableRaces()) {
    // This has to stop the test, because back() on an empty list is undefined.
    ASSERT_FALSE(group.races.empty()) << group.label;
    const std::string& id = group.races.back()->id;  // several sheets may contain this id, so a different race may be found
    EXPECT_EQ(DRaceUtil::FindRaceFromId(id)->id, id);
  }
}

TEST(Tester, FindsTheRaceOfAMission) {
  const Row<DMission> mission = Data_Missions::StoryMissions().Campaign_Chapter01_Mission_01();
  const Row<DRace> race = mission->race;
  // Without this check, a mission without a race could pass the next comparison with two empty
  // rows.
  ASSERT_TRUE(race);
  // The same search also takes the id of a mission, and then returns the race of this mission.
  EXPECT_EQ(DRaceUtil::FindRaceFromId(mission->id), race);
  std::vector<Row<DMission>> missions;
  EXPECT_TRUE(DRaceUtil::TryGetMissionsByRace(race, missions));
  // A race can belong to several missions, so the first one found is compared by its race and not
  // by its id.
  EXPECT_EQ(missions.front()->race, race);
  // The id is passed in capitals to show that the search ignores case.
  EXPECT_TRUE(DRaceUtil::SearchContains(race, missions, engine::ToUpper(mission->id)));
  EXPECT_FALSE(DRaceUtil::SearchContains(race, missions, "no such text"));
}
