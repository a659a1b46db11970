/*
 * Creates tweens on the fixture's panel, lets frames run, and compares the panel's state and the
 * recorded callbacks. A tween runs without a call of `Play`; its options are chained to its
 * creation, before the first frame. Where a test expects an exact final value, it plays a little
 * longer than the tween lasts, so that the last frame has surely passed. A tween is destroyed at
 * its end unless SetAutoKill(false) keeps it, which the tests see by its reference becoming false.
 */
#include "engine/animation/Tween.h"
#include "tests/engine/animation/TweenFixture.h"
using namespace engine;
using namespace world;

struct TweenTest : TweenFixture {};

TEST_F(TweenTest, StartsAfterItsDelay) {
  Tween::AnchorMoveX(panel, 100, 1)->SetEase(Ease::Linear)->SetDelay(.1f);
  Play(.1);
  EXPECT_NEAR(panel->AnchoredPosition().x, 0, .01f);
  Play(.5);
  // Half of the second has passed since the delay. A single frame more or less would change the
  // position by 2, well beyond the tolerance.
  EXPECT_NEAR(panel->AnchoredPosition().x, 50, .1f);
}

TEST_F(TweenTest, IsDestroyedAtItsEnd) {
  const Ref<Tween> tween = Tween::AnchorMoveX(panel, 100, .1f)->OnComplete(Record("complete "));
  Play(.06);
  EXPECT_TRUE(Tween::IsTweening(panel));
  Play(.06);
  EXPECT_EQ(panel->AnchoredPosition().x, 100);
  EXPECT_EQ(calls, "complete ");
  EXPECT_FALSE(tween);
  EXPECT_FALSE(Tween::IsTweening(panel));
}

TEST_F(TweenTest, FromEndsAtTheInitialValue) {
  panel->SetLocalScale(.8f);
  // `From` swaps the ends: the panel jumps to 0.5 and returns to 0.8, the scale that it had
  // before.
  Tween::Scale(panel, .5f, .2f)->From();
  EXPECT_EQ(panel->LocalScale().x, .5f) << "the given value is applied at once";
  Play(.1);
  EXPECT_GT(panel->LocalScale().x, .5f);
  Play(.12);
  EXPECT_EQ(panel->LocalScale().x, .8f);
}

TEST_F(TweenTest, RelativeTweensAddToTheCurrentValue) {
  panel->SetAnchoredPosition({10, 0});
  Tween::AnchorMoveX(panel, 5, .1f)->SetRelative();
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 10 + 5);
}

TEST_F(TweenTest, SpeedBasedTweensHaveASpeedInsteadOfADuration) {
  constexpr float speed = 50;  // units/s
  // The third argument now counts as units per second: the way of 100 units would take 2 s, and
  // 0.2 s cover 10 units.
  Tween::AnchorMoveX(panel, 100, speed)->SetSpeedBased()->SetEase(Ease::Linear);
  Play(.2);
  EXPECT_NEAR(panel->AnchoredPosition().x, .2f * speed, .1f);
}

TEST_F(TweenTest, YoyoRunsBackInTheSecondLoop) {
  Tween::AnchorMoveX(panel, 10, .2f)->SetEase(Ease::Linear)->SetLoops(2, LoopType::Yoyo);
  Play(.2);
  EXPECT_NEAR(panel->AnchoredPosition().x, 10, .1f);
  // The second loop leads from 10 back to 0. The additional 0.02 s are one frame, so that the
  // tween has surely ended.
  Play(.22);
  EXPECT_EQ(panel->AnchoredPosition().x, 0);
}

// After a week, a position in seconds would be too large for a float to grow by the length of a frame.
TEST_F(TweenTest, EndlessTweensStillRunAfterAWeek) {
  constexpr float speed = 100;  // units/s
  // Unscaled, because game time advances by no more than Clock::maxDelta in a frame, and the loop
  // below needs whole hours. A week has 604800 s, where neighboring floats are 0.0625 s apart:
  // adding 0.02 s would change nothing.
  Tween::AnchorMoveX(panel, speed, 1)->SetEase(Ease::Linear)->SetLoops(-1)->SetUnscaled();
  for (int hours = 0; hours < 7 * 24; ++hours) RunFrame(3600);
  RunFrame(.25);  // moves away from the end of a loop
  const float before = panel->AnchoredPosition().x;
  RunFrame(.02);
  EXPECT_NEAR(panel->AnchoredPosition().x - before, .02f * speed, .1f);
}

TEST_F(TweenTest, OnlyUnscaledTweensRunWhileTheGameIsPaused) {
  Clock::scale = 0;
  Tween::AnchorMoveX(panel, 1, .1f);
  Tween::AnchorMoveY(panel, 1, .1f)->SetUnscaled();
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition(), Vector2(0, 1));
}

TEST_F(TweenTest, EndsSilentlyWithItsTarget) {
  // If the target disappears, neither callback is called, not even the one for `OnKill`.
  const Ref<Tween> tween = Tween::AnchorMoveX(panel, 1, .1f)->OnComplete(Record("complete "))->OnKill(Record("kill "));
  panel->object->Destroy();
  Play(.2);
  EXPECT_EQ(calls, "");
  EXPECT_FALSE(tween);
}

// Regression: the garage ends a car's bounce by its id, even if that car was destroyed in the same frame.
TEST_F(TweenTest, CanBeCompletedAfterItsTargetWasDestroyed) {
  const Ref<Tween> tween = Tween::AnchorMoveX(panel, 1, .1f)->SetId("bounce");
  panel->object->Destroy();
  // No frame has run since the destruction, so the tween had no chance yet to notice that its
  // target is gone.
  EXPECT_NO_THROW(Tween::CompleteAndKillAll("bounce"));
  EXPECT_FALSE(tween);
}

TEST_F(TweenTest, ADelayCallsItsFunctionAtTheEnd) {
  // The function is called first; `OnKill` follows because the finished delay is destroyed.
  Tween::Delay(.1f, Record("call "))->OnKill(Record("kill "));
  Play(.2);
  EXPECT_EQ(calls, "call kill ");
}

TEST_F(TweenTest, AKilledDelayOnlyCallsOnKill) {
  // Killed before its first frame. The frames below show that the function isn't called later,
  // either.
  Tween::Delay(.1f, Record("call "))->OnKill(Record("kill "))->Kill();
  Play(.2);
  EXPECT_EQ(calls, "kill ");
}

TEST_F(TweenTest, CanRunAgainWithoutAutoKill) {
  panel->SetAnchoredPosition({3, 0});
  // Without this, the tween would be destroyed at its end, and `tween` couldn't be used below.
  const Ref<Tween> tween = Tween::AnchorMoveX(panel, 9, .1f)->SetAutoKill(false);
  Play(.2);
  EXPECT_TRUE(tween->IsDone());
  EXPECT_EQ(panel->AnchoredPosition().x, 9);

  // Restores the initial position at once, without a frame.
  tween->Rewind();
  EXPECT_EQ(panel->AnchoredPosition().x, 3);
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 3) << "it waits for Play or Restart";

  tween->Restart();
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 9);
}

TEST_F(TweenTest, APunchGrowsAndReturnsToTheStart) {
  Tween::PunchScale(panel, Vector3(.3f), .4f);
  float largest = 1;
  for (int i = 0; i < 25; ++i) {  // 0.5 s
    Frames();
    largest = std::max(largest, panel->LocalScale().x);
  }
  // The scale is only seen once per frame, so the peak may fall between two frames. A third of the
  // punch of 0.3 is enough.
  EXPECT_GT(largest, 1.1f);
  EXPECT_EQ(panel->LocalScale(), Vector3(1));
}

TEST_F(TweenTest, AShakeMovesAndReturnsToTheStart) {
  Tween::ShakePosition(panel, Vector3(20), .4f);
  float farthest = 0;
  for (int i = 0; i < 25; ++i) {  // 0.5 s
    Frames();
    farthest = std::max(farthest, Magnitude(panel->LocalPosition()));
  }
  EXPECT_GT(farthest, 3);
  EXPECT_EQ(panel->LocalPosition(), Vector3(0));
}

// Regression: if the device was turned during a boost, the boost bar disappeared, since it kept shaking at its old position.
TEST_F(TweenTest, ShakesContinueAtANewPosition) {
  const Vector3 newPosition(0, 500, 0);
  // Without the fade-out, the shake keeps its full strength in each of its endless loops of 1 s.
  // The panel is moved at 1.3 s, in the middle of a loop, and the check at 2.6 s lies in a later
  // one.
  const Ref<Tween> shake = Tween::ShakePosition(panel, Vector3(5), 1, {.fadeOut = false})->SetLoops(-1);
  Play(1.3);
  panel->SetLocalPosition(newPosition);
  Play(1.3);
  // 5 on each of three axes is a distance of at most 8.7, whereas the old position is 500 away.
  EXPECT_LE(Distance(panel->LocalPosition(), newPosition), 10) << "it still shakes by up to 5 on each axis";
  // Removes the offset of the shake, which has to leave exactly the position set from outside, not
  // the one where the shake began.
  shake->Rewind();
  EXPECT_EQ(panel->LocalPosition(), newPosition);
}
