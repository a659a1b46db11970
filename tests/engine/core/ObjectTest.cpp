/*
 * Exercises the object model as a whole: references, lifecycle callbacks, copies, declared fields,
 * the tree, searches and scenes. Callbacks append words to the shared eventLog, and TakeEventLog
 * returns and empties it, so an expectation covers what was logged since the last take. Nothing
 * that waits for a frame happens until world::Frames runs one. The order of the words is therefore
 * part of what is tested, and a new callback in a helper changes the expected texts.
 */
#include "engine/core/Declaration.h"
#include "tests/engine/core/EventLog.h"

using namespace engine;

namespace {
struct IHorn {
  virtual ~IHorn() = default;
  virtual int Honk() = 0;
};
class Siren : public Component {};

// Logs its callbacks with the name of its object, so one log can show the order across several
// objects. EachFrame only counts, because a word for each frame would swamp the log. Declare names
// the fields that a Declaration knows; frames isn't among them.
class Part : public Component, public IHorn {
 public:
  Ref<Part> next;
  Ref<IHorn> horn;
  Ref<SceneObject> door;
  std::vector<Ref<SceneObject>> doors;
  float speed = 1;
  int frames = 0;
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(next);
    FIELD(horn);
    FIELD(door);
    FIELD(doors);
    FIELD(speed);
  }
  int Honk() override { return 7; }
  void AtCreation() override { eventLog += "create " + object->name + " "; }
  void AtEnable() override { eventLog += "enable " + object->name + " "; }
  void AtDisable() override { eventLog += "disable " + object->name + " "; }
  void AtDestruction() override { eventLog += "end " + object->name + " "; }
  void AtFirstFrame() override { eventLog += "first " + object->name + " "; }

 private:
  void EachFrame() override { ++frames; }
};

class Door : public Component {
 public:
  Ref<SceneObject> hinge;
  float speed = 90;
  int opened = 0;
  void Open(int by) { opened += by; }
  void Close() { opened = 0; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(hinge);
    FIELD(speed);
    CALL(Open);
    CALL(Close);
  }
};

// Logs the path and the number of children as they are during the callback, which shows that the
// tree has already changed when the callback runs.
struct Family : Component {
  void AtParentChanged() override { eventLog += "moved " + object->Path() + " "; }
  void AtChildrenChanged() override { eventLog += object->name + std::to_string(object->Children().size()) + " "; }
};
}  // namespace

TEST(Ref, IsNullOnceItsObjectIsDestroyed) {
  auto car = SceneObject::Create("car");
  Ref<Part> part = car->Add<Part>();
  // Both conversions happen while the part is alive. They must turn null along with it, although
  // they have other types.
  Ref<IHorn> horn = part;
  Ref<Component> base = part;
  EXPECT_EQ(horn->Honk(), 7);
  EXPECT_EQ(base.As<Part>(), part);
  EXPECT_EQ(car->Get<IHorn>(), horn);
  std::unordered_map<Ref<Part>, int> laps{{part, 3}};
  part->Destroy();
  EXPECT_FALSE(part);
  EXPECT_FALSE(horn);
  EXPECT_FALSE(base);
  EXPECT_TRUE(part == nullptr);
  EXPECT_EQ(laps[part], 3);            // a reference to a destroyed object still works as a key
  Ref<Part> later = car->Add<Part>();  // reuses the slot
  EXPECT_TRUE(later);
  EXPECT_FALSE(part);
  // Both have used the same slot, so a comparison of slots alone would call them equal, and the
  // old key 3 would be found for the new part.
  EXPECT_FALSE(later == part);
  EXPECT_FALSE(laps.contains(later));
  EXPECT_EQ(Thrown([&] { part->Honk(); }), "a reference to Part was used after its destruction");
  // The car has no Siren, so Get returns a reference that never had an object. The message differs
  // from that of a destroyed one, which tells the two mistakes apart.
  EXPECT_EQ(Thrown([&] { car->Get<Siren>()->Destroy(); }), "a reference to Siren was used while it was null");
}

TEST(SceneObject, CallsItsCallbacksInOrder) {
  auto car = SceneObject::Create("car");
  auto wheel = SceneObject::Create("wheel", car);
  // The wheel is inactive before it gets its Part, so that Part logs nothing until the wheel is
  // active for the first time.
  wheel->SetActive(false);
  car->Add<Part>();
  wheel->Add<Part>();
  EXPECT_EQ(TakeEventLog(), "create car enable car ");
  world::Frames();
  car->SetActive(false);
  // The parent is inactive at this point, so the wheel's own flag has no visible effect yet. Its
  // creation is logged only once the car is active again.
  wheel->SetActive(true);
  EXPECT_EQ(TakeEventLog(), "first car disable car ");
  car->SetActive(true);
  EXPECT_EQ(TakeEventLog(), "enable car create wheel enable wheel ");
  world::Frames();
  // The car had its first frame earlier, and being disabled and enabled again doesn't repeat it.
  EXPECT_EQ(TakeEventLog(), "first wheel ");
  car->Get<Part>()->SetEnabled(false);
  // The wheel stays usable until the end of the frame: the reference is still valid on the next
  // line and null after the next frame.
  wheel->DestroyAtFrameEnd();
  EXPECT_TRUE(wheel);
  world::Frames();
  EXPECT_FALSE(wheel);
  EXPECT_TRUE(car->Children().empty());
  EXPECT_EQ(TakeEventLog(), "disable car disable wheel end wheel ");
  // The part was enabled in the first two of the three frames. The third came after
  // SetEnabled(false) and isn't counted.
  EXPECT_EQ(car->Get<Part>()->frames, 2);
  car->Destroy();
  // No second "disable car", because the part was disabled already.
  EXPECT_EQ(TakeEventLog(), "end car ");
}

TEST(SceneObject, ReferencesWithinACopyPointIntoTheCopy) {
  auto original = SceneObject::CreateTemplate("car");
  // The wheel becomes part of the template through its parent, so neither of the two parts gets a
  // callback.
  auto wheel = SceneObject::Create("wheel", original.get());
  auto outside = SceneObject::Create("outside");
  Ref<Part> a = original->Add<Part>(), b = wheel->Add<Part>();
  a->next = b;
  b->next = a;
  a->horn = b;
  a->door = wheel;
  a->doors = {wheel, outside};
  b->speed = 5;
  EXPECT_EQ(TakeEventLog(), "");
  auto copy = original->Copy();
  auto wheelCopy = copy->Child("wheel");
  Ref<Part> c = copy->Get<Part>(), d = wheelCopy->Get<Part>();
  // Only the root gets the suffix "(Clone)". The root is created and enabled before its child is
  // created.
  EXPECT_EQ(TakeEventLog(), "create car(Clone) enable car(Clone) create wheel enable wheel ");
  EXPECT_NE(c, a);
  EXPECT_EQ(c->next, d);
  EXPECT_EQ(d->next, c);
  EXPECT_EQ(c->horn, d);
  EXPECT_EQ(c->door, wheelCopy);
  EXPECT_EQ(d->speed, 5);
  EXPECT_EQ(c->doors[0], wheelCopy);
  // This object isn't below the copied root, so the copy keeps the reference to the one outside.
  // In the same list, the wheel was replaced by its copy.
  EXPECT_EQ(c->doors[1], outside);
  // Destroys the template. A link that still pointed into it would now be null.
  original.reset();
  EXPECT_FALSE(a);
  EXPECT_EQ(c->next, d);
}

TEST(Declaration, ReadsFieldsAndCallsOperationsByName) {
  auto car = SceneObject::Create("car");
  auto hinge = SceneObject::Create("hinge", SceneObject::Create("body", car));
  Ref<Door> door = car->Add<Door>();
  Declaration said;
  door->Declare(said);
  // Parses the text into field i and tells whether that worked. The car is where the search for a
  // named object begins: "hinge" is found although it is two levels down, below body. The indices
  // follow the order in Door::Declare, so 0 is hinge and 1 is speed.
  auto read = [&](int i, const char* text) { return said.fields[i].type->read(said.fields[i].field, text, *car); };
  EXPECT_TRUE(said.fields[0].type->isReference);
  EXPECT_TRUE(read(0, "hinge"));
  EXPECT_EQ(door->hinge, hinge);
  EXPECT_TRUE(read(1, "2.5"));
  EXPECT_FALSE(read(1, "fast"));
  // The whole text must be a number. Reading just the 2 before the comma would hide the mistake.
  EXPECT_FALSE(read(1, "2,5"));
  EXPECT_TRUE(said.operations[0].call(door.Get(), "4"));
  EXPECT_EQ(door->opened, 4);
  EXPECT_FALSE(said.operations[0].call(door.Get(), "x"));
  EXPECT_TRUE(said.operations[1].call(door.Get(), ""));
  EXPECT_FALSE(door->opened);
}

TEST(SceneObject, NotifiesParentsAndChildrenWhenItMoves) {
  auto garage = SceneObject::Create("garage"), street = SceneObject::Create("street");
  garage->Add<Family>();
  street->Add<Family>();
  auto car = SceneObject::Create("car", garage), driver = SceneObject::Create("driver", car);
  driver->Add<Family>();
  auto bike = SceneObject::Create("bike", garage);
  // The driver's creation logs nothing, since its parent, the car, has no Family. The words come
  // from the car and the bike.
  EXPECT_EQ(TakeEventLog(), "garage1 garage2 ");
  car->SetParent(street);
  // The new parent hears of the move first, then the old one, then the descendants, whose paths
  // already contain the new parent.
  EXPECT_EQ(TakeEventLog(), "street1 garage1 moved street/car/driver ");
  car->SetParent(garage);
  TakeEventLog();
  // The car returned to the end of the list, behind the bike.
  EXPECT_EQ(car->SiblingIndex(), 1);
  car->SetSiblingIndex(0);
  EXPECT_EQ(garage->Children()[0].get(), car.Get());
  bike->Destroy();
  // The first word comes from the change of order, which leaves 2 children, and the second from
  // the destruction of the bike.
  EXPECT_EQ(TakeEventLog(), "garage2 garage1 ");
  // The driver is below the garage, so this would close a loop in the tree.
  EXPECT_THROW(garage->SetParent(driver), std::invalid_argument);
}

TEST(SceneObject, IsFoundByNameAndTagWhereItIsActive) {
  auto ui = SceneObject::Create("UI"), off = SceneObject::Create("Off", ui);
  auto button = SceneObject::Create("Button", SceneObject::Create("Panel", ui));
  SceneObject::Create("Button", off)->tag = "Player";
  off->SetActive(false);
  EXPECT_EQ(SceneObject::Find("Button"), button);
  EXPECT_EQ(SceneObject::Find("Panel/Button"), button);
  EXPECT_EQ(SceneObject::Find("UI"), ui);
  // Each step of a path must be a direct child, and the button is below Panel.
  EXPECT_FALSE(SceneObject::Find("UI/Button"));
  EXPECT_FALSE(SceneObject::FindWithTag("Player"));
  off->SetActive(true);
  EXPECT_TRUE(SceneObject::FindWithTag("Player"));
}

// ---- scenes

namespace {
// Looks for a Door while it is being created. In TestMain the seeker comes before the door, so
// "found" proves that the callbacks waited for the whole scene.
struct Seeker : Component {
  void AtCreation() override { eventLog += SceneObject::FindInScenes<Door>() ? "found " : "missed "; }
};
}  // namespace
SCENE(TestStart) { SceneObject::Create("start", scene); }
SCENE(TestMain) {
  SceneObject::Create("asker", scene)->Add<Seeker>();
  SceneObject::Create("door", scene)->Add<Door>();
}

TEST(Scenes, AreLoadedCompletelyAndUnloadedSeparately) {
  Scenes::Load("TestStart");
  world::Frames(2);
  auto kept = SceneObject::Create("kept"), lost = SceneObject::Create("lost");
  kept->KeepAcrossScenes();
  auto load = Scenes::Load("TestMain", Scenes::Additive);
  world::Frames();
  // The first frame builds the scene and the second activates it. In between, its objects can't be
  // found.
  EXPECT_EQ(load->Progress(), .9f);
  EXPECT_FALSE(SceneObject::Find("door"));
  world::Frames();
  EXPECT_TRUE(load->IsDone());
  EXPECT_EQ(TakeEventLog(), "found ");
  EXPECT_EQ(Scenes::Active(), "TestStart");
  Scenes::Unload("TestStart");
  world::Frames();
  EXPECT_TRUE(kept);
  EXPECT_FALSE(lost);
  EXPECT_FALSE(SceneObject::Find("start"));
  EXPECT_TRUE(SceneObject::Find("door"));
  auto later = SceneObject::Create("later");
  // Without Additive the new scene replaces the loaded ones, so the door and "later" go, and only
  // the kept object stays.
  Scenes::Load("TestStart");
  world::Frames(2);
  EXPECT_TRUE(kept);
  EXPECT_FALSE(later);
  EXPECT_FALSE(SceneObject::Find("door"));
  EXPECT_TRUE(SceneObject::Find("start"));
}

TEST(Scenes, AMissingSceneIsLoggedAndDone) {
  world::CapturedLog log;
  // Done at once, without a frame, so that nobody waits forever for a scene that doesn't exist.
  EXPECT_TRUE(Scenes::Load("Nowhere")->IsDone());
  EXPECT_TRUE(log.Has("unknown scene: Nowhere"));
}
