// The style of a takedown, such as from the side or in the air, which decides how much it is worth.
#include <gmock/gmock.h>
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;
using testing::ElementsAre;

static std::vector<std::string> StylesOf(const TakedownEvent& takedown) {
  std::vector<std::string> ids;
  for (const TakedownStyleData& style : takedown.TakedownStyles) ids.push_back(style.Type->id);
  return ids;
}

TEST(TakedownStyle, DependsOnThePositionsOfTheCars) {
  const struct {
    const char* style;
    Vector3 player;          // m from the target, which faces along z
    float playerYaw = 0;     // degrees to the right
    float height = 0;        // m above the road, for both cars
    float timeSinceHit = 0;  // s
  } cases[] = {
      {.style = "rear", .player = {0, 0, -4.5f}},
      {.style = "side", .player = {2.3f, 0, .5f}},
      {.style = "tbone", .player = {-3.2f, 0, 0}, .playerYaw = 90},
      {.style = "dfa", .player = {0, 2, 0}},  // death from above
      {.style = "midair", .player = {0, 0, -4.5f}, .height = 6},
      // The player is beside the target, but the hit was too long ago for its direction to count.
      {.style = "rear", .player = {2.3f, 0, .5f}, .timeSinceHit = .5f},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.style);
    Reset();
    TakedownRace bench;
    const Ref<DriftCar> target = bench.AddRival("skylineR34", {0, 0, 40});
    target->HitByPlayer();
    bench.Run(each.timeSinceHit);

    const Vector3 targetPosition(0, each.height, 0);
    bench.Place(bench.player, targetPosition + each.player, each.playerYaw);
    bench.Place(target, targetPosition);
    bench.Run(.05f);
    target->TakenDown();
    EXPECT_THAT(StylesOf(bench.takedowns.at(0)), ElementsAre(each.style));
  }
}

TEST(TakedownStyle, IsStandardInRacesThatDoNotDistinguishStyles) {
  TakedownRace bench;
  const Ref<DriftCar> target = bench.AddRival("skylineR34", {0, 0, 40});
  // Each of these evaluators adds its style only if the takedown has none yet.
  bench.race->TakedownEventManager()->Evaluators = {&StandardTakedown, &StandardTakedown, &RearTakedown};
  target->HitByPlayer();
  target->TakenDown();
  EXPECT_THAT(StylesOf(bench.takedowns.at(0)), ElementsAre("standard"));
}
