/*
 * Taps and switches toggles made from templates, then compares their reported states and the
 * places of their knobs. For groups, the fixture builds a controller with three toggles and turns
 * their states into a string of digits, which the tests read both inside the click callback and
 * after it. Single toggles are checked by the position of their images or knob.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/Toggles.h"

using namespace engine;
using namespace world;

namespace {

struct Toggles : BareInterface {};

// Three toggles, First to Third, of which at most one can be on.
struct ToggleGroups : BareInterface {
  // As an index it matches no toggle, so a group set up with it starts as "000".
  static constexpr int none = -1;
  Ref<KovraToggleController> group;
  std::vector<Ref<KovraToggle>> toggles;

  ToggleGroups() {
    Templates::SetText("test/group", R"({ "rect": ["center", 0, 0, 900, 80], "HorizontalLayout": {},
        "KovraToggleController": { "toggles": "*" },
        "children": {
          "First": { "use": "widgets/choice" },
          "Second": { "use": "widgets/choice" },
          "Third": { "use": "widgets/choice" } } })");
    group = Create<KovraToggleController>("test/group");
    // The order matters: the digits of States() have to line up with the indices that the
    // controller reports, so "Third" is index 2 and the last digit.
    toggles = group->object->All<KovraToggle>(Scope::Descendants);
  }
  // Returns a digit for each toggle: 1 if it is on, otherwise 0.
  std::string States() const {
    std::string states;
    for (const auto& toggle : toggles) states += toggle->isOn() ? "1" : "0";
    return states;
  }
};

}  // namespace

// ---- groups

TEST_F(ToggleGroups, ReportEachTapBeforeTheChange) {
  std::string reports;  // "index:states " for each tap
  // States() runs inside the callback, so each report holds the states from before the tap takes
  // effect.
  group->Setup({group.Get(), [&](int index) { reports += std::to_string(index) + ":" + States() + " "; }}, none);
  TapObject("Third", .1);
  TapObject("Third", .1);
  TapObject("First", .1);
  // The second tap on Third is reported although Third is already on, and the tap on First still
  // sees 001.
  EXPECT_EQ(reports, "2:000 2:001 0:001 ");
  EXPECT_EQ(States(), "100");
}

TEST_F(ToggleGroups, ReportATapOnceEvenIfSetUpTwice) {
  int reports = 0;
  const Callback<int> onClick(group.Get(), [&](int) { ++reports; });
  group->Setup(onClick, none);
  group->Setup(onClick, none);
  TapObject("Second", .1);
  EXPECT_EQ(reports, 1);
}

TEST_F(ToggleGroups, HaveAtMostOneToggleOn) {
  group->Setup({}, none);
  EXPECT_EQ(States(), "000");
  group->ChangeIndex(0);
  group->ChangeIndex(1);
  EXPECT_EQ(States(), "010");
  // The indices end at 2, so 3 is the first invalid one.
  group->ChangeIndex(3);
  EXPECT_EQ(States(), "000") << "an invalid index has to switch all toggles off";
}

// ---- single toggles

TEST_F(Toggles, AfterQuickTapsTheKnobShowsTheLastState) {
  const Ref<CasualToggle> toggle = Create<CasualToggle>("widgets/casual-toggle");
  // An odd number of taps, so a toggle that starts off ends on: on, off, on.
  for (int i = 0; i < 3; ++i) Tap(middle);
  Play(.3);                               // longer than the animation
  constexpr float knobOffsetWhenOn = 31;  // units
  EXPECT_EQ(toggle->object->Child("ButtonImage")->Get<Image>()->rect.AnchoredPosition().x, knobOffsetWhenOn);
  EXPECT_EQ(toggle->object->Child("FillImage")->Get<Image>()->FillAmount(), 1);
}

TEST_F(Toggles, TheKnobOfAPlainToggleJumps) {
  const Ref<Toggle> toggle = Create<Toggle>("widgets/toggle");
  const Ref<Transform> knob = toggle->object->FindDescendant("Knob")->Transform();
  const float positionWhenOff = knob->Position().x;
  toggle->SetValue(true);
  // No time passes after SetValue, so the knob has to move within that call.
  EXPECT_GT(knob->Position().x, positionWhenOff);
}
