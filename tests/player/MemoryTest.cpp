// Checks that the game frees its memory while a player goes on playing.
#include <iostream>
#include "engine/core/World.h"
#include "engine/interface/Template.h"
#include "engine/render/Display.h"
#include "engine/render/ShaderWarmup.h"
#include "tests/player/LongTests.h"
#include "tests/player/NewPlayer.h"
#include "tools/MegabytesInUse.h"

using namespace engine;

namespace {

// Plays twenty races. Checks that the memory in use doesn't grow by more than maxGrowth (MB) after the second one.
void ExpectSteadyMemory(double maxGrowth) {
  constexpr int races = 20;
  Templates::Prepare();  // as the game does at its start
  NewPlayer player(640, 360, "en_GB");
  player.Launch();
  RaceCounter counter;
  player.runFrame = [&](double seconds) {
    RunFrame(seconds);
    counter.Update();
  };

  std::vector<double> megabytes;  // memory in use on the home screen, after 0, 1, 2 … races
  for (int race = 0; race <= races; ++race) {
    ASSERT_TRUE(player.PlayUntil([&] { return counter.Count() >= race && IsAtHome(); })) << player.DescribeScreen();
    megabytes.push_back(MegabytesInUse());
    std::cout << "after " << race << " races: " << int(megabytes.back()) << " MB" << std::endl;
  }
  // Screens that are still loading their art need up to 25 MB for a moment, so the lowest value of the last races counts.
  const double lowestAtEnd = *std::min_element(megabytes.end() - 6, megabytes.end());
  EXPECT_LT(lowestAtEnd - megabytes[2], maxGrowth);
}

void ExpectNoRetainedObjects() {
  ::world::Play(2);  // countdowns release destroyed objects only when they check them, three times a second
  for (const Object* destroyed : engine::world.retained) {
    const auto* sceneObject = dynamic_cast<const SceneObject*>(destroyed);
    ADD_FAILURE() << ClassName(typeid(*destroyed)) << " " << (sceneObject ? sceneObject->name : "")
                  << " is destroyed, but a callback keeps it in memory";
  }
}

// Draws one frame in sixty, so that pictures, letters, meshes and shaders are loaded into graphics memory.
struct OccasionalDrawing : Component {
  void AfterFrame() override { Display::SetUnwatched(Clock::frame % 60 > 0); }
};

}  // namespace

TEST(Memory, IsFreedAfterRacesAndScreens) {
  ExpectSteadyMemory(/*maxGrowth=*/20);
  ExpectNoRetainedObjects();
}

// Runs only on request (tests/README.md), since it draws and takes long.
TEST(Memory, DISABLED_IsFreedAfterDrawing) {
  setenv("SDL_VIDEODRIVER", "offscreen", /*replace=*/0);
  Display::Open(Display::Kind::Window);
  ShaderWarmup::Begin();
  SceneObject::Create("drawing")->Add<OccasionalDrawing>()->object->KeepAcrossScenes();
  ExpectSteadyMemory(/*maxGrowth=*/45);  // the home screen loads its pictures one by one, and photos of cars use up to 14 MB
  ExpectNoRetainedObjects();
  Reset();  // before the display closes, since the game's textures belong to it
  Display::Close();
}
