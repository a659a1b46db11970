// The slow-motion sequences that show takedowns.
#include <gmock/gmock.h>
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/takedowns/TakedownRace.h"
#include "toolkit/framework/DeviceScreen.h"

using namespace engine;
using namespace KovraEngine;

// Takes a target of this type down, and returns the sequence that shows it, once it has ended.
static Ref<ScriptedSequence> SequenceOfTakedown(TakedownRace& race, TakedownTargetType type) {
  const Ref<DriftCar> target = race.AddRival("skylineR34", race.Position() + Vector3(0, 0, 12));
  target->object->Get<TakedownOpponentData>()->TargetType = type;
  target->TakenDown({.playSequence = true});
  race.Run(.1f);
  EXPECT_LT(Timers::GameTimeScale(), .6f) << "the takedown isn't shown in slow motion";
  const Ref<ScriptedSequence> sequence = race.race->TakedownSequences()->ActiveSequence();
  race.RunUntil([&] { return !race.race->CurrentScriptedSequence(); }, /*limit=*/4);
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  return sequence;
}

TEST(TakedownFilms, ShowMajorSequencesOnlyAfterACooldown) {
  using enum TakedownTargetType;
  TakedownRace race;
  TakedownSequenceSelector& selector = *race.race->TakedownSequences();
  selector.m_MajorSequenceCooldown = 5;  // s; short, since after a longer wait a hint would stop time
  EXPECT_THAT(selector.m_MajorSequences, testing::Contains(SequenceOfTakedown(race, Standard)));
  EXPECT_THAT(selector.m_MinorSequences, testing::Contains(SequenceOfTakedown(race, Standard))) << "within the cooldown";
  EXPECT_THAT(selector.m_SpecialTargetSequences, testing::Contains(SequenceOfTakedown(race, Boss)));

  Clock::time += 3600;
  Timers::ResetInitialCompensationBuffer();  // game time restarts, as when the race is driven again
  race.Run(selector.m_MajorSequenceCooldown + 1);
  EXPECT_THAT(selector.m_MajorSequences, testing::Contains(SequenceOfTakedown(race, Standard)));
}

TEST(TakedownFilms, ShowHitsExceptInEndlessRaces) {
  for (const bool isEndless : {false, true}) {
    Reset();
    TakedownRace race;
    DGameMode mode;
    race.rules.gameMode = &mode;
    race.rules.isEndless = isEndless;
    race.rules.raceMode = DRace::eRaceMode::Takedown;
    const Ref<DriftCar> target = race.AddRival("skylineR34", {0, 0, 12}, {.takedownHits = 4});
    target->TakeBumpDamage(5);
    EXPECT_EQ(bool(race.race->CurrentScriptedSequence()), !isEndless);
  }
}

// Returns the distance to the nearest edge of the picture, as a share of its size.
static float DistanceToEdge(Vector3 viewportPosition) {
  return std::min({viewportPosition.x, viewportPosition.y, 1 - viewportPosition.x, 1 - viewportPosition.y});
}

TEST(TakedownFilms, ShowTheWreckFromNearbyInBothOrientations) {
  TakedownRace race;
  race.race->TakedownSequences()->m_MajorSequenceCooldown = 0;  // every takedown gets a major sequence
  const Camera& camera = *race.race->Camera()->Camera();
  for (const bool isPortrait : {false, true}) {
    Screen::SetDeviceSize(isPortrait ? 1080 : 1920, isPortrait ? 1920 : 1080);
    Kovra::DeviceScreen::CheckAndDispatchScreenChanges();
    for (const Vector3& offset : {Vector3(4, 0, 4), {-3, 0, -5}, {9, 0, 1}, {2, 0, -20}}) {
      const Ref<DriftCar> target = race.AddRival("skylineR34", race.Position() + offset);
      race.SetSpeed(30);
      target->TakenDown({.playSequence = true});
      for (int tenth = 0; tenth < 10; ++tenth) {
        SCOPED_TRACE(testing::Message() << "portrait: " << isPortrait << ", offset: " << offset.x << ", tenth " << tenth);
        race.Run(.1f);
        const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(*target));
        EXPECT_GT(DistanceToEdge(viewportPosition), .2f);
        EXPECT_GT(viewportPosition.z, 3);  // m from the camera
        EXPECT_LT(viewportPosition.z, 12);
      }
      race.Run(2);
    }
  }
}

TEST(TakedownFilms, ShowTheLastWreckOfAWonRace) {
  for (const float distanceAhead : {12, -60}) {  // m
    Reset();
    TakedownRace race(/*required=*/1);
    DGameMode mode;
    race.rules.gameMode = &mode;
    const Vector3 playerPosition(0, 0, 500);
    race.Place(race.player, playerPosition);
    const Ref<DriftCar> target = race.AddRival("skylineR34", playerPosition + Vector3(3, 0, distanceAhead));
    race.SetSpeed(50);
    target->TakenDown({.playSequence = true});
    race.Run(.3f);
    const Camera& camera = *race.race->Camera()->Camera();
    for (int tenth = 0; tenth < 10; ++tenth) {
      SCOPED_TRACE(testing::Message() << distanceAhead << " m ahead, tenth " << tenth);
      race.Run(.1f);
      const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(*target));
      EXPECT_GT(DistanceToEdge(viewportPosition), .1f);
      EXPECT_GT(viewportPosition.z, 0);  // m from the camera
      EXPECT_LT(viewportPosition.z, 25);
    }
  }
}
