#include "core/MonoSingleton.h"
#include "tests/World.h"
using namespace engine;

// A log of the managers' callbacks. It isn't a Static, so that it survives the Reset that destroys them.
static std::string callbacks;
static std::string TakeCallbacks() { return std::exchange(callbacks, ""); }

template <class Base> struct LoggingManager : Base {
  std::string Name() const { return this->object->name; }
  void OnAwake() override { callbacks += "awake " + Name() + " "; }
  void OnDestroyed() override { callbacks += "gone " + Name() + " "; }
  void HandleMultipleInstances() override { callbacks += "double " + Name() + " "; }
};
struct SceneManager : LoggingManager<MonoSingleton<SceneManager>> {};               // has to exist in a scene
struct DefaultManager : LoggingManager<MonoSingleton<DefaultManager>::Default> {};  // is created at the first access

struct MonoSingletonTest : testing::Test {
  MonoSingletonTest() { TakeCallbacks(); }  // removes callbacks from the end of the previous test
};

// ---- which object is the instance

TEST_F(MonoSingletonTest, KeepsTheFirstOfTwo) {
  const Ref<SceneManager> first = world::Make<SceneManager>("first"), second = world::Make<SceneManager>("second");
  EXPECT_EQ(TakeCallbacks(), "awake first double second ");
  world::Frames();
  EXPECT_FALSE(second) << "duplicates are destroyed at the end of the frame";
  EXPECT_TRUE(first->IsInstance());
}

TEST_F(MonoSingletonTest, HasNoInstanceOnceItIsDestroyed) {
  world::Make<SceneManager>("only")->object->Destroy();
  EXPECT_EQ(TakeCallbacks(), "awake only gone only ");
  EXPECT_FALSE(SceneManager::IsInstantiated());
}

// Accesses the manager before AtCreation of the manager was called.
struct EarlyAccess : Component {
  void AtCreation() override {
    callbacks += "access, ";
    SceneManager::Instance();
  }
};
TEST_F(MonoSingletonTest, CanBeAccessedBeforeItsCreation) {
  auto scene = SceneObject::CreateTemplate("scene");
  scene->Add<EarlyAccess>();
  SceneObject::Create("later", scene.get())->Add<SceneManager>();
  SceneObject::AddToScene(std::move(scene));
  EXPECT_EQ(TakeCallbacks(), "access, awake later ");
}

// ---- creation at the first access

TEST_F(MonoSingletonTest, OnlyInstanceCreatesADefault) {
  EXPECT_FALSE(DefaultManager::HasInstance());
  EXPECT_FALSE(DefaultManager::InstanceOrDefault());
  EXPECT_EQ(TakeCallbacks(), "");
  EXPECT_TRUE(DefaultManager::Instance());
  EXPECT_EQ(TakeCallbacks(), "awake DefaultManager ");
}

TEST_F(MonoSingletonTest, InstanceWarnsIfAManagerIsMissing) {
  world::CapturedLog log;
  EXPECT_FALSE(SceneManager::Instance());
  EXPECT_TRUE(log.Has("Unable to find Singleton for type SceneManager"));
}

TEST_F(MonoSingletonTest, ForceCreatesAnyManager) {
  EXPECT_TRUE(SceneManager::InstantiateIfRequired());
  EXPECT_EQ(TakeCallbacks(), "awake SceneManager ");
}

// ---- the end of the application

TEST_F(MonoSingletonTest, HasNoInstanceOnceTheApplicationQuits) {
  DefaultManager::Instance();
  InvokeAll<&Component::AtQuit>();
  EXPECT_FALSE(DefaultManager::Instance());
  EXPECT_FALSE(DefaultManager::HasInstance());
}

TEST_F(MonoSingletonTest, IsDestroyedByAReset) {
  DefaultManager::Instance();
  TakeCallbacks();
  Reset();
  EXPECT_EQ(TakeCallbacks(), "gone DefaultManager ");
}
