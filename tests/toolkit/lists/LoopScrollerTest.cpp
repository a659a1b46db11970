#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/LoopScroller.h"
using namespace engine;
using namespace world;

namespace {

struct Loop : BareInterface {
  Ref<LoopScroller> loop;  // a list of three children, each 400 units wide: A in the middle, the others out of sight
  Loop() {
    Templates::SetText("test/loop", R"({ "rect": ["center", 0, 0, 400, 200], "Image": {},
      "LoopScroller": { "childsRectTransform": "*" },
      "children": {
        "A": { "rect": ["center", 0, 0, 400, 200] },
        "B": { "rect": ["center", 400, 0, 400, 200] },
        "C": { "rect": ["center", 800, 0, 400, 200] } } })");
    loop = Templates::Make("test/loop", screens->Canvas()->object)->Get<LoopScroller>();
  }

  void Swipe(float distance) {
    Drag({distance, 0}, /*frames=*/6);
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
  Swipe(60);  // too short: less than a quarter of a child's width
  ExpectInMiddle(0);
  Swipe(180);  // to the right: shows the next child, which comes in from the left
  ExpectInMiddle(1);
  Swipe(-180);
  ExpectInMiddle(0);
  Swipe(-180);
  ExpectInMiddle(2);
}
