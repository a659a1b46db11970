#include <gtest/gtest.h>
#include "content/tracks/PieceNodes.h"
#include "content/tracks/PieceTemplates.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/RacePreparation.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/RaceBench.h"
#include "tests/race/SheetRace.h"
using namespace engine;

TEST(RaceStart, AWetRoadHasLessGrip) {
  const auto slipAngleInBend = [](const char* weather) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.rules.colorGradeOverride = weather;
    bench.race->skipsIntro = true;
    ColorGradeManager::Instance();
    bench.race->StartRace();
    bench.SetSpeed(50);
    bench.HoldSteering(1, 1.5f);
    return std::abs(bench.SlipAngle());  // degrees
  };
  EXPECT_GT(slipAngleInBend("cgScheme_LAOvercast"), slipAngleInBend("cgScheme_LA") + 3);
}

TEST(RaceStart, ARaceCanChangeTheWeatherOfItsLevel) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
  bench.race->skipsIntro = true;
  const Ref<ColorGradeManager> colorGrading = ColorGradeManager::Instance();
  bench.race->StartRace();
  EXPECT_EQ(colorGrading->CurrentEnvironment(), COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
}

// The player needs time to brake.
TEST(RaceStart, TimeTrialsWithADamageLimitHaveAShorterRoad) {
  DRace& race = SheetRace::Named("Random_Chapter01_Mission29");
  const auto duration = [&] {
    float sum = 0;  // s
    const auto level = Resources::Load<LevelController>(RacePreparation::LevelPath(&race));
    for (const std::string& piece : level->trackManager->fixedTrackPieceIDSequence)
      sum += content::TimeOfSlowCar(content::ModelOf(piece));
    return sum;
  };
  ASSERT_GT(race.damageLimit, 0);
  const float withDamageLimit = duration();
  race.damageLimit = 0;
  EXPECT_LT(withDamageLimit, .75f * duration());
}
