#include "game/profile/UserProgressData.h"
#include "game/race/track/Triggers.h"
#include "tests/race/WholeRace.h"

using namespace engine;

// Salutes are fireworks over the road, see content/tracks/Salutes.h.
TEST(Salutes, ComeAtFixedTimesInVersusRaces) {
  for (bool isVersus : {true, false}) {
    SCOPED_TRACE(isVersus);
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.StoryID = "A";
    Storage::User().ProgressData().eGameMode = isVersus ? eGameMode::Versus : eGameMode::Mission;
    whole.Start();
    const auto salutes = whole.race->Level()->object->All<TriggerAheadOfPlayer>(Scope::Descendants);
    const auto countLaunched = [&] {
      return std::ranges::count_if(
          salutes, [](const auto& each) { return each->object->Transform()->LocalPosition() != Vector3Zero; });
    };
    world::Play(.5);
    EXPECT_EQ(countLaunched(), 0);
    world::Play(isVersus ? 2 : 5);  // by now, the start is behind the car
    EXPECT_EQ(countLaunched(), 1);
    world::Play(isVersus ? 26 : 15);
    if (isVersus) EXPECT_GE(countLaunched(), 3);
    else EXPECT_EQ(countLaunched(), 1);
  }
}
