/*
 * Checks counting numbers and the animations of labels and panels by playing frames and comparing
 * values on the way and at the end. Durations are measured by adding up frame times until a
 * completion callback changes a captured variable. The fixtures build on an interface whose
 * screens are disabled, so the labels stand alone on its canvas.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/widgets/NumberCountAnimator.h"
using namespace engine;
using namespace world;

namespace {

struct Animations : BareInterface {
  Ref<TextLabel> MakeLabel(const std::string& text) {
    auto label = SceneObject::Create("Label", screens->Canvas()->object)->Add<TextLabel>();
    label->SetText(text);
    return label;
  }
  // Plays frame by frame until the condition holds, and returns the seconds passed.
  template <class F> static float Until(F condition) {
    float time = 0;
    // The limit of 10 s keeps a condition that never holds from hanging the test. The result is
    // then about 10, which the callers' EXPECT_NEAR rejects.
    while (!condition() && time < 10) {
      Frames();
      time += frameDuration;
    }
    return time;
  }
  static constexpr float frameDuration = float(frameTime);
};

struct Counting : Animations {
  Counting() {
    counter.SetSetter([this](const std::string& text) { texts.push_back(text); }).SetOnComplete([this] { ++ends; });
  }
  float SecondsUntilEnd() {
    // The copy of ends is taken when the wait begins, so a count that has already ended by then
    // would run into the limit of Until.
    return Until([this, before = ends] { return ends > before; });
  }
  NumberCountAnimator counter;
  std::vector<std::string> texts;
  int ends = 0;
};

}  // namespace

// ---- counting numbers

TEST_F(Counting, WithoutAChangeEndsAtOnce) {
  counter.FromTo(1010, 1010);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(texts, std::vector<std::string>{"1,010"});
}

TEST_F(Counting, TakesTimeForEachIntegerUpToAMaximum) {
  const float secondsPerInteger = .03f, maxSeconds = 1;
  // 100 integers at .03 s each would take 3 s, so the maximum of 1 s applies. The 20 integers from
  // 100 to 80 take .6 s, which is below it.
  counter.FromTo(0, 100, secondsPerInteger, maxSeconds);
  EXPECT_NEAR(SecondsUntilEnd(), maxSeconds, .03f);
  counter.To(80, secondsPerInteger, maxSeconds);  // from 100
  EXPECT_NEAR(SecondsUntilEnd(), 20 * secondsPerInteger, .03f);
}

TEST_F(Counting, ANewCountReplacesTheRunningOne) {
  counter.FromTo(100, 0);
  Play(.2);
  counter.FromTo(0, 10);
  Play(2);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(counter.CurrentValue(), 10);
}

TEST_F(Counting, CanBeStopped) {
  using enum NumberCountAnimator::StopAt;
  // End must come last: ends is not reset between the rounds, so it has to stay 0 in the first two
  // and becomes 1, which equals true, in the third.
  for (const auto where : {CurrentValue, EndWithoutCallback, End}) {
    counter.FromTo(0, 50);
    Play(.1);
    counter.Stop(where);
    Play(2);
    EXPECT_EQ(texts.back() == "50", where != CurrentValue);
    EXPECT_EQ(ends, where == End);
  }
}

// ---- labels and panels

TEST_F(Animations, TextsAreTypedInRealTime) {
  auto label = MakeLabel(std::string(100, 'x'));
  bool done = false;
  Clock::scale = 0;
  AnimationHelper::RevealText(label, {label.Get(), [&] { done = true; }});
  EXPECT_NEAR(Until([&] { return done; }), 2, .05f);  // 50 letters per second
}

TEST_F(Animations, ARunningPulseIsReused) {
  auto label = MakeLabel("a");
  auto pulse = AnimationHelper::AnimateScale(&label->rect, 1.2f, 1);
  // The other target scale makes no difference: while the first pulse runs, the call returns that
  // one.
  EXPECT_EQ(AnimationHelper::AnimateScale(&label->rect, 2, 1), pulse);
  EXPECT_TRUE(AnimationHelper::SafeKill(&pulse));
  EXPECT_FALSE(pulse);
  EXPECT_FALSE(AnimationHelper::SafeKill(&pulse));
}

TEST_F(Animations, GainAnimationsReturnToTheirPlace) {
  auto label = MakeLabel("+50");
  label->rect.SetAnchoredPosition({10, 20});
  int ends = 0;
  const Callback<> end{label.Get(), [&] { ++ends; }};
  AnimationHelper::AnimateGain(label, end);
  Play(1.2);
  EXPECT_GT(label->rect.AnchoredPosition().y, 50);
  // The label is away from its place at this moment. The second run must still return it to (10,
  // 20), not to where it was when the run began.
  AnimationHelper::AnimateGain(label, end);  // starts the animation again while the first one runs
  Play(2);
  EXPECT_EQ(label->rect.AnchoredPosition(), Vector2(10, 20));
  EXPECT_EQ(ends, 2);
  EXPECT_FALSE(label->object->IsSwitchedOn());
}

TEST_F(Animations, PanelsSlideToAPlaceThatChangesMeanwhile) {
  RectTransform& panel = MakeLabel("a")->rect;
  AnimationHelper::AnimateInPanel(&panel, {.verticalDistance = 300});
  Play(.1);
  panel.SetAnchoredPosition({10, 20});  // the device is rotated
  Play(2);
  EXPECT_EQ(panel.AnchoredPosition(), Vector2(10, 20));
}

TEST_F(Animations, CountingLabelsCallBackAtTheEnd) {
  auto label = MakeLabel("");
  std::string finalText;
  AnimationHelper::AnimateNumber(label, 1000, 2500,
      {.scaleUp = true,
          .duration = .5f,
          .completeCallback = {label.Get(), [&] { finalText = label->Text(); }},
          .appendString = " m"});
  Play(.3);
  EXPECT_NEAR(label->rect.LocalScale().x, 1.2f, .01f);
  Play(1);
  EXPECT_EQ(finalText, "2,500 m");
  EXPECT_NEAR(label->rect.LocalScale().x, 1, .001f);
}
