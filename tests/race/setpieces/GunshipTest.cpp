#include <gmock/gmock.h>
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/setpieces/ExplosionDamage.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TriggerActions.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace {

// A car that drives along a straight road at constant speed, and the gunship that attacks it.
struct Hunt : RaceBench {
  Ref<BlackHawk> helicopter;
  FormationAttackSequence sequence;
  int fired = 0;
  bool isHeardFiring = false;
  Hunt() {
    KovraAudio::AudioManager::Initialize();
    AddRoad(6000);
    AddPlayer("civic");
    SceneObject::Create("spot", level->object);
    helicopter = Resources::Load<BlackHawk>("Race/Gunship")->object->Copy(level->object)->Get<BlackHawk>();
    sequence.Formations = {{.Rows = {{.2f, .4f, .6f, .8f}}}};
    sequence.AttackInterval = {60, 60};
    sequence.TargetLockTime = {1, 1};
    helicopter->AttackController()->AttackSequences = {&sequence};
    helicopter->AttackController()->m_ProjectileData.Damage = 20;
  }
  void Drive(float seconds) {
    for (float time = 0; time < seconds; time += .02f) {
      player->Handling()->SetVelocity({0, player->Handling()->velocity().y, 40});
      world::Frames();
      fired = std::max(fired, int(SceneObject::AllInScenes<BlackHawkMissile>().size()));
      isHeardFiring |= Data_Audio::sounds().HelicopterMissileFire()->IsPlaying();
    }
  }
};

}  // namespace

TEST(Gunship, FliesAheadOfThePlayer) {
  Hunt hunt;
  hunt.Drive(6);
  const Vector3 offset = hunt.helicopter->object->Transform()->Position() - hunt.player->object->Transform()->Position();
  EXPECT_NEAR(offset.z, hunt.helicopter->TrackingDistance, 15);
  EXPECT_GT(offset.y, 8);
  EXPECT_LT(std::abs(offset.x), 15);
}

TEST(Gunship, FliesOverTunnels) {
  Hunt hunt;
  hunt.level->trackManager = SceneObject::Create("track", hunt.level->object)->Add<TrackManager>();
  const Ref<TrackPiece> tunnel = hunt.level->trackManager->AddTrackPiece("trackPiece_LA_DTN_tunnel_A");
  ASSERT_TRUE(tunnel);
  // Position at which the height is checked, minimum and maximum height, in m.
  for (const auto& [z, least, most] : {std::tuple(150.f, 18.f, 30.f), {280.f, 8.f, 15.f}}) {
    while (PositionOf(*hunt.helicopter).z < z) hunt.Drive(.1f);
    EXPECT_GT(PositionOf(*hunt.helicopter).y, least);
    EXPECT_LT(PositionOf(*hunt.helicopter).y, most) << "the helicopter keeps climbing";
  }
}

// The camera moves in each frame. If the gunship moved only in physics steps, it would shake in the picture.
TEST(Gunship, FliesEvenlyBetweenTheStepsOfThePhysics) {
  Hunt hunt;
  hunt.Drive(6);
  constexpr float rate = 144;  // frames per second
  float before = PositionOf(*hunt.helicopter).z;
  for (int frame = 0; frame < 30; ++frame) {
    world::Frames(1, 1 / rate);
    const float z = PositionOf(*hunt.helicopter).z;
    EXPECT_NEAR((z - before) * rate, 40, 25) << frame;
    before = z;
  }
}

TEST(Gunship, FiresAtMarksAheadAndHurtsWhoIsThere) {
  for (int nth : {0, 2}) {
    SCOPED_TRACE(nth);
    Reset();
    Hunt hunt;
    hunt.sequence.DiscardEveryNth = nth;
    hunt.Drive(1);
    const float health = hunt.player->Health();
    hunt.helicopter->AttackController()->GotoFirstSequence();
    hunt.Drive(.1f);
    EXPECT_EQ(hunt.helicopter->AttackController()->TargetCount(), 4);
    hunt.Drive(.7f);
    const auto marks = SceneObject::AllInScenes<FormationAttackTargetMarker>();
    EXPECT_EQ(
        std::ranges::count(marks, FormationAttackTargetMarker::State::LockedOn, &FormationAttackTargetMarker::CurrentState), 4)
        << "the markers lock without a warning";
    for (const auto& mark : marks)
      EXPECT_FLOAT_EQ(mark->m_Ring->object->Transform()->LossyScale().x, 2 * mark->DamageRadius)
          << "the ring doesn't show the damage radius";
    const Row<DAudio> tone = Data_Audio::sounds().HelicopterMissileLocked();
    EXPECT_TRUE(tone->IsPlaying());
    hunt.Drive(4.3f);
    EXPECT_FALSE(tone->IsPlaying());
    for (const auto& mark : SceneObject::AllInScenes<FormationAttackTargetMarker>()) EXPECT_FALSE(mark->object->IsActive());
    EXPECT_EQ(hunt.fired, nth ? 2 : 4);
    EXPECT_TRUE(hunt.isHeardFiring);
    EXPECT_EQ(hunt.helicopter->AttackController()->TargetCount(), 0);
    EXPECT_LT(hunt.player->Health(), health);
  }
}

TEST(Gunship, FiresAtWhoeverTurnsRoundAndStays) {
  Hunt hunt;
  hunt.race->SetEngineState(ENGINESTATE::running);
  hunt.Drive(3);
  hunt.helicopter->AttackController()->GotoFirstSequence();
  hunt.Drive(5);  // until its first attack is over
  const float health = hunt.player->Health();
  const auto isMarked = [&] {
    return std::ranges::any_of(SceneObject::AllInScenes<FormationAttackTargetMarker>(),
        [&](const auto& mark) { return Distance(PositionOf(*mark), hunt.Position()) < 3; });
  };
  for (int i = 0; i < 200 && !isMarked(); ++i) {
    hunt.player->object->Transform()->SetEulerAngles({0, 180, 0});
    hunt.Handling().SetVelocity(Vector3Zero);
    world::Frames();
  }
  EXPECT_TRUE(isMarked());
  for (int i = 0; i < 200 && hunt.player->Health() == health; ++i) {
    hunt.Handling().SetVelocity(Vector3Zero);
    world::Frames();
  }
  EXPECT_LT(hunt.player->Health(), health);
}

TEST(Gunship, AimsAtNobodyBelowARoof) {
  Hunt hunt;
  hunt.level->trackManager = SceneObject::Create("track", hunt.level->object)->Add<TrackManager>();
  GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
  const Ref<TrackPiece> tunnel = SceneObject::Create("tunnel", hunt.level->object)->Add<TrackPiece>();
  tunnel->object->Add<FormationAttackExclusionVolume>()->m_Bounds = Bounds::Between({-20, -5, 0}, {20, 10, 600});
  hunt.level->trackManager->TrackPieceAdded(tunnel);
  for (const auto& [z, marks] : {std::pair(20.f, 0), {700.f, 4}}) {
    hunt.player->object->Transform()->SetPosition({0, 0, z});
    hunt.Drive(.5f);
    hunt.helicopter->AttackController()->GotoFirstSequence();
    hunt.Drive(.1f);
    EXPECT_EQ(hunt.helicopter->AttackController()->TargetCount(), marks) << z;
  }
}

TEST(Gunship, StrikesHarderTheLongerTheHuntLasts) {
  Hunt hunt;
  FormationAttackSequence first, second;
  FormationAttackDifficultySequence steps;
  steps.Difficulties = {{&first}, {&second}};
  steps.DifficultyIntervals = {2, 60};
  hunt.helicopter->object->Get<BlackHawkDifficultyController>()->SetDifficultySequence(&steps);
  for (const auto* expected : {&first, &second}) {
    hunt.Drive(1.5f);
    EXPECT_EQ(hunt.helicopter->AttackController()->AttackSequences.front().Get(), expected);
  }
}

TEST(Gunship, ItsLastShotsFollowTheOrderToLeave) {
  Hunt hunt;
  hunt.helicopter->AttackController()->GotoFirstSequence();
  hunt.Drive(.5f);
  EXPECT_TRUE(Data_Audio::sounds().HelicopterLoop()->IsPlaying());
  const auto marks = [] { return SceneObject::AllInScenes<FormationAttackTargetMarker>().size(); };
  EXPECT_EQ(marks(), 4u);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  GameEvents::BroadcastStateChanged({ENGINESTATE::paused, ENGINESTATE::running});
  EXPECT_EQ(marks(), 4u) << "the pause ended the attack";
  hunt.helicopter->ExitScene();
  hunt.Drive(4);
  EXPECT_EQ(hunt.fired, 4);
  EXPECT_FALSE(hunt.helicopter->AttackController()->IsInAttackPhase());
  DriftCar::PlayerRespawned(Vector3Zero);
  EXPECT_FALSE(hunt.helicopter->object->IsActive());
  EXPECT_FALSE(Data_Audio::sounds().HelicopterLoop()->IsPlaying());
}

TEST(Gunship, FiresNoLongerOnceTheRaceIsOver) {
  Hunt hunt;
  hunt.helicopter->AttackController()->GotoFirstSequence();
  for (int i = 0; i < 50 && !hunt.fired; ++i) hunt.Drive(.1f);
  EXPECT_GT(hunt.fired, 0);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::wonLevel});
  for (int i = 0; i < 20; ++i) {
    hunt.Drive(.1f);
    EXPECT_EQ(SceneObject::AllInScenes<BlackHawkMissile>().size(), 0u);
  }
}

TEST(Gunship, GoesOnWithItsLastAttackAfterACrash) {
  Hunt hunt;
  FormationAttackController& attack = *hunt.helicopter->AttackController();
  attack.AttackSequences = {&hunt.sequence, &hunt.sequence};
  GameEvents::BroadcastStateChanged({ENGINESTATE::raceIntro, ENGINESTATE::running});
  EXPECT_EQ(attack.AttackSequenceIndex(), 0);
  attack.GotoLastSequence();
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::playerDied});
  EXPECT_FALSE(attack.IsInAttackPhase());
  const Ref<BlackHawkMissile> missile = attack.LaunchProjectile({0, 0, 200}).As<BlackHawkMissile>();
  DriftCar::PlayerRespawned(Vector3Zero);
  EXPECT_FALSE(missile && missile->object->IsActive()) << "the missile still flies after the respawn";
  GameEvents::BroadcastStateChanged({ENGINESTATE::playerDied, ENGINESTATE::running});
  EXPECT_TRUE(attack.IsInAttackPhase());
  EXPECT_EQ(attack.AttackSequenceIndex(), 1);
}

TEST(Gunship, AMissileThatIsUsedAgainHasItsTrailAndGoesOff) {
  Hunt hunt;
  FormationAttackController& attack = *hunt.helicopter->AttackController();
  for (int shot = 0; shot < 7; ++shot) {  // more than the pool contains
    const Ref<BlackHawkMissile> missile = attack.LaunchProjectile({0, 0, 200}).As<BlackHawkMissile>();
    ASSERT_TRUE(missile);
    EXPECT_NEAR(Distance(missile->m_Trail->object->Transform()->Position(), missile->object->Transform()->Position()), 0, .01f)
        << shot;
    EXPECT_TRUE(missile->SpawnExplosion) << shot;
    missile->SpawnExplosion = false;
    hunt.Drive(2);
  }
}

TEST(Gunship, OnlyWhereThereIsNoneMissilesComeFromBehind) {
  for (bool isThere : {true, false}) {
    Reset();
    Hunt hunt;
    hunt.helicopter->AttackController()->m_ProjectileData.ProjectileTemplate = nullptr;  // the gunship can't fire
    if (!isThere) hunt.helicopter->object->Destroy();
    hunt.Drive(.1f);
    const Ref<TriggerMissile> trigger = SceneObject::Create("trigger", hunt.level->object)->Add<TriggerMissile>();
    trigger->m_AllowSpawnFromChopper = true;
    trigger->m_MissileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
    trigger->m_MarkerTemplate = Resources::Load<Gameplay::FormationAttackTargetMarker>("Race/AttackMarker");
    trigger->m_DamageRadius = 7;
    trigger->Trigger();
    EXPECT_EQ(SceneObject::AllInScenes<BlackHawkMissile>().size(), isThere ? 0u : 1u);
    if (isThere) continue;
    const auto rings = SceneObject::AllInScenes<Gameplay::FormationAttackTargetMarker>();
    ASSERT_EQ(rings.size(), 1u) << "number of rings at the impact point";
    EXPECT_EQ(rings[0]->CurrentState(), Gameplay::FormationAttackTargetMarker::State::LockedOn);
    EXPECT_EQ(rings[0]->DamageRadius, 7);
    EXPECT_TRUE(Data_Audio::sounds().HelicopterMissileFire()->IsPlaying());
    hunt.Drive(3.2f);
    EXPECT_TRUE(SceneObject::AllInScenes<Gameplay::FormationAttackTargetMarker>().empty());
    EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1) << "number of explosions";
  }
}

TEST(Gunship, ComesDownBurningAheadOfThePlayer) {
  Hunt hunt;
  hunt.Drive(6);
  const Ref<ChopperFinaleEvents> finale = SceneObject::Create("finale", hunt.level->object)->Add<ChopperFinaleEvents>();
  finale->chopper = hunt.helicopter->object->Transform();
  finale->wreck = Resources::Load<Debris>("Race/GunshipWreck");
  finale->chopperExplode();
  EXPECT_TRUE(Data_Audio::sounds().HelicopterTakedown()->IsPlaying());
  EXPECT_FALSE(hunt.helicopter->object->IsActive());
  hunt.Drive(2.5f);
  ASSERT_EQ(SceneObject::AllInScenes<Debris>().size(), 1u);
  const Ref<SceneObject> cabin = SceneObject::AllInScenes<Debris>()[0]->object->Child("cabin");
  EXPECT_TRUE(cabin->Get<ParticleSystem>(Scope::Descendants)->IsPlaying());
  const Vector3 offset = cabin->Transform()->Position() - PositionOf(*hunt.player);
  EXPECT_GT(offset.z, 10);
  EXPECT_LT(offset.y, 5);
  hunt.Drive(5);
  EXPECT_TRUE(SceneObject::AllInScenes<Debris>().empty());
}

TEST(Gunship, NobodyWinsWhileTheRacePauses) {
  Hunt hunt;
  hunt.race->SetEngineState(ENGINESTATE::running);
  const Ref<ChopperFinaleEvents> finale = SceneObject::Create("finale", hunt.level->object)->Add<ChopperFinaleEvents>();
  finale->chopper = hunt.helicopter->object->Transform();
  finale->chopperExplode();
  for (int frame = 0; frame < 250; ++frame) {
    hunt.race->SetEngineState(ENGINESTATE::paused);
    world::Frames();
  }
  EXPECT_FALSE(hunt.player->HasCompletedLap());
  hunt.race->SetEngineState(ENGINESTATE::running);
  world::Play(3.2);
  EXPECT_TRUE(hunt.player->HasCompletedLap());
}

TEST(Explosion, HurtsLessFromAboveAndPushesRivals) {
  const struct {
    Vector3 place;
    float lost;
  } cases[] = {{{0, 0, 0}, 30}, {{0, 10, 0}, 6}, {{0, 0, 13}, 0}};
  for (auto& [place, lost] : cases) {
    Reset();
    RaceBench bench;
    bench.AddRoad(400);
    bench.AddPlayer("civic", middling, {0, 0, 0});
    bench.player->Handling()->SetVelocity(Vector3Zero);
    const float before = bench.player->Health(), reduction = bench.player->Handling()->DamageReduction() + 1;
    Ref<DriftCar> rival = bench.AddRival("gtx", {0, 0, 20}, {.isTarget = false});
    world::Frames(10);
    const auto speed = [&] { return rival->Handling()->velocity().z; };
    const float alone = speed();
    PyrotechnicsManager::Instance()->CreateExplosion(
        nullptr, bench.player->object->Transform()->Position() - place, {30, 10, true, false, 2});
    world::Frames();
    EXPECT_GT(speed(), alone + 2) << "the explosion doesn't push the car";
    world::Frames(29);
    EXPECT_NEAR((before - bench.player->Health()) * reduction, lost, lost * .35f) << place.y << " " << place.z;
    EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1);
    for (int i = 0; i < 300; ++i) world::Frames();
    EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 0);
  }
}

TEST(Explosion, IsFeltByWhoComesNear) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic", middling, {0, 0, 0});
  bench.player->Handling()->SetVelocity(Vector3Zero);
  world::Play(1);
  const CarCamera& chase = *bench.race->Camera();
  const auto shaken = [&](bool explodes) {
    if (explodes)
      PyrotechnicsManager::Instance()->CreateExplosion(
          nullptr, bench.player->object->Transform()->Position() + Vector3(0, 0, 70), {0, 0, false, true, 0});
    float largest = 0;
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      largest = std::max(largest, Distance(chase.Camera()->object->Transform()->Position(), chase.NormalGameplayPosition()));
    }
    return largest;
  };
  const float shakeWithoutGunship = shaken(false);
  EXPECT_GT(shaken(true), shakeWithoutGunship + .05f);  // m
}
