// Tanks and turrets that fire at the player.
#include <gmock/gmock.h>
#include <memory>
#include "engine/interface/Graphics.h"
#include "engine/storage/Resources.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/setpieces/TankCannonTurret.h"
#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/race/setpieces/TankRocketTurret.h"
#include "game/race/setpieces/TankTurretBase.h"
#include "game/race/setpieces/TurretGroup.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/WholeRace.h"
#include "tests/race/setpieces/AttackedDrive.h"

using namespace engine;
using namespace KovraEngine;

// Tells the tanks that the race starts. They attack after a few seconds.
static void AllowAttacks() { GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting}); }

// Starts chases with other seeds until the tank has this kind of turret, since the turret is chosen at random.
template <class Turret> static std::unique_ptr<AttackedDrive> ChaseTankWith() {
  constexpr int maxSeed = 12;
  for (int seed = 0; seed < maxSeed; ++seed) {
    Reset();
    Random::Seed(seed);
    auto chase = std::make_unique<AttackedDrive>();
    chase->tank = chase->AddRival("tdMissileTreaded", {0, 0, 60});
    chase->Drive(.1f);
    if (chase->tank->object->Get<Turret>(Scope::Descendants)) return chase;
  }
  throw std::runtime_error("no tank has this kind of turret");
}

static void ExpectTankToFire(AttackedDrive& chase, int minMissiles) {
  const DriftCar& tank = *chase.tank;
  const Ref<TankTurretBase> turret = tank.object->Get<TankTurretBase>(Scope::Descendants);
  EXPECT_GT(tank.object->Transform()->InverseTransformPoint(PositionOf(*turret)).y, 1) << "the turret isn't on top of the tank";
  AllowAttacks();
  chase.Drive(2.5f);
  EXPECT_EQ(chase.maxMissiles, 0) << "tanks mustn't fire in the first seconds";

  const float health = chase.player->Health();
  chase.DriveUntil([&] { return chase.maxMissiles > 0; }, /*limit=*/10);
  const Vector3 toPlayer = Normalized(chase.Position() - PositionOf(*turret));
  EXPECT_GT(Dot(turret->object->Transform()->Forward(), toPlayer), .9f) << "the turret doesn't point at the player";
  chase.Drive(5);
  EXPECT_GE(chase.maxMissiles, minMissiles);
  EXPECT_TRUE(chase.isHeardFiring);
  EXPECT_LT(chase.player->Health(), health);
}

TEST(Tanks, FireCannons) {
  const std::unique_ptr<AttackedDrive> chase = ChaseTankWith<TankCannonTurret>();
  ExpectTankToFire(*chase, /*minMissiles=*/1);
}

TEST(Tanks, FireSeveralRockets) {
  const std::unique_ptr<AttackedDrive> chase = ChaseTankWith<TankRocketTurret>();
  ExpectTankToFire(*chase, /*minMissiles=*/2);
}

TEST(Tanks, ACannonCountsDownToItsShot) {
  const std::unique_ptr<AttackedDrive> chase = ChaseTankWith<TankCannonTurret>();
  AllowAttacks();
  const auto warning = SceneObject::FindInScenes<UI::TankCannonTurretWarning>();
  ASSERT_TRUE(warning);

  std::vector<std::string> texts;  // shown so far, without repetitions
  for (int i = 0; i < 125; ++i) {  // 12.5 s, longer than the time until the first shot
    chase->Drive(.1f);
    const std::string text = warning->m_TextField->object->IsActive() ? warning->m_TextField->Text() : "";
    if (!text.empty() && (texts.empty() || texts.back() != text)) texts.push_back(text);
  }
  EXPECT_THAT(texts, testing::IsSupersetOf({"3", "2", "1"}));
}

TEST(Tanks, ACannonFiresOnlyAtAPlayerAtSomeDistanceBehind) {
  const struct {
    const char* description;
    float lead;  // m by which the tank is ahead of the player when its countdown ends
    bool fires;
  } cases[] = {
      {.description = "the player is behind the tank", .lead = 20, .fires = true},
      {.description = "the player has passed the tank", .lead = -20, .fires = false},
      {.description = "the player is too close", .lead = 7, .fires = false},
  };
  for (const auto& [description, lead, fires] : cases) {
    SCOPED_TRACE(description);
    const std::unique_ptr<AttackedDrive> chase = ChaseTankWith<TankCannonTurret>();
    const Ref<TankCannonTurret> cannon = chase->tank->object->Get<TankCannonTurret>(Scope::Descendants);
    AllowAttacks();
    const auto isAboutToFire = [&] { return cannon->IsInAttackSequence() && cannon->TimeRemainingUntilFire() < .3f; };
    chase->DriveUntil(isAboutToFire, /*limit=*/15);
    ASSERT_TRUE(isAboutToFire());

    chase->tank->object->Transform()->SetPosition(chase->Position() + Vector3(4, 0, lead));
    chase->Drive(.5f);
    EXPECT_EQ(chase->maxMissiles > 0, fires);
    EXPECT_FALSE(cannon->IsInAttackSequence());
  }
}

// The targets follow the road into a tunnel, where attacks aren't allowed.
TEST(Tanks, AnAttackThatLosesItsTargetsEnds) {
  const std::unique_ptr<AttackedDrive> chase = ChaseTankWith<TankRocketTurret>();
  const Ref<TankRocketAttackController> rockets = chase->tank->object->Get<TankRocketAttackController>(Scope::Descendants);
  chase->level->trackManager = chase->level->object->Add<TrackManager>();
  AllowAttacks();
  chase->DriveUntil([&] { return rockets->TargetCount() > 0; }, /*limit=*/10);
  ASSERT_GT(rockets->TargetCount(), 0);

  const Ref<TrackPiece> tunnel = SceneObject::Create("tunnel", chase->level->object)->Add<TrackPiece>();
  const Bounds wholeRoad = Bounds::Between(Vector3(-9999), Vector3(9999));
  tunnel->object->Add<Gameplay::FormationAttackExclusionVolume>()->m_Bounds = wholeRoad;
  chase->level->trackManager->TrackPieceAdded(tunnel);  // attackers look for exclusion volumes on each new piece
  chase->Drive(3);
  EXPECT_EQ(chase->maxMissiles, 0);

  tunnel->object->Destroy();
  chase->Drive(8);
  EXPECT_GT(chase->maxMissiles, 0) << "the next attack doesn't begin";
}

// Restarts during an attack, with a missile in the air and a countdown above the tank.
TEST(Tanks, ARestartRemovesTheOldConvoyAndItsMissiles) {
  constexpr int tankCount = 3;
  constexpr float maxTimeToAttack = 15;  // s
  WholeRace whole({.rivals = tankCount});
  DGameMode mode;
  whole.rules.gameMode = &mode;
  whole.rules.raceMode = DRace::eRaceMode::Takedown;
  whole.rules.level = "track_SI_MTN_mountainEndless";
  whole.rules.requiredTakedowns = tankCount;
  whole.rules.requiredPlacement = 0;
  whole.rules.timeLimit = 90;
  whole.rules.opponents = {"SI_TDSeparatists_Tank"};
  whole.rules.SetupOpponents();
  whole.Start();

  const auto isAttacking = [] { return bool(TankGroupController::Instance()->AttackingTurret()); };
  ASSERT_TRUE(whole.PlayUntil(isAttacking, maxTimeToAttack));
  world::Play(2);
  whole.race->Reset();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::running, 20));

  EXPECT_EQ(SceneObject::AllInScenes<TankTurretBase>().size(), size_t(tankCount));
  EXPECT_TRUE(SceneObject::AllInScenes<BlackHawkMissile>().empty());
  EXPECT_LE(SceneObject::AllInScenes<UI::TankCannonTurretWarning>().size(), size_t(tankCount));
  EXPECT_FALSE(isAttacking());
  EXPECT_TRUE(whole.PlayUntil(isAttacking, maxTimeToAttack)) << "the new convoy doesn't attack";
}

// ---- turrets

namespace {
// A drive past a group of turrets beside the road.
struct TurretDrive : AttackedDrive {
  Ref<SceneObject> battery = Resources::Load<SceneObject>("Track/turrets/trackPiece_SI_MTN_straight_A")->Copy(level->object);
  Ref<TurretAttackController> attack = battery->Get<TurretAttackController>(Scope::Descendants);
  Ref<TurretGroupController> group = battery->Get<TurretGroupController>(Scope::Descendants);

  TurretDrive() {
    speed = 85;
    battery->Transform()->SetPosition({0, 0, 150});
  }
};
}  // namespace

TEST(Turrets, DoNotAttackRivals) {
  TurretDrive chase;
  const Ref<DriftCar> rival = chase.AddRival("gtx", {0, 0, 2000}, {.isTarget = false});
  chase.group->AtTriggerEnter(rival->object->Get<Collider>(Scope::Descendants));
  EXPECT_FALSE(chase.attack->IsInAttackPhase());
}

TEST(Turrets, AttackThePlayerUntilTheCarHasPassed) {
  TurretDrive chase;
  const Ref<TurretAttackController> attack = chase.attack;
  chase.Drive(1);
  EXPECT_FALSE(attack->IsInAttackPhase()) << "the turrets attack before the player arrives";

  const float health = chase.player->Health();
  const TurretUnit& lastTurret = *chase.group->m_Units.back();
  const Quaternion rotationAtRest = lastTurret.m_GunTransform->Rotation();
  chase.DriveUntil([&] { return attack->IsInAttackPhase(); }, /*limit=*/4);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  EXPECT_TRUE(attack->IsInAttackPhase()) << "the pause ended the attack";
  chase.DriveUntil([&] { return !attack->IsInAttackPhase(); }, /*limit=*/4);
  EXPECT_LT(chase.Position().z, PositionOf(lastTurret).z) << "the attack ends only after the car has passed";
  EXPECT_GE(chase.maxMissiles, 2);
  EXPECT_TRUE(chase.isHeardFiring);
  EXPECT_GT(Angle(lastTurret.m_GunTransform->Rotation(), rotationAtRest), 15) << "the gun doesn't turn towards its target";
  chase.Drive(2);
  EXPECT_LT(chase.player->Health(), health);
}
