// The slow-motion sequences that show takedowns.
#include <gmock/gmock.h>
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/Picture.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;

// Takes a target of this type down, checks that the takedown is shown in slow motion, and returns the sequence after its end.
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

  // After an hour in menus, the game time restarts from 0, so it is earlier than the time of the last major sequence. This mustn't
  // prevent the next major sequence.
  Clock::time += 3600;
  Timers::ResetInitialCompensationBuffer();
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

// Checks for a second that the wreck is shown away from the picture's edges, and between minDistance and maxDistance (m) from the
// camera.
static void ExpectWellInPicture(
    TakedownRace& race, const DriftCar& wreck, float minDistanceToEdge, float minDistance, float maxDistance) {
  const Camera& camera = *race.race->Camera()->Camera();
  for (int tenth = 0; tenth < 10; ++tenth) {
    race.Run(.1f);
    const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(wreck));
    EXPECT_GT(DistanceToEdge(viewportPosition), minDistanceToEdge) << "tenth " << tenth;
    EXPECT_GT(viewportPosition.z, minDistance) << "tenth " << tenth;
    EXPECT_LT(viewportPosition.z, maxDistance) << "tenth " << tenth;
  }
}

TEST(TakedownFilms, ShowTheWreckFromNearbyInBothOrientations) {
  TakedownRace race;
  race.race->TakedownSequences()->m_MajorSequenceCooldown = 0;  // every takedown gets a major sequence
  // Offsets from the player in m.
  const Vector3 besidePlayer(4, 0, 4), behindPlayer(-3, 0, -5), farBeside(9, 0, 1), farBehind(2, 0, -20);
  for (const ScreenFormat format : {ScreenFormat::Landscape, ScreenFormat::Portrait}) {
    SetScreenFormat(format);
    for (const Vector3& offset : {besidePlayer, behindPlayer, farBeside, farBehind}) {
      SCOPED_TRACE(testing::Message() << EnumNames<ScreenFormat>::Of(format) << ", " << offset.x << " m to the right, " << offset.z
                                      << " m ahead");
      const Ref<DriftCar> target = race.AddRival("skylineR34", race.Position() + offset);
      race.SetSpeed(30);
      target->TakenDown({.playSequence = true});
      ExpectWellInPicture(race, *target, /*minDistanceToEdge=*/.2f, /*minDistance=*/3, /*maxDistance=*/12);
      race.Run(2);
    }
  }
}

TEST(TakedownFilms, ShowTheLastWreckOfAWonRace) {
  for (const float distanceAhead : {12.f, -60.f}) {  // m
    SCOPED_TRACE(distanceAhead);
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
    ExpectWellInPicture(race, *target, /*minDistanceToEdge=*/.1f, /*minDistance=*/0, /*maxDistance=*/25);
  }
}
