/*
 * Covers the life of a Ref: conversion, turning null at the destruction of its object, the
 * messages of wrong uses and its role as a key. Each test gets its own car with a Horn from the
 * fixture.
 */
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {
struct IHorn {
  virtual ~IHorn() = default;
  virtual int Honk() = 0;
};
struct Horn : Component, IHorn {
  int Honk() override { return 7; }
};
class Siren : public Component {};

struct RefTest : testing::Test {
  // Must stay above horn, since members are initialized in the order of their declaration.
  Ref<SceneObject> car = SceneObject::Create("car");
  Ref<Horn> horn = car->Add<Horn>();
};
}  // namespace

TEST_F(RefTest, ConvertsToBaseClassesAndInterfaces) {
  const Ref<IHorn> interface = horn;
  const Ref<Component> base = horn;
  EXPECT_EQ(interface->Honk(), 7);
  EXPECT_EQ(base.As<Horn>(), horn);
  EXPECT_EQ(car->Get<IHorn>(), interface);
}

TEST_F(RefTest, IsNullOnceItsObjectIsDestroyed) {
  const Ref<IHorn> interface = horn;
  horn->Destroy();
  EXPECT_FALSE(horn);
  EXPECT_FALSE(interface);
  EXPECT_TRUE(horn == nullptr);
}

TEST_F(RefTest, UsingNullThrows) {
  EXPECT_EQ(ThrownMessage([&] { car->Get<Siren>()->Destroy(); }), "a reference to Siren was used while it was null");
  horn->Destroy();
  EXPECT_EQ(ThrownMessage([&] { horn->Honk(); }), "a reference to Horn was used after its destruction");
}

TEST_F(RefTest, OfADestroyedObjectIsStillAKey) {
  std::unordered_map<Ref<Horn>, int> laps{{horn, 3}};
  horn->Destroy();
  // If the destruction changed the hash or the equality of the key, this would insert a new entry
  // with 0.
  EXPECT_EQ(laps[horn], 3);
  const Ref<Horn> successor = car->Add<Horn>();  // gets the slot of the destroyed horn: see Identity
  EXPECT_TRUE(successor);
  EXPECT_FALSE(horn);
  // Equal slots aren't enough for equal keys, so the successor doesn't inherit the 3 laps.
  EXPECT_FALSE(laps.contains(successor));
}
