// The race screen while a real race is loaded, restarted and left.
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

// The first race of the training, for which the player needs no car. It has begun to load when a test starts.
struct LoadedRaces : testing::Test {
  // The registered network and this pointer are one object, so a test can read the flag that the
  // game sets through the interface.
  const std::shared_ptr<PausableNetwork> adverts = std::make_shared<PausableNetwork>();

  void SetUp() override {
    AdNetwork::SetInstance(adverts);
    // An assertion that fails inside the helper ends only the helper. This wrapper ends SetUp as
    // well, so no race is loaded without its screen.
    ASSERT_NO_FATAL_FAILURE(OpenRaceScreen());
    const Row<DRace> race = DTraining::Training()->races.at(0);
    race->gameMode = DTraining::Training();
    race->SetAsCurrentRace();
    Progress().currentRaceServerID = "a race";
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(race, {.ShowLoadingScreen = false}));
    // The race counts as active as soon as loading has begun, before any further frame has run.
    EXPECT_TRUE(IsRaceActive());
  }
  static void OpenRaceScreen() {
    world::Make<Timers>();
    world::Make<Assets>();
    Templates::Make("ui/UI", nullptr);
    world::Frames(2);
    UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
    ASSERT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
  }
  static Ref<UI::GameScreen> RaceScreen() { return UIScreenManager::GetScreen<UI::GameScreen>(UIScreenType::Game); }
  static bool IsRaceActive() { return RaceLoader::Instance()->RaceActive(); }
};

TEST_F(LoadedRaces, AreCoveredUntilTheyBegin) {
  const Ref<CanvasGroup> cover = RaceScreen()->object->FindDescendant("Bg")->Get<CanvasGroup>();
  // No frame has run since SetUp asked for the race, so this sees the cover as the load request
  // left it.
  EXPECT_EQ(cover->Alpha(), 1);
  EXPECT_TRUE(world::Await([&] { return cover->Alpha() == 0; })) << "the race stays covered";
}

// During a race, the server can send the game back to its start, which closes the race screen.
TEST_F(LoadedRaces, AreUnloadedWhenTheirScreenIsClosed) {
  // Without this wait, the last expectation would also hold for a race that had not paused the
  // adverts yet.
  EXPECT_TRUE(world::Await([&] { return adverts->isPaused; })) << "adverts are loaded during the race";
  UIScreenManager::SwitchScreen(UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
  EXPECT_TRUE(world::Await([] { return !IsRaceActive(); }));
  EXPECT_FALSE(adverts->isPaused);
}

TEST_F(LoadedRaces, AreActiveEvenIfTheLastRaceWasStillBeingUnloaded) {
  // Waits for the car too, because the test needs a car to tell the old race from the next one.
  ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded() && GameEngine::PlayerCar(); }));
  // The reference turns false once its car is destroyed. Together with a new player car, this
  // shows that the old race is gone and the next one is there.
  const Ref<KovraEngine::DriftCar> oldCar = GameEngine::PlayerCar();
  RaceLoader::Instance()->UnloadRace();
  const RaceLoadOptions options{.ShowLoadingScreen = false, .ForceUnloadCurrentRace = true};
  // No frame runs between the unload and this call, so the new race is requested while the old one
  // is still being removed.
  ASSERT_TRUE(RaceLoader::LoadRaceAndStart(Progress().currentRace, options));
  EXPECT_TRUE(world::Await([&] { return !oldCar && GameEngine::PlayerCar(); })) << "the next race isn't loaded";
  EXPECT_TRUE(IsRaceActive());
}

TEST_F(LoadedRaces, KeepTheDamageWhenTheyAreRestarted) {
  ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded() && GameEngine::PlayerCar(); }));
  const Ref<KovraEngine::DriftCar> oldCar = GameEngine::PlayerCar();
  oldCar->invincible = false;
  oldCar->ApplyDamage(60);
  const float health = oldCar->HealthP();
  // Guards the comparison at the end: with health below .9 and a tolerance of .01, a car that came
  // back with full health would fail it.
  ASSERT_LT(health, .9f) << "the car isn't damaged";

  RaceScreen()->RestartRace();
  // The restart waits for an answer, and the popup gets a second to open before it is fetched.
  world::Play(1);
  const auto question = UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
  question->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !oldCar && GameEngine::PlayerCar(); })) << "the race isn't loaded again";
  EXPECT_NEAR(GameEngine::PlayerCar()->HealthP(), health, .01f);
}
