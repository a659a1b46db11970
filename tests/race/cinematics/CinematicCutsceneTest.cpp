// Cutscenes before a race, which the player can skip.
#include "engine/input/Input.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {
// A cutscene with the shots A, B, C and D. The player can skip to D.
struct TestCutscene {
  Ref<CinematicCutscene> scene;
  explicit TestCutscene(Ref<SceneObject> parent = nullptr) {
    scene = SceneObject::Create("scene", parent)->Add<CinematicCutscene>();
    for (const char* name : {"A", "B", "C", "D"})
      scene->shotList.push_back(SceneObject::Create(name, scene->object)->Add<CinematicShot>());
    scene->skipToShot = scene->shotList.back();
  }

  // Ends a shot, as its animation does. The next shot is visible a few frames later.
  void Cut(char shot) const { scene->shotList[size_t(shot - 'A')]->Cut(); }

  std::string VisibleShots() const {
    std::string names;
    for (auto& shot : scene->shotList)
      if (shot->object->IsActive()) names += shot->object->name;
    return names;
  }
};
}  // namespace

static void Tap() {
  Input::TouchDown(1, {5, 5});
  world::Frames();
  Input::TouchUp(1);
}

static void AwaitCut() { world::Frames(4); }  // a cut takes 2 frames; some more do no harm

TEST(CinematicCutscene, HidesTheCarsAndLeadsIntoTheRace) {
  WholeRace whole({.rivals = 0, .hasIntro = false});
  whole.Load();
  const TestCutscene cutscene(whole.race->Level()->object);
  whole.race->Level()->cinematicIntro = cutscene.scene;
  whole.race->StartRace();
  EXPECT_EQ(whole.race->EngineState(), cinematic);
  EXPECT_FALSE(whole.race->CarManager()->object->IsActive());

  for (const char shot : {'A', 'B', 'C', 'D'}) {
    AwaitCut();
    cutscene.Cut(shot);
  }
  EXPECT_EQ(whole.race->EngineState(), running);
  EXPECT_TRUE(whole.race->CarManager()->object->IsActive());
  EXPECT_FALSE(cutscene.scene) << "the scene stays in memory";
}

TEST(CinematicCutscene, CanBeSkippedFromACertainShotOn) {
  const TestCutscene cutscene;
  cutscene.scene->skipAllowIndex = 1;  // the second shot
  cutscene.scene->Play({});
  Tap();
  AwaitCut();
  EXPECT_EQ(cutscene.VisibleShots(), "A");

  cutscene.Cut('A');
  AwaitCut();
  EXPECT_EQ(cutscene.VisibleShots(), "B");
  Tap();
  AwaitCut();
  EXPECT_EQ(cutscene.VisibleShots(), "D");
}

TEST(CinematicCutscene, ASkippedShotDoesNotEndTheNextOne) {
  const TestCutscene cutscene;
  cutscene.scene->Play({});
  Tap();
  cutscene.Cut('A');  // shot A is still visible, and its animation ends now
  AwaitCut();
  EXPECT_EQ(cutscene.VisibleShots(), "D");
}

TEST(CinematicCutscene, CanBeSkippedBeforeTheNextShotIsVisible) {
  const TestCutscene cutscene;
  cutscene.scene->Play({});
  cutscene.Cut('A');
  Tap();
  AwaitCut();
  EXPECT_EQ(cutscene.VisibleShots(), "D");
}
