#include "engine/core/World.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/Toggles.h"
using namespace engine;
using namespace world;

namespace {

struct Widgets : Interface {
  Widgets() : Interface(false) { screens->SetEnabled(false); }
};

}  // namespace

TEST_F(Widgets, TogglesFormAGroup) {
  Templates::SetText("test/group",
      "{ \"rect\": [\"center\", 0, 0, 900, 80], \"HorizontalLayout\": {}, \"KovraToggleController\": { \"toggles\": \"*\" }, "
      "\"children\": { \"A\": { \"use\": \"widgets/choice\" }, \"B\": { \"use\": \"widgets/choice\" }, \"C\": { \"use\": "
      "\"widgets/choice\" } } }");
  auto group = Create<KovraToggleController>("test/group");
  auto toggles = group->object->All<KovraToggle>(Scope::Descendants);
  auto on = [&] {
    std::string all;
    for (auto& toggle : toggles) all += toggle->isOn() ? "1" : "0";
    return all;
  };
  std::string heard;
  for (int i = 0; i < 2; ++i)
    group->Setup({group.Get(), [&](int index) { heard += std::to_string(index) + ":" + on() + " "; }}, -1);
  EXPECT_EQ(on(), "000");
  Tap({840, 960});
  Tap({840, 960});
  Tap({240, 960});
  EXPECT_EQ(heard, "2:000 2:001 0:001 ");  // once per tap, and before the change
  EXPECT_EQ(on(), "100");
  group->ChangeIndex(1);
  EXPECT_EQ(on(), "010");
  group->ChangeIndex(3);
  EXPECT_EQ(on(), "000");
}

TEST_F(Widgets, AKnobSlidesToTheLastChange) {
  auto toggle = Create<CasualToggle>("widgets/casual-toggle");
  auto knob = toggle->object->Child("ButtonImage")->Get<Image>(), fill = toggle->object->Child("FillImage")->Get<Image>();
  Tap({540, 960});
  Tap({540, 960});
  Tap({540, 960});
  Play(.3);
  EXPECT_EQ(knob->rect.AnchoredPosition().x, 31);
  EXPECT_EQ(fill->FillAmount(), 1);

  const auto plain = Create<Toggle>("widgets/toggle");
  const auto place = [&] { return plain->object->FindDescendant("Knob")->Transform()->Position().x; };
  const float off = place();
  plain->SetValue(true);
  EXPECT_GT(place(), off);
}

TEST_F(Widgets, ABarShowsProgress) {
  auto bar = Create<ProgressBar>("widgets/progress-bar");
  auto label = bar->object->Get<TextLabel>(Scope::Descendants);
  bar->SetProgress(3);
  EXPECT_EQ(bar->GetValue(), 0);  // not set up yet
  struct Case {
    float max;
    float value;
    bool isInt;
    const char* text;
  };
  for (auto [max, value, isInt, text] : std::initializer_list<Case>{{5000, 1234.6f, true, "1,235/5,000xp"},
           {10, 2.5f, false, "2.5/10.0xp"}, {10.4f, 3, false, "3/10xp"}, {10, -3, true, "0/10xp"}, {10, 12, true, "12/10xp"}}) {
    bar->Setup(max, 0, isInt, "xp");
    bar->SetProgress(value);
    EXPECT_EQ(label->Text(), text);
    EXPECT_EQ(bar->object->Child("Fill")->IsSwitchedOn(), value > 0);
    EXPECT_FLOAT_EQ(bar->BarFillImage()->FillAmount(), Clamp01(value / max));
  }
  const DCopy::eLanguage before = DCopy::Language();
  DCopy::SetLanguage(DCopy::eLanguage::de);
  bar->Setup(10, 0, false, "xp");
  bar->SetProgress(2.5f);
  EXPECT_EQ(label->Text(), "2,5/10,0xp");
  DCopy::SetLanguage(before);
  bar->Setup(10);
  struct Way {
    float from;
    float to;
    float length;
  };
  for (auto [from, to, length] : {Way{2, 10, .9f}, {5, 5.5f, .3f}, {10, 2, .3f}}) {
    bool done = false;
    bar->SetProgress(from);
    bar->AnimateToValue(to, {bar.Get(), [&] { done = true; }});
    bar->UpdateLabelAfterDalay(1, 7);
    Play(length - .04);
    EXPECT_FALSE(done);
    Play(.08);
    EXPECT_TRUE(done);
    EXPECT_EQ(bar->GetValue(), to);
    EXPECT_EQ(label->Text(), "1/7");
  }
  Play(1);
  EXPECT_EQ(bar->rect.LocalScale().x, 1);
}

TEST_F(Widgets, ABarDestroyedWhileFillingLeavesNoReferences) {
  Frames(2);
  const size_t before = engine::world.retained.size();
  auto bar = Create<ProgressBar>("widgets/progress-bar");
  bar->Setup(10);
  bar->AnimateToValue(5);
  bar->UpdateLabelAfterDalay(5, 10);
  bar->object->Destroy();
  Frames(3);
  EXPECT_EQ(engine::world.retained.size(), before);
}

TEST_F(Widgets, RotationsOfTheDeviceAreReported) {
  std::string heard;
  auto hears = ResponsiveOrientationTrigger::OnChanged.Add([&](bool isPortrait) {
    heard += isPortrait ? "p" : "l";
    EXPECT_EQ(Canvas::shape == eShape::Portrait, isPortrait) << "templates would undo what is placed now";
  });
  EXPECT_TRUE(IsPortrait());
  engine::Screen::SetDeviceSize(1920, 1080);
  Frames(3);
  EXPECT_EQ(heard, "l");
  EXPECT_FALSE(IsPortrait());
  EXPECT_TRUE(screens->IsInputLocked());
  engine::Screen::SetDeviceSize(1080, 1920);
  Frames(3);
  EXPECT_EQ(heard, "lp");
}
