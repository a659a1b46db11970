// Attacks by gunships, tanks, turrets and rocks always leave a safe lane, and they end with the race.
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/FormationAttackController.h"
#include "game/race/setpieces/PhysicsCache.h"
#include "tests/race/RaceBench.h"
#include "tests/race/SheetRace.h"
#include "tests/race/setpieces/ActiveCount.h"
#include "tests/race/setpieces/RestingRocks.h"

using namespace engine;
using namespace KovraEngine;

// ---- safe lanes

static constexpr float minLaneWidth = 3;  // m

// Returns the width in m of the widest part of the road on which a car isn't hit. targets: m to the right of the road's middle.
// radius: distance in m from a target within which cars are damaged
static float WidestSafeLane(std::vector<float> targets, float radius) {
  constexpr float maxCarOffset = 6.5f;  // m; farthest position of a car from the middle of the road
  constexpr float carReach = 1.5f;      // m; half of a car's width, with some margin
  std::ranges::sort(targets);
  float widestLane = 0;
  float laneStart = -maxCarOffset;
  for (const float target : targets) {
    const float laneEnd = std::min(target - radius - carReach, maxCarOffset);
    widestLane = std::max(widestLane, laneEnd - laneStart);
    laneStart = std::max(laneStart, target + radius + carReach);
  }
  return std::max(widestLane, maxCarOffset - laneStart);
}

// Returns the positions of a formation's targets, in m to the right of the road's middle.
static std::vector<float> TargetsOf(const Gameplay::FormationAttackFormation& formation) {
  constexpr float roadWidth = 16;  // m
  std::vector<float> targets;
  for (const std::vector<float>& row : formation.Rows)
    for (const float share : row) targets.push_back((share - .5f) * roadWidth);
  return targets;
}

static void ExpectSafeLane(const Gameplay::FormationAttackSequences& attacks, float radius) {
  ASSERT_FALSE(attacks.empty());
  for (const auto& attack : attacks)
    for (const auto& formation : attack->Formations)
      EXPECT_GT(WidestSafeLane(TargetsOf(formation), radius), minLaneWidth) << testing::PrintToString(formation.Rows);
}

TEST(Attacks, OfTheGunshipLeaveASafeLane) {
  const Ref<BlackHawkSpawner> gunship =
      Resources::Load<SceneObject>("Tracks/track_LA_RVR_airStrike")->Get<BlackHawkSpawner>(Scope::Descendants);
  ASSERT_TRUE(gunship);
  for (const auto& attacks : gunship->m_DifficultySequence->Difficulties) ExpectSafeLane(attacks, gunship->m_DamageRadius);
}

TEST(Attacks, OfTurretsAndTanksLeaveASafeLane) {
  for (const char* path : {"Track/turrets/trackPiece_SI_MTN_straight_A", "Vehicle/Prefab/tdMissileTreaded"}) {
    const Ref<Gameplay::FormationAttackController> attacker =
        Resources::Load<SceneObject>(path)->Get<Gameplay::FormationAttackController>(Scope::Descendants);
    ASSERT_TRUE(attacker) << path;
    ExpectSafeLane(attacker->AttackSequences, attacker->m_ProjectileData.DamageRadius);
  }
}

// Avalanche.LeavesOneSideOfTheRoadFree tests that this lane is on one side, where players expect it.
TEST(Attacks, RollingRocksLeaveASafeLane) {
  constexpr float rockRadius = 2;  // m
  for (const char* shape : {"straight_A", "straight_B", "dip_A", "crest_A"}) {
    const std::vector<float> rocks = RestingRocks(std::string("trackPiece_SI_MTN_") + shape);
    ASSERT_FALSE(rocks.empty()) << shape;
    EXPECT_GT(WidestSafeLane(rocks, rockRadius), minLaneWidth) << shape << " " << testing::PrintToString(rocks);
  }
}

// ---- targets

TEST(Attacks, AimAtTheRoadOnWhichThePlayerDrives) {
  constexpr float bridgeHeight = 6;  // m above the other road, which is at height 0
  constexpr float carHeight = .5f;   // m
  RaceBench bench;
  bench.AddSurface(Layers::EngineGround, {-50, bridgeHeight, -50}, {100, 0, 0}, {0, 0, 100});
  for (const float roadHeight : {0.f, bridgeHeight})
    EXPECT_NEAR(FindNearestGround({0, roadHeight + carHeight, 0}, /*rayLength=*/100).point.y, roadHeight, .01f);
}

// ---- the end of the race

namespace {
// A race with the helicopter that is just for show. Its missiles cause no damage, but they have a scene of their own.
struct PursuitRace : SheetRace {
  PursuitRace() : SheetRace(Named("Random_Chapter01_Mission26")) {}
  // Returns false if no missile appears within this many s.
  bool WaitForMissile(float timeLimit) const {
    return PlayUntil([] { return ActiveCount<BlackHawkMissileOld>() > 0; }, timeLimit);
  }
};
}  // namespace

TEST(Attacks, MissilesOfThePursuitFly) {
  PursuitRace pursuit;
  ASSERT_TRUE(pursuit.StartAndWait());
  ASSERT_TRUE(pursuit.WaitForMissile(/*timeLimit=*/40));
  const Ref<BlackHawkMissileOld> missile = SceneObject::FindInScenes<BlackHawkMissileOld>();
  const Vector3 start = PositionOf(*missile);
  world::Play(.2);
  EXPECT_GT(Distance(PositionOf(*missile), start), 5);
}

// A missile launched after the finish would replace the camera sequence of the finish with its own, and no other would follow.
TEST(Attacks, EndWithTheRace) {
  constexpr float filmDuration = 25;  // s; longer than all shots of the finish
  PursuitRace pursuit;
  ASSERT_TRUE(pursuit.StartAndWait());
  ASSERT_TRUE(pursuit.WaitForMissile(/*timeLimit=*/40));
  world::Play(3.2);  // waits until the missile has hit the ground

  pursuit.race->SetEngineState(ENGINESTATE::wonLevel);
  EXPECT_FALSE(pursuit.WaitForMissile(filmDuration));
  ASSERT_TRUE(pursuit.race->CurrentScriptedSequence());
  // These shots are shown behind the results; see EndShots.cpp.
  EXPECT_THAT(pursuit.race->CurrentScriptedSequence()->object->name, testing::StartsWith("Rest")) << "the results have no shot";
}
