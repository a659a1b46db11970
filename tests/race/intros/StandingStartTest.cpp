// Standing starts with the rev-counter game, which decides how well the car gets away.
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "tests/race/TachoDial.h"
#include "tests/race/intros/TachoRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// ---- until the countdown

TEST(StandingStart, ShowsTheCarFirst) {
  TachoRace whole;
  whole.LoadAndStart();
  world::Play(1);
  EXPECT_FALSE(whole.Heard(HUD_EVENT_TYPE::raceTachoStart));
  world::Play(1);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoStart));
}

TEST(StandingStart, ATapSkipsToTheRevCounter) {
  TachoRace whole;
  whole.LoadAndStart();
  Input::TouchDown(1, {100, 100});
  world::Play(1);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoStart));
}

TEST(StandingStart, WaitsForTheFirstPress) {
  TachoRace whole;
  whole.LoadAndStart();
  world::Play(12);
  EXPECT_EQ(whole.race->EngineState(), raceIntro);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::hudActivate)) << "the HUD, which contains the dial, isn't shown";
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoShowThumbIndicator));
  EXPECT_FALSE(whole.Heard(HUD_EVENT_TYPE::raceTachoHideThumbIndicator));
}

// The tutorial comes before the first rev-counter game. If no popup explains the game, the tutorial ends by itself.
TEST(StandingStart, BeginsWithTheTutorialOnce) {
  TachoRace whole;
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Tacho, 0, {.forceIfLess = true});
  whole.LoadAndStart();
  world::Play(1);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoTutorialStart));
  world::Play(3);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoTutorialEnd));
  whole.HoldNeedleAt(.5f);
  EXPECT_EQ(whole.race->EngineState(), running);
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Tacho));
}

// ---- the start

TEST(StandingStart, HoldsAllCarsDuringTheCountdown) {
  constexpr float initialDelay = .15f, countdown = 5.3f;  // s
  constexpr float maxMovement = .3f;                      // m
  TachoRace whole;
  whole.LoadAndStart();
  const Transform& rival = *whole.race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform();
  const Vector3 playersPlace = GameEngine::CarPosition();
  const Vector3 rivalsPlace = rival.Position();
  EXPECT_NEAR(whole.HoldNeedleAt(.2f), initialDelay + countdown, .3f);
  EXPECT_EQ(whole.race->EngineState(), running);
  EXPECT_LT(Distance(GameEngine::CarPosition(), playersPlace), maxMovement);
  EXPECT_LT(Distance(rival.Position(), rivalsPlace), maxMovement);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceStartCountdownEnd)) << "the dial isn't told to disappear";
}

// Returns a position of the needle that gives this result.
static float NeedleFor(TachoResult result, const ITachoDataProvider& dial) {
  switch (result) {
    case TachoResult::Good: return dial.TachoGreenStart() - dial.TachoRedLeftSize() * .8f;
    case TachoResult::Perfect: return dial.TachoGreenStart() + dial.TachoGreenSize() / 2;
    default: return .2f;
  }
}

TEST(StandingStart, GoodRevsEarnABoost) {
  const struct {
    TachoResult result;
    std::optional<Key> control;  // each start uses another control; nullopt: the touchscreen
  } starts[] = {
      {.result = TachoResult::None, .control = {}},
      {.result = TachoResult::Good, .control = Key::Up},
      {.result = TachoResult::Perfect, .control = Key::Space},
  };
  for (const auto& [result, control] : starts) {
    SCOPED_TRACE(testing::PrintToString(result));
    Reset();
    TachoRace whole;
    whole.LoadAndStart();
    whole.HoldNeedleAt(NeedleFor(result, whole.Dial()), control);
    const bool isRewarded = result != TachoResult::None;
    EXPECT_EQ(LevelGoalCheck::TachoResult(), result);
    EXPECT_EQ(whole.Heard(HUD_EVENT_TYPE::raceTachoResult), isRewarded);
    world::Play(1);
    EXPECT_EQ(whole.Player().Handling()->IsBoosting(), isRewarded);
    EXPECT_TRUE(whole.Player().allowBoost);
  }
}

TEST(StandingStart, BetterRevsGiveAFasterStart) {
  const auto distanceAfterStart = [](TachoResult result) {
    Reset();
    TachoRace whole;
    whole.LoadAndStart();
    const Vector3 start = GameEngine::CarPosition();
    whole.HoldNeedleAt(NeedleFor(result, whole.Dial()));
    world::Play(4);
    return Distance(GameEngine::CarPosition(), start);
  };
  const float badStart = distanceAfterStart(TachoResult::None);
  const float goodStart = distanceAfterStart(TachoResult::Good);
  const float perfectStart = distanceAfterStart(TachoResult::Perfect);
  EXPECT_GT(goodStart, badStart + 5);
  EXPECT_GT(perfectStart, goodStart + 5);
}

// ---- other dials and intros

TEST(StandingStart, DevelopersCanOverrideTheDial) {
  TachoGameRaceIntro::DialOverride = MakeShared<TachoDial>(TachoZones{.greenStart = .15f, .greenSize = .1f});
  TachoRace whole;
  whole.LoadAndStart();
  ASSERT_GT(whole.Dial().TachoGreenStart(), .3f) << "the car's own dial rates the needle like the override";
  whole.HoldNeedleAt(.2f);
  EXPECT_EQ(LevelGoalCheck::TachoResult(), TachoResult::Perfect);
}

TEST(StandingStart, AnUnknownIntroDoesNotStopTheRace) {
  for (const char* intro : {"", "COUNTDOWN", "nobody made this one"}) {
    Reset();
    TachoRace whole;
    whole.rules.introType = intro;
    whole.Load();
    whole.race->StartRace();
    EXPECT_TRUE(whole.PlayUntil(running, 8)) << intro;
  }
}
