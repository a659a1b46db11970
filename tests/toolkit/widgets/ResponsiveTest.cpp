/*
 * Rotates a simulated device and checks that parts of the interface adapt. Each test describes a
 * small page as a template, builds it on the canvas, and changes the size of the screen with Turn.
 * Most of them turn back to portrait as well, because components must restore their first state
 * and not merely apply the new one. The last tests concern the rotation itself: when listeners
 * hear of it, and that input is locked meanwhile.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;
using namespace world;

namespace {

// Parts of the interface that change when the device is rotated.
struct Responsive : BareInterface {
  static constexpr Vector2 tabletScreen{1400, 1000};

  // Pages share one template name, so each call replaces the previous text. The frames afterwards
  // let the layout settle before a test measures it.
  Ref<SceneObject> MakePage(const std::string& json) {
    Templates::SetText("test/page", json);
    const Ref<SceneObject> page = Templates::Make("test/page", screens->Canvas()->object);
    Frames(2);
    return page;
  }
  // Waits for some frames, as a rotation is not finished at the moment the screen changes its
  // size.
  static void Turn(Vector2 screenSize) {
    ResizeScreen(screenSize);
    Frames(3);
  }
};

}  // namespace

TEST_F(Responsive, PositionsFollowTheOrientation) {
  const Ref<SceneObject> page = MakePage(R"({ "rect": "fill", "UIResponsiveRectTransform": {
      "m_Portrait": { "rectTransform": ["center", 0, 0, 300, 400] },
      "m_Landscape": { "rectTransform": ["center", 0, 0, 500, 200] } } })");
  const RectTransform& rect = RectOf(*page);
  EXPECT_EQ(rect.Width(), 300);
  Turn(landscapeScreen);
  EXPECT_EQ(rect.Width(), 500);
  Turn(portraitScreen);
  EXPECT_EQ(rect.Width(), 300);
}

TEST_F(Responsive, TabletsCanHaveTheirOwnSettings) {
  const Ref<SceneObject> page = MakePage(R"({ "rect": "fill", "UIResponsiveRectTransform": {
      "m_UseTabletTransforms": true,
      "m_LandscapeTablet": { "scale": 2 } } })");
  Turn(landscapeScreen);
  // A landscape phone must not get the settings for tablets. The page has none for it, so its
  // scale stays 1.
  EXPECT_EQ(page->Transform()->LocalScale().x, 1);
  Turn(tabletScreen);
  EXPECT_EQ(page->Transform()->LocalScale().x, 2);
}

TEST_F(Responsive, AColumnBecomesARow) {
  const Ref<SceneObject> group = MakePage(R"({ "rect": "fill", "VerticalLayout": {}, "UIResponsiveLayoutSwap": {
      "portrait": { "spacing": 5 },
      "landscape": { "isHorizontal": true, "spacing": 9 } } })");
  // The first pass stays in portrait and checks the initial state, the last one checks the way
  // back.
  for (const bool isLandscape : {false, true, false}) {
    Turn(isLandscape ? landscapeScreen : portraitScreen);
    // The layout component itself is exchanged, so it is looked up again after each turn. A
    // reference from before the turn could point to the component that was removed.
    EXPECT_EQ(bool(group->Get<HorizontalLayout>()), isLandscape);
    EXPECT_EQ(group->Get<LayoutGroup>()->Spacing(), isLandscape ? 9 : 5);
  }
}

TEST_F(Responsive, ObjectsAreShownInOneOrientation) {
  // A rotation also reaches components whose parent ("Between") has no responsive component.
  const Ref<SceneObject> page = MakePage(R"({ "UIResponsiveRectTransform": {}, "children": {
      "Between": { "children": {
          "Part": { "UIResponsiveActive": { "m_Portrait": ["Tall"], "m_Landscape": ["Wide"] },
              "children": { "Tall": {}, "Wide": {} } } } } } })");
  const Ref<SceneObject> part = page->Child("Between/Part");
  for (const bool isLandscape : {false, true, false}) {
    Turn(isLandscape ? landscapeScreen : portraitScreen);
    // Exactly one of the two children is visible in each orientation, so both are checked every
    // time.
    EXPECT_EQ(part->Child("Tall")->IsSwitchedOn(), !isLandscape);
    EXPECT_EQ(part->Child("Wide")->IsSwitchedOn(), isLandscape);
  }
}

TEST_F(Responsive, EnlargedContentReturnsToItsSize) {
  // The height of 0 in portrait asks for no enlargement. In landscape, content of 800 units is
  // enlarged to use the screen's height.
  const Ref<SceneObject> page = MakePage(R"({ "rect": "fill", "ZoomToHeight": { "height": 0, "height@landscape": 800 } })");
  Turn(landscapeScreen);  // 1080 units high
  EXPECT_GT(page->Transform()->LocalScale().x, 1);
  Turn(portraitScreen);
  EXPECT_EQ(page->Transform()->LocalScale().x, 1);
}

// ---- the notification of a rotation

TEST_F(Responsive, RotationsAreReportedOnceTheTemplatesHaveTheirNewLayout) {
  std::string reports;  // "portrait " or "landscape " for each reported rotation
  const Subscription subscription = ResponsiveOrientationTrigger::OnChanged.Add([&](bool isPortrait) {
    reports += isPortrait ? "portrait " : "landscape ";
    // Checked inside the callback, because the order counts: the canvas must already have its new
    // shape when listeners run.
    EXPECT_EQ(Canvas::shape == eShape::Portrait, isPortrait) << "templates will undo what listeners change now";
  });
  EXPECT_TRUE(IsPortrait());
  Turn(landscapeScreen);
  EXPECT_FALSE(IsPortrait());
  Turn(portraitScreen);
  EXPECT_TRUE(IsPortrait());
  // One word per turn, and none for the orientation at the start.
  EXPECT_EQ(reports, "landscape portrait ");
}

TEST_F(Responsive, KeysAreIgnoredWhileTheScreenTurns) {
  Turn(landscapeScreen);  // the rotation takes 0.06 s, and locks the input for 0.1 s
  // Turn plays only a few frames, so the lock is still active when it returns.
  EXPECT_TRUE(screens->IsInputLocked());
}
