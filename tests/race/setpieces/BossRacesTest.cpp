// Races with a boss or with attacks: who wins and loses them, and whether an attack leaves anything behind when the race is
// restarted, lost or left.
#include "content/tracks/PieceTemplates.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/Explosion.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/BlackHawkOld.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/FormationAttackProjectile.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/setpieces/Runaway.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/SheetRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {

// Returns the width in m of the widest safe lane during an attack, on a road 16 m wide.
float FreeLane(const Gameplay::FormationAttackFormation& formation, float radius) {
  constexpr float half = 8, inner = 6.5f, step = .1f, carReach = 1.5f;  // m; inner: outermost position of a car
  float widest = 0, free = 0;
  for (float lane = -inner; lane <= inner; lane += step) {
    bool isHit = false;
    for (const auto& row : formation.Rows)
      for (float place : row) isHit = isHit || std::abs((place * 2 - 1) * half - lane) < radius + carReach;
    free = isHit ? 0 : free + step;
    widest = std::max(widest, free);
  }
  return widest;
}
void ExpectWayOut(const Gameplay::FormationAttackSequences& attacks, float radius) {
  ASSERT_FALSE(attacks.empty());
  for (const auto& attack : attacks)
    for (const auto& formation : attack->Formations)
      EXPECT_GT(FreeLane(formation, radius), 3) << testing::PrintToString(formation.Rows);
}

template <class T> int Active() {
  return int(std::ranges::count_if(SceneObject::AllInScenes<T>(), [](const Ref<T>& each) { return each->object->IsActive(); }));
}

// Returns the number of projectiles, missiles and rocks that are moving towards the player.
int Dangers() {
  return Active<Gameplay::FormationAttackProjectile>() + Active<BlackHawkMissileOld>() +
      int(std::ranges::count_if(SceneObject::AllInScenes<AvalancheRock>(), [](const auto& rock) { return rock->IsTravelling(); }));
}

struct BossRace {
  const char* id;
  const char* car = "Car=gtx";  // a car that players have at this stage
  int carLevel = 5;
  bool forgives = false;  // so easy or short that careless players always win, too
};
void PrintTo(const BossRace& race, std::ostream* to) { *to << race.id; }

// Returns whether a simulated player with keys wins the race. An endless takedown race counts as won once its boss is taken down.
bool DoesWin(const BossRace& boss, Skill skill, int seed) {
  Reset();
  Random::Seed(uint64_t(seed));
  SheetRace whole(SheetRace::Named(boss.id));
  whole.car = boss.car;
  whole.carLevel = boss.carLevel;
  whole.difficulty = .1f;
  whole.FitRivalsToCar();
  whole.race->useAIPlayer = false;
  EXPECT_TRUE(whole.StartAndWait(seed));
  constexpr float frame = 1 / 60.f, longest = 240;  // s
  SimulatedPlayer person(Hands::PressKeys, frame, skill);
  const Subscription respawnSubscription = whole.Player().DidRespawn.Add([&](Vector3) { person.ReleaseControls(); });
  const auto bosses = [&] {
    return whole.row.IsModeEndlessTakedown()
        ? whole.race->TakedownEventManager()->Scores()->GetTargetScoreData(TakedownTargetType::Boss).TotalCount
        : 0;
  };
  const auto goesOn = [&](ENGINESTATE state) {
    return state != ENGINESTATE::wonLevel && state != ENGINESTATE::lostLevel && !bosses();
  };
  float time = 0;
  for (; time < longest && goesOn(whole.race->EngineState()); time += frame) {
    if (whole.race->EngineState() == ENGINESTATE::playerDied) whole.race->RaceExtenderReject();
    if (whole.race->EngineState() == ENGINESTATE::running) person.Drive(whole.Player());
    world::Frames(1, frame);
  }
  return bosses() || (whole.race->EngineState() == ENGINESTATE::wonLevel && !whole.row.IsModeEndlessTakedown());
}

}  // namespace

struct BossRaces : testing::TestWithParam<BossRace> {
  SheetRace whole{SheetRace::Named(GetParam().id)};
  bool PlayUntilAttacked(float limit = 180) {  // s; after a crash the boss may be far ahead
    // The boss is the last target, so the others are taken down first.
    for (const auto& boss : SceneObject::AllInScenes<TruckBossController>())
      if (boss->Car())
        for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
          if (rival && rival != boss->Car() && !rival->IsDead()) rival->TakenDown();
    for (float time = 0; time < limit && !Dangers(); time += 1 / 60.f) Step();
    return Dangers() > 0;
  }
  void Step() {
    if (whole.row.IsModeAnyTakedown()) whole.Hunt();
    world::Frames(1, 1 / 60.);
  }
  void ExpectNothingLeftOver() {
    EXPECT_EQ(Dangers(), 0);
    EXPECT_EQ(Active<Gameplay::FormationAttackTargetMarker>(), 0);
    EXPECT_EQ(Active<Explosion>(), 0);
    EXPECT_EQ(Clock::scale, 1);
  }
};

TEST_P(BossRaces, EndAndBeginAgainWithNothingLeftOver) {
  whole.row.requiredTakedowns *= 4;  // otherwise the race would be won before the tanks fire
  ASSERT_TRUE(whole.StartAndWait());
  ASSERT_TRUE(PlayUntilAttacked());
  whole.race->Reset();
  ASSERT_TRUE(whole.WaitUntilRunning());
  {
    SCOPED_TRACE("begun again");
    ExpectNothingLeftOver();
    EXPECT_FALSE(whole.race->CurrentScriptedSequence());
    ASSERT_TRUE(PlayUntilAttacked());
  }
  whole.Player().Crash();
  world::Play(3);  // rocks that are already rolling come to rest
  whole.race->RaceExtenderReject();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::suspended, 20));
  {
    SCOPED_TRACE("lost");
    EXPECT_EQ(Dangers(), 0);
    EXPECT_EQ(Active<Gameplay::FormationAttackTargetMarker>(), 0);
  }
  whole.race->Reset();
  ASSERT_TRUE(whole.WaitUntilRunning());
  ASSERT_TRUE(PlayUntilAttacked());
  RaceLoader::UnloadGameEngine();
  world::Frames(2);
  SCOPED_TRACE("left");
  ExpectNothingLeftOver();
}

// A practised player wins within 20 tries, but a clumsy one doesn't always win. Practised players usually need one or two tries; of
// endless takedown races, they win only one in three.
struct BossRaceOutcomes : testing::TestWithParam<BossRace> {};
TEST_P(BossRaceOutcomes, DependOnWhoDrives) {
  constexpr int tries = 20, more = 80;  // the easiest race is lost once in 15 tries
  const auto driveUntil = [](bool isWon, Skill skill, int most) {
    int seed = 1;
    while (seed <= most && DoesWin(GetParam(), skill, seed) != isWon) ++seed;
    return seed;
  };
  EXPECT_LE(driveUntil(true, practised, tries), tries);
  if (GetParam().forgives) return;
  EXPECT_LE(driveUntil(false, clumsy, more), more);
}

// A missile launched after the finish would replace the camera sequence of the finish with its own, and no other would follow.
TEST(Attacks, EndWithTheRace) {
  SheetRace whole(SheetRace::Named("Random_Chapter01_Mission26"));
  ASSERT_TRUE(whole.StartAndWait());
  float time = 0;
  for (; time < 40 && !Active<BlackHawkMissileOld>(); time += 1 / 60.f) world::Frames(1, 1 / 60.);
  ASSERT_TRUE(Active<BlackHawkMissileOld>());
  const Ref<BlackHawkMissileOld> missile = SceneObject::FindInScenes<BlackHawkMissileOld>();
  const Vector3 from = PositionOf(*missile);
  world::Play(.2);
  EXPECT_GT(Distance(PositionOf(*missile), from), 5);
  world::Play(3);  // the missile hits the ground
  whole.race->SetEngineState(ENGINESTATE::wonLevel);
  for (time = 0; time < 25; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    ASSERT_FALSE(Active<BlackHawkMissileOld>()) << time;
  }
  ASSERT_TRUE(whole.race->CurrentScriptedSequence());
  EXPECT_THAT(whole.race->CurrentScriptedSequence()->object->name, testing::StartsWith("Rest"));
}

TEST(Attacks, LeaveAWayOut) {
  const Ref<BlackHawkSpawner> gunship =
      Resources::Load<SceneObject>("Tracks/track_LA_RVR_airStrike")->Get<BlackHawkSpawner>(Scope::Descendants);
  ASSERT_TRUE(gunship);
  for (const auto& attacks : gunship->m_DifficultySequence->Difficulties) ExpectWayOut(attacks, gunship->m_DamageRadius);
  for (const char* path : {"Track/turrets/trackPiece_SI_MTN_straight_A", "Vehicle/Prefab/tdMissileTreaded"}) {
    const Ref<Gameplay::FormationAttackController> attacker =
        Resources::Load<SceneObject>(path)->Get<Gameplay::FormationAttackController>(Scope::Descendants);
    ASSERT_TRUE(attacker) << path;
    ExpectWayOut(attacker->AttackSequences, attacker->m_ProjectileData.DamageRadius);
  }
  for (const char* piece : {"straight_A", "straight_B", "dip_A", "crest_A"}) {
    const Ref<SceneObject> slope = Resources::Load<SceneObject>(std::string("Track/rocks/trackPiece_SI_MTN_") + piece);
    Gameplay::FormationAttackFormation rocks{{{}}};
    const content::Piece& road = content::ModelOf(std::string("trackPiece_SI_MTN_") + piece);
    for (const auto& rock : slope->All<AvalancheRock>(Scope::Descendants, Inactive::Include)) {
      const Vector3 end = rock->m_SolidRock->Get<Norv::Splines::SplineTraveller>()->Spline()->GetPoint(1);
      rocks.Rows[0].push_back((end.x - road.PositionAt(end.z, 0).x) / 16 + .5f);
    }
    ASSERT_FALSE(rocks.Rows[0].empty()) << piece;
    EXPECT_GT(FreeLane(rocks, 2), 3) << piece << testing::PrintToString(rocks.Rows);
  }
}

static const BossRace races[] = {{.id = "Campaign_Chapter02_Mission07", .car = "Car=daytona2017", .forgives = true},
    {"Campaign_Chapter03_Mission07", "Car=hakosuka", 3}, {"HeroEscort_Round_02_Race10", "Car=escort", 1, true},
    {"Boss_ChopperEscape_03"}, {.id = "Training_VsWrenna", .forgives = true}, {"HeroEscort_Round_02_Race05", "Car=escort", 1},
    {"HeroEscort_Round_04_Race06", "Car=escort", 3}, {"HeroEscort_Round_05_Race16", "Car=escort", 4},
    {"HeroEscort_Round_05_Race08", "Car=escort", 4}, {.id = "Random_Chapter01_Mission11", .forgives = true},
    {"HeroEscort_Round_01_Race01", "Car=escort", 0}, {"HeroEscort_Round_05_Race09", "Car=escort", 4},
    {"Campaign_Chapter09_Mission07"}};
INSTANTIATE_TEST_SUITE_P(OfTheSheets, BossRaces, testing::ValuesIn(races));
INSTANTIATE_TEST_SUITE_P(WithoutEnd, BossRaces, testing::Values(BossRace{"VorlanEasy_Race03"}));
INSTANTIATE_TEST_SUITE_P(OfTheSheets, BossRaceOutcomes, testing::ValuesIn(races));
// An endless takedown race.
INSTANTIATE_TEST_SUITE_P(WithoutEnd, BossRaceOutcomes, testing::Values(BossRace{"Daily_Takedown_Race01", "Car=gtx", 8}));

TEST(Missile, DrivesAheadAndIsCaughtAtTheFinish) {
  for (const auto& [car, level] : {std::pair("Car=gtx", 5), {"Car=vexlander", 19}}) {  // the second is the fastest car
    SCOPED_TRACE(car);
    Reset();
    SheetRace whole(SheetRace::Named("HeroEscort_Round_05_Race02"));
    whole.car = car;
    whole.carLevel = level;
    whole.playerPI = whole.PIOfCar();
    ASSERT_TRUE(whole.StartAndWait());
    const auto position = [] { return PositionOf(*SceneObject::AllInScenes<Runaway>().front()); };
    const auto lead = [&] { return Dot(position() - PositionOf(whole.Player()), whole.Player().GetPlanarTrackForward()); };
    float nearest = Infinity, farthest = 0, deepest = 0, height = position().y;  // m; deepest: largest drop within a frame
    DriveToTheEnd(whole, std::nullopt, 120, [&] {
      nearest = std::min(nearest, lead());
      farthest = std::max(farthest, lead());
      deepest = std::max(deepest, height - position().y);
      height = position().y;
    });
    ASSERT_EQ(whole.race->EngineState(), ENGINESTATE::wonLevel);
    EXPECT_GT(nearest, 8);
    EXPECT_LT(farthest, 90);
    EXPECT_LT(deepest, .4f) << "the truck drops suddenly";
    world::Play(6);
    EXPECT_LT(lead(), 0);
    EXPECT_TRUE(Physics::OverlapSphere(position() + Vector3(0, 1.5f, 3), 1.5f, LayerMasks::EngineCivilian).empty())
        << "the truck overlaps another lorry";
    whole.race->Reset();  // the race is driven again
    ASSERT_TRUE(whole.WaitUntilRunning());
    world::Play(2);
    EXPECT_GT(lead(), 8);
    EXPECT_LT(lead(), 90);
  }

  Reset();
  SheetRace another(SheetRace::Named("HeroEscort_Round_01_Race06"));  // another race on the same road
  ASSERT_TRUE(another.StartAndWait());
  EXPECT_EQ(Active<Runaway>(), 0);
}
