// Races with a boss or with attacks: who wins and loses them, and whether an attack leaves anything behind when the race is
// restarted, lost or left.
#include <ranges>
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

// Returns the number of projectiles, missiles and rocks that are moving towards the player, including harmless missiles, which have
// to disappear like all others.
int DangerCount() {
  return ActiveCount<Gameplay::FormationAttackProjectile>() + ActiveCount<BlackHawkMissileOld>() +
      int(std::ranges::count_if(SceneObject::AllInScenes<AvalancheRock>(), [](const auto& rock) { return rock->IsTravelling(); }));
}

struct RaceCase {
  const char* id;
  const char* car = "Car=gtx";  // a car that players have at this stage
  int carLevel = 5;
  bool isEasy = false;  // even a clumsy player always wins, so only the victory is tested
};
void PrintTo(const RaceCase& race, std::ostream* to) { *to << race.id; }

// Returns whether a simulated player with keys wins the race. An endless takedown race counts as won once its boss is taken down.
bool DoesWin(const RaceCase& raceCase, Skill skill, int seed) {
  constexpr float maxTime = 240;  // s
  Reset();
  SheetRace whole(SheetRace::Named(raceCase.id));
  whole.car = raceCase.car;
  whole.carLevel = raceCase.carLevel;
  EXPECT_TRUE(whole.StartForSimulatedPlayer(seed));

  const auto endOnceBossIsDefeated = [&] {
    if (!whole.row.IsModeEndlessTakedown()) return;
    const auto scores = whole.race->TakedownEventManager()->Scores();
    const bool isBossDefeated = scores->GetTargetScoreData(TakedownTargetType::Boss).TotalCount > 0;
    if (isBossDefeated) whole.race->SetEngineState(ENGINESTATE::wonLevel);
  };
  DriveToTheEnd(whole, skill, maxTime, endOnceBossIsDefeated);
  return whole.race->EngineState() == ENGINESTATE::wonLevel;
}

}  // namespace

struct BossRaces : testing::TestWithParam<RaceCase> {
  SheetRace whole{SheetRace::Named(GetParam().id)};

  bool StartAndPlayUntilAttacked() {
    whole.row.requiredTakedowns *= 4;  // otherwise the race would be won before the tanks fire
    return whole.StartAndWait() && PlayUntilAttacked();
  }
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
    Ref<DriftCar> bossCar;
    for (const auto& boss : SceneObject::AllInScenes<TruckBossController>())
      if (boss->Car()) bossCar = boss->Car();
    if (!bossCar) return;
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
      if (rival && rival != bossCar && !rival->IsDead()) rival->TakenDown();
  }

  static void ExpectNoAttack() {
    EXPECT_EQ(DangerCount(), 0);
    EXPECT_EQ(ActiveCount<Gameplay::FormationAttackTargetMarker>(), 0);
  }
  static void ExpectNoEffects() {
    EXPECT_EQ(ActiveCount<Explosion>(), 0);
    EXPECT_EQ(Clock::scale, 1) << "the slow motion continues";
  }
};

TEST_P(BossRaces, RestartWithoutTheOldAttack) {
  ASSERT_TRUE(StartAndPlayUntilAttacked());
  whole.race->Reset();
  ASSERT_TRUE(whole.WaitUntilRunning());
  ExpectNoAttack();
  ExpectNoEffects();
  EXPECT_FALSE(whole.race->CurrentScriptedSequence());

  EXPECT_TRUE(PlayUntilAttacked()) << "there are no new attacks";
}

TEST_P(BossRaces, EndTheirAttackAfterADefeat) {
  ASSERT_TRUE(StartAndPlayUntilAttacked());
  whole.Player().Crash();
  world::Play(3);  // rocks that are already rolling come to rest
  whole.race->RaceExtenderReject();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::suspended, 20));
  ExpectNoAttack();

  whole.race->Reset();
  EXPECT_TRUE(whole.WaitUntilRunning() && PlayUntilAttacked()) << "there are no new attacks after a restart";
}

TEST_P(BossRaces, LeaveNoAttackBehind) {
  ASSERT_TRUE(StartAndPlayUntilAttacked());
  RaceLoader::UnloadGameEngine();
  world::Frames(2);
  ExpectNoAttack();
  ExpectNoEffects();
}

// A practised player has to win within 20 tries; usually one or two are enough, in endless takedown races three. A clumsy player
// has to lose at least once.
struct BossRaceOutcomes : testing::TestWithParam<RaceCase> {};
TEST_P(BossRaceOutcomes, DependOnTheDriver) {
  constexpr int practisedTries = 20, clumsyTries = 80;  // a clumsy player loses the easiest race once in 15 tries
  const auto wins = [](Skill skill) { return [skill](int seed) { return DoesWin(GetParam(), skill, seed); }; };
  EXPECT_TRUE(std::ranges::any_of(std::views::iota(1, practisedTries + 1), wins(practised))) << "a practised player never wins";
  if (GetParam().isEasy) return;
  EXPECT_FALSE(std::ranges::all_of(std::views::iota(1, clumsyTries + 1), wins(clumsy))) << "a clumsy player always wins";
}

static const RaceCase races[] = {
    {.id = "Campaign_Chapter02_Mission07", .car = "Car=daytona2017", .isEasy = true},
    {.id = "Campaign_Chapter03_Mission07", .car = "Car=hakosuka", .carLevel = 3},
    {.id = "Campaign_Chapter09_Mission07", .isEasy = true},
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

// Endless races. The distance race with turrets can't be won, so a takedown race tests the outcome.
INSTANTIATE_TEST_SUITE_P(Endless, BossRaces, testing::Values(RaceCase{.id = "VorlanEasy_Race03"}));
INSTANTIATE_TEST_SUITE_P(Endless, BossRaceOutcomes, testing::Values(RaceCase{.id = "Daily_Takedown_Race01", .carLevel = 8}));
