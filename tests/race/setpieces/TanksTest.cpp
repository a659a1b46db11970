#include <gmock/gmock.h>
#include "engine/interface/Graphics.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/race/setpieces/TankTurrets.h"
#include "game/race/setpieces/TurretGroup.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {

// A car that drives along a straight road at constant speed.
struct Chase : RaceBench {
  Chase() {
    KovraAudio::AudioManager::Initialize();
    AddRoad(5000);
    AddPlayer("civic");
  }
  void Drive(float seconds, Ref<DriftCar> ahead = nullptr) {
    for (float time = 0; time < seconds; time += .02f) {
      player->Handling()->SetVelocity({0, player->Handling()->velocity().y, pace});
      if (ahead) ahead->Handling()->SetVelocity({0, ahead->Handling()->velocity().y, pace});
      world::Frames();
      shots = std::max(shots, int(SceneObject::AllInScenes<BlackHawkMissile>().size()));
      isHeardFiring |= Data_Audio::sounds().HelicopterMissileFire()->IsPlaying();
    }
  }
  float pace = 40;  // m/s
  int shots = 0;    // maximum number of missiles in the air at the same time
  bool isHeardFiring = false;
};

}  // namespace

TEST(Tanks, FireAtWhoFollowsThemEachInItsOwnWay) {
  std::set<std::string> kinds;
  for (int seed = 2; seed < 12 && kinds.size() < 2; ++seed) {
    Reset();
    Random::Seed(seed);
    Chase chase;
    const Ref<DriftCar> tank = chase.AddRival("tdMissileTreaded", {0, 0, 60});
    GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
    chase.Drive(.2f, tank);
    const Ref<TankTurretBase> turret = tank->object->Get<TankTurretBase>(Scope::Descendants);
    ASSERT_TRUE(turret);
    const bool isCannon = bool(turret.As<TankCannonTurret>());
    if (!kinds.insert(isCannon ? "cannon" : "rockets").second) continue;
    EXPECT_GT(tank->object->Transform()->InverseTransformPoint(PositionOf(*turret)).y, 1) << "the turret isn't on top of the tank";
    chase.Drive(2.5f, tank);
    EXPECT_EQ(chase.shots, 0);  // tanks don't fire in the first seconds
    const float health = chase.player->Health();
    float aims = 0;  // how well the gun points at the player at the first shot; 1: exactly
    const auto warning = SceneObject::FindInScenes<UI::TankCannonTurretWarning>();
    std::vector<std::string> told;
    for (int i = 0; i < 100; ++i) {
      chase.Drive(.1f, tank);
      if (chase.shots && !aims)
        aims = Dot(turret->object->Transform()->Forward(), Normalized(chase.Position() - PositionOf(*turret)));
      const std::string text = warning && warning->m_TextField->object->IsActive() ? warning->m_TextField->Text() : "";
      if (!text.empty() && (told.empty() || told.back() != text)) told.push_back(text);
    }
    if (isCannon) {
      EXPECT_THAT(told, testing::IsSupersetOf({"3", "2", "1"})) << "the countdown to the shot is incomplete";
    }
    EXPECT_GE(chase.shots, isCannon ? 1 : 2);
    EXPECT_GT(aims, .9f) << (isCannon ? "cannon" : "rockets");
    EXPECT_TRUE(chase.isHeardFiring) << (isCannon ? "cannon" : "rockets");
    EXPECT_LT(chase.player->Health(), health) << (isCannon ? "cannon" : "rockets");
  }
  EXPECT_EQ(kinds.size(), 2u);
}

// lead: position of the tank when its countdown ends, in m ahead of the player.
TEST(Tanks, ACannonSparesWhoHasJustPassedItAndWhoIsRightBehind) {
  for (const auto& [lead, fires] : {std::pair(20.f, true), {-20.f, false}, {7.f, false}}) {
    Ref<DriftCar> tank;
    Ref<TankCannonTurret> cannon;
    std::optional<Chase> chase;
    for (int seed = 0; !cannon; ++seed) {
      ASSERT_LT(seed, 12) << "no tank with a cannon";
      chase.reset();
      Reset();
      Random::Seed(seed);
      tank = chase.emplace().AddRival("tdMissileTreaded", {0, 0, 60});
      chase->Drive(.1f, tank);  // the tank's turret is selected at random
      cannon = tank->object->Get<TankCannonTurret>(Scope::Descendants);
    }
    GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
    const auto isAboutToFire = [&] { return cannon->IsInAttackSequence() && cannon->TimeRemainingUntilFire() < .3f; };
    for (int i = 0; i < 150 && !isAboutToFire(); ++i) chase->Drive(.1f, tank);
    ASSERT_TRUE(isAboutToFire());
    tank->object->Transform()->SetPosition(chase->Position() + Vector3(4, 0, lead));
    chase->Drive(.5f, tank);
    EXPECT_EQ(chase->shots > 0, fires) << lead;
    EXPECT_FALSE(cannon->IsInAttackSequence()) << lead;
  }
}

// The targets follow the road into a tunnel, where attacks aren't allowed.
TEST(Tanks, RocketsThatFindNoTargetLeaveTheTurnToOthers) {
  for (int seed = 0;; ++seed) {
    ASSERT_LT(seed, 12) << "no tank with rockets";
    Reset();
    Random::Seed(seed);
    Chase chase;
    chase.level->trackManager = chase.level->object->Add<TrackManager>();
    const Ref<DriftCar> tank = chase.AddRival("tdMissileTreaded", {0, 0, 60});
    const Ref<TankRocketAttackController> rockets = tank->object->Get<TankRocketAttackController>(Scope::Descendants);
    if (!rockets) continue;
    GameEvents::BroadcastStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
    for (int i = 0; i < 100 && !rockets->TargetCount(); ++i) chase.Drive(.1f, tank);
    ASSERT_GT(rockets->TargetCount(), 0);
    const Ref<TrackPiece> tunnel = SceneObject::Create("tunnel", chase.level->object)->Add<TrackPiece>();
    tunnel->object->Add<Gameplay::FormationAttackExclusionVolume>()->m_Bounds = Bounds::Between(Vector3(-9999), Vector3(9999));
    chase.level->trackManager->TrackPieceAdded(tunnel);
    chase.Drive(3, tank);
    EXPECT_EQ(chase.shots, 0);
    tunnel->object->Destroy();
    chase.Drive(8, tank);
    EXPECT_GT(chase.shots, 0);
    return;
  }
}

TEST(Turrets, FireByTurnsBeforeThePlayerIsPastThem) {
  Chase chase;
  chase.pace = 85;
  const Ref<SceneObject> battery =
      Resources::Load<SceneObject>("Track/turrets/trackPiece_SI_MTN_straight_A")->Copy(chase.level->object);
  battery->Transform()->SetPosition({0, 0, 150});
  const Ref<TurretAttackController> attack = battery->Get<TurretAttackController>(Scope::Descendants);
  const Ref<DriftCar> rival = chase.AddRival("gtx", {0, 0, 2000}, {.isTarget = false});
  battery->Get<TurretGroupController>(Scope::Descendants)->AtTriggerEnter(rival->object->Get<Collider>(Scope::Descendants));
  EXPECT_FALSE(attack->IsInAttackPhase()) << "the tanks attack before the player arrives";
  chase.Drive(1);
  EXPECT_FALSE(attack->IsInAttackPhase());
  const float health = chase.player->Health();
  const Ref<Transform> gun = battery->Get<TurretGroupController>(Scope::Descendants)->m_Units.back()->m_GunTransform;
  const Quaternion atRest = gun->Rotation();
  for (int i = 0; i < 200 && !attack->IsInAttackPhase(); ++i) chase.Drive(.02f);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  EXPECT_TRUE(attack->IsInAttackPhase()) << "the pause ended the attack";
  for (int i = 0; i < 200 && attack->IsInAttackPhase(); ++i) chase.Drive(.02f);
  EXPECT_LT(PositionOf(*chase.player).z, PositionOf(*battery->Get<TurretGroupController>(Scope::Descendants)->m_Units.back()).z);
  EXPECT_GE(chase.shots, 2);
  EXPECT_TRUE(chase.isHeardFiring);
  EXPECT_GT(Angle(gun->Rotation(), atRest), 15) << "the cannon doesn't turn towards its target";
  chase.Drive(2);
  EXPECT_LT(chase.player->Health(), health);
}

// Restarts during an attack, with a missile in the air and a countdown above the tank.
TEST(Tanks, ARestartLeavesOneConvoyAndNothingInTheAir) {
  WholeRace whole({.rivals = 3});
  DGameMode mode;
  whole.rules.gameMode = &mode;
  whole.rules.raceMode = DRace::eRaceMode::Takedown;
  whole.rules.level = "track_SI_MTN_mountainEndless";
  whole.rules.requiredTakedowns = 3;
  whole.rules.requiredPlacement = 0;
  whole.rules.timeLimit = 90;
  whole.rules.opponents = {"SI_TDSeparatists_Tank"};
  whole.rules.SetupOpponents();
  whole.Start();
  const auto isAttacking = [] { return TankGroupController::Instance()->AttackingTurret(); };
  for (int i = 0; i < 900 && !isAttacking(); ++i) world::Frames(1, 1 / 60.);
  EXPECT_TRUE(isAttacking());
  world::Play(2);
  whole.race->Reset();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::running, 20));
  EXPECT_EQ(SceneObject::AllInScenes<TankTurretBase>().size(), 3u);
  EXPECT_TRUE(SceneObject::AllInScenes<BlackHawkMissile>().empty());
  EXPECT_LE(SceneObject::AllInScenes<UI::TankCannonTurretWarning>().size(), 3u);
  EXPECT_FALSE(isAttacking());
  for (int i = 0; i < 900 && !isAttacking(); ++i) world::Frames(1, 1 / 60.);
  EXPECT_TRUE(isAttacking());  // the new convoy attacks, too
}
