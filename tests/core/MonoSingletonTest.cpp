#include <gtest/gtest.h>
#include "core/MonoSingleton.h"
#include "engine/core/Frame.h"
using namespace engine;

// A log of the managers' callbacks. It isn't a Static, so that it survives the Reset that destroys them.
static std::string callbacks;
static std::string TakeCallbacks() { return std::exchange(callbacks, ""); }

template <class Base> struct Manager : Base {
  std::string Name() const { return this->object->name; }
  void OnAwake() override { callbacks += "awake " + Name() + " "; }
  void OnDestroyed() override { callbacks += "gone " + Name() + " "; }
  void HandleMultipleInstances() override { callbacks += "double " + Name() + " "; }
};
struct Standing : Manager<MonoSingleton<Standing>> {};   // this manager has to exist in a scene
struct Made : Manager<MonoSingleton<Made>::Default> {};  // this manager is created when it is needed

struct MonoSingletonTest : testing::Test {
  MonoSingletonTest() { TakeCallbacks(); }  // removes callbacks from the end of the previous test
};

TEST_F(MonoSingletonTest, KeepsTheFirstOfTwo) {
  auto first = SceneObject::Create("first")->Add<Standing>();
  auto second = SceneObject::Create("second")->Add<Standing>();
  EXPECT_EQ(TakeCallbacks(), "awake first double second ");
  RunFrame(.02);
  EXPECT_FALSE(second);
  EXPECT_TRUE(first->IsInstance());
  first->object->Destroy();
  EXPECT_EQ(TakeCallbacks(), "gone first ");
  EXPECT_FALSE(Standing::IsInstantiated());
}

TEST_F(MonoSingletonTest, IsOnlyCreatedForDefaultClasses) {
  std::string warning;
  LogListener listener([&](LogLevel, const std::string& text) { warning = text; });
  EXPECT_FALSE(Standing::Instance());
  EXPECT_EQ(warning, "Unable to find Singleton for type Standing");

  EXPECT_FALSE(Made::HasInstance());
  EXPECT_FALSE(Made::InstanceOrDefault());
  EXPECT_EQ(Made::Instance()->object->name, "Made");
  EXPECT_EQ(TakeCallbacks(), "awake Made ");
}

TEST_F(MonoSingletonTest, CanBeForcedToCreateAnInstance) {
  EXPECT_TRUE(Standing::InstantiateIfRequired(/*force=*/true));
  EXPECT_EQ(TakeCallbacks(), "awake Standing ");
}

TEST_F(MonoSingletonTest, HasNoInstanceOnceTheApplicationQuits) {
  Made::Instance();
  InvokeAll<&Component::AtQuit>();
  EXPECT_FALSE(Made::Instance());
  EXPECT_FALSE(Made::HasInstance());
  TakeCallbacks();
  Reset();
  EXPECT_EQ(TakeCallbacks(), "gone Made ");
}

// Accesses Standing before AtCreation of Standing was called.
struct Early : Component {
  void AtCreation() override {
    callbacks += "ask, ";
    Standing::Instance();
  }
};
TEST_F(MonoSingletonTest, CanBeAccessedBeforeItsCreation) {
  auto scene = SceneObject::CreateTemplate("scene");
  scene->Add<Early>();
  SceneObject::Create("later", scene.get())->Add<Standing>();
  SceneObject::AddToScene(std::move(scene));
  EXPECT_EQ(TakeCallbacks(), "ask, awake later ");
}
