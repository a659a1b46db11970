#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

static Ref<SceneObject> NewCanvas(int width = 1080, int height = 1920) {
  Screen::SetDeviceSize(width, height);
  Screen::Update();
  auto canvas = SceneObject::Create("Canvas");
  canvas->Add<Canvas>();
  return canvas;
}

TEST(RectTransform, FollowsAnchorsAndPositions) {
  auto canvas = NewCanvas();
  auto box = RectOf(SceneObject::Create("Box", canvas)), inner = RectOf(SceneObject::Create("Inner", box->object));
  box->SetPlace({{0, 0}, {1, .5f}, {.5f, .5f}, {0, 0}, {-80, 0}});
  inner->Stretch();
  EXPECT_EQ(inner->Size(), Vector2(1000, 960));
  EXPECT_EQ(Vector2(inner->Position()), Vector2(540, 480));
  inner->SetOffsetMin({10, 20});
  inner->SetOffsetMax({-30, -40});
  EXPECT_EQ(inner->Size(), Vector2(960, 900));
  EXPECT_EQ(inner->OffsetMin(), Vector2(10, 20));
  EXPECT_EQ(inner->OffsetMax(), Vector2(-30, -40));
  inner->SetPosition({540, 480, 0});  // setting the world position also changes the anchored position
  EXPECT_EQ(inner->AnchoredPosition(), Vector2(0, 0));
  box->SetPivot({0, 0});
  EXPECT_EQ(inner->Size(), Vector2(960, 900));
  inner->object->SetParent(canvas);  // keeps its position on the screen
  EXPECT_LT(Distance(Vector2(inner->Position()), Vector2(500, 480)), .01f);
  inner->SetPivot({.25f, 1});
  const Vector2 low = inner->OffsetMin();
  inner->SetOffsetMax({-30, -60});
  EXPECT_LT(Distance(inner->OffsetMax(), Vector2(-30, -60)) + Distance(inner->OffsetMin(), low), .01f) << "one corner moves";
  box->SetAnchoredPosition({7, 7});
  box->object->SetParent(SceneObject::Create("Half", canvas), KeptPose::Local);
  EXPECT_EQ(box->AnchoredPosition(), Vector2(7, 7));
}

TEST(Canvas, AWorldPositionIsAPixel) {
  auto canvas = NewCanvas(540, 960);
  auto box = RectOf(SceneObject::Create("Box", canvas));
  box->SetPlace({{1, 1}, {1, 1}, {1, 1}, {-20, -40}, {100, 100}});
  EXPECT_EQ(canvas->Get<Canvas>()->ScaleFactor(), .5f);
  EXPECT_EQ(Vector2(box->Position()), Vector2(530, 940));
  EXPECT_TRUE(box->Covers({485, 895}));
  EXPECT_FALSE(box->Covers({475, 895}));
  canvas->Get<Canvas>()->SetScaling({1080, 960}, 0);  // scales by the width alone
  EXPECT_EQ(canvas->Get<Canvas>()->ScaleFactor(), .5f);
}

TEST(Layout, SizesAreCorrectAfterRebuild) {
  Templates::SetText("column",
      R"({ "rect": ["top", 0, 0, 300, 0], "VerticalLayout": { "padding": [10, 20], "spacing": 5 }, "FitContent": {}, "children": {
    "Text": { "TextLabel": { "text": "one<br>two", "size": 100, "lineHeight": 1 } },
    "Row": { "HorizontalLayout": { "spacing": 10 }, "children": {
      "Fixed": { "rect": ["center", 0, 0, 70, 30] }, "Rest": { "LayoutElement": { "grow": 1 } }, "More": { "LayoutElement": { "grow": 3 } } } } } })");
  auto column = Templates::Make("column", NewCanvas());
  Ref<RectTransform> whole = RectOf(column);
  auto size = [&](const char* path) { return RectOf(column->Child(path))->Size(); };
  Rebuild(whole);
  const float text = size("Text").y;
  EXPECT_GT(text, 160);  // a line of 100 units, and the capital letters of the first line
  EXPECT_LT(text, 180);
  EXPECT_NEAR(whole->Height(), 20 + text + 5 + 100 + 20, 1);
  EXPECT_EQ(size("Row/Rest").x, 47.5f);
  EXPECT_EQ(size("Row/More").x, 142.5f);

  column->Child("Row")->SetActive(false);  // the layout also updates itself before the next frame
  column->Child("Text")->Get<TextLabel>()->SetText("one");
  world::Frames();
  EXPECT_NEAR(whole->Height(), 20 + text - 100 + 20, 1);

  column->Get<VerticalLayout>()->SetEnabled(false);  // other code can move the children, while the size still adapts
  RectOf(column->Child("Text"))->SetAnchoredPosition({999, 0});
  column->Child("Text")->Get<TextLabel>()->SetText("one<br>two");
  world::Frames();
  EXPECT_EQ(RectOf(column->Child("Text"))->AnchoredPosition(), Vector2(999, 0));
  EXPECT_NEAR(whole->Height(), 20 + text + 20, 1);
}

// Makes an item of another column as high as its own object.
struct HeightCopier : RectPart {
  Ref<LayoutElement> item;
  void AtResized() override {
    if (item) item->SetSize({-1, rect.Height()});
  }
};
TEST(Layout, AChangeDuringTheLayoutReachesEarlierObjects) {
  Templates::SetText("columns", R"({ "rect": "fill", "children": {
    "First": { "VerticalLayout": {}, "children": { "Item": { "LayoutElement": {} } } },
    "Second": { "VerticalLayout": {}, "FitContent": {}, "children": { "Content": { "LayoutElement": {} } } } } })");
  const Ref<SceneObject> columns = Templates::Make("columns", NewCanvas());
  const Ref<LayoutElement> item = columns->Child("First/Item")->Get<LayoutElement>();
  columns->Child("Second")->Add<HeightCopier>()->item = item;
  for (const float height : {30.f, 50.f}) {
    columns->Child("Second/Content")->Get<LayoutElement>()->SetSize({-1, height});
    world::Frames();
    EXPECT_EQ(item->rect.Height(), height);
  }
  item->SetSize({-1, 70});
  world::Frames();
  EXPECT_EQ(item->rect.Height(), 70);
}

TEST(Layout, AlignsSmallerChildren) {
  const struct {
    const char* align;
    Vector2 position;  // relative to the centre
  } places[] = {{"top-right", {100, 50}}, {"center", {0, 0}}, {"bottom-left", {-100, -50}}};
  const Ref<SceneObject> canvas = NewCanvas();
  for (const std::string group : {"VerticalLayout", "HorizontalLayout"})
    for (auto& [align, position] : places) {
      Templates::SetText("aligned",
          R"({ "rect": ["center", 0, 0, 300, 200], ")" + group + R"(": { "stretch": false, "align": ")" + align +
              R"(" }, "children": { "Box": { "rect": ["center", 0, 0, 100, 100] } } })");
      const Ref<SceneObject> made = Templates::Make("aligned", canvas);
      world::Frames();
      const RectTransform& box = *RectOf(made->Child("Box"));
      EXPECT_EQ(Vector2(box.Position() - made->Transform()->Position()), position) << group << align;
    }
}

TEST(Layout, CrowdedTextsAreFound) {
  Templates::SetText(
      "crowd", R"({ "children": { "A": { "rect": ["top", 0, 0, 300, 40], "TextLabel": { "text": "Úrsula", "size": 40 } },
    "B": { "rect": ["top", 0, 34, 300, 28], "TextLabel": { "text": "above", "size": 38 } },
    "C": { "rect": ["top", 0, -90, 60, 40], "TextLabel": { "text": "much too long", "size": 40 } },
    "D": { "rect": ["top", 0, 0, 300, 40], "CanvasGroup": { "alpha": 0 }, "TextLabel": { "text": "hidden", "size": 40 } } } })");
  auto faults = FindCrowdedTexts(*Templates::Make("crowd"));
  ASSERT_EQ(faults.size(), 2u);
  EXPECT_THAT(faults[0], testing::EndsWith("\"much too long\" is too long"));
  EXPECT_EQ(faults[1], "crowd/A overlaps B");  // its accent overlaps B
}
