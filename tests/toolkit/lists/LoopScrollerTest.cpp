#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/LoopScroller.h"

using namespace engine;
using namespace world;

namespace {

// A list of three children, each 400 units wide. The first is in the middle, the others are out of sight.
struct Loop : BareInterface {
  static constexpr float longSwipe = 180;  // pixels; more than a quarter of a child's width
  static constexpr float shortSwipe = 60;
  Ref<LoopScroller> loop;

  Loop() {
    Templates::SetText("test/loop", R"({ "rect": ["center", 0, 0, 400, 200], "Image": {},
      "LoopScroller": { "childsRectTransform": "*" },
      "children": {
        "A": { "rect": ["center", 0, 0, 400, 200] },
        "B": { "rect": ["center", 400, 0, 400, 200] },
        "C": { "rect": ["center", 800, 0, 400, 200] } } })");
    loop = Templates::Make("test/loop", screens->Canvas()->object)->Get<LoopScroller>();
  }

  static void Swipe(float distance) {
    DragFromMiddle({distance, 0}, /*frames=*/6);
    Input::TouchUp(0);
    Play(.5);
  }
  void ExpectInMiddle(int child) {
    EXPECT_EQ(loop->FocusedChildIndex(), child);
    EXPECT_EQ(RectOf(*loop->object->Children()[size_t(child)]).AnchoredPosition().x, 0);
  }
};

}  // namespace

TEST_F(Loop, SwipesRotateTheChildrenInBothDirections) {
  Swipe(longSwipe);  // to the right: the next child comes in from the left
  ExpectInMiddle(1);
  Swipe(-longSwipe);
  ExpectInMiddle(0);
  Swipe(-longSwipe);
  ExpectInMiddle(2);
}

TEST_F(Loop, AShortSwipeKeepsTheChild) {
  Swipe(shortSwipe);
  ExpectInMiddle(0);
}
