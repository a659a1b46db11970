#include "engine/animation/Tween.h"
#include "engine/core/Value.h"
#include "engine/interface/Graphics.h"
#include "tests/World.h"
using namespace engine;
using namespace world;

struct Host : Component {};

static Ref<RectTransform> Panel() { return &RectOf(*SceneObject::Create("Panel")); }

TEST(Tween, RunsToItsEndAndIsDestroyed) {
  auto panel = Panel();
  int done = 0;
  auto host = Make<Host>();
  Ref<Tween> tween =
      Tween::AnchorMoveX(panel, 100, 1)->SetEase(Ease::Linear)->SetDelay(.1f)->OnComplete(To(host.Get(), [&] { ++done; }));
  Play(.1);
  EXPECT_NEAR(panel->AnchoredPosition().x, 0, .01f);
  Play(.5);
  EXPECT_NEAR(panel->AnchoredPosition().x, 50, .1f);
  EXPECT_TRUE(Tween::IsTweening(panel));
  Play(.52);
  EXPECT_EQ(panel->AnchoredPosition().x, 100);
  EXPECT_EQ(done, 1);
  EXPECT_FALSE(tween);
  EXPECT_FALSE(Tween::IsTweening(panel));
}

TEST(Tween, FromEndsAtTheInitialValue) {
  auto panel = Panel();
  panel->SetLocalScale(.8f);
  Tween::Scale(panel, .5f, .2f)->From();
  EXPECT_EQ(panel->LocalScale().x, .5f);  // the panel gets its initial size at once
  Play(.1);
  EXPECT_GT(panel->LocalScale().x, .5f);
  Play(.12);
  EXPECT_EQ(panel->LocalScale().x, .8f);
}

TEST(Tween, RelativeTweensAddToTheCurrentValue) {
  auto panel = Panel();
  panel->SetAnchoredPosition({10, 0});
  Tween::AnchorMoveX(panel, 5, .1f)->SetRelative();
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 15);
}

TEST(Tween, SpeedBasedTweensHaveASpeedInsteadOfADuration) {
  auto panel = Panel();
  constexpr float speed = 50;  // units/s
  Tween::AnchorMoveX(panel, 100, speed)->SetSpeedBased()->SetEase(Ease::Linear);
  Play(.2);
  EXPECT_NEAR(panel->AnchoredPosition().x, .2f * speed, .1f);
}

TEST(Tween, YoyoRunsBackInTheSecondLoop) {
  auto panel = Panel();
  Tween::AnchorMoveX(panel, 10, .2f)->SetEase(Ease::Linear)->SetLoops(2, LoopType::Yoyo);
  Play(.2);
  EXPECT_NEAR(panel->AnchoredPosition().x, 10, .1f);
  Play(.22);
  EXPECT_EQ(panel->AnchoredPosition().x, 0);
}

TEST(Tween, EndlessTweensStillRunAfterAWeek) {
  auto panel = Panel();
  Tween::AnchorMoveX(panel, 100, 1)->SetEase(Ease::Linear)->SetLoops(-1)->SetUnscaled();
  for (int hours = 0; hours < 7 * 24; ++hours) RunFrame(3600);
  RunFrame(.25);
  const float before = panel->AnchoredPosition().x;
  RunFrame(.02);
  EXPECT_NEAR(panel->AnchoredPosition().x - before, 2, .1f);
}

TEST(Tween, ClocksDiffer) {
  auto a = Panel(), b = Panel();
  Clock::scale = 0;
  Tween::AnchorMoveX(a, 1, .1f);
  Tween::AnchorMoveX(b, 1, .1f)->SetUnscaled();
  Play(.2);
  EXPECT_EQ(a->AnchoredPosition().x, 0);
  EXPECT_EQ(b->AnchoredPosition().x, 1);
}

TEST(Tween, EndsSilentlyWithItsTarget) {
  auto panel = Panel();
  auto host = Make<Host>();
  int calls = 0;
  const Callback<> count = To(host.Get(), [&] { ++calls; });
  Tween::AnchorMoveX(panel, 1, .1f)->OnComplete(count)->OnKill(count);
  panel->object->Destroy();
  Play(.2);
  EXPECT_EQ(calls, 0);
  EXPECT_EQ(Tween::Running(), 0);
}

// Regression: the garage ends a car's bounce by its id, even if that car was destroyed in the same frame.
TEST(Tween, CanBeCompletedAfterItsTargetWasDestroyed) {
  auto panel = Panel();
  Tween::AnchorMoveX(panel, 1, .1f)->SetId("bounce");
  panel->object->Destroy();
  EXPECT_NO_THROW(Tween::CompleteAndKillAll("bounce"));
  EXPECT_EQ(Tween::Running(), 0);
}

// Records callbacks in the order in which they are called.
struct TweenCallbackTest : testing::Test {
  Callback<> Say(const char* what) {
    return To(host.Get(), [this, what] { heard += what; });
  }
  Ref<Host> host = Make<Host>();
  std::string heard;
};

TEST_F(TweenCallbackTest, AKilledDelayStillRunsItsKillCallback) {
  Ref<Tween> tween = Tween::Delay(1, Say("call "))->OnKill(Say("kill "));
  tween->Kill();
  Play(1.1);
  EXPECT_EQ(heard, "kill ");
  Tween::Delay(.1f, Say("call "))->OnKill(Say("kill "));
  Play(.2);
  EXPECT_EQ(heard, "kill call kill ");
}

TEST(Tween, RunsAgainWhenKept) {
  auto panel = Panel();
  panel->SetAnchoredPosition({3, 0});
  Ref<Tween> tween = Tween::AnchorMoveX(panel, 9, .1f)->SetAutoKill(false);
  Play(.2);
  EXPECT_TRUE(tween);
  EXPECT_TRUE(tween->IsDone());
  EXPECT_EQ(panel->AnchoredPosition().x, 9);
  tween->Rewind();
  EXPECT_EQ(panel->AnchoredPosition().x, 3);  // restores the start values
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 3);
  tween->Restart();
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 9);
}

TEST(Tween, PunchAndShakeReturnToTheStart) {
  auto a = Panel(), b = Panel();
  Tween::PunchScale(a, Vector3(.3f), .4f);
  Tween::ShakePosition(b, Vector3(20), .4f);
  float widest = 1, farthest = 0;
  for (int i = 0; i < 25; ++i) {
    Frames();
    widest = std::max(widest, a->LocalScale().x);
    farthest = std::max(farthest, Magnitude(b->LocalPosition()));
  }
  EXPECT_GT(widest, 1.1f);
  EXPECT_GT(farthest, 3);
  EXPECT_EQ(a->LocalScale(), Vector3(1));
  EXPECT_EQ(b->LocalPosition(), Vector3(0));
}

// Regression: if the device was turned during a boost, the boost bar disappeared, since it kept shaking at its old position.
TEST(Tween, ShakesContinueAtANewPosition) {
  auto bar = Panel();
  const Ref<Tween> shake = Tween::ShakePosition(bar, Vector3(5), 1, {.fadeOut = false})->SetLoops(-1);
  Play(1.3);
  bar->SetLocalPosition({0, 500, 0});
  Play(1.3);
  EXPECT_LE(Distance(bar->LocalPosition(), {0, 500, 0}), 10);  // the bar still shakes by up to 5 on two axes
  shake->Rewind();
  EXPECT_EQ(bar->LocalPosition(), Vector3(0, 500, 0));
}

using SequenceTest = TweenCallbackTest;

TEST_F(SequenceTest, PlaysInOrder) {
  auto panel = Panel();
  Ref<Sequence> show = Sequence::Create();
  show->AppendCallback(Say("a "));
  show->Append(Tween::AnchorMoveX(panel, 10, .2f)->SetEase(Ease::Linear));
  show->Join(Tween::AnchorMoveY(panel, 10, .1f));
  show->AppendCallback(Say("b "));
  show->AppendInterval(.1f);
  show->Append(Tween::AnchorMoveX(panel, 20, .2f)->SetEase(Ease::Linear));  // starts where the first one ends
  show->OnComplete(Say("end"));
  Play(.1);
  EXPECT_NEAR(panel->AnchoredPosition().x, 5, .1f);
  EXPECT_EQ(panel->AnchoredPosition().y, 10);
  EXPECT_EQ(heard, "a ");
  Play(.3);
  EXPECT_NEAR(panel->AnchoredPosition().x, 15, .1f);
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 20);
  EXPECT_EQ(heard, "a b end");
  EXPECT_FALSE(show);
}

TEST_F(SequenceTest, CompletingEarlyCanSkipPendingCallbacks) {
  for (const bool withCallbacks : {false, true}) {
    heard = "";
    auto panel = Panel();
    Ref<Sequence> show = Sequence::Create();
    show->AppendCallback(Say("a "))->AppendInterval(.1f);
    show->Append(Tween::AnchorMoveX(panel, 10, .2f));
    show->AppendCallback(Say("b "));
    show->OnComplete(Say("end"));
    Frames();
    if (withCallbacks) show->CompleteWithCallbacks();
    else show->Complete();
    EXPECT_EQ(panel->AnchoredPosition().x, 10);
    EXPECT_EQ(heard, withCallbacks ? "a b end" : "a end");
  }
}

TEST_F(SequenceTest, ItsCallbacksWaitForPlayAfterRewind) {
  auto panel = Panel();
  Ref<Sequence> show = Sequence::Create();
  show->AppendCallback(Say("a "));
  show->Append(Tween::AnchorMoveX(panel, 10, .1f)->OnStart(Say("start ")));
  show->SetAutoKill(false);
  Play(.2);
  EXPECT_EQ(heard, "a start ");
  show->Rewind();
  Play(.2);
  EXPECT_EQ(heard, "a start ");
  EXPECT_EQ(panel->AnchoredPosition().x, 0);
  show->Play();
  Play(.2);
  EXPECT_EQ(heard, "a start a start ");
}

TEST_F(SequenceTest, LoopsRestoreStartValues) {
  auto panel = Panel();
  Ref<Sequence> show = Sequence::Create();
  show->Append(Tween::AnchorMoveX(panel, 10, .1f)->SetEase(Ease::Linear));
  show->AppendCallback(Say("loop "));
  show->SetLoops(3);
  Play(.14);
  EXPECT_NEAR(panel->AnchoredPosition().x, 4, .1f);
  Play(.2);
  EXPECT_EQ(heard, "loop loop loop ");
  EXPECT_EQ(panel->AnchoredPosition().x, 10);
}

TEST_F(SequenceTest, LoopsContinueWithoutDestroyedTargets) {
  auto panel = Panel(), other = Panel();
  Ref<Sequence> show = Sequence::Create();
  show->Append(Tween::AnchorMoveX(panel, 10, .1f))->Join(Tween::AnchorMoveX(other, 10, .1f));
  show->SetLoops(-1);
  Play(.06);
  other->object->Destroy();
  Play(.2);
  EXPECT_TRUE(show);
  EXPECT_GT(panel->AnchoredPosition().x, 0);
}

TEST(Ease, BeginsAtZeroAndEndsAtOne) {
  for (auto& ease : EnumNames<Ease>::All()) {
    EXPECT_NEAR(Evaluate(Ease(ease.value), 0), 0, 1e-3f) << ease.name;
    EXPECT_NEAR(Evaluate(Ease(ease.value), 1), 1, 1e-3f) << ease.name;
    if (ease.name.starts_with("InOut")) {
      EXPECT_NEAR(Evaluate(Ease(ease.value), .5f), .5f, 1e-3f) << ease.name;
    }
    const float early = Evaluate(Ease(ease.value), .25f);
    if (ease.name.starts_with("Out")) {
      EXPECT_GT(early, .25f) << ease.name;
    }
    if (ease.name.starts_with("In")) {
      EXPECT_LT(early, .25f) << ease.name;
    }
  }
  EXPECT_GT(Evaluate(Ease::OutBack, .8f), 1);
}

TEST(Ease, UnknownNamesAreRefused) {
  EXPECT_EQ(ReadCurve(ReadJson(R"("InQuad")")).Evaluate(.5f), .25f);
  EXPECT_THROW(ReadCurve(ReadJson(R"("InQaud")")), std::invalid_argument);
}
