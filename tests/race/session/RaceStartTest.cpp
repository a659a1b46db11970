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
  float slip[2];
  for (const bool isWet : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (isWet) bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
    bench.race->skipsIntro = true;
    const Ref<ColorGradeManager> look = ColorGradeManager::Instance();
    bench.race->StartRace();
    EXPECT_EQ(look->CurrentEnvironment() == COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast, isWet);
    bench.SetSpeed(50);
    bench.HoldSteering(1, 1.5f);
    slip[isWet] = std::abs(bench.SlipAngle());
  }
  EXPECT_GT(slip[1], slip[0] + 3);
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
