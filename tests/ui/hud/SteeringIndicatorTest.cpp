// The dial for players who steer by dragging. It shows where their thumb is, and how far they steer.
#include "game/profile/UserSettingsData.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/GameHud.h"

using namespace engine;

// Tests the on-screen dial by steering a car on a RaceBench and reading the dial's state back from
// the HUD. The constructor chooses dragging and switches the indicator on before the race begins.
// Steer then holds a direction while the bench runs, which gives the dial time to react, and the
// readers look their parts up again on each call. Settings changed after that must take effect in
// the running race.
struct SteeringIndicators : GameHud {
  RaceBench bench;

  SteeringIndicators() {
    UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
    UserSettingsData::SetSteeringIndicator(true);
    bench.AddPlayer("gtx");
    Begin(bench.rules);
  }
  void Steer(float direction, float seconds) {  // direction: -1 left, 1 right
    bench.Controls().Steer(direction);
    bench.Run(seconds);
  }
  float DialAlpha() { return Find("SteeringIndicator/Container/DialContainer")->Get<CanvasGroup>()->Alpha(); }
  // DeltaAngle brings the angle into the range around 0, and the sign is flipped because z turns
  // counterclockwise: a z of 330 becomes -30, so the result is 30.
  float ArrowAngle() { return -DeltaAngle(0, Find("AngleArrow")->Transform()->LocalEulerAngles().z); }  // degrees to the right
  Vector2 Position() { return RectOf(*Find("SteeringIndicator/Container")).AnchoredPosition(); }
};

TEST_F(SteeringIndicators, AreOnlyForPlayersWhoDrag) {
  EXPECT_TRUE(IsShown("SteeringIndicator"));
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Tap);
  EXPECT_FALSE(IsShown("SteeringIndicator"));
}

TEST_F(SteeringIndicators, CanBeSwitchedOff) {
  UserSettingsData::SetSteeringIndicator(false);
  EXPECT_FALSE(IsShown("SteeringIndicator"));
}

TEST_F(SteeringIndicators, TurnTheirArrowInTheDirectionOfTheSteering) {
  Steer(-1, /*seconds=*/1);
  EXPECT_LT(ArrowAngle(), -20);
  Steer(1, /*seconds=*/1);
  EXPECT_GT(ArrowAngle(), 20);
}

TEST_F(SteeringIndicators, FollowTheThumbUntilItIsLifted) {
  const Vector2 restPosition = Position();
  EXPECT_EQ(DialAlpha(), 0);
  Steer(1, /*seconds=*/1);
  EXPECT_EQ(DialAlpha(), 1);
  EXPECT_NE(Position(), restPosition);
  // The position is compared exactly, so this time must be enough for the dial both to fade out
  // and to return completely.
  Steer(0, /*seconds=*/1.5f);
  EXPECT_EQ(DialAlpha(), 0);
  EXPECT_EQ(Position(), restPosition);
}
