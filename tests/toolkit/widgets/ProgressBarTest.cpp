/*
 * Covers a progress bar's label, fill and animations. Setup gives the bar its range and the format
 * of its label, and has to come first, as values set before it are ignored. After that a value
 * arrives either at once through SetProgress or over time through AnimateToValue, and the tests
 * read the label, the fill and the scale that result.
 */
#include "engine/core/World.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/ProgressBar.h"

using namespace engine;
using namespace world;

namespace {

struct ProgressBars : BareInterface {
  const Ref<ProgressBar> bar = Create<ProgressBar>("widgets/progress-bar");
  const Ref<TextLabel> label = bar->object->Get<TextLabel>(Scope::Descendants);
};

}  // namespace

// ---- the label

TEST_F(ProgressBars, RoundTheirNumbersOnRequest) {
  bar->Setup(5000, /*minValue=*/0, /*labelIsInt=*/true, "xp");
  bar->SetProgress(1234.6f);
  EXPECT_EQ(label->Text(), "1,235/5,000xp");
}

TEST_F(ProgressBars, ShowADecimalOfBothNumbersIfTheValueHasOne) {
  bar->Setup(10.4f, /*minValue=*/0, /*labelIsInt=*/false);
  bar->SetProgress(2.5f);
  EXPECT_EQ(label->Text(), "2.5/10.4");
  // The value decides the format for both numbers. Now that it is whole, the maximum of 10.4 is
  // shown as 10.
  bar->SetProgress(3);
  EXPECT_EQ(label->Text(), "3/10");
}

TEST_F(ProgressBars, FormatNumbersForTheLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::de);
  bar->Setup(10, /*minValue=*/0, /*labelIsInt=*/false);
  bar->SetProgress(2.5f);
  // The maximum gets a decimal although it is whole, because the value has one.
  EXPECT_EQ(label->Text(), "2,5/10,0");
}

// Over the fill, the label would have another colour.
TEST_F(ProgressBars, TheLabelOfAnEmptyBarHasItsTemplatesColor) {
  Templates::SetText(
      "test/bar", R"({ "use": "widgets/progress-bar", "set": { "Number": { "TextLabel": { "color": "#FF0000" } } } })");
  const Ref<ProgressBar> emptyBar = Create<ProgressBar>("test/bar");
  emptyBar->Setup(10);
  emptyBar->SetProgress(0);
  EXPECT_EQ(emptyBar->object->Child("Number")->Get<TextLabel>()->GetColor(), Color::Hex(0xFF0000));
}

// Over the fill of a full bar, the label is dark.
TEST_F(ProgressBars, TheLabelGetsItsColorBackIfTheBarWasFilledWhileHidden) {
  Templates::SetText("test/hiddenBar", R"({ "use": "widgets/progress-bar", "active": false })");
  const Ref<ProgressBar> hiddenBar = Create<ProgressBar>("test/hiddenBar");
  const Ref<TextLabel> number = hiddenBar->object->Child("Number")->Get<TextLabel>();
  const Color usualColor = number->GetColor();
  hiddenBar->Setup(10);
  // Fills the bar while its object is inactive. The usual colour was read before this, so the test
  // notices if the dark one is taken for it later.
  hiddenBar->SetProgress(10);
  hiddenBar->object->SetActive(true);
  hiddenBar->SetProgress(0);
  EXPECT_EQ(number->GetColor(), usualColor);
}

// ---- the fill

TEST_F(ProgressBars, FillUpToTheirMaximum) {
  struct Case {
    float value;
    float fill;
    const char* text;
  };
  bar->Setup(10);
  // The fill stays between 0 and 1, but the label is limited only at the lower end: -3 is shown as
  // 0, while 12 of 10 stays "12/10" over a full bar.
  for (const auto& [value, fill, text] : {Case{-3, 0, "0/10"}, {0, 0, "0/10"}, {4, .4f, "4/10"}, {12, 1, "12/10"}}) {
    bar->SetProgress(value);
    EXPECT_FLOAT_EQ(bar->BarFillImage()->FillAmount(), fill);
    // At zero the fill's object is switched off, not just drawn with no width.
    EXPECT_EQ(bar->object->Child("Fill")->IsSwitchedOn(), fill > 0);
    EXPECT_EQ(label->Text(), text);
  }
}

TEST_F(ProgressBars, IgnoreValuesBeforeTheirSetup) {
  bar->SetProgress(3);
  EXPECT_EQ(bar->GetValue(), 0);
}

// ---- animations

TEST_F(ProgressBars, LargeIncreasesTakeLonger) {
  struct Change {
    float from;
    float to;
    float duration;  // s
  };
  constexpr float tolerance = .04f;  // s
  bar->Setup(10);
  // A rise by 8 of 10 takes 0.9 s, a rise by 0.5 takes 0.3 s. A fall by 8 also takes just 0.3 s,
  // so only the size of an increase matters.
  for (const auto& [from, to, duration] : {Change{2, 10, .9f}, {5, 5.5f, .3f}, {10, 2, .3f}}) {
    bool isDone = false;
    bar->SetProgress(from);
    bar->AnimateToValue(to, {bar.Get(), [&] { isDone = true; }});
    // Encloses the end of the animation between two checks. For 0.9 s, it must still run at 0.86 s
    // and be done at 0.94 s.
    Play(duration - tolerance);
    EXPECT_FALSE(isDone);
    Play(2 * tolerance);
    EXPECT_TRUE(isDone);
    EXPECT_EQ(bar->GetValue(), to);
  }
}

TEST_F(ProgressBars, CanUpdateTheirLabelAtTheEndOfTheAnimation) {
  bar->Setup(10);
  bar->AnimateToValue(5);
  // Requested while the animation is running. The text has to win over the labels that the
  // animation writes itself, which would end with "5/10".
  bar->UpdateLabelAfterDalay(1, 7);
  Play(1);
  EXPECT_EQ(label->Text(), "1/7");
}

TEST_F(ProgressBars, HaveTheirOwnSizeAfterAnInterruptedBounce) {
  bar->Setup(10);
  // Reaching the maximum makes the bar bounce, so it is larger than normal after 0.1 s.
  bar->AnimateToValue(10);
  Play(.1);
  EXPECT_GT(bar->rect.LocalScale().x, 1);
  // Interrupts the bounce. The new animation must bring the scale back to exactly 1, or each
  // interruption would leave the bar a little larger.
  bar->AnimateToValue(5);
  Play(2);
  EXPECT_EQ(bar->rect.LocalScale().x, 1);
}

TEST_F(ProgressBars, LeaveNoReferencesIfDestroyedWhileFilling) {
  // Counted before the animation starts, so that objects kept by its callbacks show up as a
  // difference.
  const size_t before = engine::world.retained.size();  // number of objects whose memory is kept by callbacks
  bar->Setup(10);
  bar->AnimateToValue(5);
  bar->UpdateLabelAfterDalay(5, 10);
  // Both the animation and the delayed label are still pending here. Their callbacks must be
  // released with the bar.
  bar->object->Destroy();
  Frames(3);
  EXPECT_EQ(engine::world.retained.size(), before) << "callbacks keep objects";
}
