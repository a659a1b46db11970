#include "engine/interface/Template.h"
#include "tests/engine/interface/TouchScreen.h"
using namespace engine;
using namespace world;

struct ControlsTest : testing::Test, TouchScreen {};

static int ChangesDuring(ControlEvent& onChange, auto&& function) {
  int changes = 0;
  const auto subscription = onChange.Add([&] { ++changes; });
  function();
  return changes;
}

TEST_F(ControlsTest, ASliderReportsOnlyRealChanges) {
  auto slider = Add<Slider>("Slider", {0, 0}, {100, 20});
  slider->SetRange(0, 10);
  EXPECT_EQ(ChangesDuring(slider->onChange, [&] { slider->SetValue(5); }), 1);
  EXPECT_EQ(ChangesDuring(slider->onChange, [&] { slider->SetValue(5); }), 0);
  EXPECT_EQ(ChangesDuring(slider->onChange, [&] { slider->SetValue(12); }), 1);
  EXPECT_EQ(slider->Value(), 10) << "within its range";
}

TEST_F(ControlsTest, ATapSetsASliderIfItIsInteractable) {
  auto slider = Add<Slider>("Slider", {0, 0}, {100, 20});
  Tap({30, 10});
  EXPECT_NEAR(slider->Value(), .3f, .001f);
  slider->SetInteractable(false);
  Tap({70, 10});
  EXPECT_NEAR(slider->Value(), .3f, .001f);
}

TEST_F(ControlsTest, ATapSwitchesAToggle) {
  auto toggle = Add<Toggle>("Toggle", {0, 0}, {100, 100});
  EXPECT_EQ(ChangesDuring(toggle->onChange, [] { Tap({50, 50}); }), 1);
  EXPECT_TRUE(toggle->Value());
  EXPECT_EQ(ChangesDuring(toggle->onChange, [&] { toggle->SetValue(true); }), 0);
}

TEST_F(ControlsTest, SlidersAndTogglesShowTheirValues) {
  const auto slider = Templates::Make("widgets/slider", canvas)->Get<Slider>();
  const auto toggle = Templates::Make("widgets/toggle", canvas)->Get<Toggle>();
  const auto part = [](const auto& control, const char* name) { return RectOf(control->object->Child(name)); };
  const float sliderWidth = slider->rect.Width();
  for (const float value : {.25f, .75f}) {
    slider->SetValue(value);
    toggle->SetValue(value > .5f);
    Frames();
    EXPECT_FLOAT_EQ(part(slider, "Fill")->Width(), value * sliderWidth);
    const float offsetFromMiddle = part(slider, "Handle")->Position().x - slider->rect.Position().x;
    EXPECT_FLOAT_EQ(offsetFromMiddle, (value - .5f) * sliderWidth);
    EXPECT_EQ(part(toggle, "Knob")->Position().x > toggle->rect.Position().x, toggle->Value());
  }
}

TEST_F(ControlsTest, ABarShowsItsValueAndWhatIsAboutToBeAdded) {
  const auto bar = Templates::Make("widgets/fill-bar", canvas)->Get<FillBar>();
  bar->SetValue(.5f, /*gain=*/.2f);
  std::vector<float> amounts;
  for (const auto& image : bar->object->All<Image>(Scope::Descendants)) amounts.push_back(image->FillAmount());
  EXPECT_THAT(amounts, testing::IsSupersetOf({.5f, .5f + .2f}));  // the image of the value, and that of the value with the gain
}
