// Cutscenes before a race, which the player can skip.
#include "engine/input/Input.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

TEST(CinematicCutscene, ComesBeforeTheRaceAndCanBeSkipped) {
  WholeRace whole({.rivals = 0, .hasIntro = false});
  whole.Load();
  Ref<CinematicCutscene> scene = SceneObject::Create("scene", whole.race->Level()->object)->Add<CinematicCutscene>();
  for (const char* name : {"A", "B", "C", "D"})
    scene->shotList.push_back(SceneObject::Create(name, scene->object)->Add<CinematicShot>());
  scene->skipToShot = scene->shotList[3];
  scene->skipAllowIndex = 1;  // taps count from the second shot on
  const auto shown = [&] {
    std::string names;
    for (auto& shot : scene->shotList)
      if (shot->object->IsActive()) names += shot->object->name;
    return names;
  };
  whole.race->Level()->cinematicIntro = scene;
  whole.race->StartRace();
  EXPECT_EQ(whole.race->EngineState(), cinematic);
  EXPECT_FALSE(whole.race->CarManager()->object->IsActive());

  const auto tap = [] {
    Input::TouchDown(1, {5, 5});
    world::Frames();
    Input::TouchUp(1);
  };
  constexpr int framesUntilCutIsVisible = 4;  // a cut takes 2; some more do no harm
  tap();                                      // taps during the first shot don't count
  world::Frames(framesUntilCutIsVisible);
  EXPECT_EQ(shown(), "A");
  scene->shotList[0]->Cut();
  world::Frames(framesUntilCutIsVisible);
  EXPECT_EQ(shown(), "B");

  tap();                      // skips the second shot and C
  scene->shotList[1]->Cut();  // the skipped shot is still visible, and its animation ends now
  world::Frames(framesUntilCutIsVisible);
  EXPECT_EQ(shown(), "D");
  scene->shotList[3]->Cut();
  EXPECT_EQ(whole.race->EngineState(), running);
  EXPECT_TRUE(whole.race->CarManager()->object->IsActive());
  EXPECT_FALSE(scene);
}

TEST(CinematicCutscene, CanBeSkippedBeforeTheNextShotIsVisible) {
  Ref<CinematicCutscene> scene = SceneObject::Create("scene")->Add<CinematicCutscene>();
  for (const char* name : {"A", "B", "C"})
    scene->shotList.push_back(SceneObject::Create(name, scene->object)->Add<CinematicShot>());
  scene->skipToShot = scene->shotList[2];
  scene->Play({});
  scene->shotList[0]->Cut();
  Input::TouchDown(1, {5, 5});
  world::Frames();
  Input::TouchUp(1);
  world::Frames(4);
  EXPECT_FALSE(scene->shotList[0]->object->IsActive()) << "the old shot stays visible";
  EXPECT_TRUE(scene->shotList[2]->object->IsActive());
}
