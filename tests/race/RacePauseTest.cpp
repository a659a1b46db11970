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

TEST(RacePause, BeginsAfterLoadingIfThePlayerHasLeftTheGame) {
  WholeRace session;
  world::Make<UIScreenManager>();  // without menus, nobody could end the pause
  Input::SetFocusLost(true);
  session.Load();
  session.race->StartRace();
  EXPECT_TRUE(session.PlayUntil(ENGINESTATE::paused, 20));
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

TEST(RacePause, IsFollowedByASmoothCountdown) {
  WholeRace session;
  world::Make<UIScreenManager>();  // without menus, there is no countdown
  session.Start();
  std::vector<float> shownValues;
  int countdownEnds = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdown) shownValues.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdownEnd) ++countdownEnds;
  });
  session.race->togglePause(PauseSwitch::On);
  world::Play(1);
  session.race->togglePause(PauseSwitch::Off);
  EXPECT_TRUE(session.race->IsReturningFromPauseState());
  EXPECT_EQ(session.race->EngineState(), ENGINESTATE::running);  // also during the countdown
  world::Play(2);                                                // the countdown takes 1.5 s
  EXPECT_EQ(countdownEnds, 1);
  ASSERT_GT(shownValues.size(), 50u) << "the countdown doesn't move smoothly";
  EXPECT_NEAR(shownValues.front(), 3, .1f);
  EXPECT_NEAR(shownValues.back(), 0, .1f);
}

// The steering must not jump by the distance between the finger's positions before and after the pause.
TEST(RacePause, AFingerPlacedDuringAPauseSteersFromItsNewPosition) {
  constexpr int finger = 1;
  constexpr int leftHalf = 300, rightHalf = 900, y = 300;  // pixels
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  SheetRace session(SheetRace::Named("Campaign_Chapter02_Mission07"));
  session.race->useAIPlayer = false;
  ASSERT_TRUE(session.StartAndWait());
  Input::TouchDown(finger, {rightHalf, y});
  for (int movement = 0; movement < 20; ++movement) {
    world::Frames();
    Input::TouchMove(finger, {rightHalf + movement, y});
  }

  session.race->togglePause(PauseSwitch::On);
  world::Frames();
  Input::TouchUp(finger);
  world::Frames();
  Input::TouchDown(finger, {leftHalf, y});
  world::Frames();
  session.race->togglePause(PauseSwitch::Off);

  world::Frames(20);
  EXPECT_NEAR(session.Player().CInput()->CurrentSteer(), 0, .1f);
}

// ---- the race after a pause

namespace {
enum class Pause {
  None,
  EndedByCountdown,
  EndedAtOnce,  // as in lessons
};
using Positions = std::vector<Vector3>;  // of all cars and the camera
}  // namespace

// Boosts, shakes the camera and shows a sequence in slow motion, since a pause has to interrupt and continue all of these.
static void BeginAction(const WholeRace& session, bool isLesson) {
  session.Player().Handling()->TriggerBoost();
  session.race->Camera()->ShakeBroad(/*inAmplitude=*/1, /*sustain=*/.75f);
  const auto sequence = world::Make<ScriptedSequence>();
  sequence->isHollywoodSequence = !isLesson;  // all other sequences belong to lessons
  sequence->sequenceDuration = 1;
  sequence->timeCurve = Curve::Constant(.3f);
  session.race->SetScriptedSequence(sequence, {.forceReset = true});
  world::Frames(20, 1 / 60.);
}

static void PauseRace(const WholeRace& session, Pause pause) {
  session.race->togglePause(PauseSwitch::On);
  world::Frames(70, 1 / 60.);
  session.race->togglePause(PauseSwitch::Off);
  EXPECT_EQ(session.race->IsReturningFromPauseState(), pause == Pause::EndedByCountdown);
  while (session.race->IsReturningFromPauseState()) world::Frames(1, 1 / 60.);
}

// Drives for some seconds, with a pause. Returns the positions in each of the following frames.
static std::vector<Positions> PositionsAfter(Pause pause) {
  Reset();
  Random::Seed(7);
  WholeRace session;
  world::Make<UIScreenManager>();
  session.Start();
  world::Frames(300, 1 / 60.);
  BeginAction(session, /*isLesson=*/pause == Pause::EndedAtOnce);
  if (pause != Pause::None) PauseRace(session, pause);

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
