/*
 * Checks sliders, toggles and fill bars in two ways. Controls added directly to the test's canvas
 * get taps or new values, and their events and values are compared; controls made from the widget
 * templates show whether their parts follow the value. ChangesDuring counts events around an
 * action, and OffsetFromMiddle measures where a part lies.
 */
#include "engine/interface/Template.h"
#include "tests/engine/interface/TouchScreen.h"
using namespace engine;
using namespace world;

struct ControlsTest : testing::Test, TouchScreen {
  Ref<Slider> AddSlider() { return Add<Slider>("Slider", /*position=*/{0, 0}, /*size=*/{100, 20}); }
};

// Counts how often the event fires while the action runs. The handler refers to a local variable,
// so the subscription must not outlive this call; as it is declared after the counter, it is
// destroyed first.
static int ChangesDuring(ControlEvent& onChange, auto&& action) {
  int changes = 0;
  const auto subscription = onChange.Add([&] { ++changes; });
  action();
  return changes;
}

TEST_F(ControlsTest, ASliderReportsOnlyRealChanges) {
  auto slider = AddSlider();
  slider->SetRange(0, 10);
  EXPECT_EQ(ChangesDuring(slider->onChange, [&] { slider->SetValue(5); }), 1);
  EXPECT_EQ(ChangesDuring(slider->onChange, [&] { slider->SetValue(5); }), 0);
}

TEST_F(ControlsTest, ASliderKeepsItsValueWithinItsRange) {
  auto slider = AddSlider();
  slider->SetRange(0, 10);
  slider->SetValue(12);
  EXPECT_EQ(slider->Value(), 10);
  // Narrowing the range moves a value that is now outside: 10 becomes 8 without another SetValue.
  slider->SetRange(0, 8);
  EXPECT_EQ(slider->Value(), 8);
}

TEST_F(ControlsTest, ATapSetsASliderIfItIsInteractable) {
  auto slider = AddSlider();
  Tap({30, 10});
  // The slider starts at x = 0 and is 100 wide, so a tap at x = 30 selects .3 of its range, which
  // is 0 to 1 unless SetRange is called.
  EXPECT_NEAR(slider->Value(), .3f, .001f);
  slider->SetInteractable(false);
  Tap({70, 10});
  EXPECT_NEAR(slider->Value(), .3f, .001f);
}

TEST_F(ControlsTest, ATapSwitchesAToggle) {
  auto toggle = Add<Toggle>("Toggle", {0, 0}, {100, 100});
  EXPECT_EQ(ChangesDuring(toggle->onChange, [] { Tap({50, 50}); }), 1);
  EXPECT_TRUE(toggle->Value());
  // The tap has already switched the toggle on, so setting the same value again must stay silent.
  EXPECT_EQ(ChangesDuring(toggle->onChange, [&] { toggle->SetValue(true); }), 0);
}

// Returns how far a part of a control is to the right of the control's middle, in pixels.
static float OffsetFromMiddle(const RectPart& control, const char* part) {
  // Both positions are absolute, so the result doesn't depend on where the control lies on the
  // canvas.
  return control.object->Child(part)->Transform()->Position().x - control.rect.Position().x;
}

TEST_F(ControlsTest, ASliderShowsItsValue) {
  const auto slider = Templates::Make("widgets/slider", canvas)->Get<Slider>();
  const float width = slider->rect.Width();
  for (const float value : {.25f, .75f}) {
    slider->SetValue(value);
    Frames();
    // At .25 the fill is a quarter of the width and the handle lies a quarter to the left of the
    // middle, since .25 - .5 = -.25; at .75 it lies as far to the right.
    EXPECT_FLOAT_EQ(RectOf(slider->object->Child("Fill"))->Width(), value * width);
    EXPECT_FLOAT_EQ(OffsetFromMiddle(*slider, "Handle"), (value - .5f) * width);
  }
}

TEST_F(ControlsTest, ATogglesKnobIsAtTheRightIfItIsOn) {
  const auto toggle = Templates::Make("widgets/toggle", canvas)->Get<Toggle>();
  toggle->SetValue(true);
  Frames();
  // Just the side is checked, so the template's sizes can change without breaking the test.
  EXPECT_GT(OffsetFromMiddle(*toggle, "Knob"), 0);
  toggle->SetValue(false);
  Frames();
  EXPECT_LT(OffsetFromMiddle(*toggle, "Knob"), 0);
}

TEST_F(ControlsTest, ABarShowsItsValueAndWhatIsAboutToBeAdded) {
  const auto bar = Templates::Make("widgets/fill-bar", canvas)->Get<FillBar>();
  bar->SetValue(.5f, /*gain=*/.2f);
  const auto filled = [&](const char* part) { return bar->object->Child(part)->Get<Image>()->FillAmount(); };
  EXPECT_EQ(filled("Bar"), .5f);
  // The second part is filled up to the sum and not by the gain alone: .5 + .2 = .7. The sum is
  // written out because the comparison is exact, and both sides must round alike.
  EXPECT_EQ(filled("More"), .5f + .2f);
}
