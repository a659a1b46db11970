/*
 * Checks toggles, progress bars and the reaction of the interface to a rotation of the device.
 * Widgets are made from templates, driven by taps, direct calls or a new screen size, and read
 * back after enough frames for their animations. The fixtures prepare a group of toggles or a
 * progress bar with its label. Several tests look at what happens during a change, through
 * callbacks that note the state at that moment.
 */
#include "engine/core/World.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/Toggles.h"

using namespace engine;
using namespace world;

namespace {

struct Widgets : BareInterface {};

// Three toggles, of which only one can be on.
struct ToggleGroups : BareInterface {
  Ref<KovraToggleController> group;
  std::vector<Ref<KovraToggle>> toggles;

  ToggleGroups() {
    Templates::SetText("test/group", R"({ "rect": ["center", 0, 0, 900, 80], "HorizontalLayout": {},
        "KovraToggleController": { "toggles": "*" },
        "children": { "A": { "use": "widgets/choice" }, "B": { "use": "widgets/choice" }, "C": { "use": "widgets/choice" } } })");
    group = Create<KovraToggleController>("test/group");
    // States() and the expected indices rely on this order: A is index 0 and the first digit.
    toggles = group->object->All<KovraToggle>(Scope::Descendants);
  }
  // Returns a digit for each toggle: 1 if it is on, otherwise 0.
  std::string States() const {
    std::string states;
    for (const auto& toggle : toggles) states += toggle->isOn() ? "1" : "0";
    return states;
  }
};

struct ProgressBars : BareInterface {
  // Has to stay above the label, which is initialized from it.
  const Ref<ProgressBar> bar = Create<ProgressBar>("widgets/progress-bar");
  const Ref<TextLabel> label = bar->object->Get<TextLabel>(Scope::Descendants);
};

}  // namespace

TEST_F(ToggleGroups, ReportEachTapOnceAndBeforeTheChange) {
  std::string reports;         // "index:states " for each tap
  for (int i = 0; i < 2; ++i)  // the second callback replaces the first
    group->Setup({group.Get(), [&](int index) { reports += std::to_string(index) + ":" + States() + " "; }}, /*indexToSelect=*/-1);
  // The group is 900 wide around x = 540, so each toggle has a share of 300 and the centres are at
  // 240, 540 and 840.
  const Vector2 first(240, 960), third(840, 960);  // centres of the outer toggles, in pixels
  Tap(third);
  Tap(third);
  Tap(first);
  // One entry for each tap, although Setup ran twice. The third tap still sees 001, since the
  // callback comes before the change to 100.
  EXPECT_EQ(reports, "2:000 2:001 0:001 ");
  EXPECT_EQ(States(), "100");
}

TEST_F(ToggleGroups, HaveAtMostOneToggleOn) {
  group->Setup({}, /*indexToSelect=*/-1);
  EXPECT_EQ(States(), "000");
  group->ChangeIndex(0);
  group->ChangeIndex(1);
  EXPECT_EQ(States(), "010");
  // One past the last index, which is 2.
  group->ChangeIndex(3);
  EXPECT_EQ(States(), "000") << "an invalid index has to switch all toggles off";
}

TEST_F(Widgets, AfterQuickTapsTheKnobShowsTheLastState) {
  auto toggle = Create<CasualToggle>("widgets/casual-toggle");
  auto knob = toggle->object->Child("ButtonImage")->Get<Image>(), fill = toggle->object->Child("FillImage")->Get<Image>();
  // Three taps in a row end in the on state if the toggle begins off.
  for (int i = 0; i < 3; ++i) Tap(middle);
  Play(.3);
  EXPECT_EQ(knob->rect.AnchoredPosition().x, 31);  // its place when the toggle is on
  EXPECT_EQ(fill->FillAmount(), 1);
}

TEST_F(Widgets, TheKnobOfAPlainToggleJumps) {
  const auto plain = Create<Toggle>("widgets/toggle");
  // Reads the position anew at each call, so the two results can be compared without any time
  // passing between them.
  const auto place = [&] { return plain->object->FindDescendant("Knob")->Transform()->Position().x; };
  const float off = place();
  plain->SetValue(true);
  EXPECT_GT(place(), off);
}

// ---- progress bars

// With labelIsInt, the label shows whole numbers. Otherwise, the value decides for both numbers: 2.5/10.0, but 3/10.
TEST_F(ProgressBars, ShowTheValueAndTheMaximum) {
  // Shows how label and fill differ outside the range: -3 gives the label 0 and an empty fill,
  // while 12 stays 12 in the label but fills the bar only to 1. Values are rounded for whole
  // numbers, so 1234.6 becomes 1,235.
  struct Case {
    float max;
    float value;
    bool labelIsInt;
    const char* text;
  } cases[] = {
      {5000, 1234.6f, true, "1,235/5,000xp"},
      {10, 2.5f, false, "2.5/10.0xp"},
      {10.4f, 3, false, "3/10xp"},
      {10, -3, true, "0/10xp"},
      {10, 12, true, "12/10xp"},
  };
  // All cases share one bar, so each Setup has to replace the maximum and the label format of the
  // case before.
  for (auto [max, value, labelIsInt, text] : cases) {
    bar->Setup(max, /*minValue=*/0, labelIsInt, "xp");
    bar->SetProgress(value);
    EXPECT_EQ(label->Text(), text);
    // The fill is switched off entirely at zero or below, as in the case of -3.
    EXPECT_EQ(bar->object->Child("Fill")->IsSwitchedOn(), value > 0);
    // The plain quotient is the expected fraction only because the minimum is 0.
    EXPECT_FLOAT_EQ(bar->BarFillImage()->FillAmount(), Clamp01(value / max));
  }
}

TEST_F(ProgressBars, IgnoreValuesBeforeTheirSetup) {
  // Without a Setup the call has no effect, so the value stays 0 instead of becoming 3.
  bar->SetProgress(3);
  EXPECT_EQ(bar->GetValue(), 0);
}

TEST_F(ProgressBars, FormatNumbersForTheLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::de);
  // No unit is passed this time, so the expected label ends after the number.
  bar->Setup(10, /*minValue=*/0, /*labelIsInt=*/false);
  bar->SetProgress(2.5f);
  EXPECT_EQ(label->Text(), "2,5/10,0");
}

TEST_F(ProgressBars, LargeIncreasesTakeLonger) {
  struct Change {
    float from;
    float to;
    float seconds;
  };
  bar->Setup(10);
  // Rising by 8 of 10 takes .9 s, but rising by .5 takes .3 s. Falling by 8 also takes .3 s, so
  // only increases are prolonged.
  for (auto [from, to, seconds] : {Change{2, 10, .9f}, {5, 5.5f, .3f}, {10, 2, .3f}}) {
    bool isDone = false;
    bar->SetProgress(from);
    bar->AnimateToValue(to, {bar.Get(), [&] { isDone = true; }});
    // 1 and 7 match neither the value nor the maximum, so the label can't show them by an ordinary
    // update.
    bar->UpdateLabelAfterDalay(1, 7);  // the label shows this at the end of the animation
    // The two waits enclose the expected end by .04 s on each side: for .9 s, the checks come at
    // .86 and .94 s.
    Play(seconds - .04);
    EXPECT_FALSE(isDone);
    Play(.08);
    EXPECT_TRUE(isDone);
    EXPECT_EQ(bar->GetValue(), to);
    EXPECT_EQ(label->Text(), "1/7");
  }
  Play(1);
  EXPECT_EQ(bar->rect.LocalScale().x, 1) << "the bar still bounces";
}

TEST_F(ProgressBars, LeaveNoReferencesIfDestroyedWhileFilling) {
  // Counted after the fixture has made the bar, so only what the calls below retain can make a
  // difference.
  const size_t before = engine::world.retained.size();  // number of objects whose memory is kept by callbacks
  bar->Setup(10);
  bar->AnimateToValue(5);
  bar->UpdateLabelAfterDalay(5, 10);
  // Both the animation and the delayed label are still pending here, and their callbacks have to
  // be released with the bar.
  bar->object->Destroy();
  Frames(3);
  EXPECT_EQ(engine::world.retained.size(), before) << "callbacks keep objects";
}

// Over the fill, the label would have another colour.
TEST_F(Widgets, TheLabelOfAnEmptyProgressBarHasItsTemplatesColor) {
  // "set" changes the colour of the child "Number" and leaves the rest of the used template as it
  // is.
  Templates::SetText(
      "test/bar", R"({ "use": "widgets/progress-bar", "set": { "Number": { "TextLabel": { "color": "#FF0000" } } } })");
  const auto bar = Create<ProgressBar>("test/bar");
  bar->Setup(10);
  bar->SetProgress(0);
  EXPECT_EQ(bar->object->Child("Number")->Get<TextLabel>()->GetColor(), Color::Hex(0xFF0000));
}

// ---- the device

TEST_F(Widgets, EnlargedContentReturnsToItsSizeAfterARotation) {
  // The zoom has a height only in landscape, so turning back to portrait has to undo the scale and
  // not just stop changing it.
  Templates::SetText("test/zoomed", R"({ "rect": "fill", "ZoomToHeight": { "height": 0, "height@landscape": 800 } })");
  Ref<SceneObject> zoomed = Templates::Make("test/zoomed", screens->Canvas()->object);
  ResizeScreen(landscapeScreen);
  Frames(3);
  EXPECT_GT(zoomed->Transform()->LocalScale().x, 1);
  ResizeScreen(portraitScreen);
  Frames(3);
  EXPECT_EQ(zoomed->Transform()->LocalScale().x, 1);
}

TEST_F(Widgets, RotationsOfTheDeviceAreReported) {
  std::string reported;  // "p" or "l" for each report
  const Subscription subscription = ResponsiveOrientationTrigger::OnChanged.Add([&](bool isPortrait) {
    reported += isPortrait ? "p" : "l";
    // Checked inside the callback, because after the frames have passed the shape would be right
    // in either order.
    EXPECT_EQ(Canvas::shape == eShape::Portrait, isPortrait)
        << "the interface still has its old shape, so its templates will undo what listeners change now";
  });
  EXPECT_TRUE(IsPortrait());
  ResizeScreen(landscapeScreen);
  Frames(3);
  // A single letter: the initial portrait shape isn't reported, and the rotation is reported once.
  EXPECT_EQ(reported, "l");
  EXPECT_FALSE(IsPortrait());
  EXPECT_TRUE(screens->IsInputLocked()) << "keys have to be ignored while the screen turns";
  ResizeScreen(portraitScreen);
  Frames(3);
  EXPECT_EQ(reported, "lp");
}
