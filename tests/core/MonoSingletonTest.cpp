#include <gtest/gtest.h>
#include "core/MonoSingleton.h"
#include "engine/core/Frame.h"
using namespace engine;

// What became of each; it outlasts the Reset that ends them.
static std::string lives;
static std::string Lives() { return std::exchange(lives, ""); }

template <class Base> struct Manager : Base {
  std::string Name() const { return this->object->name; }
  void OnAwake() override { lives += "awake " + Name() + " "; }
  void OnDestroyed() override { lives += "gone " + Name() + " "; }
  void HandleMultipleInstances() override { lives += "double " + Name() + " "; }
};
struct Standing : Manager<MonoSingleton<Standing>> {};
struct Made : Manager<MonoSingleton<Made>::Default> {};

TEST(MonoSingleton, KeepsTheFirstOfTwo) {
  auto first = SceneObject::Create("first")->Add<Standing>();
  auto second = SceneObject::Create("second")->Add<Standing>();
  EXPECT_EQ(Lives(), "awake first double second ");
  RunFrame(.02);
  EXPECT_FALSE(second);
  EXPECT_TRUE(first->IsInstance());
  first->object->Destroy();
  EXPECT_EQ(Lives(), "gone first ");
  EXPECT_FALSE(Standing::IsInstantiated());
}

TEST(MonoSingleton, IsMadeOnlyWhereItMayBe) {
  std::string warning;
  LogListener listener([&](LogLevel, const std::string& text) { warning = text; });
  EXPECT_FALSE(Standing::Instance());
  EXPECT_EQ(warning, "Unable to find Singleton for type Standing");
  EXPECT_FALSE(Made::HasInstance());
  EXPECT_FALSE(Made::InstanceOrDefault());
  EXPECT_EQ(Made::Instance()->object->name, "Made");
  EXPECT_EQ(Lives(), "awake Made ");
  EXPECT_TRUE(Standing::InstantiateIfRequired(true));
  EXPECT_EQ(Lives(), "awake Standing ");
  TellAll<&Component::AtQuit>();
  EXPECT_FALSE(Made::Instance());
  EXPECT_FALSE(Made::HasInstance());
  Reset();
  EXPECT_EQ(Lives(), "gone Standing gone Made ");
}

// One that asks for the other before the scene has come to it.
struct Early : Component {
  void AtCreation() override {
    lives += "ask ";
    Standing::Instance();
  }
};
TEST(MonoSingleton, CanBeAskedForBeforeItsCreation) {
  auto scene = SceneObject::CreateTemplate("scene");
  scene->Add<Early>();
  SceneObject::Create("later", scene.get())->Add<Standing>();
  SceneObject::Place(std::move(scene));
  EXPECT_EQ(Lives(), "ask awake later ");
}
