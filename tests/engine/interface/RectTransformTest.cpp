/*
 * Places nested rectangles on a canvas by anchors, pivots and offsets, and reads back their sizes
 * and positions. The first tests use a screen with one pixel per unit, so both measures agree; the
 * later ones halve the screen, which separates units from pixels. SetScreen changes the global
 * screen, so each fixture sets the size it needs.
 */
#include "engine/interface/Canvas.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

// A canvas of 1080 x 1920 units. `outer` fills its lower half, except 40 units at the left and at the right. `inner` fills `outer`.
struct RectTransformTest : testing::Test {
  RectTransformTest() {
    SetScreen(1080, 1920);
    canvas->Add<Canvas>();
    // The size is added to the area between the anchors: 1080 - 80 = 1000 wide, and 1920 / 2 + 0 =
    // 960 high, with its centre at (540, 480).
    outer->SetPlace({.anchorMin = {0, 0}, .anchorMax = {1, .5f}, .pivot = {.5f, .5f}, .position = {0, 0}, .size = {-80, 0}});
    inner->Stretch();
  }
  static void SetScreen(int width, int height) {
    Screen::SetDeviceSize(width, height);
    Screen::Update();
  }
  static Vector2 OnScreen(Ref<RectTransform> rect) { return Vector2(rect->Position()); }

  // These members are created before the constructor's body runs, in this order, since each one
  // needs its parent.
  Ref<SceneObject> canvas = SceneObject::Create("Canvas");
  Ref<RectTransform> outer = RectOf(SceneObject::Create("Outer", canvas));
  Ref<RectTransform> inner = RectOf(SceneObject::Create("Inner", outer->object));
  static constexpr Vector2 outerSize{1000, 960};
  static constexpr Vector2 outerCenter{540, 480};
};

TEST_F(RectTransformTest, FollowsTheAnchorsInItsParent) {
  EXPECT_EQ(inner->Size(), outerSize);
  EXPECT_EQ(OnScreen(inner), outerCenter);
}

TEST_F(RectTransformTest, OffsetsMoveItsCorners) {
  inner->SetOffsetMin({10, 20});
  inner->SetOffsetMax({-30, -40});
  // Both corners move inwards, so the size shrinks by the sum of both offsets, to 960 x 900.
  EXPECT_EQ(inner->Size(), outerSize - Vector2(10 + 30, 20 + 40));
  EXPECT_EQ(inner->OffsetMin(), Vector2(10, 20));
  EXPECT_EQ(inner->OffsetMax(), Vector2(-30, -40));
}

TEST_F(RectTransformTest, AnOffsetLeavesTheOppositeCornerWhateverThePivot) {
  inner->SetPivot({.25f, 1});
  // Read after the pivot has been set, so that the comparison below shows the effect of
  // SetOffsetMax alone.
  const Vector2 lowerLeft = inner->OffsetMin();
  inner->SetOffsetMax({-30, -60});
  EXPECT_LT(Distance(inner->OffsetMax(), Vector2(-30, -60)), .01f);
  EXPECT_LT(Distance(inner->OffsetMin(), lowerLeft), .01f);
}

TEST_F(RectTransformTest, ItsWorldPositionAlsoSetsTheAnchoredPosition) {
  inner->SetPosition(Vector3(outerCenter + Vector2(7, -5), 0));
  EXPECT_EQ(inner->AnchoredPosition(), Vector2(7, -5));
}

TEST_F(RectTransformTest, ThePivotOfItsParentDoesntChangeItsSize) {
  outer->SetPivot({0, 0});
  EXPECT_EQ(inner->Size(), outerSize);
}

TEST_F(RectTransformTest, KeepsItsPlaceOnTheScreenBelowANewParent) {
  // Moves the centre of `inner` by half the offset, to (545, 490), so that it no longer coincides
  // with the centre of `outer`.
  inner->SetOffsetMin({10, 20});
  const Vector2 before = OnScreen(inner);
  inner->object->SetParent(canvas);
  EXPECT_LT(Distance(OnScreen(inner), before), .01f);
}

TEST_F(RectTransformTest, KeepsItsAnchoredPositionBelowANewParentIfAsked) {
  outer->SetAnchoredPosition({7, 7});
  // With KeptPose::Local, the numbers relative to the parent stay, rather than the place on the
  // screen as in the test above.
  outer->object->SetParent(SceneObject::Create("Half", canvas), KeptPose::Local);
  EXPECT_EQ(outer->AnchoredPosition(), Vector2(7, 7));
}

// ---- on a screen with half as many pixels

struct SmallScreenTest : RectTransformTest {
  SmallScreenTest() {
    // The base constructor has already built everything at full size, so the canvas has to adapt
    // to a change.
    SetScreen(540, 960);
    world::Frames();
  }
  // A box of 100 x 100 units, 20 units from the right side of the canvas and 40 units from the upper one.
  Ref<RectTransform> AddBoxInCorner() {
    const auto box = RectOf(SceneObject::Create("Box", canvas));
    // Anchors and pivot are all at the upper right, so the position is the distance between the
    // two corners.
    box->SetPlace({.anchorMin = {1, 1}, .anchorMax = {1, 1}, .pivot = {1, 1}, .position = {-20, -40}, .size = {100, 100}});
    return box;
  }
};

TEST_F(SmallScreenTest, APixelIsTwoUnitsLarge) { EXPECT_EQ(canvas->Get<Canvas>()->ScaleFactor(), .5f); }

// 20 and 40 units are 10 and 20 pixels here, which puts the corner at (530, 940).
TEST_F(SmallScreenTest, ItsWorldPositionIsInPixels) { EXPECT_EQ(OnScreen(AddBoxInCorner()), Vector2(540 - 20 / 2, 960 - 40 / 2)); }

TEST_F(SmallScreenTest, CoversPixels) {
  const auto box = AddBoxInCorner();
  // In pixels, the box spans x 480 to 530 and y 890 to 940, so this point is (480, 915).
  const Vector2 leftSide(540 - (20 + 100) / 2, 960 - (40 + 50) / 2);  // the middle of the box's left side
  EXPECT_TRUE(box->Covers(leftSide + Vector2(5, 0)));
  EXPECT_FALSE(box->Covers(leftSide - Vector2(5, 0)));
}

TEST_F(SmallScreenTest, ACanvasCanScaleByItsWidthAlone) {
  constexpr float byWidth = 0;
  // The width gives 540 / 1080 = .5 and the height 960 / 960 = 1, so any influence of the height
  // would show in the result.
  canvas->Get<Canvas>()->SetScaling({1080, 960}, byWidth);
  EXPECT_EQ(canvas->Get<Canvas>()->ScaleFactor(), .5f);
}
