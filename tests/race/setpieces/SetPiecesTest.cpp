// Things beside the road that collapse, fall or explode when they are triggered.
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"
#include "tests/World.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

TEST(SetPieces, ABurstWallIsRestoredByAReset) {
  SteadyDrive drive;
  const Ref<SceneObject> wall = SceneObject::Create("wall", drive.level->object);
  wall->Transform()->SetPosition({50, 0, 50});
  std::vector<Ref<RigidBody>> stones;
  for (int i = 0; i < 3; ++i) {
    const Ref<SceneObject> stone = SceneObject::Create("stone", wall);
    stone->Transform()->SetLocalPosition({float(i), .5f, 0});
    stone->Add<BoxCollider>();
    stones.push_back(stone->Add<RigidBody>());
  }
  const Ref<TutorialTruckWallSmash> smash = wall->Add<TutorialTruckWallSmash>();
  smash->m_RigidBodies = stones;
  smash->m_ForceOnTrigger = {8, 12};
  world::Frames(10);
  EXPECT_NEAR(stones[0]->object->Transform()->LocalPosition().y, .5f, .01f);
  smash->Trigger();
  world::Play(.4);
  EXPECT_GT(Distance(stones[0]->object->Transform()->LocalPosition(), {0, .5f, 0}), .5f);
  for (const auto& stone : stones) EXPECT_LE(Magnitude(stone->Velocity()), smash->m_MaxVelocityMagnitude);
  smash->Reset();
  world::Frames(5);
  for (int i = 0; i < 3; ++i)
    EXPECT_LT(Distance(stones[size_t(i)]->object->Transform()->LocalPosition(), {float(i), .5f, 0}), .01f);
}

TEST(SetPieces, ATriggerReleasesBodiesAndAResetRestoresThem) {
  SteadyDrive drive;
  const Ref<SceneObject> pile = SceneObject::Create("pile", drive.level->object);
  const Ref<SceneObject> barrel = SceneObject::Create("barrel", pile);
  barrel->Transform()->SetLocalPosition({30, 5, 30});
  barrel->Add<SphereCollider>();
  barrel->Add<RigidBody>();
  barrel->Add<PhysicsActivatable>()->initialForce = {0, 0, 6};
  const Ref<TriggerablePhysicsEvent> event = pile->Add<TriggerablePhysicsEvent>();
  const Ref<SceneObject> rope = SceneObject::Create("rope", pile);
  event->hideTransformsOnTrigger = {rope};
  world::Play(.5);
  EXPECT_NEAR(barrel->Transform()->Position().y, 5, .01f);
  event->Trigger();
  world::Play(.5);
  EXPECT_LT(barrel->Transform()->Position().y, 4.5f);
  EXPECT_GT(barrel->Transform()->Position().z, 32);
  EXPECT_FALSE(rope->IsActive());
  event->Reset();
  world::Frames(3);
  EXPECT_TRUE(rope->IsActive());
  EXPECT_LT(Distance(barrel->Transform()->Position(), {30, 5, 30}), .01f);
}

TEST(SetPieces, ADeadlyObjectInTheZoneCrashesThePlayer) {
  SteadyDrive drive;
  const Ref<SceneObject> zone = SceneObject::Create("zone", drive.level->object);
  zone->layer = Layers::EngineTrigger;
  zone->Transform()->SetPosition({40, 1, 40});
  zone->Add<SphereCollider>()->SetTrigger(true);
  const Ref<DeathCollider> death = zone->Add<DeathCollider>();
  for (const int layer : {Layers::EngineRivalCar, Layers::EngineDeath}) {
    const Ref<SceneObject> thing = SceneObject::Create("thing");
    thing->layer = layer;
    death->AtTriggerEnter(thing->Add<SphereCollider>());
    EXPECT_EQ(drive.player->DidCrash, layer == Layers::EngineDeath);
  }
}

TEST(SetPieces, FuelTanksExplodeWhenThePlayerPasses) {
  SteadyDrive drive;
  const Ref<SceneObject> piece = drive.Add("Track/BurstingTank/trackPiece_LA_IND_straight_B", {0, 0, 0});
  const Ref<SetPieceAnimation> burst = piece->Get<SetPieceAnimation>(Scope::Descendants);
  drive.level->AddTriggerableSetPieceFromTrackpiece(burst);
  const Ref<Transform> lid = burst->object->Child("lid")->Transform();
  const float lidHeight = lid->LocalPosition().y;
  const float health = drive.player->Health();
  drive.Go(.5f);
  EXPECT_FALSE(burst->IsTriggered());
  drive.Go(1);
  EXPECT_TRUE(burst->IsTriggered());
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 2) << "number of explosions";
  EXPECT_GT(lid->LocalPosition().y, lidHeight + 3);
  EXPECT_EQ(drive.player->Health(), health) << "the explosions are only visual effects";
}
