// Attacks by gunships, tanks, turrets and rocks always leave a safe lane, and they end with the race.
#include "content/tracks/PieceModel.h"
#include "core/splines/SplineTraveller.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/FormationAttackController.h"
#include "tests/race/SheetRace.h"
#include "tests/race/setpieces/ActiveCount.h"

using namespace engine;
using namespace KovraEngine;

static constexpr float minLane = 3;  // m

// Returns the width in m of the widest strip of a 16 m wide road in which a car isn't hit. radius: distance in m from a target
// within which cars are damaged
static float FreeLane(const Gameplay::FormationAttackFormation& formation, float radius) {
  constexpr float halfRoadWidth = 8;    // m
  constexpr float maxCarOffset = 6.5f;  // m; farthest position of a car from the middle of the road
  constexpr float carReach = 1.5f;      // m; half of a car's width, with some margin
  constexpr float step = .1f;           // m
  const auto offsetOf = [](float target) { return (target * 2 - 1) * halfRoadWidth; };  // target: 0 to 1 across the road
  const auto isHit = [&](float carOffset) {
    for (const std::vector<float>& row : formation.Rows)
      for (const float target : row)
        if (std::abs(offsetOf(target) - carOffset) < radius + carReach) return true;
    return false;
  };
  float widestLane = 0, lane = 0;
  for (float carOffset = -maxCarOffset; carOffset <= maxCarOffset; carOffset += step) {
    lane = isHit(carOffset) ? 0 : lane + step;
    widestLane = std::max(widestLane, lane);
  }
  return widestLane;
}

static void ExpectSafeLane(const Gameplay::FormationAttackSequences& attacks, float radius) {
  ASSERT_FALSE(attacks.empty());
  for (const auto& attack : attacks)
    for (const auto& formation : attack->Formations)
      EXPECT_GT(FreeLane(formation, radius), minLane) << testing::PrintToString(formation.Rows);
}

namespace {
// A race with the helicopter that is just for show. Its missiles cause no damage, but they have a scene of their own.
struct PursuitRace : SheetRace {
  PursuitRace() : SheetRace(Named("Random_Chapter01_Mission26")) {}
  bool WaitForMissile() const {
    return PlayUntil([] { return ActiveCount<BlackHawkMissileOld>() > 0; }, 40);
  }
};
}  // namespace

TEST(Attacks, MissilesOfThePursuitFly) {
  PursuitRace pursuit;
  ASSERT_TRUE(pursuit.StartAndWait());
  ASSERT_TRUE(pursuit.WaitForMissile());
  const Ref<BlackHawkMissileOld> missile = SceneObject::FindInScenes<BlackHawkMissileOld>();
  const Vector3 start = PositionOf(*missile);
  world::Play(.2);
  EXPECT_GT(Distance(PositionOf(*missile), start), 5);
}

// A missile launched after the finish would replace the camera sequence of the finish with its own, and no other would follow.
TEST(Attacks, EndWithTheRace) {
  constexpr float filmDuration = 25;  // s
  PursuitRace pursuit;
  ASSERT_TRUE(pursuit.StartAndWait());
  ASSERT_TRUE(pursuit.WaitForMissile());
  world::Play(3.2);  // waits until the missile has hit the ground

  pursuit.race->SetEngineState(ENGINESTATE::wonLevel);
  EXPECT_FALSE(pursuit.PlayUntil([] { return ActiveCount<BlackHawkMissileOld>() > 0; }, filmDuration));
  ASSERT_TRUE(pursuit.race->CurrentScriptedSequence());
  // These shots are shown behind the results; see EndShots.cpp.
  EXPECT_THAT(pursuit.race->CurrentScriptedSequence()->object->name, testing::StartsWith("Rest")) << "the results have no shot";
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
  constexpr float roadWidth = 16, rockRadius = 2;  // m
  for (const char* shape : {"straight_A", "straight_B", "dip_A", "crest_A"}) {
    const std::string name = std::string("trackPiece_SI_MTN_") + shape;
    const content::Piece& road = content::LoadPiece(name);
    std::vector<float> ends;  // where the rocks stop, as if they were the targets of an attack: 0 to 1 across the road
    for (const auto& rock :
        Resources::Load<SceneObject>("Track/rocks/" + name)->All<AvalancheRock>(Scope::Descendants, Inactive::Include)) {
      const Vector3 end = rock->m_SolidRock->Get<Norv::Splines::SplineTraveller>()->Spline()->GetPoint(1);
      ends.push_back((end.x - road.PositionAt(end.z, 0).x) / roadWidth + .5f);
    }
    ASSERT_FALSE(ends.empty()) << name;
    EXPECT_GT(FreeLane({.Rows = {ends}}, rockRadius), minLane) << name << " " << testing::PrintToString(ends);
  }
}
