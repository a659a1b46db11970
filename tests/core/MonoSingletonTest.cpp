#include <gtest/gtest.h>
#include "core/MonoSingleton.h"
#include "engine/core/Frame.h"
#include "tests/engine/core/Heard.h"
using namespace engine;

template <class Base> struct Manager : Base {
  std::string Name() const { return this->object->name; }
  void OnAwake() override { heard += "awake " + Name() + " "; }
  void OnDestroyed() override { heard += "gone " + Name() + " "; }
  void HandleMultipleInstances() override { heard += "double " + Name() + " "; }
};
struct Standing : Manager<MonoSingleton<Standing>> {};
struct Made : Manager<MonoSingleton<Made>::Default> {};

TEST(MonoSingleton, KeepsTheFirstOfTwo) {
  auto first = SceneObject::Create("first")->Add<Standing>();
  auto second = SceneObject::Create("second")->Add<Standing>();
  EXPECT_EQ(Heard(), "awake first double second ");
  RunFrame(.02);
  EXPECT_FALSE(second);
  EXPECT_TRUE(first->IsInstance());
  first->object->Destroy();
  EXPECT_EQ(Heard(), "gone first ");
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
  EXPECT_EQ(Heard(), "awake Made ");
  EXPECT_TRUE(Standing::InstantiateIfRequired(true));
  EXPECT_EQ(Heard(), "awake Standing ");
  TellAll<&Component::AtQuit>();
  EXPECT_FALSE(Made::Instance());
  EXPECT_FALSE(Made::HasInstance());
  Reset();
  EXPECT_EQ(Heard(), "gone Standing gone Made ");
}

// One that asks for the other before the scene has come to it.
struct Early : Component { void AtCreation() override { heard += "ask "; Standing::Instance(); } };
TEST(MonoSingleton, CanBeAskedForBeforeItsCreation) {
  auto scene = SceneObject::CreateTemplate("scene");
  scene->Add<Early>();
  SceneObject::Create("later", scene.get())->Add<Standing>();
  SceneObject::Place(std::move(scene));
  EXPECT_EQ(Heard(), "ask awake later ");
}
