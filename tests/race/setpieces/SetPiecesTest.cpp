// Things beside the road that collapse, fall or explode when they are triggered.
#include "game/race/cinematics/CinematicAssetLinker.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"
#include "tests/World.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// A row of loose stones, which burst apart when the wall is triggered.
struct Wall {
  std::vector<Ref<RigidBody>> stones;
  Ref<TutorialTruckWallSmash> smash;

  explicit Wall(const Ref<SceneObject>& parent) {
    const Ref<SceneObject> wall = SceneObject::Create("wall", parent);
    wall->Transform()->SetPosition({50, 0, 50});
    for (size_t i = 0; i < 3; ++i) {
      const Ref<SceneObject> stone = SceneObject::Create("stone", wall);
      stone->Transform()->SetLocalPosition(StartPosition(i));
      stone->Add<BoxCollider>();
      stones.push_back(stone->Add<RigidBody>());
    }
    smash = wall->Add<TutorialTruckWallSmash>();
    smash->m_RigidBodies = stones;
    smash->m_ForceOnTrigger = {8, 12};
  }
  static Vector3 StartPosition(size_t stone) { return {float(stone), .5f, 0}; }
  // Returns the distance in m of a stone from its place in the wall.
  float DistanceMoved(size_t stone) const {
    return Distance(stones[stone]->object->Transform()->LocalPosition(), StartPosition(stone));
  }
};
}  // namespace

TEST(SetPieces, ABurstWallIsRestoredByAReset) {
  SteadyDrive drive;
  const Wall wall(drive.level->object);
  world::Frames(10);
  EXPECT_LT(wall.DistanceMoved(0), .01f) << "the wall collapses by itself";

  wall.smash->Trigger();
  world::Play(.4);
  EXPECT_GT(wall.DistanceMoved(0), .5f);
  for (const auto& stone : wall.stones) EXPECT_LE(Magnitude(stone->Velocity()), wall.smash->m_MaxVelocityMagnitude);

  wall.smash->Reset();
  world::Frames(5);
  for (size_t i = 0; i < wall.stones.size(); ++i) EXPECT_LT(wall.DistanceMoved(i), .01f);
}

TEST(SetPieces, ATriggerReleasesBodiesAndAResetRestoresThem) {
  SteadyDrive drive;
  const Vector3 start{30, 5, 30};
  const Ref<SceneObject> pile = SceneObject::Create("pile", drive.level->object);
  const Ref<SceneObject> barrel = SceneObject::Create("barrel", pile);
  barrel->Transform()->SetLocalPosition(start);
  barrel->Add<SphereCollider>();
  barrel->Add<RigidBody>();
  barrel->Add<PhysicsActivatable>()->initialForce = {0, 0, 6};  // holds the barrel in place until the event is triggered
  const Ref<TriggerablePhysicsEvent> event = pile->Add<TriggerablePhysicsEvent>();
  const Ref<SceneObject> rope = SceneObject::Create("rope", pile);
  event->hideTransformsOnTrigger = {rope};

  world::Play(.5);
  EXPECT_NEAR(barrel->Transform()->Position().y, start.y, .01f) << "the barrel falls by itself";

  event->Trigger();
  world::Play(.5);
  EXPECT_LT(barrel->Transform()->Position().y, start.y - .5f);
  EXPECT_GT(barrel->Transform()->Position().z, start.z + 2);
  EXPECT_FALSE(rope->IsActive());

  event->Reset();
  world::Frames(3);
  EXPECT_TRUE(rope->IsActive());
  EXPECT_LT(Distance(barrel->Transform()->Position(), start), .01f);
}

TEST(SetPieces, AResetRemovesTheObjectsThatWereAddedToTheAnimation) {
  const Ref<TriggerablePhysicsEvent> event = world::Make<TriggerablePhysicsEvent>();
  const Ref<SceneObject> bridge = SceneObject::Create("bridge", event->object);
  // Each trigger adds a copy of the crate to the bridge.
  event->object->Add<CinematicAssetLinker>()->instatiatorList.push_back(
      {.caTransform = bridge->Transform(), .caTemplate = SceneObject::Create("crate")->Transform()});
  for (int round = 0; round < 2; ++round) {
    event->Trigger();
    world::Frames();
    EXPECT_EQ(bridge->Children().size(), 1u);
    event->Reset();
    world::Frames();
    EXPECT_TRUE(bridge->Children().empty());
  }
}

TEST(SetPieces, ADeadlyObjectInTheZoneCrashesThePlayer) {
  SteadyDrive drive;
  const Ref<SceneObject> zone = SceneObject::Create("zone", drive.level->object);
  zone->layer = Layers::EngineTrigger;
  zone->Transform()->SetPosition({40, 1, 40});
  zone->Add<SphereCollider>()->SetTrigger(true);
  const Ref<DeathCollider> death = zone->Add<DeathCollider>();
  // Reports to the zone that an object of this layer has entered it, as the physics do.
  const auto enter = [&](int layer) {
    const Ref<SceneObject> thing = SceneObject::Create("thing");
    thing->layer = layer;
    death->AtTriggerEnter(thing->Add<SphereCollider>());
  };

  enter(Layers::EngineRivalCar);
  EXPECT_FALSE(drive.player->DidCrash);
  enter(Layers::EngineDeath);
  EXPECT_TRUE(drive.player->DidCrash);
}

TEST(SetPieces, FuelTanksExplodeWhenThePlayerPasses) {
  SteadyDrive drive;
  const Ref<SceneObject> piece = drive.Add("Track/BurstingTank/trackPiece_LA_IND_straight_B", {0, 0, 0});
  const Ref<SetPieceAnimation> burst = piece->Get<SetPieceAnimation>(Scope::Descendants);
  drive.level->AddTriggerableSetPieceFromTrackpiece(burst);  // as track pieces do when they are built
  const Ref<Transform> lid = burst->object->Child("lid")->Transform();
  const float lidHeight = lid->LocalPosition().y;
  const float health = drive.player->Health();

  drive.Go(.5f);  // 20 m
  EXPECT_FALSE(burst->IsTriggered()) << "the player hasn't reached the trigger yet";

  drive.Go(1);  // 60 m
  EXPECT_TRUE(burst->IsTriggered());
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 2) << "number of explosions";
  EXPECT_GT(lid->LocalPosition().y, lidHeight + 3);
  EXPECT_EQ(drive.player->Health(), health) << "the explosions are only visual effects";
}
