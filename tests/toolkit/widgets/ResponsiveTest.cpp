#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/ContentSizeLimiter.h"
#include "toolkit/widgets/RotatingTexts.h"
using namespace engine;
using namespace world;

namespace {

struct Pages : BareInterface {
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

struct Responsive : Pages {};
struct Labels : Pages {};

struct Rotating : RotatingTextManager {
  void Init(const std::any&) override {}
  void UpdateStates() override { StartRotating(); }
};
REGISTER(Rotating);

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
  // Orientations also reach objects below others without a layout of their own, such as "Between".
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

TEST_F(Labels, ALabelGrowsUpToItsLimit) {
  auto label = Place(R"({ "TextLabel": { "wrap": false }, "FitContent": { "width": true },
      "ContentSizeLimiter": { "fitter": ".", "maxWidthAllowed": 120 } })");
  auto width = [&](const char* text) {
    label->Get<TextLabel>()->SetText(text);
    Frames(3);
    return RectOf(*label).Width();
  };
  EXPECT_GT(width("ab"), 10);
  EXPECT_LT(width("ab"), 60);
  EXPECT_EQ(width("a text that is far too long"), 120);
  EXPECT_LT(width("ab"), 60);
}

// Each text is shown for 3 s. The callback is called when the text with the index keyIndex appears, and when the first one does
// again.
TEST_F(Labels, TextsAlternate) {
  const std::string text = R"({ "CanvasGroup": {}, "RaceModuleButtonText": {}, "children": { "Text": { "TextLabel": {} } } })";
  const std::string children = R"({ "A": )" + text + R"(, "B": )" + text + R"(, "C": )" + text + "}";
  auto texts = Place(R"({ "Rotating": { "buttonTexts": "*", "keyIndex": 2 }, "children": )" + children + "}")->Get<Rotating>();
  std::string keys, shown;
  texts->OnKeyIndexReached = {texts.Get(), [&] { keys += texts->CurrentButtonText()->object->name; }};
  texts->UpdateStates();
  Play(1);  // so that the texts are checked 1 s after each change
  for (int i = 0; i < 4; ++i) {
    for (auto& text : texts->object->All<RaceModuleButtonText>(Scope::Descendants))
      if (text->GetCanvasGroup()->Alpha() > .99f) shown += text->object->name;
    Play(3);
  }
  EXPECT_EQ(shown, "ABCA");
  EXPECT_EQ(keys, "CA");
}
