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

// ---- a column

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
  }
  Ref<SceneObject> Text() { return column->Child("Text"); }
  float WidthOf(const char* path) { return RectOf(column->Child(path))->Width(); }
  float Height() { return RectOf(column)->Height(); }

  Ref<SceneObject> column;
  static constexpr float padding = 20;  // above and below
  // A text is measured from the top of its capitals to its last baseline.
  const float oneLine = Fonts::Latin({.family = eFont::Body}).capHeight * 100;
  const float twoLines = oneLine + 100;
};

TEST_F(ColumnTest, IsAsHighAsItsContent) {
  constexpr float spacing = 5;
  constexpr float rowHeight = 100;  // "Rest" and "More" have no "rect", so they have the default height
  EXPECT_NEAR(Height(), padding + twoLines + spacing + rowHeight + padding, 1);
}

TEST_F(ColumnTest, GrowingItemsShareTheRemainingWidthByWeight) {
  constexpr float columnWidth = 300;
  constexpr float sidePadding = 10;
  constexpr float fixedWidth = 70;
  constexpr float rowSpacing = 10;
  constexpr float remaining = columnWidth - 2 * sidePadding - fixedWidth - 2 * rowSpacing;
  EXPECT_EQ(WidthOf("Row/Rest"), remaining * 1 / 4);
  EXPECT_EQ(WidthOf("Row/More"), remaining * 3 / 4);
}

TEST_F(ColumnTest, AdaptsToChangesBeforeTheNextPicture) {
  column->Child("Row")->SetActive(false);
  Text()->Get<TextLabel>()->SetText("one");
  world::Frames();
  EXPECT_NEAR(Height(), padding + oneLine + padding, 1);
}

TEST_F(ColumnTest, WhileDisabledItsChildrenKeepTheirPositions) {
  column->Child("Row")->SetActive(false);
  column->Get<VerticalLayout>()->SetEnabled(false);
  RectOf(Text())->SetAnchoredPosition({999, 0});
  Text()->Get<TextLabel>()->SetText("one");  // would move the text if the layout were enabled
  world::Frames();
  EXPECT_EQ(RectOf(Text())->AnchoredPosition(), Vector2(999, 0));
  EXPECT_NEAR(Height(), padding + oneLine + padding, 1) << "its size still adapts";
}

// ---- changes during the layout

constexpr float unset = -1;  // as an argument of LayoutElement::SetSize: keeps the measured size

// Makes an item in another column as high as the object with this component.
struct HeightCopier : RectPart {
  Ref<LayoutElement> item;
  void AtResized() override {
    if (item) item->SetSize({unset, rect.Height()});
  }
};

// Two columns. The height of the second one determines the height of an item in the first one, which was laid out before.
struct DependentColumnsTest : testing::Test {
  DependentColumnsTest() {
    Templates::SetText("columns", R"({ "rect": "fill", "children": {
      "First": { "VerticalLayout": {}, "children": { "Item": { "LayoutElement": {} } } },
      "Second": { "VerticalLayout": {}, "FitContent": {}, "children": { "Content": { "LayoutElement": {} } } } } })");
    const Ref<SceneObject> columns = Templates::Make("columns", NewCanvas());
    item = columns->Child("First/Item")->Get<LayoutElement>();
    content = columns->Child("Second/Content")->Get<LayoutElement>();
    columns->Child("Second")->Add<HeightCopier>()->item = item;
  }
  Ref<LayoutElement> item;
  Ref<LayoutElement> content;
};

TEST_F(DependentColumnsTest, AChangeDuringTheLayoutReachesEarlierObjects) {
  for (const float height : {30.f, 50.f}) {
    content->SetSize({unset, height});
    world::Frames();
    EXPECT_EQ(item->rect.Height(), height);
  }
}

TEST_F(DependentColumnsTest, AreLaidOutAgainAfterLaterChanges) {
  content->SetSize({unset, 30});
  world::Frames();
  item->SetSize({unset, 70});
  world::Frames();
  EXPECT_EQ(item->rect.Height(), 70);
}

// ---- alignment

TEST(Layout, AlignsSmallerChildren) {
  const struct {
    const char* align;
    Vector2 offset;  // from the middle of a group of 300 x 200 units to that of a box of 100 x 100
  } cases[] = {{"top-right", {100, 50}}, {"center", {0, 0}}, {"bottom-left", {-100, -50}}};
  const Ref<SceneObject> canvas = NewCanvas();
  for (const std::string layout : {"VerticalLayout", "HorizontalLayout"})
    for (auto& [align, offset] : cases) {
      Templates::SetText("group",
          R"({ "rect": ["center", 0, 0, 300, 200], ")" + layout + R"(": { "stretch": false, "align": ")" + align +
              R"(" }, "children": { "Box": { "rect": ["center", 0, 0, 100, 100] } } })");
      const Ref<SceneObject> group = Templates::Make("group", canvas);
      world::Frames();
      const Vector3 fromMiddle = group->Child("Box")->Transform()->Position() - group->Transform()->Position();
      EXPECT_EQ(Vector2(fromMiddle), offset) << layout << " " << align;
    }
}
