#include "core/Timers.h"
#include "engine/core/Text.h"
#include "engine/interface/Template.h"
#include "engine/storage/Resources.h"
#include "engine/storage/Settings.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/EndlessTakedownModeOverride.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/World.h"
#include "toolkit/framework/UIScreenManager.h"
#include "tools/tester/DRaceUtil.h"
#include "tools/tester/EngineTestController.h"
#include "tools/tester/EngineTestGamePanel.h"
#include "tools/tester/EngineTestSetupPanel.h"
#include "tools/tester/EngineTestUI.h"
#include "ui/hud/PauseScreenModule.h"

using namespace engine;
using namespace KovraEngine;
using eRaceMode = DRace::eRaceMode;
using Endless = EngineTestProfile::EndlessMode;

namespace {
constexpr float unlimited = std::numeric_limits<float>::max();

// A race on a few straight track pieces, without rivals.
Shared<EngineTestProfile> ShortRace() {
  auto profile = MakeShared<EngineTestProfile>();
  profile->level.mode = EngineTestProfile::LevelMode::TrackPiece;
  profile->level.trackPieceCount = 4;
  profile->player.vehicle = "gtx";
  return profile;
}
}  // namespace

// The track tester, a developer tool, runs single races that a profile describes.
TEST(Tester, ShippedProfilesCanBeRun) {
  EXPECT_GE(EngineTestProfile::Names().size(), 3u);
  for (const std::string& name : EngineTestProfile::Names()) {
    const EngineTestProfile profile = EngineTestProfile::Load(name);
    EXPECT_TRUE(!profile.level.enabled || Data_Gameplay::Level().ContainsKey(profile.level.levelTemplate)) << name;
    EXPECT_TRUE(!profile.race.enabled || DRaceUtil::FindRaceFromId(profile.race.raceId)) << name;
    EXPECT_TRUE(Data_Cars::car().ContainsKey(DCar::PopupIdToCarId(profile.player.vehicle))) << name;
    for (const std::string& id : profile.rivals.customTypes) EXPECT_TRUE(Data_Gameplay::Opponent().ContainsKey(id)) << name;
    EXPECT_FALSE(profile.description.empty()) << name;
  }
  EXPECT_THROW(EngineTestProfile::Load("../fonts"), std::invalid_argument);
}

TEST(Tester, StoredProfilesAreReadBackAndMissingValuesStay) {
  EngineTestProfile one, other;
  one.level.raceMode = eRaceMode::Airtime;
  one.level.endIds = {NODE_ID::B, NODE_ID::D};
  one.rivals.customTypes = {"LA_Varsk"};
  one.gameplay.timeLimit = 12.5f;
  one.cars.enabled = false;
  EXPECT_TRUE(other.Read(ReadJson(WriteJson(one.ToValue()))).empty());
  EXPECT_EQ(other.ToValue(), one.ToValue());
  EXPECT_EQ(one.ToValue()["level"]["raceMode"], Value(9));

  const auto unknown = other.Read(ReadJson(
      R"({"level": {"raceMode": "Takedown", "mode": 7, "trackPieceCuont": 3}, "gameplay": {"timeLimit": "long"}, "rival": {}})"));
  EXPECT_EQ(unknown, (std::vector<std::string>{"level.mode", "level.trackPieceCuont", "gameplay.timeLimit", "rival"}));
  EXPECT_EQ(other.level.raceMode, eRaceMode::Takedown);
  EXPECT_EQ(other.gameplay.timeLimit, 12.5f);
}

TEST(Tester, ARaceHasTheGoalsOfItsMode) {
  struct Goals {
    eRaceMode mode;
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
  const Case cases[] = {
      {.mode = eRaceMode::NULL_, .goals = {.mode = eRaceMode::RaceWildcard, .placement = 1}},
      {.mode = eRaceMode::RaceAI, .timeLimit = 40, .goals = {.mode = eRaceMode::RaceAI, .placement = 1, .timeLimit = 40}},
      {.mode = eRaceMode::TimeTrial, .goals = {.mode = eRaceMode::TimeTrial, .survivalTime = unlimited, .timeLimit = unlimited}},
      {.mode = eRaceMode::Survival, .goals = {.mode = eRaceMode::Survival, .placement = 1}},
      {.mode = eRaceMode::Survival, .timeLimit = 30, .goals = {.mode = eRaceMode::Survival, .survivalTime = 30, .timeLimit = 30}},
      {.mode = eRaceMode::Takedown, .timeLimit = 30, .goals = {.mode = eRaceMode::Takedown, .takedowns = 1, .timeLimit = 30}},
      {.mode = eRaceMode::Endless,
          .endlessMode = Endless::Takedown,
          .goals = {.mode = eRaceMode::Takedown, .timeLimit = unlimited}},
      {.mode = eRaceMode::Endless,
          .timeLimit = 20,
          .endlessMode = Endless::Race,
          .goals = {.mode = eRaceMode::RaceAI, .placement = 1, .timeLimit = 20}},
  };
  for (const auto& [mode, timeLimit, endlessMode, goals] : cases) {
    SCOPED_TRACE(std::string(EnumNames<eRaceMode>::Of(mode)) + " " + std::to_string(timeLimit));
    EngineTestProfile profile;
    profile.level.levelTemplate = "track_LA_RVR_QRY_redRiver";
    profile.level.raceMode = mode;
    profile.level.endlessMode = endlessMode;
    profile.gameplay.timeLimit = timeLimit;
    const Row<DRace> race = EngineTestController::GenerateRace(profile);
    EXPECT_EQ(race->raceMode, goals.mode);
    EXPECT_EQ(race->requiredPlacement, goals.placement);
    EXPECT_EQ(race->requiredTakedowns, goals.takedowns);
    EXPECT_EQ(race->numberOfOpponents, goals.takedowns);
    EXPECT_EQ(race->survivalTime, goals.survivalTime);
    EXPECT_EQ(race->timeLimit, goals.timeLimit);
    EXPECT_EQ(race->isEndless, mode == eRaceMode::Endless);
  }
}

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
  EXPECT_EQ(EngineTestController::GenerateRace(profile)->endlessTakedownMode, Data_Gameplay::EndlessTakedown().Default());
  profile.level.takedownOverride = "Test/TakedownOverride";
  EXPECT_EQ(EngineTestController::GenerateRace(profile)->endlessTakedownMode, Data_Gameplay::EndlessTakedown().Siberia());
}

TEST(Tester, DisabledModulesAreIgnored) {
  EngineTestProfile profile;
  profile.rivals.count = 2;
  profile.rivals.type = EngineTestProfile::RivalType::CustomRandom;
  EXPECT_EQ(EngineTestController::GenerateRace(profile)->opponents,
      (std::vector<std::string>{"LA_TDBrakmor_Standard", "LA_TDBrakmor_Standard"}));
  profile.rivals.enabled = profile.level.enabled = profile.player.enabled = false;
  profile.player.vehicle = "gtx";
  const Row<DRace> race = EngineTestController::GetRace(profile, -1, 500);
  EXPECT_EQ(race->LevelName(), "track_LA_ALL_prefabTester");
  EXPECT_EQ(race->raceSeed, -1);
  EXPECT_TRUE(race->raceOpponents.empty());
  EXPECT_EQ(TrackManager::quicktestTrack.id, EngineTestProfile::DEFAULT_TRACK_PIECE);
  EXPECT_EQ(TrackManager::quicktestTrack.count, 10);
  EXPECT_EQ(EngineTestController::GetPlayerCar(profile)->carID, "civic");
}

TEST(Tester, RivalsMatchTheRaceOrThePlayersCar) {
  EngineTestProfile profile;
  const auto strength = [&](const std::string& race, int car) {
    profile.race.raceId = race;
    return EngineTestController::GetRace(profile, -1, car)->IdealPI;
  };
  const Row<DRace> series = Data_Series::SeriesRaces().Item(0);
  const int own = series->IdealPI;
  EXPECT_GT(own, 0);
  for (int car : {500, 700}) {
    EXPECT_EQ(strength(series->id, car), own);
    EXPECT_EQ(strength(Data_Missions::MissionRaces().Item(0)->id, car), car);
  }
  // An easy rival is 75 points weaker than the player's car, an elite one 10 points stronger; -1 keeps the race's own strength.
  constexpr int player = 900;
  for (const auto& [difficulty, expected] : {std::pair(0, player - 75), {3, player + 10}, {-1, own}}) {
    profile.difficulty.difficultyOverride = difficulty;
    EXPECT_EQ(strength(series->id, player), expected) << difficulty;
  }
}

TEST(Tester, FindsRacesInAllSheets) {
  const Row<DRace> mission = Data_Missions::MissionRaces().Item(0);
  EXPECT_EQ(DRaceUtil::FindRaceFromId(mission->id), mission);
  for (const DRaceUtil::RaceGroup& group : DRaceUtil::GetTestableRaces()) {
    ASSERT_FALSE(group.races.empty()) << group.label;
    EXPECT_EQ(DRaceUtil::FindRaceFromId(group.races.back()->id)->id, group.races.back()->id);
  }
  for (Row<DMission> story : Data_Missions::StoryMissions()) {
    if (!story->race || DRaceUtil::FindRaceFromId(story->id, false)) continue;
    EXPECT_EQ(DRaceUtil::FindRaceFromId(story->id), Row<DRace>(story->race));
    std::vector<Row<DMission>> missions;
    EXPECT_TRUE(DRaceUtil::TryGetMissionsByRace(story->race, missions));
    EXPECT_EQ(missions.front()->race, story->race);
    EXPECT_TRUE(DRaceUtil::SearchContains(story->race, missions, engine::ToUpper(story->id)));
    EXPECT_FALSE(DRaceUtil::SearchContains(story->race, missions, "no such text"));
    return;
  }
  ADD_FAILURE() << "no story mission has a race";
}

namespace {
int endedRaces = 0;  // how often the tools were notified that a race has ended
struct ToolThatCounts : RaceTool {
  const char* Title() const override { return "Races that it has left"; }
  void Draw() override {}
  void Reset() override { ++endedRaces; }
};
const RaceTool::Registration registration = RaceTool::Register<ToolThatCounts>();
}  // namespace

// A race that has just started, without an intro.
struct RunningTestRace : testing::Test {
  RunningTestRace() {
    auto profile = ShortRace();
    profile->gameplay.skipIntro = true;
    profile->gameplay.hollywoodEnabled = false;
    profile->cars.speedOverride = .5f;
    EXPECT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
    EXPECT_TRUE(tester->RaceLoaded()) << tester->LogOutput();
  }
  world::CapturedLog log;
  const Ref<EngineTestController> tester = world::Make<EngineTestController>();
};

TEST_F(RunningTestRace, FollowsItsProfile) {
  const Ref<GameEngine> race = GameEngine::Instance();
  EXPECT_TRUE(race->isTest);
  EXPECT_TRUE(race->restartsAtEnd);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  EXPECT_EQ(race->Level()->trackManager->ActiveTrackPieces()[1]->object->name, EngineTestProfile::DEFAULT_TRACK_PIECE);
  EXPECT_TRUE(race->Level()->OverrideCarSpeed);
  EXPECT_FALSE(race->Level()->OverrideCarAccel);
}

TEST_F(RunningTestRace, ContinuesAfterAWreckWithoutAsking) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  GameEngine::PlayerCar()->Crash();
  world::Play(1);
  EXPECT_EQ(GameEngine::Instance()->EngineState(), ENGINESTATE::playerDied);
  world::Play(2);
  EXPECT_EQ(GameEngine::Instance()->EngineState(), ENGINESTATE::running);
}

TEST_F(RunningTestRace, RestartsItselfAtItsEnd) {
  world::Make<EngineTestGamePanel>();
  endedRaces = 0;
  LevelGoalCheck::DebugLose();
  world::Play(25);
  EXPECT_GT(endedRaces, 0) << "the tools are notified of the end";
  const Ref<GameEngine> race = GameEngine::Instance();
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  EXPECT_LT(race->TimeElapsed(), 25);
  EXPECT_TRUE(race->Level()->OverrideCarSpeed) << "the profile still applies";
  EXPECT_FALSE(race->Level()->hollywoodEnabled) << "the profile still applies";
}

TEST_F(RunningTestRace, CanBeRestartedAndStopped) {
  world::Play(6);
  const float progress = GameEngine::PlayerCar()->TrackProgress();
  EXPECT_GT(progress, 50);
  ASSERT_TRUE(world::Finish(tester->ResetRaceAsync()));
  EXPECT_TRUE(tester->RaceLoaded());
  EXPECT_LT(GameEngine::PlayerCar()->TrackProgress(), progress);

  tester->StopRace();
  world::Frames(3);
  EXPECT_FALSE(GameEngine::IsInstantiated());
  EXPECT_FALSE(tester->RaceLoaded());
}

TEST(Tester, ResumingFromTheWindowClosesThePauseMenu) {
  world::Make<Timers>();
  Templates::Make("ui/UI", nullptr);
  world::Frames(2);
  UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
  world::Play(1);
  DRace rules;
  GameEngine::currentRace = Row<DRace>(&rules);
  Storage::User().ProgressData().currentRace = GameEngine::currentRace;
  Ref<GameEngine> race = world::Make<GameEngine>();
  race->SetEngineState(ENGINESTATE::running);
  Ref<EngineTestUI> window = world::Make<EngineTestUI>();
  const Ref<UI::PauseScreenModule> menu =
      UIScreenManager::GetScreen(UIScreenType::Game)->object->Get<UI::PauseScreenModule>(Scope::Descendants, Inactive::Include);
  for (const bool isPaused : {true, false, true}) {
    window->TogglePause();
    EXPECT_EQ(race->EngineState(), isPaused ? ENGINESTATE::paused : ENGINESTATE::running);
    world::Play(1);  // time for the menu to fade
    EXPECT_EQ(menu->IsVisible(), isPaused);
  }
}

namespace {
const std::vector<std::string> chosenPieces{"trackPiece_LA_DTN_S_A", "trackPiece_SI_ICE_bendLeft_B"};

// Starts a race on a generated road, and returns the names of its pieces behind the first one.
std::vector<std::string> PiecesOf(Shared<EngineTestProfile> profile) {
  world::CapturedLog log;
  Ref<EngineTestController> tester = world::Make<EngineTestController>();
  profile->level.pieces = chosenPieces;
  profile->rivals.count = 2;
  profile->gameplay.skipIntro = true;
  EXPECT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
  EXPECT_TRUE(tester->RaceLoaded()) << tester->LogOutput();
  EXPECT_FALSE(log.Has("error: ")) << tester->LogOutput();
  std::vector<std::string> names;
  if (!tester->RaceLoaded()) return names;
  for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) names.push_back(piece->object->name);
  names.erase(names.begin());
  tester->StopRace();
  return names;
}
Shared<EngineTestProfile> GeneratedRoad(EngineTestProfile::Road road) {
  auto profile = ShortRace();
  profile->level.mode = EngineTestProfile::LevelMode::Level;
  profile->level.road = road;
  return profile;
}
}  // namespace

TEST(Tester, RepeatsAnyPieceOfRoad) {
  auto profile = ShortRace();
  profile->level.trackPieceTemplate = chosenPieces[0];  // a piece on which races normally don't begin
  EXPECT_THAT(PiecesOf(profile), testing::Each(chosenPieces[0]));
}

TEST(Tester, BuildsRoadsFromSelectedPiecesInTurn) {
  const std::vector<std::string> names = PiecesOf(GeneratedRoad(EngineTestProfile::Road::InTurn));
  for (size_t i = 0; i < names.size(); ++i) EXPECT_EQ(names[i], chosenPieces[i % 2]);
}

TEST(Tester, BuildsRoadsFromSelectedPiecesAtRandom) {
  const std::vector<std::string> names = PiecesOf(GeneratedRoad(EngineTestProfile::Road::Drawn));
  EXPECT_THAT(names, testing::Each(testing::AnyOf(chosenPieces[0], chosenPieces[1])));
}

TEST(Tester, BuildsRoadsOfTenRandomPieces) { EXPECT_GE(PiecesOf(GeneratedRoad(EngineTestProfile::Road::Ten)).size(), 9u); }

TEST(Tester, ReportsWhyARaceDidNotStart) {
  world::CapturedLog log;
  Ref<EngineTestController> tester = world::Make<EngineTestController>();
  ASSERT_TRUE(world::Finish(tester->StartRaceAsync(nullptr)));
  EXPECT_TRUE(log.Has("No Test Profile found!"));
  auto profile = ShortRace();
  profile->level.mode = EngineTestProfile::LevelMode::Level;
  profile->level.levelTemplate = "nowhere";
  ASSERT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
  EXPECT_FALSE(tester->RaceLoaded());
  EXPECT_TRUE(log.Has("Was not able to start GameEngine!"));
  EXPECT_NE(tester->LogOutput().find("[Error] - "), std::string::npos);
  EXPECT_NE(tester->LogOutput().find("nowhere"), std::string::npos);
}

TEST(Tester, KeepsThePlayersSettings) {
  world::CapturedLog log;
  UserSettingsData::SetControlSensitivty(.3f);
  Ref<EngineTestController> tester = world::Make<EngineTestController>();
  auto profile = ShortRace();
  profile->controls.sensitivity = .9f;
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
    EXPECT_EQ(UserSettingsData::ControlSensitivty(), .9f);
  }
  UserSettingsData::SetSfxVolume(.2f);  // as in the pause menu
  tester->StopRace();
  EXPECT_EQ(UserSettingsData::ControlSensitivty(), .3f);
  ASSERT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
  EXPECT_EQ(UserSettingsData::SfxVolume(), .2f);
}

TEST(Tester, KeepsOneProfileInTheSettings) {
  world::CapturedLog log;
  EngineTestProfile one, other;
  EngineTestSetupPanel::Load(other);  // there is no saved profile
  EXPECT_EQ(other.ToValue(), one.ToValue());
  one.player.vehicle = "Muscle/gtx";
  one.rivals.count = 3;
  EngineTestSetupPanel::Save(one);
  EngineTestSetupPanel::Load(other);
  EXPECT_EQ(other.ToValue(), one.ToValue());
  Settings::SetText(EngineTestSetupPanel::SAVE_ID, "{\"player\": ");
  EngineTestSetupPanel::Load(other);
  EXPECT_EQ(other.ToValue(), one.ToValue());
  EXPECT_TRUE(log.Has("can't be read"));
}
