// The gunship that flies ahead of the player, and its missiles.
#include "engine/particles/ParticleSystem.h"
#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/setpieces/GunshipChase.h"

using namespace engine;
using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

TEST(Gunship, FliesAheadOfThePlayer) {
  GunshipChase chase;
  chase.Drive(6);
  const Vector3 offset = chase.gunship->object->Transform()->Position() - chase.player->object->Transform()->Position();
  EXPECT_NEAR(offset.z, chase.gunship->TrackingDistance, 15);
  EXPECT_GT(offset.y, 8);
  EXPECT_LT(std::abs(offset.x), 15);
}

namespace {
// A chase on a road with a tunnel at its start, above which the gunship flies higher than usual.
struct TunnelChase : GunshipChase {
  static constexpr float tunnelMiddle = 150, tunnelEnd = 280;  // m along the road
  static constexpr FloatRange heightOverTunnel{18, 30};        // m
  static constexpr FloatRange usualHeight{8, 15};              // m
  TunnelChase() {
    level->trackManager = SceneObject::Create("track", level->object)->Add<TrackManager>();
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
  const float heightBehindTunnel = heightAt(chase.tunnelEnd);
  EXPECT_GT(heightBehindTunnel, chase.usualHeight.Min());
  EXPECT_LT(heightBehindTunnel, chase.usualHeight.Max());
}

TEST(Gunship, ReturnsToItsHeightAboveATunnelWhenThePlayerRespawns) {
  TunnelChase chase;
  while (PositionOf(*chase.gunship).z < chase.tunnelEnd + 40) chase.Drive(.1f);  // drives until the gunship has passed the tunnel
  const Vector3 respawnPosition(0, 1, 10);
  chase.player->object->Transform()->SetPosition(respawnPosition);
  chase.player->collectInitialSteeringNodes();
  DriftCar::PlayerRespawned(respawnPosition);
  EXPECT_LT(PositionOf(*chase.gunship).z, chase.tunnelEnd) << "it is still behind the tunnel";
  EXPECT_GT(PositionOf(*chase.gunship).y, chase.heightOverTunnel.Min());
}

// The camera moves in each frame. If the gunship moved only in physics steps, it would shake in the picture.
TEST(Gunship, MovesInEveryFrame) {
  GunshipChase chase;
  chase.Drive(6);
  constexpr float frameRate = 144;  // frames per second, more than the physics steps
  float previousZ = PositionOf(*chase.gunship).z;
  for (int frame = 0; frame < 30; ++frame) {
    world::Frames(1, 1 / frameRate);
    const float z = PositionOf(*chase.gunship).z;
    constexpr float tolerance = 25;  // m/s; the gunship drifts forwards and backwards
    EXPECT_NEAR((z - previousZ) * frameRate, chase.speed, tolerance) << frame;
    previousZ = z;
  }
}

TEST(Gunship, MarksItsTargetsUntilTheMissilesHit) {
  GunshipChase chase;
  chase.Drive(1);
  chase.Attack().GotoFirstSequence();
  chase.Drive(.8f);
  const auto markers = SceneObject::AllInScenes<FormationAttackTargetMarker>();
  ASSERT_EQ(int(markers.size()), chase.targets);
  for (const auto& marker : markers) {
    EXPECT_EQ(marker->CurrentState(), FormationAttackTargetMarker::State::LockedOn) << "there is no warning before the shot";
    EXPECT_FLOAT_EQ(marker->m_Ring->object->Transform()->LossyScale().x, 2 * marker->DamageRadius)
        << "the ring doesn't show the damage radius";
  }
  const Row<DAudio> tone = Data_Audio::sounds().HelicopterMissileLocked();
  EXPECT_TRUE(tone->IsPlaying());

  chase.Drive(4.3f);  // drives until the missiles have hit
  EXPECT_FALSE(tone->IsPlaying());
  for (const auto& marker : SceneObject::AllInScenes<FormationAttackTargetMarker>()) EXPECT_FALSE(marker->object->IsActive());
}

TEST(Gunship, FiresAtAllOfItsTargetsOrSomeOfThem) {
  constexpr int targets = GunshipChase::targets;
  for (const auto& [discardEveryNth, missiles] : {std::pair(0, targets), {2, targets / 2}}) {  // 0: none is discarded
    SCOPED_TRACE(discardEveryNth);
    Reset();
    GunshipChase chase;
    chase.sequence.DiscardEveryNth = discardEveryNth;
    chase.Drive(1);
    const float health = chase.player->Health();
    chase.Attack().GotoFirstSequence();
    chase.Drive(.1f);
    EXPECT_EQ(chase.Attack().TargetCount(), targets);
    chase.Drive(5);
    EXPECT_EQ(chase.maxMissiles, missiles);
    EXPECT_TRUE(chase.isHeardFiring);
    EXPECT_EQ(chase.Attack().TargetCount(), 0);
    EXPECT_LT(chase.player->Health(), health);
  }
}

TEST(Gunship, StopsAfterTheLastRepeatOfASingleSequence) {
  GunshipChase chase;
  chase.sequence.Repeats = 0;
  chase.Attack().AttackSequences.clear();
  chase.Drive(1);
  chase.Attack().PlaySequence(&chase.sequence);
  chase.Drive(6);
  EXPECT_EQ(chase.maxMissiles, chase.targets);
  EXPECT_TRUE(chase.Attack().IsOver());
}

TEST(Gunship, FiresAtAPlayerWhoTurnsRoundAndStops) {
  GunshipChase chase;
  chase.race->SetEngineState(ENGINESTATE::running);
  chase.Drive(3);
  chase.Attack().GotoFirstSequence();
  chase.Drive(5);  // waits until the gunship's first attack is over
  const float health = chase.player->Health();
  const auto isMarked = [&] {
    return std::ranges::any_of(SceneObject::AllInScenes<FormationAttackTargetMarker>(),
        [&](const auto& mark) { return Distance(PositionOf(*mark), chase.Position()) < 3; });
  };
  for (int i = 0; i < 200 && !isMarked(); ++i) {
    chase.player->object->Transform()->SetEulerAngles({0, 180, 0});
    chase.Handling().SetVelocity(Vector3Zero);
    world::Frames();
  }
  EXPECT_TRUE(isMarked());
  for (int i = 0; i < 200 && chase.player->Health() == health; ++i) {
    chase.Handling().SetVelocity(Vector3Zero);
    world::Frames();
  }
  EXPECT_LT(chase.player->Health(), health);
}

TEST(Gunship, DoesNotAttackInTunnels) {
  for (const bool appearsLate : {false, true}) {  // whether the gunship appears only after the start, as at the end of its film
    SCOPED_TRACE(appearsLate);
    Reset();
    GunshipChase chase;
    chase.level->trackManager = SceneObject::Create("track", chase.level->object)->Add<TrackManager>();
    if (appearsLate) chase.Drive(.1f);
    else GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
    const Ref<TrackPiece> tunnel = SceneObject::Create("tunnel", chase.level->object)->Add<TrackPiece>();
    tunnel->object->Add<FormationAttackExclusionVolume>()->m_Bounds = Bounds::Between({-20, -5, 0}, {20, 10, 600});
    chase.level->trackManager->TrackPieceAdded(tunnel);
    for (const auto& [z, targets] : {std::pair(20.f, 0), {700.f, chase.targets}}) {  // the player is in the tunnel, then behind it
      chase.player->object->Transform()->SetPosition({0, 0, z});
      chase.Drive(.5f);
      chase.Attack().GotoFirstSequence();
      chase.Drive(.1f);
      EXPECT_EQ(chase.Attack().TargetCount(), targets) << z;
    }
  }
}

TEST(Gunship, ReturnsToItsDistanceWhenATriggerIsReset) {
  GunshipChase chase;
  const float distance = chase.gunship->TrackingDistance;
  const Ref<BlackHawkTrackingTrigger> trigger =
      SceneObject::Create("trigger", chase.level->object)->Add<BlackHawkTrackingTrigger>();
  trigger->m_Chopper = chase.gunship;
  for (int i = 0; i < 2; ++i) trigger->Trigger();  // the second time must not replace the remembered distance
  EXPECT_EQ(chase.gunship->TrackingDistance, trigger->m_TrackingDistance);
  trigger->Reset();
  EXPECT_EQ(chase.gunship->TrackingDistance, distance);
}

TEST(Gunship, AttacksHarderWithTime) {
  GunshipChase chase;
  FormationAttackSequence first, second;
  FormationAttackDifficultySequence steps;
  steps.Difficulties = {{&first}, {&second}};
  steps.DifficultyIntervals = {2, 60};  // s
  chase.gunship->object->Get<BlackHawkDifficultyController>()->SetDifficultySequence(&steps);
  for (const auto* expected : {&first, &second}) {
    chase.Drive(1.5f);
    EXPECT_EQ(chase.Attack().AttackSequences.front().Get(), expected);
  }
}

TEST(Gunship, APauseDoesNotEndItsAttack) {
  GunshipChase chase;
  chase.Attack().GotoFirstSequence();
  chase.Drive(.5f);
  ASSERT_EQ(chase.Attack().TargetCount(), chase.targets);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  GameEvents::BroadcastStateChanged({ENGINESTATE::paused, ENGINESTATE::running});
  EXPECT_EQ(chase.Attack().TargetCount(), chase.targets);
}

TEST(Gunship, FinishesItsAttackBeforeItLeaves) {
  GunshipChase chase;
  chase.Attack().GotoFirstSequence();
  chase.Drive(.5f);
  chase.gunship->ExitScene();
  chase.Drive(4);
  EXPECT_EQ(chase.maxMissiles, chase.targets);
  EXPECT_FALSE(chase.Attack().IsInAttackPhase());
}

TEST(Gunship, DisappearsWhenThePlayerRespawnsWhileItLeaves) {
  GunshipChase chase;
  chase.Drive(.5f);
  EXPECT_TRUE(Data_Audio::sounds().HelicopterLoop()->IsPlaying());
  chase.gunship->ExitScene();
  chase.Drive(.5f);
  DriftCar::PlayerRespawned(Vector3Zero);
  EXPECT_FALSE(chase.gunship->object->IsActive());
  EXPECT_FALSE(Data_Audio::sounds().HelicopterLoop()->IsPlaying());
}

TEST(Gunship, StopsFiringOnceTheRaceIsOver) {
  GunshipChase chase;
  chase.Attack().GotoFirstSequence();
  chase.DriveUntil([&] { return chase.maxMissiles > 0; }, /*limit=*/5);
  EXPECT_GT(chase.maxMissiles, 0);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::wonLevel});
  for (int i = 0; i < 20; ++i) {
    chase.Drive(.1f);
    EXPECT_EQ(SceneObject::AllInScenes<BlackHawkMissile>().size(), 0u);
  }
}

TEST(Gunship, RepeatsTheInterruptedAttackAfterACrash) {
  GunshipChase chase;
  FormationAttackController& attack = chase.Attack();
  attack.AttackSequences = {&chase.sequence, &chase.sequence};
  GameEvents::BroadcastStateChanged({ENGINESTATE::raceIntro, ENGINESTATE::running});
  EXPECT_EQ(attack.AttackSequenceIndex(), 0);
  attack.GotoLastSequence();
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::playerDied});
  EXPECT_FALSE(attack.IsInAttackPhase());
  DriftCar::PlayerRespawned(Vector3Zero);
  GameEvents::BroadcastStateChanged({ENGINESTATE::playerDied, ENGINESTATE::running});
  EXPECT_TRUE(attack.IsInAttackPhase());
  EXPECT_EQ(attack.AttackSequenceIndex(), 1);
}

TEST(Gunship, ItsMissilesDisappearWhenThePlayerRespawns) {
  GunshipChase chase;
  const Ref<BlackHawkMissile> missile = chase.Attack().LaunchProjectile({0, 0, 200}).As<BlackHawkMissile>();
  ASSERT_TRUE(missile);
  DriftCar::PlayerRespawned(Vector3Zero);
  EXPECT_FALSE(missile && missile->object->IsActive());
}

TEST(Gunship, ReusedMissilesHaveTheirTrailAndExplode) {
  GunshipChase chase;
  FormationAttackController& attack = chase.Attack();
  for (int shot = 0; shot < 7; ++shot) {  // more than the five missiles of the pool, so that some are reused
    const Ref<BlackHawkMissile> missile = attack.LaunchProjectile({0, 0, 200}).As<BlackHawkMissile>();
    ASSERT_TRUE(missile);
    EXPECT_NEAR(Distance(missile->m_Trail->object->Transform()->Position(), missile->object->Transform()->Position()), 0, .01f)
        << shot;
    EXPECT_TRUE(missile->SpawnExplosion) << shot;
    missile->SpawnExplosion = false;  // as a trigger does; must be on again at the next use
    chase.Drive(2);
  }
}

TEST(Gunship, ItsBurningWreckFallsAheadOfThePlayer) {
  GunshipChase chase;
  chase.Drive(6);
  const Ref<ChopperFinaleEvents> finale = SceneObject::Create("finale", chase.level->object)->Add<ChopperFinaleEvents>();
  finale->chopper = chase.gunship->object->Transform();
  finale->wreck = Resources::Load<Debris>("Race/GunshipWreck");
  finale->chopperExplode();
  EXPECT_TRUE(Data_Audio::sounds().HelicopterTakedown()->IsPlaying());
  EXPECT_FALSE(chase.gunship->object->IsActive());
  chase.Drive(2.5f);
  ASSERT_EQ(SceneObject::AllInScenes<Debris>().size(), 1u);
  const Ref<SceneObject> cabin = SceneObject::AllInScenes<Debris>()[0]->object->Child("cabin");
  EXPECT_TRUE(cabin->Get<ParticleSystem>(Scope::Descendants)->IsPlaying());
  const Vector3 offset = cabin->Transform()->Position() - PositionOf(*chase.player);
  EXPECT_GT(offset.z, 10);
  EXPECT_LT(offset.y, 5);
  chase.Drive(5);
  EXPECT_TRUE(SceneObject::AllInScenes<Debris>().empty());
}

TEST(Gunship, APauseDelaysTheVictory) {
  GunshipChase chase;
  chase.race->SetEngineState(ENGINESTATE::running);
  const Ref<ChopperFinaleEvents> finale = SceneObject::Create("finale", chase.level->object)->Add<ChopperFinaleEvents>();
  finale->chopper = chase.gunship->object->Transform();
  finale->chopperExplode();
  for (int frame = 0; frame < 250; ++frame) {
    chase.race->SetEngineState(ENGINESTATE::paused);  // in each frame, since this minimal race doesn't stay paused
    world::Frames();
  }
  EXPECT_FALSE(chase.player->HasCompletedLap());
  chase.race->SetEngineState(ENGINESTATE::running);
  world::Play(3.2);
  EXPECT_TRUE(chase.player->HasCompletedLap());
}
