// Rows of numbers or texts, which players turn like a wheel.
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/NumberScroller.h"

using namespace engine;
using namespace world;

namespace {

struct Wheels : BareInterface {
  static void LiftFinger() {
    Input::TouchUp(0);
    Play(4);  // until the wheel has stopped
  }
  static float ContentX(NumberScroller& wheel) { return RectOf(*wheel.object->Child("Content")).AnchoredPosition().x; }
};

// A wheel with the numbers from 0 to 99.
struct NumberWheel : Wheels {
  static constexpr float itemWidth = 104;  // of a number in the template
  const Ref<NumberScroller> wheel = Create<NumberScroller>("widgets/number-scroller");
  static void DragAlmostToNextNumber() { DragFromMiddle({14 - itemWidth, 0}, /*frames=*/5); }
};

// A wheel with the texts from "a" to "e".
struct TextWheel : Wheels {
  static constexpr float itemWidth = 160;  // of a text in the template
  const Ref<TextScroller> wheel = Create<TextScroller>("widgets/text-scroller");
  TextWheel() { wheel->SetTextItems({"a", "b", "c", "d", "e"}); }
};

}  // namespace

TEST_F(NumberWheel, TheLastNumberIsFollowedByTheFirst) {
  wheel->SetSelectedValue(99);
  std::vector<int> values;
  const Subscription subscription = wheel->onValueChanged.Add([&](int value) { values.push_back(value); });
  DragAlmostToNextNumber();
  LiftFinger();
  ASSERT_FALSE(values.empty());
  EXPECT_EQ(values.front(), 0);
}

TEST_F(NumberWheel, StopsExactlyOnANumber) {
  DragAlmostToNextNumber();
  LiftFinger();
  EXPECT_NEAR(std::remainder(ContentX(*wheel), itemWidth), 0, .01f);
}

TEST_F(NumberWheel, ShowsSmallNumbersWithTwoDigits) {
  wheel->SetSelectedValue(7);
  const auto labels = wheel->object->All<TextLabel>(Scope::Descendants);
  EXPECT_TRUE(std::ranges::any_of(labels, [](auto& label) { return label->Text() == "07" && label->Alpha() > .9f; }));
}

TEST_F(TextWheel, BouncesBackToTheLastText) {
  wheel->SetSelectedText("d");
  DragFromMiddle({-500, 0}, /*frames=*/5);  // further than the last text
  const float xOfLastText = -4 * itemWidth;
  EXPECT_GT(ContentX(*wheel), xOfLastText - itemWidth) << "the wheel can be dragged far beyond its end";
  LiftFinger();
  EXPECT_EQ(wheel->SelectedText(), "e");
  EXPECT_EQ(wheel->Velocity(), Vector2(0));
}

TEST_F(TextWheel, AnUnknownTextSelectsTheFirst) {
  wheel->SetSelectedText("d");
  wheel->SetSelectedText("x");
  EXPECT_EQ(wheel->SelectedText(), "a");
}
