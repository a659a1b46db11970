// The races with a boss or another danger: won and lost, begun again and left in the middle of an attack.
#include "race/effects/Explosion.h"
#include "race/session/RaceLoader.h"
#include "race/setpieces/Avalanche.h"
#include "race/setpieces/BlackHawkOld.h"
#include "race/setpieces/FormationAttackProjectile.h"
#include "race/setpieces/FormationAttackTargetMarker.h"
#include "tests/race/SheetRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {

template <class T> int Active() { return int(std::ranges::count_if(SceneObject::AllInScenes<T>(), [](const Ref<T>& each) { return each->object->IsActive(); })); }

// What is on its way to the player.
int Dangers() {
  return Active<Gameplay::FormationAttackProjectile>() + Active<BlackHawkMissileOld>() +
         int(std::ranges::count_if(SceneObject::AllInScenes<AvalancheRock>(), [](const auto& rock) { return rock->IsTravelling(); }));
}

// Where on the road no ring lies ahead, -1 to 1.
float Safest() {
  const DriftCar& player = *GameEngine::PlayerCar();
  const float reach = 20 + Magnitude(player.Handling()->velocity()) * 1.6f;            // m
  std::array<float, 9> risk{};
  for (const auto& marker : SceneObject::AllInScenes<Gameplay::FormationAttackTargetMarker>()) {
    const Vector3 place = PlaceOf(*marker);
    const float distance = Distance(place, PlaceOf(player));
    AISteering::AheadPointData ahead;
    if (!marker->object->IsActive() || distance > reach || Dot(place - PlaceOf(player), player.GetPlanarTrackForward()) < 0) continue;
    if (!player.Navigator()->TryFindPointAheadOnSteeringPath(distance, ahead)) continue;
    const float aside = Dot(place - ahead.Position, Cross(Vector3Up, ahead.Forward));
    for (size_t i = 0; i < risk.size(); ++i) risk[i] += std::max(marker->DamageRadius + 2.5f - std::abs(aside - (float(i) - 4) * 1.5f), 0.f) / (10 + distance);
  }
  size_t best = 4;
  for (size_t i : {3, 5, 2, 6, 1, 7, 0, 8}) if (risk[i] < risk[best] - .001f) best = i;
  return (float(best) - 4) / 4;
}

struct BossRace { const char* id; };
void PrintTo(const BossRace& race, std::ostream* to) { *to << race.id; }

}  // namespace

struct BossRaces : testing::TestWithParam<BossRace> {
  SheetRace whole{SheetRace::Named(GetParam().id)};
  bool PlayUntilAttacked(float limit = 60) {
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
  ASSERT_TRUE(whole.StartToRun());
  ASSERT_TRUE(PlayUntilAttacked());
  whole.race->Reset();
  ASSERT_TRUE(whole.Runs());
  {
    SCOPED_TRACE("begun again");
    ExpectNothingLeftOver();
    EXPECT_FALSE(whole.race->CurrentScriptedSequence());
    ASSERT_TRUE(PlayUntilAttacked());
  }
  whole.Player().Crash();
  world::Play(1);
  whole.race->RaceExtenderReject();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::suspended, 20));
  {
    SCOPED_TRACE("lost");
    EXPECT_EQ(Dangers(), 0);
    EXPECT_EQ(Active<Gameplay::FormationAttackTargetMarker>(), 0);
  }
  whole.race->Reset();
  ASSERT_TRUE(whole.Runs());
  ASSERT_TRUE(PlayUntilAttacked());
  RaceLoader::UnloadGameEngine();
  world::Frames(2);
  SCOPED_TRACE("left");
  ExpectNothingLeftOver();
}

// With and without an eye for the rings on the road.
TEST_P(BossRaces, DISABLED_CanBeWonByWhoDodges) {
  for (bool dodges : {false, true}) {
    if (dodges) Reset(), new (&whole) SheetRace(SheetRace::Named(GetParam().id));
    ASSERT_TRUE(whole.StartToRun());
    int hits = 0;
    float before = whole.Player().Health();
    for (float time = 0; time < 200 && whole.race->EngineState() == ENGINESTATE::running; time += 1 / 60.f) {
      if (dodges) whole.Player().Navigator()->lateralOffset = Safest();
      Step();
      hits += whole.Player().Health() < before - 5;
      before = whole.Player().Health();
    }
    std::cout << GetParam().id << (dodges ? "\tdodges\t" : "\tdrives on\t") << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << whole.race->TimeElapsed() << " s\t"
              << whole.Player().TrackProgress() << " m\thits " << hits << "\thealth " << whole.Player().HealthP() << std::endl;
  }
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, BossRaces, testing::Values(
    BossRace{"Campaign_Chapter02_Mission07"}, BossRace{"Training_VsWrenna"}, BossRace{"Campaign_Chapter03_Mission07"}, BossRace{"HeroEscort_Round_02_Race05"},
    BossRace{"HeroEscort_Round_02_Race10"}, BossRace{"VorlanEasy_Race03"}, BossRace{"HeroEscort_Round_04_Race06"}, BossRace{"HeroEscort_Round_05_Race16"},
    BossRace{"HeroEscort_Round_05_Race08"}, BossRace{"Boss_ChopperEscape_03"}, BossRace{"Random_Chapter01_Mission11"}));
