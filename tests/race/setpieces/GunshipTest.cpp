// How the gunship flies ahead of the player, and how it ends. GunshipAttackTest.cpp tests its attacks.
#include "engine/particles/ParticleSystem.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/setpieces/GunshipChase.h"

using namespace engine;
using namespace KovraEngine;

TEST(Gunship, FliesAheadOfThePlayer) {
  GunshipChase chase;
  chase.DriveUntilGunshipIsInPlace();
  const Vector3 offset = PositionOf(*chase.gunship) - chase.Position();
  constexpr float drift = 15;  // m by which the gunship strays from its place
  EXPECT_NEAR(offset.x, 0, drift);
  EXPECT_NEAR(offset.z, chase.gunship->TrackingDistance, drift);
  EXPECT_GT(offset.y, 8) << "the gunship flies too low";
}

namespace {
// A chase on a road with a tunnel at its start, above which the gunship flies higher than usual.
struct TunnelChase : GunshipChase {
  static constexpr float tunnelMiddle = 150, tunnelEnd = 280;  // m along the road
  static constexpr FloatRange heightOverTunnel{18, 30};        // m
  static constexpr FloatRange usualHeight{8, 15};              // m

  TunnelChase() {
    AddTrackManager();
    if (!level->trackManager->AddTrackPiece("trackPiece_LA_DTN_tunnel_A")) throw std::runtime_error("there is no tunnel");
  }
};
}  // namespace

TEST(Gunship, FliesOverTunnels) {
  TunnelChase chase;
  const auto heightAt = [&](float z) {
    while (PositionOf(*chase.gunship).z < z) chase.Drive(.1f);
    return PositionOf(*chase.gunship).y;
  };

  const float heightAboveTunnel = heightAt(chase.tunnelMiddle);
  EXPECT_GT(heightAboveTunnel, chase.heightOverTunnel.Min());
  EXPECT_LT(heightAboveTunnel, chase.heightOverTunnel.Max());

  const float heightBeyondTunnel = heightAt(chase.tunnelEnd);
  EXPECT_GT(heightBeyondTunnel, chase.usualHeight.Min());
  EXPECT_LT(heightBeyondTunnel, chase.usualHeight.Max());
}

TEST(Gunship, ReturnsToItsHeightAboveATunnelWhenThePlayerRespawns) {
  TunnelChase chase;
  while (PositionOf(*chase.gunship).z < chase.tunnelEnd + 40) chase.Drive(.1f);  // drives until the gunship has passed the tunnel

  const Vector3 respawnPosition(0, 1, 10);
  chase.player->object->Transform()->SetPosition(respawnPosition);
  chase.player->collectInitialSteeringNodes();
  DriftCar::PlayerRespawned(respawnPosition);
  EXPECT_LT(PositionOf(*chase.gunship).z, chase.tunnelEnd) << "the gunship is still beyond the tunnel";
  EXPECT_GT(PositionOf(*chase.gunship).y, chase.heightOverTunnel.Min());
}

// The camera moves in each frame. If the gunship moved only in physics steps, it would shake in the picture.
TEST(Gunship, MovesInEveryFrame) {
  GunshipChase chase;
  constexpr float frameRate = 144;  // frames per second, more than the physics steps
  constexpr float tolerance = 25;   // m/s; the gunship drifts forwards and backwards
  chase.DriveUntilGunshipIsInPlace();
  float previousZ = PositionOf(*chase.gunship).z;
  for (int frame = 0; frame < 30; ++frame) {
    world::Frames(1, 1 / frameRate);
    const float z = PositionOf(*chase.gunship).z;
    EXPECT_NEAR((z - previousZ) * frameRate, chase.speed, tolerance) << frame;
    previousZ = z;
  }
}

TEST(Gunship, ReturnsToItsDistanceWhenATriggerIsReset) {
  GunshipChase chase;
  const float distance = chase.gunship->TrackingDistance;
  const Ref<BlackHawkTrackingTrigger> trigger =
      SceneObject::Create("trigger", chase.level->object)->Add<BlackHawkTrackingTrigger>();
  trigger->m_Chopper = chase.gunship;
  trigger->Trigger();
  trigger->Trigger();  // must not overwrite the original distance, which the first call has stored
  EXPECT_EQ(chase.gunship->TrackingDistance, trigger->m_TrackingDistance);
  trigger->Reset();
  EXPECT_EQ(chase.gunship->TrackingDistance, distance);
}

TEST(Gunship, DisappearsWhenThePlayerRespawnsWhileItLeaves) {
  GunshipChase chase;
  chase.Drive(.5f);
  ASSERT_TRUE(Data_Audio::sounds().HelicopterLoop()->IsPlaying());
  chase.gunship->ExitScene();
  chase.Drive(.5f);
  DriftCar::PlayerRespawned(Vector3Zero);
  EXPECT_FALSE(chase.gunship->object->IsActive());
  EXPECT_FALSE(Data_Audio::sounds().HelicopterLoop()->IsPlaying());
}

// ---- its end

// Adds the object that makes the gunship explode at the end of a race.
static Ref<ChopperFinaleEvents> AddFinale(const GunshipChase& chase) {
  const Ref<ChopperFinaleEvents> finale = SceneObject::Create("finale", chase.level->object)->Add<ChopperFinaleEvents>();
  finale->chopper = chase.gunship->object->Transform();
  return finale;
}

TEST(Gunship, ItsBurningWreckFallsAheadOfThePlayer) {
  GunshipChase chase;
  chase.DriveUntilGunshipIsInPlace();
  const Ref<ChopperFinaleEvents> finale = AddFinale(chase);
  finale->wreck = Resources::Load<Debris>("Race/GunshipWreck");
  finale->chopperExplode();
  EXPECT_TRUE(Data_Audio::sounds().HelicopterTakedown()->IsPlaying());
  EXPECT_FALSE(chase.gunship->object->IsActive());

  chase.Drive(2.5f);  // the wreck falls to the ground
  ASSERT_EQ(SceneObject::AllInScenes<Debris>().size(), 1u);
  const Ref<SceneObject> cabin = SceneObject::AllInScenes<Debris>()[0]->object->Child("cabin");
  EXPECT_TRUE(cabin->Get<ParticleSystem>(Scope::Descendants)->IsPlaying()) << "the cabin doesn't burn";
  const Vector3 offset = cabin->Transform()->Position() - chase.Position();
  EXPECT_GT(offset.z, 10);
  EXPECT_LT(offset.y, 5);

  chase.Drive(5);
  EXPECT_TRUE(SceneObject::AllInScenes<Debris>().empty()) << "the wreck doesn't disappear";
}

TEST(Gunship, APauseDelaysTheVictory) {
  GunshipChase chase;
  chase.race->SetEngineState(ENGINESTATE::running);
  AddFinale(chase)->chopperExplode();
  for (int frame = 0; frame < 250; ++frame) {
    chase.race->SetEngineState(ENGINESTATE::paused);  // in each frame, since this minimal race doesn't stay paused
    world::Frames();
  }
  EXPECT_FALSE(chase.player->HasCompletedLap());

  chase.race->SetEngineState(ENGINESTATE::running);
  world::Play(3.2);  // longer than the delay from the explosion to the victory
  EXPECT_TRUE(chase.player->HasCompletedLap());
}
