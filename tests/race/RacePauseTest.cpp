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
using enum ENGINESTATE;

TEST(WholeRace, AFingerPlacedDuringAPauseSteersFromItsNewPosition) {
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  SheetRace byHand(SheetRace::Named("Campaign_Chapter02_Mission07"));
  byHand.race->useAIPlayer = false;
  ASSERT_TRUE(byHand.StartAndWait());
  Input::TouchDown(1, {900, 300});
  for (int x = 0; x < 20; ++x) {
    world::Frames();
    Input::TouchMove(1, {900 + x, 300});
  }
  byHand.race->togglePause(PauseSwitch::On);
  world::Frames(3);
  Input::TouchUp(1);
  world::Frames(3);
  Input::TouchDown(1, {300, 300});
  world::Frames(3);
  byHand.race->togglePause(PauseSwitch::Off);
  world::Frames(20);
  EXPECT_NEAR(byHand.Player().CInput()->CurrentSteer(), 0, .1f);
}

TEST(WholeRace, PausesIfThePlayerLeftWhileItWasLoading) {
  WholeRace whole;
  world::Make<UIScreenManager>();
  Input::SetFocusLost(true);
  whole.Load();
  whole.race->StartRace();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::paused, 20));
  Input::SetFocusLost(false);
  std::vector<float> counted;  // the values of the countdown, as they are shown
  int starts = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdown) counted.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdownEnd) ++starts;
  });
  whole.race->togglePause(PauseSwitch::Off);
  world::Frames(5);
  EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);
  EXPECT_TRUE(whole.race->IsReturningFromPauseState()) << "the race continues without a countdown";
  EXPECT_EQ(starts, 0);
  world::Play(2);
  EXPECT_EQ(starts, 1);
  ASSERT_GT(counted.size(), 50u);
  EXPECT_NEAR(counted.front(), 3, .1f);
  EXPECT_NEAR(counted.back(), 0, .1f);
}

// Compares cars and camera, also in slow motion and while the camera shakes, since players would notice any difference.
TEST(WholeRace, IsNotChangedByAPause) {
  // Without a pause; with a pause ended by a countdown; with a pause that ends at once, as in lessons.
  std::vector<Vector3> runs[3];
  for (auto& positions : runs) {
    Reset();
    Random::Seed(7);
    WholeRace whole;
    world::Make<UIScreenManager>();
    whole.Start();
    world::Frames(300, 1 / 60.);
    whole.Player().Handling()->TriggerBoost();
    whole.race->Camera()->ShakeBroad(1, .75f);
    const auto slowMotion = world::Make<KovraEngine::ScriptedSequence>();
    slowMotion->isHollywoodSequence = &positions != &runs[2];
    slowMotion->sequenceDuration = 1;
    slowMotion->timeCurve = Curve::Lines({{0, .3f}, {1, .3f}});
    whole.race->SetScriptedSequence(slowMotion, {.forceReset = true});
    world::Frames(20, 1 / 60.);
    if (&positions != &runs[0]) {
      whole.race->togglePause(PauseSwitch::On);
      world::Frames(70, 1 / 60.);
      whole.race->togglePause(PauseSwitch::Off);
      int countdown = 0;  // frames
      for (; whole.race->IsReturningFromPauseState(); ++countdown) world::Frames(1, 1 / 60.);
      EXPECT_TRUE(countdown > 60 || &positions == &runs[2]) << "the race continues without a countdown";
    }
    for (int frame = 0; frame < 90; ++frame) {
      world::Frames(1, 1 / 60.);
      for (auto& car : whole.race->CarManager()->GetAllCarsNonAlloc()) positions.push_back(PositionOf(*car));
      positions.push_back(PositionOf(*whole.race->Camera()->Camera()));
    }
  }
  for (auto& positions : {runs[1], runs[2]}) {
    const auto difference = std::ranges::mismatch(runs[0], positions, [](Vector3 a, Vector3 b) { return Distance(a, b) < .001f; });
    EXPECT_EQ(difference.in1, runs[0].end()) << "from frame " << (difference.in1 - runs[0].begin()) / 5;
  }
}
