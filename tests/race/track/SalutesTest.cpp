// Salutes are fireworks over the road, see content/tracks/Salutes.h.
#include "game/profile/UserProgressData.h"
#include "game/race/track/Triggers.h"
#include "tests/race/WholeRace.h"

using namespace engine;

namespace {
struct SaluteRace : WholeRace {
  std::vector<Ref<TriggerAheadOfPlayer>> salutes;

  explicit SaluteRace(eGameMode mode) : WholeRace({.rivals = 0}) {
    Storage::User().ProgressData().eGameMode = mode;
    rules.StoryID = "A";  // any story will do; without one, the event that triggers the salute at the start is switched off
    Start();
    salutes = race->Level()->object->All<TriggerAheadOfPlayer>(Scope::Descendants);
  }
  // A salute is moved ahead of the player when it is launched.
  static bool IsLaunched(const Ref<TriggerAheadOfPlayer>& salute) {
    return salute->object->Transform()->LocalPosition() != Vector3Zero;
  }
  long CountLaunched() const { return std::ranges::count_if(salutes, IsLaunched); }
};
}  // namespace

// The salutes come after 1.5, 14 and 27 s, see content/tracks/Salutes.cpp.
TEST(Salutes, ComeAtFixedTimesInVersusRaces) {
  const SaluteRace race(eGameMode::Versus);
  world::Play(.5);
  EXPECT_EQ(race.CountLaunched(), 0);
  world::Play(2);
  ASSERT_EQ(race.CountLaunched(), 1);
  EXPECT_LT((*std::ranges::find_if(race.salutes, SaluteRace::IsLaunched))->m_LeadDistance, 150) << "the first one is nearer";
  world::Play(26);
  EXPECT_GE(race.CountLaunched(), 3);
}

TEST(Salutes, ComeOnceAfterTheStartInOtherRaces) {
  const SaluteRace race(eGameMode::Mission);
  world::Play(.5);
  EXPECT_EQ(race.CountLaunched(), 0);
  world::Play(5);  // by now, the start is behind the car
  EXPECT_EQ(race.CountLaunched(), 1);
  world::Play(15);
  EXPECT_EQ(race.CountLaunched(), 1);
}
