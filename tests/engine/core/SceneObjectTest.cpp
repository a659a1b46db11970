/*
 * Tests scene objects in three groups: the order of callbacks, copies of templates, and the tree
 * with its notifications and searches. Small components write what they experience to eventLog,
 * and TakeEventLog empties it. The fixtures build their objects first and attach the loggers
 * afterwards, so each test knows what the log already contains.
 */
#include "engine/core/Declaration.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {

struct CallbackLogger : Component {
  void AtCreation() override { eventLog += "create " + object->name + " "; }
  void AtEnable() override { eventLog += "enable " + object->name + " "; }
  void AtDisable() override { eventLog += "disable " + object->name + " "; }
  void AtDestruction() override { eventLog += "end " + object->name + " "; }
  void AtFirstFrame() override { eventLog += "first " + object->name + " "; }
};

struct FrameCounter : Component {
  int frames = 0;

 private:
  void EachFrame() override { ++frames; }  // private overrides are called, too
};

struct TreeLogger : Component {
  void AtParentChanged() override { eventLog += object->Path() + " moved "; }
  void AtChildrenChanged() override { eventLog += object->name + " has " + std::to_string(object->Children().size()) + " "; }
};

// Has a reference to a component, one to an object, a list and a plain number, so that a copy has
// to deal with each kind.
struct Links : Component {
  Ref<Links> next;
  Ref<SceneObject> door;
  std::vector<Ref<SceneObject>> doors;
  float speed = 1;
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(next);
    FIELD(door);
    FIELD(doors);
    FIELD(speed);
  }
};

}  // namespace

// ---- callbacks

struct CallbackOrder : testing::Test {
  // Runs after the members below are initialized, so both objects exist. The wheel is made
  // inactive before it gets its logger, which leaves only the car's words in the log.
  CallbackOrder() {
    wheel->SetActive(false);
    car->Add<CallbackLogger>();
    wheel->Add<CallbackLogger>();
  }
  Ref<SceneObject> car = SceneObject::Create("car");
  Ref<SceneObject> wheel = SceneObject::Create("wheel", car);
};

TEST_F(CallbackOrder, ComponentsAreCreatedWhenTheirObjectIsFirstActive) {
  // These words were logged by the constructor of the fixture.
  EXPECT_EQ(TakeEventLog(), "create car enable car ");
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "first car ");
  wheel->SetActive(true);
  EXPECT_EQ(TakeEventLog(), "create wheel enable wheel ");
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "first wheel ");
}

TEST_F(CallbackOrder, AnInactiveObjectDisablesItsDescendants) {
  wheel->SetActive(true);
  TakeEventLog();
  car->SetActive(false);
  // Parents come before children, both here and when they are enabled again.
  EXPECT_EQ(TakeEventLog(), "disable car disable wheel ");
  car->SetActive(true);
  // No "create" this time: that callback runs once, at the first activation.
  EXPECT_EQ(TakeEventLog(), "enable car enable wheel ");
}

TEST_F(CallbackOrder, DestructionIsTheLast) {
  wheel->SetActive(true);
  world::Frames();
  TakeEventLog();
  wheel->DestroyAtFrameEnd();
  // The destruction is only scheduled, so references stay valid for the rest of the frame.
  EXPECT_TRUE(wheel);
  world::Frames();
  EXPECT_FALSE(wheel);
  EXPECT_TRUE(car->Children().empty());
  EXPECT_EQ(TakeEventLog(), "disable wheel end wheel ");
  // Disabling logs its word now, and the destruction mustn't log it a second time.
  car->Get<CallbackLogger>()->SetEnabled(false);
  car->Destroy();
  EXPECT_EQ(TakeEventLog(), "disable car end car ");
}

TEST(SceneObject, UpdatesOnlyEnabledComponents) {
  auto counter = world::Make<FrameCounter>();
  world::Frames(2);
  counter->SetEnabled(false);
  world::Frames(2);
  // Two of the four frames passed while the counter was disabled.
  EXPECT_EQ(counter->frames, 2);
}

// ---- copies

TEST(SceneObject, ReferencesWithinACopyPointIntoTheCopy) {
  // The returned pointer owns the template, and the reset below destroys it together with its
  // wheel.
  auto car = SceneObject::CreateTemplate("car");
  auto wheel = SceneObject::Create("wheel", car.get());
  auto outside = SceneObject::Create("outside");
  Ref<Links> carLinks = car->Add<Links>();
  Ref<Links> wheelLinks = wheel->Add<Links>();
  carLinks->next = wheelLinks;
  carLinks->door = wheel;
  carLinks->doors = {wheel, outside};
  wheelLinks->next = carLinks;
  wheelLinks->speed = 5;

  auto carCopy = car->Copy();
  auto wheelCopy = carCopy->Child("wheel");
  Ref<Links> copiedCarLinks = carCopy->Get<Links>();
  Ref<Links> copiedWheelLinks = wheelCopy->Get<Links>();
  // The template has to go before the checks: a reference that still pointed into it would be null
  // by then.
  car.reset();
  EXPECT_FALSE(carLinks);
  EXPECT_EQ(copiedCarLinks->next, copiedWheelLinks);
  EXPECT_EQ(copiedWheelLinks->next, copiedCarLinks);
  EXPECT_EQ(copiedCarLinks->door, wheelCopy);
  // One list with both cases: the wheel is inside the copied tree and is replaced, the other
  // object is outside and stays the same.
  EXPECT_THAT(copiedCarLinks->doors, testing::ElementsAre(wheelCopy, outside));
  EXPECT_EQ(copiedWheelLinks->speed, 5);
}

TEST(SceneObject, TemplatesReceiveNoCallbacksButTheirCopiesDo) {
  auto original = SceneObject::CreateTemplate("car");
  original->Add<CallbackLogger>();
  EXPECT_EQ(TakeEventLog(), "");
  original->Copy();
  // The components of the copy start from the beginning, although those of the template never had
  // a callback.
  EXPECT_EQ(TakeEventLog(), "create car(Clone) enable car(Clone) ");
}

// ---- the tree

struct Tree : testing::Test {
  // The loggers come last, so building the tree leaves the log empty.
  Tree() {
    garage->Add<TreeLogger>();
    street->Add<TreeLogger>();
    driver->Add<TreeLogger>();
  }
  Ref<SceneObject> garage = SceneObject::Create("garage");
  Ref<SceneObject> street = SceneObject::Create("street");
  Ref<SceneObject> car = SceneObject::Create("car", garage);
  Ref<SceneObject> driver = SceneObject::Create("driver", car);
};

TEST_F(Tree, NotifiesBothParentsAndAllDescendantsOfAMove) {
  car->SetParent(street);
  // The car itself has no logger. The driver below it is told as well, since its path has changed,
  // and it already sees the new one.
  EXPECT_EQ(TakeEventLog(), "street has 1 garage has 0 street/car/driver moved ");
}

TEST_F(Tree, NotifiesParentsOfNewAndDestroyedChildren) {
  auto bike = SceneObject::Create("bike", garage);
  EXPECT_EQ(TakeEventLog(), "garage has 2 ");
  bike->Destroy();
  EXPECT_EQ(TakeEventLog(), "garage has 1 ");
}

TEST_F(Tree, SiblingsCanBeReordered) {
  auto bike = SceneObject::Create("bike", garage);
  // New children go to the end, so the bike comes after the car.
  EXPECT_EQ(bike->SiblingIndex(), 1);
  bike->SetSiblingIndex(0);
  EXPECT_EQ(garage->Children()[0].get(), bike.Get());
}

// The driver is a grandchild of the garage, so the move would cut both off from the root in a
// loop.
TEST_F(Tree, AnObjectCantBecomeItsOwnDescendant) { EXPECT_THROW(garage->SetParent(driver), std::invalid_argument); }

TEST_F(Tree, ATemplateCantBePlacedInAScene) {
  const auto original = SceneObject::CreateTemplate("original");
  // Gives the new parent an offset. If SetParent adapted the pose before it refused, the local x
  // would be -5 instead of 0.
  street->Transform()->SetPosition({5, 0, 0});
  EXPECT_THROW(original->SetParent(street), std::logic_error);
  EXPECT_EQ(original->Transform()->LocalPosition(), Vector3Zero) << "the failure has moved it";
}

struct DestroysEarlierSibling : Component {
  Ref<Component> earlier;
  void AtChildrenChanged() override {
    // The reference is null after the first notification, so later ones do nothing.
    if (earlier) earlier->Destroy();
  }
};
TEST_F(Tree, ACallbackMayDestroyAnEarlierComponent) {
  const Ref<DestroysEarlierSibling> second = garage->Add<DestroysEarlierSibling>();
  second->earlier = garage->Get<TreeLogger>();
  // The garage now has a logger, the destroyer and another logger, in this order. While the second
  // is being notified, the first disappears. A loop that went on by index would then skip the last
  // one, as it has moved up by one place.
  garage->Add<TreeLogger>();
  TakeEventLog();
  SceneObject::Create("bike", garage);
  EXPECT_EQ(TakeEventLog(), "garage has 2 garage has 2 ") << "the component after it wasn't notified";
}

TEST(SceneObject, IsFoundByNameOrPathWhereItIsActive) {
  auto ui = SceneObject::Create("UI");
  auto off = SceneObject::Create("Off", ui);
  // A second button with the same name, which comes first in the tree. It must be passed over
  // while Off is inactive.
  SceneObject::Create("Button", off);
  auto button = SceneObject::Create("Button", SceneObject::Create("Panel", ui));
  off->SetActive(false);
  EXPECT_EQ(SceneObject::Find("Button"), button);
  EXPECT_EQ(SceneObject::Find("Panel/Button"), button);
  EXPECT_EQ(SceneObject::Find("UI"), ui);
  EXPECT_FALSE(SceneObject::Find("UI/Button")) << "found, although the path leaves out Panel";
}

TEST(SceneObject, IsFoundByItsTagWhereItIsActive) {
  auto player = SceneObject::Create("car");
  player->tag = "Player";
  EXPECT_EQ(SceneObject::FindWithTag("Player"), player);
  // The tag remains, but the search ignores inactive objects.
  player->SetActive(false);
  EXPECT_FALSE(SceneObject::FindWithTag("Player"));
}
