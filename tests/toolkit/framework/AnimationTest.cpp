#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/widgets/NumberCountAnimator.h"
using namespace engine;
using namespace world;

namespace {

struct Animations : Interface {
  Animations() : Interface(false) { screens->SetEnabled(false); }
  Ref<TextLabel> MakeLabel(const std::string& text) {
    auto label = SceneObject::Create("Label", screens->Canvas()->object)->Add<TextLabel>();
    label->SetText(text);
    return label;
  }
  // Plays frame by frame until the condition holds, and returns the seconds passed.
  template <class F> static float Until(F condition) {
    float time = 0;
    while (!condition() && time < 10) {
      Frames();
      time += .02f;
    }
    return time;
  }
};

}  // namespace

TEST_F(Animations, NumbersCount) {
  NumberCountAnimator counter;
  std::vector<std::string> texts;
  int ends = 0;
  counter.SetSetter([&](const std::string& text) { texts.push_back(text); }).SetOnComplete([&] { ++ends; });
  counter.FromTo(1010, 1010, .03f, 1);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(texts, std::vector<std::string>{"1,010"});
  auto length = [&] { return Until([&, before = ends] { return ends > before; }); };
  counter.FromTo(0, 100, .03f, 1);
  EXPECT_NEAR(length(), 1, .03f);
  counter.To(80, .03f, 1);  // from the current value
  EXPECT_NEAR(length(), .6f, .03f);
  counter.To(0, .03f, 1);
  Play(.2);
  counter.FromTo(0, 10, .03f, 1);
  Play(2);
  EXPECT_EQ(ends, 4);
  EXPECT_EQ(counter.CurrentValue(), 10);  // the new count has replaced the old one
  counter.To(50, .03f, 1);
  Play(.1);
  counter.Stop(true, false);
  EXPECT_EQ(ends, 4);
  EXPECT_EQ(texts.back(), "50");
  counter.To(0, .03f, 1);
  Play(.1);
  counter.Stop(true, true);
  EXPECT_EQ(ends, 5);
  EXPECT_EQ(texts.back(), "0");
}

TEST_F(Animations, TextsAreTypedInRealTime) {
  auto label = MakeLabel(std::string(100, 'x'));
  bool done = false;
  Clock::scale = 0;
  AnimationHelper::RevealText(label, {label.Get(), [&] { done = true; }});
  EXPECT_NEAR(Until([&] { return done; }), 2, .05f);
}

TEST_F(Animations, ARunningPulseIsReused) {
  auto label = MakeLabel("a");
  auto pulse = AnimationHelper::AnimateScale(&label->rect, 1.2f, 1);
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
  AnimationHelper::AnimateGain(label, end);  // again, while the first one runs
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
