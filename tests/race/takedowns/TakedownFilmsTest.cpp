// The slow-motion sequences that show takedowns.
#include <gmock/gmock.h>
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/Picture.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;
using testing::Contains;

// ---- the choice of a sequence

namespace {
struct TakedownFilms : testing::Test, TakedownRace {
  using enum TakedownTargetType;
  using TakedownRace::Run;  // testing::Test has a private function of the same name

  static constexpr float cooldown = 5;  // s; short, since after a longer wait a hint would stop time
  TakedownSequenceSelector& selector = *race->TakedownSequences();

  TakedownFilms() { selector.m_MajorSequenceCooldown = cooldown; }

  // Takes down a new target, and returns the sequence that shows this.
  Ref<ScriptedSequence> TakeDown(TakedownTargetType type) {
    const Ref<DriftCar> target = AddRival("skylineR34", Position() + Vector3(0, 0, 12));
    target->object->Get<TakedownOpponentData>()->TargetType = type;
    target->TakenDown({.playSequence = true});
    Run(.1f);
    return selector.ActiveSequence();
  }
  void WaitForEndOfSequence() {
    RunUntil([&] { return !race->CurrentScriptedSequence(); }, /*limit=*/4);
  }
  // Hits a target without taking it down.
  void HitTarget() { AddRival("skylineR34", {0, 0, 12}, {.takedownHits = 4})->TakeBumpDamage(/*damage=*/5); }
};
}  // namespace

TEST_F(TakedownFilms, PlayInSlowMotion) {
  for (const TakedownTargetType type : {Standard, Standard, Boss}) {  // shown by a major, a minor and a special sequence
    TakeDown(type);
    EXPECT_LT(Timers::GameTimeScale(), .6f);
    WaitForEndOfSequence();
    EXPECT_EQ(Timers::GameTimeScale(), 1);
  }
}

TEST_F(TakedownFilms, AreMinorDuringTheCooldown) {
  EXPECT_THAT(selector.m_MajorSequences, Contains(TakeDown(Standard)));
  WaitForEndOfSequence();
  EXPECT_THAT(selector.m_MinorSequences, Contains(TakeDown(Standard)));
}

TEST_F(TakedownFilms, ShowSpecialTargetsEvenDuringTheCooldown) {
  TakeDown(Standard);
  WaitForEndOfSequence();
  EXPECT_THAT(selector.m_SpecialTargetSequences, Contains(TakeDown(Boss)));
}

// After an hour in menus, the game time restarts from 0, so it is earlier than the time of the last major sequence.
TEST_F(TakedownFilms, AreMajorAgainAfterTheGameTimeHasRestarted) {
  Run(2);
  TakeDown(Standard);
  WaitForEndOfSequence();
  Clock::time += 3600;
  Timers::ResetInitialCompensationBuffer();
  Run(cooldown + 1);
  EXPECT_THAT(selector.m_MajorSequences, Contains(TakeDown(Standard)));
}

TEST_F(TakedownFilms, ShowHits) {
  HitTarget();
  EXPECT_TRUE(race->CurrentScriptedSequence());
}

TEST_F(TakedownFilms, DoNotShowHitsInEndlessRaces) {
  MakeEndless();
  HitTarget();
  EXPECT_FALSE(race->CurrentScriptedSequence());
}

// ---- the picture

namespace {
struct Framing {
  float minDistanceToEdge;  // as a share of the picture's size
  float minDistance;        // m from the camera
  float maxDistance;        // m from the camera
};
}  // namespace

// Checks for a second where the wreck is in the picture.
static void ExpectFraming(TakedownRace& bench, const DriftCar& wreck, const Framing& expected) {
  const Camera& camera = *bench.race->Camera()->Camera();
  for (int tenth = 0; tenth < 10; ++tenth) {
    SCOPED_TRACE(testing::Message() << "tenth " << tenth);
    bench.Run(.1f);
    const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(wreck));
    EXPECT_GT(DistanceToEdge(viewportPosition), expected.minDistanceToEdge);
    EXPECT_GT(viewportPosition.z, expected.minDistance);
    EXPECT_LT(viewportPosition.z, expected.maxDistance);
  }
}

TEST(TakedownPicture, ShowsTheWreckFromNearbyInBothFormats) {
  const struct {
    const char* description;
    Vector3 fromPlayer;  // m; x: to the right, z: ahead
  } places[] = {
      {.description = "beside the player", .fromPlayer = {4, 0, 4}},
      {.description = "behind the player", .fromPlayer = {-3, 0, -5}},
      {.description = "far to the side", .fromPlayer = {9, 0, 1}},
      {.description = "far behind", .fromPlayer = {2, 0, -20}},
  };
  TakedownRace bench;
  bench.race->TakedownSequences()->m_MajorSequenceCooldown = 0;  // every takedown gets a major sequence
  for (const ScreenFormat format : {ScreenFormat::Landscape, ScreenFormat::Portrait}) {
    SetScreenFormat(format);
    for (const auto& [description, fromPlayer] : places) {
      SCOPED_TRACE(testing::Message() << description << " in " << EnumNames<ScreenFormat>::Of(format) << " format");
      const Ref<DriftCar> target = bench.AddRival("skylineR34", bench.Position() + fromPlayer);
      bench.SetSpeed(30);
      target->TakenDown({.playSequence = true});
      ExpectFraming(bench, *target, {.minDistanceToEdge = .2f, .minDistance = 3, .maxDistance = 12});
      bench.Run(2);  // until the sequence has ended
    }
  }
}

TEST(TakedownPicture, ShowsTheLastWreckOfAWonRace) {
  for (const float distanceAhead : {12.f, -60.f}) {  // m
    SCOPED_TRACE(distanceAhead);
    Reset();
    TakedownRace bench(/*required=*/1);
    bench.rules.gameMode = &bench.gameMode;
    const Vector3 playerPosition(0, 0, 500);
    bench.Place(bench.player, playerPosition);
    const Ref<DriftCar> target = bench.AddRival("skylineR34", playerPosition + Vector3(3, 0, distanceAhead));
    bench.SetSpeed(50);
    target->TakenDown({.playSequence = true});
    bench.Run(.3f);
    ExpectFraming(bench, *target, {.minDistanceToEdge = .1f, .minDistance = 0, .maxDistance = 25});
  }
}
