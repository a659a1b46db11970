#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/ContentSizeLimiter.h"
#include "toolkit/widgets/RotatingTexts.h"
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
  static void Turn(int width, int height) {
    engine::Screen::SetDeviceSize(width, height);
    Frames(3);
  }
};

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
  Turn(1920, 1080);
  EXPECT_EQ(rect.Width(), 500);
  Turn(1080, 1920);
  EXPECT_EQ(rect.Width(), 300);
  Turn(1400, 1000);  // a tablet
  EXPECT_EQ(rect.LocalScale().x, 2);
}

TEST_F(Responsive, AColumnBecomesARow) {
  const auto group = Place(R"({ "rect": "fill", "VerticalLayout": {}, "UIResponsiveLayoutSwap": {
      "portrait": { "spacing": 5 },
      "landscape": { "isHorizontal": true, "spacing": 9 } } })");
  for (const bool isLandscape : {false, true, false}) {
    if (isLandscape) Turn(1920, 1080);
    else Turn(1080, 1920);
    EXPECT_EQ(bool(group->Get<HorizontalLayout>()), isLandscape);
    EXPECT_EQ(group->Get<LayoutGroup>()->Spacing(), isLandscape ? 9 : 5);
  }
}

TEST_F(Responsive, ObjectsAreShownInOneOrientation) {
  const auto page = Place(R"({ "UIResponsiveRectTransform": {}, "children": {
      "Between": { "children": {
          "Part": { "UIResponsiveActive": { "m_Portrait": ["Tall"], "m_Landscape": ["Wide"] },
              "children": { "Tall": {}, "Wide": {} } } } } } })");
  const Ref<SceneObject> part = page->Child("Between/Part");
  for (const bool isLandscape : {false, true, false}) {
    if (isLandscape) Turn(1920, 1080);
    else Turn(1080, 1920);
    EXPECT_EQ(part->Child("Tall")->IsSwitchedOn(), !isLandscape);
    EXPECT_EQ(part->Child("Wide")->IsSwitchedOn(), isLandscape);
  }
}

TEST_F(Responsive, ALabelGrowsUpToItsLimit) {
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

TEST_F(Responsive, TextsAlternate) {
  auto texts = Place(R"({ "Rotating": { "buttonTexts": "*", "keyIndex": 2 }, "children": {
    "A": { "CanvasGroup": {}, "RaceModuleButtonText": {}, "children": { "Text": { "TextLabel": {} } } },
    "B": { "CanvasGroup": {}, "RaceModuleButtonText": {}, "children": { "Text": { "TextLabel": {} } } },
    "C": { "CanvasGroup": {}, "RaceModuleButtonText": {}, "children": { "Text": { "TextLabel": {} } } } } })")
                   ->Get<Rotating>();
  std::string keys, shown;
  texts->OnKeyIndexReached = {texts.Get(), [&] { keys += texts->CurrentButtonText()->object->name; }};
  texts->UpdateStates();
  for (int i = 0; i < 4; ++i) {
    Play(i ? 3 : 1);
    for (auto& text : texts->object->All<RaceModuleButtonText>(Scope::Descendants))
      if (text->GetCanvasGroup()->Alpha() > .99f) shown += text->object->name;
  }
  EXPECT_EQ(shown, "ABCA");
  EXPECT_EQ(keys, "CA");
}
