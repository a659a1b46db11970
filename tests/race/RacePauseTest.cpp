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

TEST(RacePause, AFingerPlacedDuringAPauseSteersFromItsNewPosition) {
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  SheetRace whole(SheetRace::Named("Campaign_Chapter02_Mission07"));
  whole.race->useAIPlayer = false;
  ASSERT_TRUE(whole.StartAndWait());
  Input::TouchDown(1, {900, 300});  // touches the right half of the screen
  for (int x = 0; x < 20; ++x) {
    world::Frames();
    Input::TouchMove(1, {900 + x, 300});
  }
  whole.race->togglePause(PauseSwitch::On);
  world::Frames(3);
  Input::TouchUp(1);
  world::Frames(3);
  Input::TouchDown(1, {300, 300});  // touches the left half of the screen
  world::Frames(3);
  whole.race->togglePause(PauseSwitch::Off);
  world::Frames(20);
  EXPECT_NEAR(whole.Player().CInput()->CurrentSteer(), 0, .1f);
}

TEST(RacePause, BeginsAfterLoadingIfThePlayerHasLeftTheGame) {
  WholeRace whole;
  world::Make<UIScreenManager>();
  Input::SetFocusLost(true);
  whole.Load();
  whole.race->StartRace();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::paused, 20));
  Input::SetFocusLost(false);
  std::vector<float> shownValues;  // numbers that the countdown has shown
  int countdownEnds = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdown) shownValues.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdownEnd) ++countdownEnds;
  });
  whole.race->togglePause(PauseSwitch::Off);
  world::Frames(5);
  EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);  // already during the countdown
  EXPECT_TRUE(whole.race->IsReturningFromPauseState()) << "the race continues without a countdown";
  EXPECT_EQ(countdownEnds, 0);
  world::Play(2);
  EXPECT_EQ(countdownEnds, 1);
  ASSERT_GT(shownValues.size(), 50u) << "the countdown doesn't move smoothly";
  EXPECT_NEAR(shownValues.front(), 3, .1f);
  EXPECT_NEAR(shownValues.back(), 0, .1f);
}

TEST(RacePause, CanBeEndedTwice) {
  WholeRace whole;
  whole.Start();
  whole.race->togglePause(PauseSwitch::On);
  for (int i = 0; i < 2; ++i) {
    whole.race->togglePause(PauseSwitch::Off);
    EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);
  }
}

enum class Pause { None, EndedByCountdown, EndedAtOnce };  // a pause ends at once during lessons

// Drives for some seconds with a pause in slow motion and while the camera shakes. Returns the positions of all cars and the camera
// in each of the following frames.
static std::vector<Vector3> PositionsAfter(Pause pause) {
  Reset();
  Random::Seed(7);
  WholeRace whole;
  world::Make<UIScreenManager>();
  whole.Start();
  world::Frames(300, 1 / 60.);
  whole.Player().Handling()->TriggerBoost();
  whole.race->Camera()->ShakeBroad(1, .75f);
  const auto slowMotion = world::Make<KovraEngine::ScriptedSequence>();
  slowMotion->isHollywoodSequence = pause != Pause::EndedAtOnce;  // all other sequences belong to lessons
  slowMotion->sequenceDuration = 1;
  slowMotion->timeCurve = Curve::Lines({{0, .3f}, {1, .3f}});
  whole.race->SetScriptedSequence(slowMotion, {.forceReset = true});
  world::Frames(20, 1 / 60.);

  if (pause != Pause::None) {
    whole.race->togglePause(PauseSwitch::On);
    world::Frames(70, 1 / 60.);
    whole.race->togglePause(PauseSwitch::Off);
    EXPECT_EQ(whole.race->IsReturningFromPauseState(), pause == Pause::EndedByCountdown);
    while (whole.race->IsReturningFromPauseState()) world::Frames(1, 1 / 60.);
  }

  std::vector<Vector3> positions;
  for (int frame = 0; frame < 90; ++frame) {
    world::Frames(1, 1 / 60.);
    for (const auto& car : whole.race->CarManager()->GetAllCarsNonAlloc()) positions.push_back(PositionOf(*car));
    positions.push_back(PositionOf(*whole.race->Camera()->Camera()));
  }
  return positions;
}

TEST(RacePause, DoesNotChangeTheRace) {
  constexpr int positionsPerFrame = 5;  // the positions of four cars and the camera
  const std::vector<Vector3> expected = PositionsAfter(Pause::None);
  for (const Pause pause : {Pause::EndedByCountdown, Pause::EndedAtOnce}) {
    const std::vector<Vector3> positions = PositionsAfter(pause);
    const auto isSame = [](Vector3 a, Vector3 b) { return Distance(a, b) < .001f; };
    const auto difference = std::ranges::mismatch(expected, positions, isSame).in1;
    EXPECT_EQ(difference, expected.end()) << "from frame " << (difference - expected.begin()) / positionsPerFrame;
  }
}
