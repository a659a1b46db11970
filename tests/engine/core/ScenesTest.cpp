/*
 * Tests the loading and unloading of scenes, which takes effect over the following frames. The
 * fixture starts each test with TestStart loaded and active; TestMain is then added to it or
 * replaces it.
 */
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {
struct Gate : Component {};
struct GateSeeker : Component {
  void AtCreation() override { eventLog += SceneObject::FindInScenes<Gate>() ? "found " : "missed "; }
};
}  // namespace

SCENE(TestStart) { SceneObject::Create("start", scene); }
SCENE(TestMain) {
  // Created before the gate on purpose: its AtCreation finds the gate only if callbacks wait until
  // the scene is complete.
  SceneObject::Create("seeker", scene)->Add<GateSeeker>();
  SceneObject::Create("gate", scene)->Add<Gate>();
}

struct ScenesTest : testing::Test {
  ScenesTest() {
    Scenes::Load("TestStart");
    // One frame builds the scene, the next one activates it.
    world::Frames(2);
  }
};

TEST_F(ScenesTest, NoCallbackRunsBeforeTheWholeSceneIsBuilt) {
  const auto load = Scenes::Load("TestMain", Scenes::Additive);
  world::Frames();
  EXPECT_EQ(load->Progress(), .9f);  // built, but not activated yet
  EXPECT_FALSE(SceneObject::Find("gate"));
  world::Frames();
  EXPECT_TRUE(load->IsDone());
  EXPECT_EQ(TakeEventLog(), "found ");
}

TEST_F(ScenesTest, UnloadingASceneDestroysTheObjectsCreatedInIt) {
  auto kept = SceneObject::Create("kept");
  kept->KeepAcrossScenes();
  // Belongs to TestStart, the active scene, and so disappears with it.
  auto lost = SceneObject::Create("lost");
  Scenes::Load("TestMain", Scenes::Additive);
  world::Frames(2);
  EXPECT_EQ(Scenes::Active(), "TestStart") << "the scene that was loaded first stays active";
  Scenes::Unload("TestStart");
  world::Frames();
  EXPECT_TRUE(kept);
  EXPECT_FALSE(lost);
  EXPECT_FALSE(SceneObject::Find("start"));
  EXPECT_TRUE(SceneObject::Find("gate"));
  // With TestStart gone, the remaining scene takes over as the active one.
  EXPECT_EQ(Scenes::Active(), "TestMain");
}

TEST_F(ScenesTest, ANewSceneReplacesAllOthers) {
  auto kept = SceneObject::Create("kept");
  kept->KeepAcrossScenes();
  auto lost = SceneObject::Create("lost");
  Scenes::Load("TestMain");
  world::Frames(2);
  EXPECT_TRUE(kept);
  EXPECT_FALSE(lost);
  EXPECT_FALSE(SceneObject::Find("start"));
  EXPECT_TRUE(SceneObject::Find("gate"));
}

TEST_F(ScenesTest, ObjectsCreatedWhileASceneIsDestroyedAreDestroyedToo) {
  struct LeavesDebris : Component {
    // Creates an object in the middle of the teardown. A single pass over the objects that existed
    // at its start would leave the debris behind in the new scene.
    void AtDestruction() override { SceneObject::Create("debris"); }
  };
  SceneObject::Create("barrel")->Add<LeavesDebris>();
  Scenes::Load("TestMain");
  world::Frames(2);
  EXPECT_FALSE(SceneObject::Find("debris"));
}

TEST_F(ScenesTest, AMissingSceneIsLoggedAndDone) {
  world::CapturedLog log;
  // No frame is needed: the failure is known at once.
  EXPECT_TRUE(Scenes::Load("Nowhere")->IsDone());
  EXPECT_TRUE(log.Has("unknown scene: Nowhere"));
}
