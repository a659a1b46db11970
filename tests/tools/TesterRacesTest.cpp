// Races that the track tester starts (src/tools/tester/).
#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/World.h"
#include "tests/tools/ShortRace.h"
#include "toolkit/framework/UIScreenManager.h"
#include "tools/tester/EngineTestController.h"
#include "tools/tester/EngineTestGamePanel.h"
#include "tools/tester/EngineTestUI.h"
#include "ui/hud/PauseScreenModule.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// The panel of a test race creates an object of each registered tool, and calls its Reset when the race ends or restarts.
int endedRaces = 0;
struct EndCounter : RaceTool {
  const char* Title() const override { return "Ended races"; }
  void Draw() override {}
  // Counts ends and restarts alike, so tests can only tell that at least one of them happened.
  void Reset() override { ++endedRaces; }
};
// Initialized with the other globals before the first test runs, so panels made later find the
// tool.
const RaceTool::Registration registration = RaceTool::Register<EndCounter>();
}  // namespace

// A race that has just started, without an intro.
struct RunningTestRace : testing::Test {
  RunningTestRace() {
    auto profile = ShortRace();
    profile->gameplay.skipIntro = true;
    // Switched off here so that a test can check whether the setting survives a restart.
    profile->gameplay.hollywoodEnabled = false;
    profile->cars.speedOverride = .5f;
    // EXPECT instead of ASSERT, since ASSERT returns from the function and can't be used in a
    // constructor.
    EXPECT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
    EXPECT_TRUE(tester->RaceLoaded()) << tester->LogOutput();
  }
  // Declared before the tester, so that messages are captured from its creation on.
  world::CapturedLog log;  // the expected messages don't appear in the terminal
  const Ref<EngineTestController> tester = world::Make<EngineTestController>();
};

TEST_F(RunningTestRace, FollowsItsProfile) {
  const Ref<GameEngine> race = GameEngine::Instance();
  EXPECT_TRUE(race->isTest);
  EXPECT_TRUE(race->restartsAtEnd);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  // Index 0 is the piece at the start, so 1 is the first piece that follows it.
  const Ref<TrackPiece> pieceAfterStart = race->Level()->trackManager->ActiveTrackPieces()[1];
  EXPECT_EQ(pieceAfterStart->object->name, EngineTestProfile::DEFAULT_TRACK_PIECE);
  EXPECT_TRUE(race->Level()->OverrideCarSpeed);
  // The profile sets only a speed, so the acceleration has to stay the car's own.
  EXPECT_FALSE(race->Level()->OverrideCarAccel);
}

TEST_F(RunningTestRace, ContinuesAfterAWreckWithoutAsking) {
  // Comes before the crash, so that no tutorial is still open when the wreck is handled.
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  GameEngine::PlayerCar()->Crash();
  world::Play(1);  // the film of the wreck
  EXPECT_EQ(GameEngine::Instance()->EngineState(), ENGINESTATE::playerDied);
  world::Play(2);
  // Three seconds after the crash the race runs again, though the test has given no input.
  EXPECT_EQ(GameEngine::Instance()->EngineState(), ENGINESTATE::running);
}

TEST_F(RunningTestRace, RestartsItselfAtItsEnd) {
  // Needed for the count below, since the panel is what creates the tools and resets them.
  world::Make<EngineTestGamePanel>();
  // The counter is shared by all tests in the program, so earlier races have to be discounted.
  endedRaces = 0;
  LevelGoalCheck::DebugLose();
  constexpr float longEnough = 25;  // s for the end of the race, the restart and the first seconds of the new race
  world::Play(longEnough);
  EXPECT_GT(endedRaces, 0) << "the tools aren't notified of the end";
  // Fetched after the wait, so that it is the engine of the new race even if the restart replaced
  // the old one.
  const Ref<GameEngine> race = GameEngine::Instance();
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  // A race that had simply gone on would have at least 25 s on its clock, so a smaller time proves
  // the restart.
  EXPECT_LT(race->TimeElapsed(), longEnough);
  EXPECT_TRUE(race->Level()->OverrideCarSpeed) << "the profile no longer applies";
  EXPECT_FALSE(race->Level()->hollywoodEnabled) << "the profile no longer applies";
}

TEST_F(RunningTestRace, CanBeRestartedAndStopped) {
  world::Play(6);
  const float progress = GameEngine::PlayerCar()->TrackProgress();
  // Makes sure that the car has come far enough for the comparison after the restart to mean
  // something.
  EXPECT_GT(progress, 50);
  ASSERT_TRUE(world::Finish(tester->ResetRaceAsync()));
  EXPECT_TRUE(tester->RaceLoaded());
  EXPECT_LT(GameEngine::PlayerCar()->TrackProgress(), progress);

  tester->StopRace();
  // The engine needs some frames to disappear after the stop.
  world::Frames(3);
  EXPECT_FALSE(GameEngine::IsInstantiated());
  EXPECT_FALSE(tester->RaceLoaded());
}

// A running race with the game's own race screen.
struct RaceWithPauseMenu : testing::Test {
  // GameEngine::currentRace points to this member, so it has to live as long as the race that
  // reads it.
  DRace rules;
  Ref<GameEngine> race;
  Ref<UI::PauseScreenModule> menu;

  RaceWithPauseMenu() {
    world::Make<Timers>();
    Templates::Make("ui/UI", nullptr);
    world::Frames(2);
    UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
    world::Play(1);
    // Both places have to name the race before the GameEngine is made in the lines below.
    GameEngine::currentRace = Row<DRace>(&rules);
    Storage::User().ProgressData().currentRace = GameEngine::currentRace;
    race = world::Make<GameEngine>();
    // Sets the state directly, so the tests begin in a running race without going through a start.
    race->SetEngineState(ENGINESTATE::running);
    const Ref<SceneObject> screen = UIScreenManager::GetScreen(UIScreenType::Game)->object;
    // The menu may be inactive while it is hidden, and a search without Inactive::Include would
    // then miss it.
    menu = screen->Get<UI::PauseScreenModule>(Scope::Descendants, Inactive::Include);
  }
};

TEST_F(RaceWithPauseMenu, IsPausedAndResumedFromTheTestersWindow) {
  Ref<EngineTestUI> window = world::Make<EngineTestUI>();
  // The second pause shows that resuming leaves the menu able to open again.
  for (const bool isPaused : {true, false, true}) {
    window->TogglePause();
    // The state has to change at once, while the menu is given a second to follow.
    EXPECT_EQ(race->EngineState(), isPaused ? ENGINESTATE::paused : ENGINESTATE::running);
    world::Play(1);  // time for the menu to fade
    EXPECT_EQ(menu->IsVisible(), isPaused);
  }
}

TEST(Tester, ReportsWhyARaceDidNotStart) {
  world::CapturedLog log;
  Ref<EngineTestController> tester = world::Make<EngineTestController>();
  // Even without a profile the task has to finish, and it reports the problem in the log instead.
  ASSERT_TRUE(world::Finish(tester->StartRaceAsync(nullptr)));
  EXPECT_TRUE(log.Has("No Test Profile found!"));
  auto profile = ShortRace();
  profile->level.mode = EngineTestProfile::LevelMode::Level;
  // No template has this name, so loading fails. The tester's output has to contain the name, to
  // show what was missing.
  profile->level.levelTemplate = "nowhere";
  ASSERT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
  EXPECT_FALSE(tester->RaceLoaded());
  EXPECT_TRUE(log.Has("Was not able to start GameEngine!"));
  EXPECT_NE(tester->LogOutput().find("[Error] - "), std::string::npos);
  EXPECT_NE(tester->LogOutput().find("nowhere"), std::string::npos);
}

TEST(Tester, KeepsThePlayersSettings) {
  world::CapturedLog log;  // the expected messages don't appear in the terminal
  UserSettingsData::SetControlSensitivty(.3f);
  Ref<EngineTestController> tester = world::Make<EngineTestController>();
  auto profile = ShortRace();
  profile->controls.sensitivity = .9f;
  // The second start happens while the first race still overrides the sensitivity. If it took .9
  // for the player's own value, StopRace would restore .9 instead of .3.
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
    EXPECT_EQ(UserSettingsData::ControlSensitivty(), .9f);
  }
  UserSettingsData::SetSfxVolume(.2f);  // changed by the player during the test race, so the volume is kept
  tester->StopRace();
  // Only the overridden setting goes back to its value from before the race.
  EXPECT_EQ(UserSettingsData::ControlSensitivty(), .3f);
  ASSERT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
  EXPECT_EQ(UserSettingsData::SfxVolume(), .2f);
}
