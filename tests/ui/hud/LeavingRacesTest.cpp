/*
 * Loads a training race with the game's own loader and checks the ways into and out of it: the
 * cover before the start, the pause of the adverts, the unloading with the screen and the restart.
 * SetUp puts the advert network, timers, assets and UI templates in place, opens the race screen
 * and only then starts the race. Loading goes on over many frames, so the tests wait for a state
 * with Await instead of expecting it at once.
 */
#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/EmptyAdNetwork.h"
#include "tests/World.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/hud/GameScreen.h"

using namespace engine;

// Tells whether the game has paused the adverts.
struct PausableNetwork : EmptyAdNetwork {
  bool isPaused = false;
  void Pause(bool to) override { isPaused = to; }
};

// Loads the first race of the training, for which the player needs no car. It has begun to load when a test starts.
struct LeavingRaces : testing::Test {
  // The test keeps its own share of the network, so it can read isPaused after handing the network
  // to the game.
  std::shared_ptr<PausableNetwork> adverts = std::make_shared<PausableNetwork>();

  void SetUp() override {
    AdNetwork::SetInstance(adverts);
    world::Make<Timers>();
    world::Make<Assets>();
    Templates::Make("ui/UI", nullptr);
    world::Frames(2);
    UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
    // The race is loaded only after the switch to its screen has ended. If that fails, ASSERT
    // leaves SetUp and the test body doesn't run.
    ASSERT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
    const Row<DRace> race = DTraining::Training()->races.at(0);
    race->gameMode = DTraining::Training();
    race->SetAsCurrentRace();
    Progress().currentRaceServerID = "a race";
    RaceLoadOptions options;
    options.ShowLoadingScreen = false;
    // A true result means that loading has begun, not that it is done: the restart test still
    // waits for CurrentRaceHasLoaded and the player's car.
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(race, options));
    EXPECT_TRUE(RaceLoader::Instance()->RaceActive());
  }
};

TEST_F(LeavingRaces, TheRaceIsCoveredUntilItBegins) {
  const Ref<SceneObject> cover = UIScreenManager::GetScreen<UI::GameScreen>(UIScreenType::Game)->object->FindDescendant("Bg");
  EXPECT_EQ(cover->Get<CanvasGroup>()->Alpha(), 1);
  EXPECT_TRUE(world::Await([&] { return cover->Get<CanvasGroup>()->Alpha() == 0; })) << "the race stays covered";
}

// The server can send the game back to its start during a race: closing the race screen then unloads the race.
TEST_F(LeavingRaces, UnloadsTheRaceWithItsScreen) {
  // Without this wait, the last check could pass because the adverts had never been paused.
  EXPECT_TRUE(world::Await([&] { return adverts->isPaused; })) << "adverts are loaded during the race";
  UIScreenManager::SwitchScreen(UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
  EXPECT_TRUE(world::Await([] { return !RaceLoader::Instance()->RaceActive(); }));
  EXPECT_FALSE(adverts->isPaused);
}

TEST_F(LeavingRaces, ARestartKeepsTheDamage) {
  ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded() && GameEngine::PlayerCar(); }));
  const Ref<KovraEngine::DriftCar> first = GameEngine::PlayerCar();
  first->invincible = false;
  first->ApplyDamage(60);
  const float health = first->HealthP();
  // A new car with full health must not pass for one that kept its damage, so the loss has to be
  // far above the tolerance of .01 used below.
  ASSERT_LT(health, .9f);
  UIScreenManager::GetScreen<UI::GameScreen>(UIScreenType::Game)->RestartRace();  // asks for confirmation
  world::Play(1);
  UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  // The reference turns false when the old car is destroyed. Waiting for PlayerCar alone would end
  // at once with the car from before the restart.
  EXPECT_TRUE(world::Await([&] { return !first && GameEngine::PlayerCar(); }));
  EXPECT_NEAR(GameEngine::PlayerCar()->HealthP(), health, .01f);
}
