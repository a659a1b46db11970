#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/ContentSizeLimiter.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/ListSelector.h"
#include "toolkit/widgets/MarqueeText.h"
#include "toolkit/widgets/RotatingTexts.h"
#include "toolkit/widgets/TranslationElement.h"
using namespace engine;
using namespace world;

namespace {

struct TextWidgets : BareInterface {
  Ref<SceneObject> Place(const std::string& text) {  // text: a template, as JSON
    Templates::SetText("test/text", text);
    const Ref<SceneObject> made = Templates::Make("test/text", screens->Canvas()->object);
    Frames(2);
    return made;
  }
};

struct Rotating : RotatingTextManager {
  void Init(const std::any&) override {}
  void UpdateStates() override { StartRotating(); }
};
REGISTER(Rotating);

struct Headlines : BareInterface {
  Headlines() { label->SetText("You win"); }
  bool PlayAndCheckAnimation() {  // plays to the end of the animation; returns false if there was none
    Play(.15);
    const bool isBarVisible = bar->FillAmount() > 0;
    Play(1);
    return isBarVisible;
  }
  const Ref<DynamicHeadline> headline = Create<DynamicHeadline>("widgets/headline");
  const Ref<TextLabel> label = headline->Label();
  const Ref<Image> bar = headline->object->Child("Mask")->Get<Image>();
};

}  // namespace

TEST_F(TextWidgets, ArrowsStepThroughTexts) {
  auto selector = Create<ListSelector>("widgets/list-selector");
  std::string values;
  selector->SetItems({UICopy::Settings_Misc_On(), UICopy::Settings_Misc_Off(), UICopy::General_Versus()},
      {selector.Get(), [&](int i) { values += std::to_string(i); }}, 0);
  const Vector2 left(320, 960), right(760, 960);  // the arrows
  Tap(left);
  Tap(right);
  Tap(right);
  EXPECT_EQ(values, "0201");  // the initial item, then one for each tap
  EXPECT_EQ(selector->object->Child("Text")->Get<TextLabel>()->Text(), UICopy::Settings_Misc_Off()->copy());
}

// ---- headlines

TEST_F(Headlines, AppearOncePerText) {
  Clock::scale = 0;  // headlines also appear while the game is paused
  headline->Animate();
  EXPECT_EQ(label->Alpha(), 0);
  EXPECT_TRUE(PlayAndCheckAnimation());
  EXPECT_EQ(label->Alpha(), 1);
  EXPECT_EQ(bar->FillAmount(), 0);
  headline->Animate();
  EXPECT_FALSE(PlayAndCheckAnimation());
}

TEST_F(Headlines, Disappear) {
  headline->Animate();
  Play(2);
  headline->AnimateDisappear({.speedMultiplier = 2});
  EXPECT_TRUE(PlayAndCheckAnimation());
  EXPECT_EQ(label->Alpha(), 0);
}

TEST_F(Headlines, CanAppearAgainAfterADisappearance) {
  headline->Animate();
  Play(.1);
  headline->AnimateDisappear({.allowAnimateInFollowOn = true});
  Play(3);
  EXPECT_EQ(label->Alpha(), 1);
}

// ---- long texts, names

TEST_F(TextWidgets, LongTextsScroll) {
  auto box = Create<MarqueeText>("widgets/marquee");
  auto label = box->object->Child("Label")->Get<TextLabel>();
  box->SetText("Short");
  Play(4);
  EXPECT_EQ(label->rect.AnchoredPosition().x, 0);
  box->SetText("Marlow 70 Grand Touring Special\n");
  Play(1.9);  // the text moves after 2 s
  EXPECT_EQ(label->rect.AnchoredPosition().x, 0);
  EXPECT_EQ(label->Text().find('\n'), std::string::npos);
  float minX = 0, before = 0, jump = 0;
  for (int i = 0; i < 1500; ++i) {  // enough frames for several loops
    Frames();
    const float x = label->rect.AnchoredPosition().x;
    minX = std::min(minX, x);
    jump = std::max(jump, x - before);
    before = x;
  }
  constexpr float hiddenWidth = 360;  // the text is this much longer than its box
  EXPECT_LT(minX, -hiddenWidth) << "the end of the text never comes into view";
  EXPECT_NEAR(jump, -minX, 5);  // a loop is as long as the text and its gap, so its restart is invisible
  box->rect.SetSize(0, 2000);   // the device is rotated: there is enough space for the whole text
  Play(4);
  EXPECT_EQ(label->rect.AnchoredPosition().x, 0);
}

// The rich label uses the game's font. Names with characters that this font lacks are shown by the plain label, in the system's
// fonts.
TEST_F(TextWidgets, NamesUseAFontThatHasAllCharacters) {
  auto name = Create<DynamicTextHandler>("widgets/player-name");
  EXPECT_FALSE(name->GetPlainText()->IsEnabled());
  EXPECT_FALSE(name->GetRichText()->IsEnabled());
  name->SetText("Сергей");
  EXPECT_TRUE(name->IsUsingRichText());
  EXPECT_FALSE(name->GetPlainText()->IsEnabled());
  EXPECT_EQ(name->Text(), "Сергей");
  const std::string odd = "A\U0010FFFD";  // a private character that no font has
  name->SetText(odd);
  EXPECT_FALSE(name->IsUsingRichText());
  EXPECT_EQ(name->Text(), odd);
  EXPECT_TRUE(name->GetPlainText()->IsEnabled());
}

TEST_F(TextWidgets, NamesLoseUnsupportedCharactersAtBothEnds) {
  auto name = Create<DynamicTextHandler>("widgets/player-name");
  EXPECT_EQ(name->FilterMissingCharacterAndSurrogate("\U0001F600 A\U0001F600B \U0001F600"), " A\U0001F600B ");
}

// ---- translated texts

TEST_F(TextWidgets, TextsFollowTheLanguage) {
  auto label = SceneObject::Create("Label", screens->Canvas()->object);
  auto text = label->Add<TextLabel>();
  auto element = label->Add<TranslationElement>();
  element->SetTranslationID("Settings_Misc_Version");
  element->SetParam(0, "1.8");
  EXPECT_EQ(text->Text(), "Version 1.8");
  label->SetActive(false);
  DCopy::SetLanguage(DCopy::eLanguage::ru);
  EXPECT_NE(text->Text(), "Version 1.8");
  EXPECT_THAT(text->Text(), testing::HasSubstr("1.8"));
}

// ---- labels that grow, texts that alternate

TEST_F(TextWidgets, ALabelGrowsUpToItsLimit) {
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

// Each text is shown for 3 s. The callback is called when text 2 (keyIndex) appears, and when the rotation begins again.
TEST_F(TextWidgets, TextsAlternate) {
  const std::string text = R"({ "CanvasGroup": {}, "RaceModuleButtonText": {}, "children": { "Text": { "TextLabel": {} } } })";
  const std::string children = R"({ "A": )" + text + R"(, "B": )" + text + R"(, "C": )" + text + "}";
  // "*": all children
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
