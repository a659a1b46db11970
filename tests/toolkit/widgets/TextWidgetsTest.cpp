#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/NumberScroller.h"
#include "toolkit/widgets/ContentSizeLimiter.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/DynamicText.h"
#include "toolkit/widgets/ListSelector.h"
using namespace engine;
using namespace world;

namespace {

struct TextWidgets : Interface {
  TextWidgets() : Interface(false) { screens->SetEnabled(false); }
  void Drag(float distance) {  // without lifting the finger
    Input::TouchDown(0, {540, 960});
    Frames(2);
    for (int i = 1; i <= 5; ++i) {
      Input::TouchMove(0, {540 + distance * float(i) / 5, 960});
      Frames();
    }
  }
  void LiftFinger() {
    Input::TouchUp(0);
    Play(4);
  }
};

}  // namespace

TEST_F(TextWidgets, NumbersWrapAround) {
  auto wheel = Create<NumberScroller>("widgets/number-scroller");
  wheel->SetSelectedValue(99);
  std::vector<int> values;
  const Subscription subscription = wheel->onValueChanged.Add([&](int value) { values.push_back(value); });
  Drag(-90);
  LiftFinger();
  EXPECT_GT(values.size(), 0u);
  EXPECT_EQ(values.front(), 0);
  EXPECT_NEAR(std::remainder(RectOf(*wheel->object->Child("Content")).AnchoredPosition().x, 104), 0, .01f);  // exactly on a number
  wheel->SetSelectedValue(7);
  const auto labels = wheel->object->All<TextLabel>(Scope::Descendants);
  EXPECT_TRUE(std::ranges::any_of(labels, [](auto& l) { return l->Text() == "07" && l->Alpha() > .9f; }));
}

TEST_F(TextWidgets, TextsDoNotWrapAround) {
  auto wheel = Create<TextScroller>("widgets/text-scroller");
  wheel->SetTextItems({"a", "b", "c", "d", "e"});
  wheel->SetSelectedText("d");
  Drag(-500);
  EXPECT_GT(RectOf(*wheel->object->Child("Content")).AnchoredPosition().x, -5 * 160)
      << "the content can't be dragged beyond the last text";
  LiftFinger();
  EXPECT_EQ(wheel->SelectedText(), "e");
  EXPECT_EQ(wheel->Velocity(), Vector2(0));
  wheel->SetSelectedText("x");
  EXPECT_EQ(wheel->SelectedText(), "a");
}

TEST_F(TextWidgets, ArrowsStepThroughTexts) {
  auto selector = Create<ListSelector>("widgets/list-selector");
  std::string values;
  selector->SetItems({UICopy::Settings_Misc_On(), UICopy::Settings_Misc_Off(), UICopy::General_Versus()},
      {selector.Get(), [&](int i) { values += std::to_string(i); }}, 0);
  Tap({540 - 220, 960});
  Tap({540 + 220, 960});
  Tap({540 + 220, 960});
  EXPECT_EQ(values, "0201");
  EXPECT_EQ(selector->object->Child("Text")->Get<TextLabel>()->Text(), UICopy::Settings_Misc_Off()->copy());
}

TEST_F(TextWidgets, AHeadlineIsAnimatedOncePerText) {
  auto headline = Create<DynamicHeadline>("widgets/headline");
  auto label = headline->Label();
  auto mask = headline->object->Child("Mask")->Get<Image>();
  label->SetText("You win");
  auto isAnimated = [&] {
    Play(.15);
    const bool isBarVisible = mask->FillAmount() > 0;
    Play(1);
    return isBarVisible;
  };
  Clock::scale = 0;  // also while the game is paused
  headline->Animate();
  EXPECT_EQ(label->Alpha(), 0);
  EXPECT_TRUE(isAnimated());
  EXPECT_EQ(label->Alpha(), 1);
  EXPECT_EQ(mask->FillAmount(), 0);
  headline->Animate();
  EXPECT_FALSE(isAnimated());
  headline->AnimateDisappear({.speedMultiplier = 2});
  EXPECT_TRUE(isAnimated());
  EXPECT_EQ(label->Alpha(), 0);
  headline->Animate();  // out, and in again
  Play(.1);
  headline->AnimateDisappear({.allowAnimateInFollowOn = true});
  Play(3);
  EXPECT_EQ(label->Alpha(), 1);
  headline->AnimateDisappear();
  EXPECT_TRUE(isAnimated());
  EXPECT_EQ(label->Alpha(), 0);
}

TEST_F(TextWidgets, LongTextsScroll) {
  auto box = Create<MarqueeText>("widgets/marquee");
  auto label = box->object->Child("Label")->Get<TextLabel>();
  box->SetText("Short");
  Play(4);
  EXPECT_EQ(label->rect.AnchoredPosition().x, 0);
  box->SetText("Marlow 70 Grand Touring Special\n");
  Play(1.9);
  EXPECT_EQ(label->rect.AnchoredPosition().x, 0);
  EXPECT_EQ(label->Text().find('\n'), std::string::npos);
  float minX = 0, before = 0, jump = 0;
  for (int i = 0; i < 1500; ++i) {
    Frames();
    const float x = label->rect.AnchoredPosition().x;
    minX = std::min(minX, x);
    jump = std::max(jump, x - before);
    before = x;
  }
  EXPECT_LT(minX, -360);
  EXPECT_NEAR(jump, -minX, 5);  // a loop is as long as the text and its gap, so its restart is invisible
  box->rect.SetSize(0, 2000);   // the device is rotated: there is enough space for the whole text
  Play(4);
  EXPECT_EQ(label->rect.AnchoredPosition().x, 0);
}

TEST_F(TextWidgets, NamesUseAFontThatHasAllCharacters) {
  auto name = Create<DynamicTextHandler>("widgets/player-name");
  EXPECT_FALSE(name->GetPlainText()->IsEnabled());
  EXPECT_FALSE(name->GetRichText()->IsEnabled());
  name->SetText("Сергей");
  EXPECT_TRUE(name->IsUsingRichText());
  EXPECT_FALSE(name->GetPlainText()->IsEnabled());
  EXPECT_EQ(name->Text(), "Сергей");
  const std::string odd = "A\U00013000B\U00013000";  // hieroglyphs
  if (!name->GetRichText()->HasAllCharacters(odd)) {
    name->SetText(odd);
    EXPECT_FALSE(name->IsUsingRichText());
    EXPECT_EQ(name->Text(), odd);
    EXPECT_TRUE(name->GetPlainText()->IsEnabled());
  }
  EXPECT_EQ(name->FilterMissingCharacterAndSurrogate("\U0001F600 A\U0001F600B \U0001F600"), " A\U0001F600B ");
}
