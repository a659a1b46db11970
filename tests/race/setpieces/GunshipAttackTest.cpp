// The gunship's attacks on the player. GunshipTest.cpp tests how it flies.
#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/setpieces/GunshipChase.h"

using namespace engine;
using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

TEST(GunshipAttack, MarksItsTargetsUntilTheMissilesHit) {
  GunshipChase chase;
  chase.Drive(1);
  chase.Attack().GotoFirstSequence();
  chase.Drive(.8f);  // the targets are locked, but no missile has hit yet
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

TEST(GunshipAttack, FiresAtAllTargetsOrAtSomeOfThem) {
  constexpr int targets = GunshipChase::targets;
  const struct {
    const char* description;
    int discardEveryNth;
    int missiles;
  } cases[] = {
      {.description = "all targets", .discardEveryNth = 0, .missiles = targets},
      {.description = "every second target", .discardEveryNth = 2, .missiles = targets / 2},
  };
  for (const auto& [description, discardEveryNth, missiles] : cases) {
    SCOPED_TRACE(description);
    Reset();
    GunshipChase chase;
    chase.sequence.DiscardEveryNth = discardEveryNth;
    chase.Drive(1);
    const float health = chase.player->Health();

    chase.Attack().GotoFirstSequence();
    chase.Drive(.1f);
    EXPECT_EQ(chase.Attack().TargetCount(), targets);

    chase.Drive(5);  // until the missiles have hit
    EXPECT_EQ(chase.maxMissiles, missiles);
    EXPECT_TRUE(chase.isHeardFiring);
    EXPECT_EQ(chase.Attack().TargetCount(), 0);
    EXPECT_LT(chase.player->Health(), health);
  }
}

TEST(GunshipAttack, EndsAfterASequenceWithoutRepeats) {
  GunshipChase chase;
  chase.sequence.Repeats = 0;
  chase.Attack().AttackSequences.clear();
  chase.Drive(1);
  chase.Attack().PlaySequence(&chase.sequence);
  chase.Drive(6);  // longer than the attack
  EXPECT_EQ(chase.maxMissiles, chase.targets);
  EXPECT_TRUE(chase.Attack().IsOver());
}

TEST(GunshipAttack, HitsAPlayerWhoTurnsRoundAndStops) {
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

// Adds a tunnel to the track, and expects that attacks have targets only beyond it.
static void ExpectNoTargetsInTunnel(GunshipChase& chase) {
  constexpr float tunnelLength = 600;  // m
  const Ref<TrackPiece> tunnel = SceneObject::Create("tunnel", chase.level->object)->Add<TrackPiece>();
  tunnel->object->Add<FormationAttackExclusionVolume>()->m_Bounds = Bounds::Between({-20, -5, 0}, {20, 10, tunnelLength});
  chase.level->trackManager->TrackPieceAdded(tunnel);

  // Returns the number of targets of an attack on a player at this place.
  const auto targetsAt = [&](float z) {
    chase.player->object->Transform()->SetPosition({0, 0, z});
    chase.Drive(.5f);
    chase.Attack().GotoFirstSequence();
    chase.Drive(.1f);
    return chase.Attack().TargetCount();
  };
  EXPECT_EQ(targetsAt(20), 0);
  EXPECT_EQ(targetsAt(tunnelLength + 100), chase.targets);
}

TEST(GunshipAttack, HasNoTargetsInTunnels) {
  GunshipChase chase;
  chase.AddTrackManager();
  GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
  ExpectNoTargetsInTunnel(chase);
}

// The gunship misses the start of the race if it appears later, such as at the end of its film.
TEST(GunshipAttack, HasNoTargetsInTunnelsIfTheGunshipMissesTheStart) {
  GunshipChase chase;
  chase.AddTrackManager();
  chase.Drive(.1f);
  ExpectNoTargetsInTunnel(chase);
}

TEST(GunshipAttack, GetsHarderWithTime) {
  GunshipChase chase;
  FormationAttackSequence first, second;
  FormationAttackDifficultySequence steps;
  steps.Difficulties = {{&first}, {&second}};
  steps.DifficultyIntervals = {2, 60};  // s; the second step begins between the two checks below, after 1.5 s and 3 s
  chase.gunship->object->Get<BlackHawkDifficultyController>()->SetDifficultySequence(&steps);

  for (const auto* expected : {&first, &second}) {
    chase.Drive(1.5f);
    EXPECT_EQ(chase.Attack().AttackSequences.front().Get(), expected);
  }
}

TEST(GunshipAttack, ContinuesAfterAPause) {
  GunshipChase chase;
  chase.Attack().GotoFirstSequence();
  chase.Drive(.5f);
  ASSERT_EQ(chase.Attack().TargetCount(), chase.targets);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  GameEvents::BroadcastStateChanged({ENGINESTATE::paused, ENGINESTATE::running});
  EXPECT_EQ(chase.Attack().TargetCount(), chase.targets);
}

TEST(GunshipAttack, IsFinishedBeforeTheGunshipLeaves) {
  GunshipChase chase;
  chase.Attack().GotoFirstSequence();
  chase.Drive(.5f);
  chase.gunship->ExitScene();
  chase.Drive(4);  // longer than the rest of the attack
  EXPECT_EQ(chase.maxMissiles, chase.targets);
  EXPECT_FALSE(chase.Attack().IsInAttackPhase());
}

TEST(GunshipAttack, EndsWithTheRace) {
  GunshipChase chase;
  chase.Attack().GotoFirstSequence();
  chase.DriveUntil([&] { return chase.maxMissiles > 0; }, /*limit=*/5);
  ASSERT_GT(chase.maxMissiles, 0);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::wonLevel});
  for (int i = 0; i < 20; ++i) {
    chase.Drive(.1f);
    EXPECT_EQ(SceneObject::AllInScenes<BlackHawkMissile>().size(), 0u);
  }
}

TEST(GunshipAttack, IsRepeatedIfACrashInterruptsIt) {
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

TEST(GunshipMissiles, DisappearWhenThePlayerRespawns) {
  GunshipChase chase;
  const Ref<BlackHawkMissile> missile = chase.Attack().LaunchProjectile({0, 0, 200}).As<BlackHawkMissile>();
  ASSERT_TRUE(missile);
  DriftCar::PlayerRespawned(Vector3Zero);
  const bool isVisible = missile && missile->object->IsActive();
  EXPECT_FALSE(isVisible);
}

TEST(GunshipMissiles, HaveTheirTrailAndExplodeWhenTheyAreReused) {
  GunshipChase chase;
  FormationAttackController& attack = chase.Attack();
  for (int shot = 0; shot < 7; ++shot) {  // more than the five missiles of the pool, so that some are reused
    const Ref<BlackHawkMissile> missile = attack.LaunchProjectile({0, 0, 200}).As<BlackHawkMissile>();
    ASSERT_TRUE(missile);
    EXPECT_LT(Distance(PositionOf(*missile->m_Trail), PositionOf(*missile)), .01f) << shot;
    EXPECT_TRUE(missile->SpawnExplosion) << shot;
    missile->SpawnExplosion = false;  // as triggers do; the next launch must set it to true again
    chase.Drive(2);                   // longer than the missile flies
  }
}
