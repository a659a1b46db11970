// A pause changes neither the race nor the steering.
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/vehicle/physics/CarInput.h"
#include "tests/race/SheetRace.h"
#include "toolkit/framework/UIScreenManager.h"
using namespace engine;
using namespace KovraEngine;

// The steering must not jump by the distance between the finger's positions before and after the pause.
TEST(RacePause, AFingerPlacedDuringAPauseSteersFromItsNewPosition) {
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  SheetRace session(SheetRace::Named("Campaign_Chapter02_Mission07"));
  session.race->useAIPlayer = false;
  ASSERT_TRUE(session.StartAndWait());
  Input::TouchDown(1, {900, 300});  // touches the right half of the screen
  for (int x = 0; x < 20; ++x) {
    world::Frames();
    Input::TouchMove(1, {900 + x, 300});
  }
  session.race->togglePause(PauseSwitch::On);
  world::Frames(3);
  Input::TouchUp(1);
  world::Frames(3);
  Input::TouchDown(1, {300, 300});  // touches the left half of the screen
  world::Frames(3);
  session.race->togglePause(PauseSwitch::Off);
  world::Frames(20);
  EXPECT_NEAR(session.Player().CInput()->CurrentSteer(), 0, .1f);  // the finger hasn't moved since it was placed
}

TEST(RacePause, BeginsAfterLoadingIfThePlayerHasLeftTheGame) {
  WholeRace session;
  world::Make<UIScreenManager>();
  Input::SetFocusLost(true);
  session.Load();
  session.race->StartRace();
  ASSERT_TRUE(session.PlayUntil(ENGINESTATE::paused, 20));
  Input::SetFocusLost(false);
  std::vector<float> shownValues;  // numbers that the countdown has shown
  int countdownEnds = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdown) shownValues.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdownEnd) ++countdownEnds;
  });
  session.race->togglePause(PauseSwitch::Off);
  world::Frames(5);
  EXPECT_EQ(session.race->EngineState(), ENGINESTATE::running);  // the race already runs during the countdown
  EXPECT_TRUE(session.race->IsReturningFromPauseState()) << "the race continues without a countdown";
  EXPECT_EQ(countdownEnds, 0);
  world::Play(2);
  EXPECT_EQ(countdownEnds, 1);
  ASSERT_GT(shownValues.size(), 50u) << "the countdown doesn't move smoothly";
  EXPECT_NEAR(shownValues.front(), 3, .1f);
  EXPECT_NEAR(shownValues.back(), 0, .1f);
}

TEST(RacePause, CanBeEndedTwice) {
  WholeRace session;
  session.Start();
  session.race->togglePause(PauseSwitch::On);
  for (int i = 0; i < 2; ++i) {
    session.race->togglePause(PauseSwitch::Off);
    EXPECT_EQ(session.race->EngineState(), ENGINESTATE::running);
  }
}

enum class Pause { None, EndedByCountdown, EndedAtOnce };  // EndedAtOnce: as in lessons

using Positions = std::vector<Vector3>;  // of all cars and the camera

// Drives for some seconds with a pause in slow motion and while the camera shakes. Returns the positions in each of the following
// frames.
static std::vector<Positions> PositionsAfter(Pause pause) {
  Reset();
  Random::Seed(7);
  WholeRace session;
  world::Make<UIScreenManager>();
  session.Start();
  world::Frames(300, 1 / 60.);
  session.Player().Handling()->TriggerBoost();
  session.race->Camera()->ShakeBroad(1, .75f);
  const auto slowMotion = world::Make<KovraEngine::ScriptedSequence>();
  const bool isLesson = pause == Pause::EndedAtOnce;
  slowMotion->isHollywoodSequence = !isLesson;  // all other sequences belong to lessons
  slowMotion->sequenceDuration = 1;
  slowMotion->timeCurve = Curve::Lines({{0, .3f}, {1, .3f}});
  session.race->SetScriptedSequence(slowMotion, {.forceReset = true});
  world::Frames(20, 1 / 60.);

  if (pause != Pause::None) {
    session.race->togglePause(PauseSwitch::On);
    world::Frames(70, 1 / 60.);
    session.race->togglePause(PauseSwitch::Off);
    EXPECT_EQ(session.race->IsReturningFromPauseState(), pause == Pause::EndedByCountdown);
    while (session.race->IsReturningFromPauseState()) world::Frames(1, 1 / 60.);
  }

  std::vector<Positions> frames(90);
  for (Positions& positions : frames) {
    world::Frames(1, 1 / 60.);
    for (const auto& car : session.race->CarManager()->GetAllCarsNonAlloc()) positions.push_back(PositionOf(*car));
    positions.push_back(PositionOf(*session.race->Camera()->Camera()));
  }
  return frames;
}

TEST(RacePause, DoesNotChangeTheRace) {
  const auto isSamePosition = [](Vector3 a, Vector3 b) { return Distance(a, b) < .001f; };
  const auto isSame = [&](const Positions& a, const Positions& b) { return std::ranges::equal(a, b, isSamePosition); };
  const std::vector<Positions> expected = PositionsAfter(Pause::None);
  for (const Pause pause : {Pause::EndedByCountdown, Pause::EndedAtOnce}) {
    const std::vector<Positions> frames = PositionsAfter(pause);
    const auto difference = std::ranges::mismatch(expected, frames, isSame).in1;
    EXPECT_TRUE(difference == expected.end()) << "from frame " << difference - expected.begin();
  }
}
