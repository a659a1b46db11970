// How a race prepares its weather and its road.
#include <gtest/gtest.h>
#include "content/tracks/PieceModel.h"
#include "content/tracks/PieceTemplateParts.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/RacePreparation.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/RaceBench.h"
#include "tests/race/SheetRace.h"
using namespace engine;

static void StartInWeather(RaceBench& bench, const char* weather) {
  ColorGradeManager::Instance();  // StartRace applies the weather's colours only if the manager exists
  bench.AddPlayer();
  bench.rules.colorGradeOverride = weather;
  bench.race->skipsIntro = true;
  bench.race->StartRace();
}

TEST(RaceStart, AWetRoadHasLessGrip) {
  const auto slipAngleInBend = [](const char* weather) {
    Reset();
    RaceBench bench;
    StartInWeather(bench, weather);
    bench.SetSpeed(50);
    bench.HoldSteering(1, {.seconds = 1.5f});
    return std::abs(bench.SlipAngle());  // degrees
  };
  EXPECT_GT(slipAngleInBend("cgScheme_LAOvercast"), slipAngleInBend("cgScheme_LA") + 3);  // degrees
}

TEST(RaceStart, ARaceCanChangeTheWeatherOfItsLevel) {
  RaceBench bench;
  StartInWeather(bench, "cgScheme_LAOvercast");
  EXPECT_EQ(ColorGradeManager::CurrentEnvironment(), COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
}

// Returns the time in s that a slow car needs for the race's road.
static float RoadDuration(DRace& race) {
  const auto level = Resources::Load<LevelController>(RacePreparation::LevelPath(&race));
  float duration = 0;
  for (const std::string& piece : level->trackManager->fixedTrackPieceIDSequence)
    duration += content::TimeOfSlowCar(content::LoadPiece(piece));
  return duration;
}

// With a damage limit, players brake more often, and get less far in the same time.
TEST(RaceStart, TimeTrialsWithADamageLimitHaveAShorterRoad) {
  DRace& race = SheetRace::Named("Random_Chapter01_Mission29");
  ASSERT_GT(race.damageLimit, 0);
  const float withDamageLimit = RoadDuration(race);
  race.damageLimit = 0;
  EXPECT_LT(withDamageLimit, .75f * RoadDuration(race));
}
