#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

static Ref<SceneObject> NewCanvas() {
  Screen::SetDeviceSize(1080, 1920);
  Screen::Update();
  auto canvas = SceneObject::Create("Canvas");
  canvas->Add<Canvas>();
  return canvas;
}

// A column with a text and a row. Lengths are in units.
struct ColumnTest : testing::Test {
  ColumnTest() {
    Templates::SetText("column", R"({
      "rect": ["top", 0, 0, 300, 0],
      "VerticalLayout": { "padding": [10, 20], "spacing": 5 },
      "FitContent": {},
      "children": {
        "Text": { "TextLabel": { "text": "one<br>two", "size": 100, "lineHeight": 1 } },
        "Row": { "HorizontalLayout": { "spacing": 10 }, "children": {
          "Fixed": { "rect": ["center", 0, 0, 70, 30] },
          "Rest": { "LayoutElement": { "grow": 1 } },
          "More": { "LayoutElement": { "grow": 3 } } } } } })");
    column = Templates::Make("column", NewCanvas());
    LayOutAll(RectOf(column));
    textHeight = SizeOf("Text").y;
  }
  Vector2 SizeOf(const char* path) { return RectOf(column->Child(path))->Size(); }
  float Height() { return RectOf(column)->Height(); }

  Ref<SceneObject> column;
  float textHeight;
  static constexpr float padding = 20;  // above and below
  static constexpr float spacing = 5;
  static constexpr float rowHeight = 100;  // "Rest" and "More" have no "rect", so they have the default height
  static constexpr float lineHeight = 100;

  static constexpr float columnWidth = 300;
  static constexpr float sidePadding = 10;  // on the left and on the right
  static constexpr float fixedWidth = 70;
  static constexpr float rowSpacing = 10;
};

TEST_F(ColumnTest, IsAsHighAsItsContent) {
  const float capitals = textHeight - lineHeight;  // the first line counts from the top of its capitals
  EXPECT_GT(capitals, 60);
  EXPECT_LT(capitals, 80);
  EXPECT_NEAR(Height(), padding + textHeight + spacing + rowHeight + padding, 1);
}

TEST_F(ColumnTest, GrowingItemsShareTheRemainingWidthByWeight) {
  const float remaining = columnWidth - 2 * sidePadding - fixedWidth - 2 * rowSpacing;
  EXPECT_EQ(SizeOf("Row/Rest").x, remaining * 1 / 4);
  EXPECT_EQ(SizeOf("Row/More").x, remaining * 3 / 4);
}

TEST_F(ColumnTest, AdaptsToChangesBeforeTheNextPicture) {
  column->Child("Row")->SetActive(false);
  column->Child("Text")->Get<TextLabel>()->SetText("one");
  world::Frames();
  EXPECT_NEAR(Height(), padding + textHeight - lineHeight + padding, 1);
}

TEST_F(ColumnTest, WhileDisabledItsChildrenKeepTheirPositions) {
  column->Child("Row")->SetActive(false);
  column->Child("Text")->Get<TextLabel>()->SetText("one");  // sets another text, so that the next change has an effect
  column->Get<VerticalLayout>()->SetEnabled(false);
  RectOf(column->Child("Text"))->SetAnchoredPosition({999, 0});
  column->Child("Text")->Get<TextLabel>()->SetText("one<br>two");  // would move the text if the layout were enabled
  world::Frames();
  EXPECT_EQ(RectOf(column->Child("Text"))->AnchoredPosition(), Vector2(999, 0));
  EXPECT_NEAR(Height(), padding + textHeight + padding, 1) << "its size still adapts";
}

constexpr float unset = -1;  // as an argument of LayoutElement::SetSize: keeps the measured size

// Makes an item in another column as high as the object with this component.
struct HeightCopier : RectPart {
  Ref<LayoutElement> item;
  void AtResized() override {
    if (item) item->SetSize({unset, rect.Height()});
  }
};

// The height of the second column determines the height of an item in the first column, which was laid out before.
TEST(Layout, AChangeDuringTheLayoutReachesEarlierObjects) {
  Templates::SetText("columns", R"({ "rect": "fill", "children": {
    "First": { "VerticalLayout": {}, "children": { "Item": { "LayoutElement": {} } } },
    "Second": { "VerticalLayout": {}, "FitContent": {}, "children": { "Content": { "LayoutElement": {} } } } } })");
  const Ref<SceneObject> columns = Templates::Make("columns", NewCanvas());
  const Ref<LayoutElement> item = columns->Child("First/Item")->Get<LayoutElement>();
  columns->Child("Second")->Add<HeightCopier>()->item = item;
  for (const float height : {30.f, 50.f}) {
    columns->Child("Second/Content")->Get<LayoutElement>()->SetSize({unset, height});
    world::Frames();
    EXPECT_EQ(item->rect.Height(), height);
  }
  item->SetSize({unset, 70});  // changes the height after the layout has settled
  world::Frames();
  EXPECT_EQ(item->rect.Height(), 70);
}

TEST(Layout, AlignsSmallerChildren) {
  const struct {
    const char* align;
    Vector2 position;  // expected position relative to the centre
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
