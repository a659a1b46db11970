// The cars of the grid are shown one after the other; then the race starts from their places.
#include "engine/input/Input.h"
#include "game/race/session/intros/OpponentRevealRaceIntro.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

TEST(OpponentReveal, RollsTheCarsToTheirGridPositions) {
  for (bool taps : {false, true}) {
    Reset();
    WholeRace whole;
    whole.rules.introType = "reveal";
    whole.Load();
    const Vector3 beside = GameEngine::CarPosition() + Vector3(4, 0, 0);  // beside the player, where a rival is placed
    whole.race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform()->SetPosition(beside);
    whole.race->StartRace();
    ASSERT_EQ(whole.race->EngineState(), raceIntro);
    const Ref<SceneObject> body = whole.Player().vehicle->object;
    world::Play(.3);
    EXPECT_LT(body->Transform()->Position().z, GameEngine::CarPosition().z - 5);  // the car is still rolling in
    float time = .3f;
    for (; whole.race->EngineState() == raceIntro && time < 10; time += .02f) {
      if (taps && time > .6f && time < .7f) Input::KeyDown(Key::Space);  // in the first second, which doesn't skip the reveal
      if (taps && time > .8f && time < .9f) Input::KeyUp(Key::Space);
      if (taps && time > 2) Input::KeyDown(Key::Return);  // skips it
      world::Frames();
    }
    Input::ReleaseAll();
    EXPECT_NEAR(time, taps ? 2 : 5, .2f) << "end of the reveal in s";
    EXPECT_EQ(whole.race->EngineState(), running);
    EXPECT_EQ(body->Parent(), whole.Player().object);
    EXPECT_LT(Magnitude(body->Transform()->LocalPosition()), .01f);
    world::Play(2);
    EXPECT_FALSE(whole.race->CurrentScriptedSequence());
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) EXPECT_GT(rival->Handling()->VelocityMagnitude(), 5);
    world::Play(10);  // past the first bend
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
      EXPECT_GT(Dot(rival->Handling()->velocity(), rival->GetPlanarTrackForward()), 25) << "the rival doesn't follow the road";
  }
}

// Levels can request the reveal. It then comes before the race's own intro.
TEST(OpponentReveal, ComesBeforeTheRacesOwnIntro) {
  WholeRace whole;
  whole.race->useAIPlayer = false;
  whole.rules.level = "track_LA_FWY_DTN_RVR_rapidRampage";
  whole.rules.introType = "tacho";
  whole.Load();
  bool isTacho = false;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
      [&](const EngineHUDEvent& event) { isTacho |= event.eventType == HUD_EVENT_TYPE::raceTachoStart; });
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
    EXPECT_NEAR(rival->object->Transform()->Position().z, GameEngine::CarPosition().z, 1);
  whole.race->StartRace();
  world::Play(4);
  EXPECT_FALSE(isTacho);
  world::Play(5);
  EXPECT_TRUE(isTacho);
  Input::TouchDown(1, {100, 100});
  EXPECT_TRUE(whole.PlayUntil(running, 20));
  Input::ReleaseAll();
  isTacho = false;
  whole.race->Reset();
  EXPECT_TRUE(whole.PlayUntil(raceIntro, 20));
  world::Play(.5);
  EXPECT_TRUE(isTacho) << "the reveal is shown again after a restart";
}
