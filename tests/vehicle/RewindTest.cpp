// Tests the second chance after a crash: the car is restored, and so is what its wreck has triggered.
#include <gtest/gtest.h>
#include <algorithm>
#include <cmath>
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/track/Triggers.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

// A car that drives at 40 m/s, and can be wrecked.
struct SecondChance : testing::Test {
  RaceBench bench;
  Ref<DriftCar> car;
  Owned<PhysicMaterial> wreckMaterial{new PhysicMaterial};

  SecondChance() {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // in the tutorials, players can't wreck their car
    bench.AddRoad(2000);
    car = bench.AddPlayer("skylineR34");
    bench.Handling().crashedPhysicsMaterial = wreckMaterial.get();
    bench.SetSpeed(40);
  }
  bool AllCollidersHave(Ref<PhysicMaterial> material) const {
    return std::ranges::all_of(
        car->vehicle->object->All<Collider>(Scope::Descendants), [&](auto& collider) { return collider->Material() == material; });
  }
  void Crash() {
    int crashes = 0;
    const auto counting = car->Crashed.Add([&](Ref<DriftCar>) { ++crashes; });
    car->Crash();
    bench.Run(.2f);
    EXPECT_TRUE(car->DidCrash);
    EXPECT_TRUE(car->IsDead());
    EXPECT_TRUE(AllCollidersHave(wreckMaterial.get()));
    EXPECT_GT(Magnitude(bench.Handling().carRB->AngularVelocity()), 1) << "the wreck should tumble";
    car->Crash();
    EXPECT_EQ(crashes, 1) << "a wreck can't crash again";
  }
  void ExpectRestored() {
    EXPECT_FALSE(car->DidCrash);
    EXPECT_FALSE(car->IsDead());
    EXPECT_TRUE(AllCollidersHave(bench.Handling().pMaterial));
    bench.SetSpeed(20);
    bench.Run(3);
    EXPECT_GT(bench.Handling().VelocityMagnitude(), 40);
  }
};

TEST_F(SecondChance, ACarIsRestoredAfterEachCrash) {
  Crash();
  car->Respawn({.enableCameraSequence = true});
  ExpectRestored();
  Crash();
  car->Rewind(1);
  ExpectRestored();
}

TEST_F(SecondChance, RestoresPlaceAndSpeed) {
  bench.Run(3);
  const Vector3 position = bench.Position();
  const float speed = bench.Handling().VelocityMagnitude();
  constexpr float maxTimeError = .35f;    // s; the state is stored five times a second
  constexpr float maxSpeedError = 9;      // m/s
  bench.HoldSteering(1, {.seconds = 2});  // full lock for 2 s
  car->Rewind(2);
  EXPECT_LT(Distance(bench.Position(), position), maxTimeError * speed);
  EXPECT_NEAR(bench.Handling().VelocityMagnitude(), speed, maxSpeedError);
  car->Rewind(100);  // further back than the recording: the oldest state
  EXPECT_LT(bench.Position().z, 20);
}

struct Bridge : Triggerable {
  bool hasFallen = false;
  void Trigger() override { hasFallen = true; }
  void Reset() override { hasFallen = false; }
};

// Adds a bridge that is reset when a car respawns at the road's node nearest to z.
static Ref<Bridge> AddBridge(float z) {
  const Ref<Bridge> bridge = SceneObject::Create("bridge")->Add<Bridge>();
  const Ref<GenericEventNode> event = SceneObject::Create("event")->Add<GenericEventNode>();
  event->triggerableTarget = bridge;
  const auto nodes = SceneObject::AllInScenes<AISteeringNode>();
  const auto nearestNode = std::ranges::min_element(nodes, {}, [&](auto& node) { return std::abs(node->Position().z - z); });
  (*nearestNode)->resetNodesOnRespawn = {event};
  return bridge;
}

// After a second chance, the player must meet again what the sliding wreck has triggered.
TEST_F(SecondChance, ResetsWhatTheWreckHasTriggered) {
  constexpr float slide = 28;  // m, of the wreck
  bench.Run(4);
  car->Crash();
  bench.race->SetEngineState(ENGINESTATE::playerDied);
  const float wreckZ = bench.Position().z + slide;
  const Ref<Bridge> bridge = AddBridge(wreckZ);
  // The wreck slides there and triggers the bridge.
  car->object->Transform()->SetPosition({0, .3f, wreckZ});
  bridge->Trigger();
  car->Rewind(2);
  constexpr float minDistanceBack = 40;  // m that the car had at least driven in the 2 s before the crash
  EXPECT_LT(bench.Position().z, wreckZ - minDistanceBack);
  EXPECT_FALSE(bridge->hasFallen);
}
