#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/RaceLoader.h"
#include "tests/World.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

// The server may send the game back to its start in mid-race: the race's own screen closes, and takes it down.
TEST(LeavingRaces, LeavesRoomForTheNextOne) {
  world::Make<Timers>();
  world::Make<Assets>();
  Templates::Make("ui/UI", nullptr);
  world::Frames(2);
  UIScreenManager::SwitchScreenInstant(UIScreenType::Game, false, {}, true);
  ASSERT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
  const Row<DRace> race = DTraining::Training()->races.at(0);  // in a car that the player needn't own
  race->gameMode = DTraining::Training();
  race->SetAsCurrentRace();
  Progress().currentRaceServerID = "a race";
  RaceLoadOptions options;
  options.ShowLoadingScreen = false;
  ASSERT_TRUE(RaceLoader::LoadRaceAndStart(race, options));
  EXPECT_TRUE(RaceLoader::Instance()->RaceActive());
  UIScreenManager::SwitchScreen(UIScreenType::UserStart, true, false);
  EXPECT_TRUE(world::Await([] { return !RaceLoader::Instance()->RaceActive(); }));
}
