// Checks that the game frees its memory while a player goes on playing.
#include <iostream>
#include "engine/core/World.h"
#include "engine/interface/Template.h"
#include "engine/render/Display.h"
#include "engine/render/ShaderWarmup.h"
#include "tests/player/LongTests.h"
#include "tests/player/MegabytesInUse.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// Plays twenty races. Fails if the memory in use after the last ones exceeds that after the second race by more than maxGrowth
// (MB).
void ExpectSteadyMemoryForTwentyRaces(double maxGrowth) {
  constexpr int firstRace = 2, lastRace = 20;
  Templates::Prepare();  // the game also does this at its start
  NewPlayer player(640, 360, "en_GB");
  player.Launch();
  RaceCounter counter;
  std::map<int, double> megabytesByRace;  // memory in use on the home screen, by the number of races driven before
  player.runFrame = [&](double seconds) {
    RunFrame(seconds);
    counter.Update();
  };
  ASSERT_TRUE(player.PlayUntil([&] {
    const bool isHome = UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning();
    const bool isFirstFrameAtHome = isHome && !megabytesByRace.contains(counter.races);
    if (isFirstFrameAtHome) {
      megabytesByRace[counter.races] = MegabytesInUse();
      std::cout << "after " << counter.races << " races: " << int(MegabytesInUse()) << " MB" << std::endl;
    }
    return isHome && counter.races >= lastRace;
  })) << player.DescribeScreen();
  world::Play(2);  // countdowns release destroyed objects only when they check them, three times a second

  // Screens that are still loading their art need up to 25 MB for a moment, so the lowest value of the last races counts.
  constexpr int firstCompared = lastRace - 5;
  double lowestAtEnd = megabytesByRace.rbegin()->second;
  for (auto value = megabytesByRace.lower_bound(firstCompared); value != megabytesByRace.end(); ++value)
    lowestAtEnd = std::min(lowestAtEnd, value->second);
  EXPECT_LT(lowestAtEnd - megabytesByRace.lower_bound(firstRace)->second, maxGrowth);
  for (const Object* destroyed : engine::world.retained) {  // destroyed objects that callbacks still hold
    const auto* sceneObject = dynamic_cast<const SceneObject*>(destroyed);
    ADD_FAILURE() << ClassName(typeid(*destroyed)) << " " << (sceneObject ? sceneObject->name : "")
                  << " is destroyed, but stays in memory";
  }
}

TEST(Memory, IsFreedAfterRacesAndScreens) { ExpectSteadyMemoryForTwentyRaces(20); }

// Draws one frame in sixty, so that pictures, letters, meshes and shaders are loaded into graphics memory.
struct OccasionalDrawing : Component {
  void AfterFrame() override { Display::SetUnwatched(Clock::frame % 60 > 0); }
};

// Runs only on request (tests/README.md), since it draws and takes long.
TEST(Memory, DISABLED_IsFreedAfterDrawing) {
  setenv("SDL_VIDEODRIVER", "offscreen", /*replace=*/0);
  Display::Open(Display::Kind::Window);
  ShaderWarmup::Begin();
  SceneObject::Create("drawing")->Add<OccasionalDrawing>()->object->KeepAcrossScenes();
  ExpectSteadyMemoryForTwentyRaces(45);  // the home screen loads its pictures one by one, and photos of cars use up to 14 MB
  Display::Close();
}

}  // namespace
