#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/ContentSizeLimiter.h"
#include "toolkit/widgets/RotatingTexts.h"
#include "toolkit/widgets/UIResponsive.h"
using namespace engine;
using namespace world;

namespace {

struct Responsive : Interface {
  Responsive() : Interface(false) { screens->SetEnabled(false); }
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
  void Declare(Declaration& d) override { RotatingTextManager::Declare(d); }
};
REGISTER(Rotating);

}  // namespace

TEST_F(Responsive, LayoutsFollowTheOrientation) {
  auto page = Place(
      R"({ "rect": "fill", "UIResponsiveRectTransform": { "m_UseTabletTransforms": true, "m_Portrait": { "rectTransform": ["center", 0, 0, 300, 400] },
      "m_Landscape": { "rectTransform": ["center", 0, 0, 500, 200] }, "m_LandscapeTablet": { "scale": 2 } },
    "children": {
      "Group": { "rect": "fill", "VerticalLayout": {}, "UIResponsiveLayoutSwap": { "portrait": { "spacing": 5 }, "landscape": { "isHorizontal": true, "spacing": 9 } } },
      "Between": { "rect": "fill", "children": { "Part": { "UIResponsiveActive": { "m_Portrait": ["Tall"], "m_Landscape": ["Wide"] }, "children": { "Tall": {}, "Wide": {} } } } } } })");
  RectTransform& rect = RectOf(*page);
  auto state = [&] {
    auto part = page->Child("Between/Part");
    const bool isRow = bool(page->Child("Group")->Get<HorizontalLayout>());
    return std::tuple(rect.Width(), isRow, page->Child("Group")->Get<LayoutGroup>()->Spacing(), part->Child("Tall")->IsSwitchedOn(),
        part->Child("Wide")->IsSwitchedOn());
  };
  EXPECT_EQ(state(), std::tuple(300.f, false, 5.f, true, false));
  Turn(1920, 1080);
  EXPECT_EQ(state(), std::tuple(500.f, true, 9.f, false, true));
  Turn(1080, 1920);
  EXPECT_EQ(state(), std::tuple(300.f, false, 5.f, true, false));
  Turn(1400, 1000);
  EXPECT_EQ(rect.LocalScale().x, 2);  // a tablet
}

TEST_F(Responsive, ALabelGrowsUpToItsLimit) {
  auto label = Place(
      R"({ "TextLabel": { "wrap": false }, "FitContent": { "width": true }, "ContentSizeLimiter": { "fitter": ".", "maxWidthAllowed": 120 } })");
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
  EXPECT_EQ(shown, "ABCA") << shown << keys;
  EXPECT_EQ(keys, "CA") << shown << keys;
}
