#include "tests/toolkit/framework/Interface.h"
using namespace engine;
using namespace world;

namespace {

struct Responsive : BareInterface {
  Ref<SceneObject> Place(const std::string& text) {
    Templates::SetText("test/page", text);
    auto made = Templates::Make("test/page", screens->Canvas()->object);
    Frames(2);
    return made;
  }
  static void Turn(Vector2 screenSize) {
    ResizeScreen(screenSize);
    Frames(3);
  }
};

}  // namespace

TEST_F(Responsive, PositionsFollowTheOrientation) {
  const auto page = Place(R"({ "rect": "fill", "UIResponsiveRectTransform": {
      "m_UseTabletTransforms": true,
      "m_Portrait": { "rectTransform": ["center", 0, 0, 300, 400] },
      "m_Landscape": { "rectTransform": ["center", 0, 0, 500, 200] },
      "m_LandscapeTablet": { "scale": 2 } } })");
  const RectTransform& rect = RectOf(*page);
  EXPECT_EQ(rect.Width(), 300);
  Turn(landscapeScreen);
  EXPECT_EQ(rect.Width(), 500);
  Turn(portraitScreen);
  EXPECT_EQ(rect.Width(), 300);
  Turn(/*a tablet*/ {1400, 1000});
  EXPECT_EQ(rect.LocalScale().x, 2);
}

TEST_F(Responsive, AColumnBecomesARow) {
  const auto group = Place(R"({ "rect": "fill", "VerticalLayout": {}, "UIResponsiveLayoutSwap": {
      "portrait": { "spacing": 5 },
      "landscape": { "isHorizontal": true, "spacing": 9 } } })");
  for (const bool isLandscape : {false, true, false}) {
    Turn(isLandscape ? landscapeScreen : portraitScreen);
    EXPECT_EQ(bool(group->Get<HorizontalLayout>()), isLandscape);
    EXPECT_EQ(group->Get<LayoutGroup>()->Spacing(), isLandscape ? 9 : 5);
  }
}

TEST_F(Responsive, ObjectsAreShownInOneOrientation) {
  // A rotation also reaches components whose parent ("Between") has no responsive component.
  const auto page = Place(R"({ "UIResponsiveRectTransform": {}, "children": {
      "Between": { "children": {
          "Part": { "UIResponsiveActive": { "m_Portrait": ["Tall"], "m_Landscape": ["Wide"] },
              "children": { "Tall": {}, "Wide": {} } } } } } })");
  const Ref<SceneObject> part = page->Child("Between/Part");
  for (const bool isLandscape : {false, true, false}) {
    Turn(isLandscape ? landscapeScreen : portraitScreen);
    EXPECT_EQ(part->Child("Tall")->IsSwitchedOn(), !isLandscape);
    EXPECT_EQ(part->Child("Wide")->IsSwitchedOn(), isLandscape);
  }
}
