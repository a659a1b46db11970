#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/NumberScroller.h"
using namespace engine;
using namespace world;

namespace {

// An interface for testing rows of numbers or texts, which players turn like a wheel.
struct Wheels : BareInterface {
  void LiftFinger() {
    Input::TouchUp(0);
    Play(4);  // until the wheel has stopped
  }
};

}  // namespace

TEST_F(Wheels, NumbersWrapAround) {
  auto wheel = Create<NumberScroller>("widgets/number-scroller");
  wheel->SetSelectedValue(99);
  std::vector<int> values;
  const Subscription subscription = wheel->onValueChanged.Add([&](int value) { values.push_back(value); });
  Drag({-90, 0}, /*frames=*/5);  // almost by one number
  LiftFinger();
  ASSERT_FALSE(values.empty());
  EXPECT_EQ(values.front(), 0);  // follows 99
  const float itemWidth = 104;   // width of a number in the template
  const float x = RectOf(*wheel->object->Child("Content")).AnchoredPosition().x;
  EXPECT_NEAR(std::remainder(x, itemWidth), 0, .01f) << "it stops exactly on a number";
  wheel->SetSelectedValue(7);
  const auto labels = wheel->object->All<TextLabel>(Scope::Descendants);
  EXPECT_TRUE(std::ranges::any_of(labels, [](auto& l) { return l->Text() == "07" && l->Alpha() > .9f; }));
}

TEST_F(Wheels, TextsDoNotWrapAround) {
  auto wheel = Create<TextScroller>("widgets/text-scroller");
  wheel->SetTextItems({"a", "b", "c", "d", "e"});
  wheel->SetSelectedText("d");
  Drag({-500, 0}, /*frames=*/5);          // further than the last text
  const float itemWidth = 160;            // width of a text in the template
  const float lastText = -4 * itemWidth;  // position of the content with "e" in the middle
  EXPECT_GT(RectOf(*wheel->object->Child("Content")).AnchoredPosition().x, lastText - itemWidth)
      << "the content can hardly be dragged beyond the last text";
  LiftFinger();
  EXPECT_EQ(wheel->SelectedText(), "e");
  EXPECT_EQ(wheel->Velocity(), Vector2(0));
  wheel->SetSelectedText("x");
  EXPECT_EQ(wheel->SelectedText(), "a");
}
