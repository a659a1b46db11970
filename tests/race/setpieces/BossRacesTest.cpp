// Races with a boss or with attacks: who wins and loses them, and whether an attack leaves anything behind when the race is
// restarted, lost or left.
#include "game/race/effects/Explosion.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/FormationAttackProjectile.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/SheetRace.h"
#include "tests/race/setpieces/ActiveCount.h"

using namespace engine;
using namespace KovraEngine;

namespace {

// Returns the number of projectiles, missiles and rocks that are moving towards the player.
int DangerCount() {
  return ActiveCount<Gameplay::FormationAttackProjectile>() + ActiveCount<BlackHawkMissileOld>() +
      int(std::ranges::count_if(SceneObject::AllInScenes<AvalancheRock>(), [](const auto& rock) { return rock->IsTravelling(); }));
}

struct BossRace {
  const char* id;
  const char* car = "Car=gtx";  // a car that players have at this stage
  int carLevel = 5;
  bool isEasy = false;  // careless players always win, too
};
void PrintTo(const BossRace& race, std::ostream* to) { *to << race.id; }

// Returns whether a simulated player with keys wins the race. An endless takedown race counts as won once its boss is taken down.
bool DoesWin(const BossRace& boss, Skill skill, int seed) {
  constexpr float frame = 1 / 60.f, maxTime = 240;  // s
  Reset();
  Random::Seed(uint64_t(seed));
  SheetRace whole(SheetRace::Named(boss.id));
  whole.car = boss.car;
  whole.carLevel = boss.carLevel;
  whole.difficulty = .1f;
  whole.FitRivalsToCar();
  whole.race->useAIPlayer = false;
  EXPECT_TRUE(whole.StartAndWait(seed));
  SimulatedPlayer person(SteeringMethod::Keys, frame, skill);
  const Subscription respawnSubscription = whole.Player().DidRespawn.Add([&](Vector3) { person.ReleaseControls(); });

  const bool isEndless = whole.row.IsModeEndlessTakedown();
  const auto hasDefeatedBoss = [&] {
    return isEndless && whole.race->TakedownEventManager()->Scores()->GetTargetScoreData(TakedownTargetType::Boss).TotalCount > 0;
  };
  const auto isOver = [&] {
    const ENGINESTATE state = whole.race->EngineState();
    return state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel || hasDefeatedBoss();
  };
  for (float time = 0; time < maxTime && !isOver(); time += frame) {
    if (whole.race->EngineState() == ENGINESTATE::playerDied) whole.race->RaceExtenderReject();
    if (whole.race->EngineState() == ENGINESTATE::running) person.Drive(whole.Player());
    world::Frames(1, frame);
  }
  return isEndless ? hasDefeatedBoss() : whole.race->EngineState() == ENGINESTATE::wonLevel;
}

}  // namespace

struct BossRaces : testing::TestWithParam<BossRace> {
  SheetRace whole{SheetRace::Named(GetParam().id)};
  bool PlayUntilAttacked() {
    constexpr float maxTime = 180;  // s; after a crash the boss may be far ahead
    TakeDownOtherTargets();
    const auto isAttacked = [&] {
      if (whole.row.IsModeAnyTakedown()) HuntTargets(whole);
      return DangerCount() > 0;
    };
    return whole.PlayUntil(isAttacked, maxTime);
  }
  // Leaves the boss as the last target.
  void TakeDownOtherTargets() {
    for (const auto& boss : SceneObject::AllInScenes<TruckBossController>())
      if (boss->Car())
        for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
          if (rival && rival != boss->Car() && !rival->IsDead()) rival->TakenDown();
  }
  void ExpectNoAttack() {
    EXPECT_EQ(DangerCount(), 0);
    EXPECT_EQ(ActiveCount<Gameplay::FormationAttackTargetMarker>(), 0);
  }
  void ExpectNoEffects() {
    EXPECT_EQ(ActiveCount<Explosion>(), 0);
    EXPECT_EQ(Clock::scale, 1);
  }
};

TEST_P(BossRaces, LeaveNoAttackBehind) {
  whole.row.requiredTakedowns *= 4;  // otherwise the race would be won before the tanks fire
  ASSERT_TRUE(whole.StartAndWait());
  ASSERT_TRUE(PlayUntilAttacked());
  whole.race->Reset();
  ASSERT_TRUE(whole.WaitUntilRunning());
  {
    SCOPED_TRACE("after a restart");
    ExpectNoAttack();
    ExpectNoEffects();
    EXPECT_FALSE(whole.race->CurrentScriptedSequence());
  }

  ASSERT_TRUE(PlayUntilAttacked());
  whole.Player().Crash();
  world::Play(3);  // rocks that are already rolling come to rest
  whole.race->RaceExtenderReject();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::suspended, 20));
  {
    SCOPED_TRACE("after a defeat");
    ExpectNoAttack();
  }

  whole.race->Reset();
  ASSERT_TRUE(whole.WaitUntilRunning());
  ASSERT_TRUE(PlayUntilAttacked());
  RaceLoader::UnloadGameEngine();
  world::Frames(2);
  SCOPED_TRACE("after leaving the race");
  ExpectNoAttack();
  ExpectNoEffects();
}

// A practised player wins within 20 tries, but a clumsy one doesn't always win. Practised players usually need one or two tries; of
// endless takedown races, they win only one in three.
struct BossRaceOutcomes : testing::TestWithParam<BossRace> {};
TEST_P(BossRaceOutcomes, DependOnTheDriver) {
  constexpr int practisedTries = 20, clumsyTries = 80;  // a clumsy player loses the easiest race once in 15 tries
  const auto hasOutcome = [](bool isVictory, Skill skill, int tries) {
    for (int seed = 1; seed <= tries; ++seed)
      if (DoesWin(GetParam(), skill, seed) == isVictory) return true;
    return false;
  };
  EXPECT_TRUE(hasOutcome(true, practised, practisedTries)) << "a practised player never wins";
  if (GetParam().isEasy) return;
  EXPECT_TRUE(hasOutcome(false, clumsy, clumsyTries)) << "a clumsy player always wins";
}

static const BossRace races[] = {
    {.id = "Campaign_Chapter02_Mission07", .car = "Car=daytona2017", .isEasy = true},
    {.id = "Campaign_Chapter03_Mission07", .car = "Car=hakosuka", .carLevel = 3},
    {.id = "Campaign_Chapter09_Mission07"},
    {.id = "Boss_ChopperEscape_03"},
    {.id = "Training_VsWrenna", .isEasy = true},
    {.id = "Random_Chapter01_Mission11", .isEasy = true},
    {.id = "HeroEscort_Round_01_Race01", .car = "Car=escort", .carLevel = 0},
    {.id = "HeroEscort_Round_02_Race05", .car = "Car=escort", .carLevel = 1},
    {.id = "HeroEscort_Round_02_Race10", .car = "Car=escort", .carLevel = 1, .isEasy = true},
    {.id = "HeroEscort_Round_04_Race06", .car = "Car=escort", .carLevel = 3},
    {.id = "HeroEscort_Round_05_Race08", .car = "Car=escort", .carLevel = 4},
    {.id = "HeroEscort_Round_05_Race09", .car = "Car=escort", .carLevel = 4},
    {.id = "HeroEscort_Round_05_Race16", .car = "Car=escort", .carLevel = 4},
};
INSTANTIATE_TEST_SUITE_P(OfTheSheets, BossRaces, testing::ValuesIn(races));
INSTANTIATE_TEST_SUITE_P(OfTheSheets, BossRaceOutcomes, testing::ValuesIn(races));

// Endless takedown races.
INSTANTIATE_TEST_SUITE_P(Endless, BossRaces, testing::Values(BossRace{.id = "VorlanEasy_Race03"}));
INSTANTIATE_TEST_SUITE_P(Endless, BossRaceOutcomes, testing::Values(BossRace{.id = "Daily_Takedown_Race01", .carLevel = 8}));
