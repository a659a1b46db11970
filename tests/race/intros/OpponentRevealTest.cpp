// The cars of the grid are shown one after the other; then the race starts from their places.
#include "engine/input/Input.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {

// A race that has just begun to present its cars.
struct RevealRace : WholeRace {
  RevealRace() {
    rules.introType = "reveal";
    Load();
    // The intro is left out unless at least two cars start side by side.
    const Vector3 besidePlayer = GameEngine::CarPosition() + Vector3(/*right, in m=*/4, 0, 0);
    race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform()->SetPosition(besidePlayer);
    race->StartRace();
    EXPECT_EQ(race->EngineState(), raceIntro);
  }
  const auto& Rivals() const { return race->CarManager()->GetRivalCarsNonAlloc(); }
};

// A race with the rev-counter game, on a level that adds the reveal to each race. LevelName::HasReveal lists these levels.
struct RaceOnLevelWithReveal : WholeRace {
  bool isTachoShown = false;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
      [this](const EngineHUDEvent& event) { isTachoShown |= event.eventType == HUD_EVENT_TYPE::raceTachoStart; });

  RaceOnLevelWithReveal() {
    race->useAIPlayer = false;
    rules.level = "track_LA_FWY_DTN_RVR_rapidRampage";
    rules.introType = "tacho";
    Load();
  }
};

}  // namespace

// The reveal moves only the bodies of the cars. At its end, they return to their cars.
TEST(OpponentReveal, RollsTheCarsToTheirGridPositions) {
  const RevealRace whole;
  const Ref<SceneObject> body = whole.Player().vehicle->object;
  world::Play(.3);
  EXPECT_LT(body->Transform()->Position().z, GameEngine::CarPosition().z - 5) << "the car doesn't roll in from behind";
  ASSERT_TRUE(whole.PlayUntil(running, 5));
  EXPECT_EQ(body->Parent(), whole.Player().object);
  EXPECT_LT(Magnitude(body->Transform()->LocalPosition()), .01f);
}

TEST(OpponentReveal, IsFollowedByTheRace) {
  const RevealRace whole;
  ASSERT_TRUE(whole.PlayUntil(running, 6));
  world::Play(2);
  EXPECT_FALSE(whole.race->CurrentScriptedSequence());
  for (auto& rival : whole.Rivals()) EXPECT_GT(rival->Handling()->VelocityMagnitude(), 5);
  world::Play(10);  // past the first bend
  for (auto& rival : whole.Rivals()) EXPECT_GT(rival->TrackProgress(), 400) << "the rival doesn't follow the road";
}

TEST(OpponentReveal, CanBeSkipped) {
  const RevealRace whole;
  world::Play(2);
  Input::KeyDown(Key::Return);
  EXPECT_TRUE(whole.PlayUntil(running, .2f));
  Input::ReleaseAll();
}

// An early press may still be meant for the menu.
TEST(OpponentReveal, IgnoresPressesInItsFirstSecond) {
  const RevealRace whole;
  world::Play(.6);
  Input::KeyDown(Key::Space);
  world::Play(.2);
  Input::KeyUp(Key::Space);
  world::Play(1.2);  // after the first second, a remembered press would take effect
  EXPECT_EQ(whole.race->EngineState(), raceIntro);
}

// ---- levels that ask for the reveal themselves

TEST(OpponentReveal, ItsLevelsPlaceTheCarsSideBySide) {
  const RaceOnLevelWithReveal whole;
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
    EXPECT_NEAR(rival->object->Transform()->Position().z, GameEngine::CarPosition().z, 1);
}

TEST(OpponentReveal, ComesBeforeTheRacesOwnIntro) {
  RaceOnLevelWithReveal whole;
  whole.race->StartRace();
  world::Play(4);
  EXPECT_FALSE(whole.isTachoShown) << "the reveal was left out";
  world::Play(5);
  EXPECT_TRUE(whole.isTachoShown);
}

TEST(OpponentReveal, IsLeftOutAfterARestart) {
  RaceOnLevelWithReveal whole;
  whole.race->StartRace();
  ASSERT_TRUE(whole.PlayUntil([&] { return whole.isTachoShown; }, 9));
  Input::TouchDown(1, {100, 100});  // holds the throttle, which starts the countdown
  ASSERT_TRUE(whole.PlayUntil(running, 20));
  Input::ReleaseAll();

  whole.isTachoShown = false;
  whole.race->Reset();
  ASSERT_TRUE(whole.PlayUntil(raceIntro, 20));
  world::Play(.5);
  EXPECT_TRUE(whole.isTachoShown) << "the reveal is shown again";
}
