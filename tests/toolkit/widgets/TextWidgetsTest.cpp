/*
 * Tests small widgets that show text: a selector with arrows, translated labels, a width limit and
 * players' names. Each test creates its widget on the canvas, acts on it by a tap or a setter, and
 * reads the labels inside. Two of the widgets react to more than their own text: translated labels
 * follow the current language, and names switch between two labels depending on the characters
 * they contain.
 */
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/ContentSizeLimiter.h"
#include "toolkit/widgets/DynamicTextHandler.h"
#include "toolkit/widgets/ListSelector.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;
using namespace world;

namespace {
struct TextWidgets : BareInterface {};
}  // namespace

TEST_F(TextWidgets, ArrowsStepThroughTexts) {
  const Ref<ListSelector> selector = Create<ListSelector>("widgets/list-selector");
  std::string selected;  // index of each selected text
  // The callback already runs for the initial index, before any tap, which is why the record
  // starts with 0.
  selector->SetItems({UICopy::Settings_Misc_On(), UICopy::Settings_Misc_Off(), UICopy::General_Versus()},
      {selector.Get(), [&](int index) { selected += std::to_string(index); }}, /*initialIndex=*/0);
  EXPECT_EQ(selected, "0");
  TapObject("LeftButton", .1);
  EXPECT_EQ(selected, "02") << "the last text should come before the first one";
  TapObject("RightButton", .1);
  // From the last text, the first tap wraps around to index 0 and the second goes on to 1.
  // Together with the earlier entries this gives "0201".
  TapObject("RightButton", .1);
  EXPECT_EQ(selected, "0201");
  EXPECT_EQ(selector->object->Child("Text")->Get<TextLabel>()->Text(), UICopy::Settings_Misc_Off()->copy());
}

TEST_F(TextWidgets, TranslatedTextsFollowTheLanguage) {
  const Ref<SceneObject> object = SceneObject::Create("Label", screens->Canvas()->object);
  const Ref<TextLabel> label = object->Add<TextLabel>();
  const Ref<TranslationElement> element = object->Add<TranslationElement>();
  element->SetTranslationID("Settings_Misc_Version");
  // Fills the first placeholder of the translation. The value must be kept, since the text is
  // composed again when the language changes.
  element->SetParam(0, "1.8");
  EXPECT_EQ(label->Text(), "Version 1.8");

  object->SetActive(false);  // hidden texts are updated, too
  DCopy::SetLanguage(DCopy::eLanguage::ru);
  EXPECT_NE(label->Text(), "Version 1.8");
  // The words have changed, but the parameter must still be in the text.
  EXPECT_THAT(label->Text(), testing::HasSubstr("1.8"));
}

TEST_F(TextWidgets, ALabelGrowsUpToItsLimit) {
  Templates::SetText("test/limited", R"({ "TextLabel": { "wrap": false }, "FitContent": { "width": true },
      "ContentSizeLimiter": { "fitter": ".", "maxWidthAllowed": 120 } })");
  const Ref<TextLabel> label = Create<TextLabel>("test/limited");
  // The width is measured after some frames, because the fitter and the limiter adjust it during
  // the layout and not within SetText.
  const auto widthOf = [&](const char* text) {
    label->SetText(text);
    Frames(3);
    return label->rect.Width();
  };
  const float shortWidth = widthOf("ab");
  EXPECT_GT(shortWidth, 10);
  // Makes sure that the short text is well below the limit of 120. Otherwise the last check could
  // not tell its own width from the limit.
  EXPECT_LT(shortWidth, 60);
  EXPECT_EQ(widthOf("a text that is far too long"), 120);
  // The limit must let go again. A width that stayed fixed at 120 after the long text would fail
  // here.
  EXPECT_EQ(widthOf("ab"), shortWidth);
}

// ---- players' names

// The rich label uses the game's font. Names with characters that this font lacks are shown by the plain label, in the system's
// fonts.
TEST_F(TextWidgets, NamesUseAFontThatHasAllCharacters) {
  const Ref<DynamicTextHandler> name = Create<DynamicTextHandler>("widgets/player-name");
  const std::string cyrillic = "Сергей";
  name->SetText(cyrillic);
  // Text() returns the name no matter which of the two labels shows it.
  EXPECT_EQ(name->Text(), cyrillic);
  EXPECT_TRUE(name->GetRichText()->IsEnabled());
  EXPECT_FALSE(name->GetPlainText()->IsEnabled());

  // One missing character is enough to move the whole name to the plain label, although the "A"
  // before it is an ordinary letter.
  const std::string unknown = "A\U0010FFFD";  // ends with a private character that no font has
  name->SetText(unknown);
  EXPECT_EQ(name->Text(), unknown);
  // The labels exclude each other. If both stayed enabled, the name would be drawn twice.
  EXPECT_FALSE(name->GetRichText()->IsEnabled());
  EXPECT_TRUE(name->GetPlainText()->IsEnabled());
}

TEST_F(TextWidgets, NamesAreInvisibleUntilTheyAreSet) {
  const Ref<DynamicTextHandler> name = Create<DynamicTextHandler>("widgets/player-name");
  // Neither label may be enabled before SetText, or a text from the template could be seen in
  // place of a name.
  EXPECT_FALSE(name->GetRichText()->IsEnabled());
  EXPECT_FALSE(name->GetPlainText()->IsEnabled());
}

TEST_F(TextWidgets, NamesLoseUnsupportedCharactersAtBothEnds) {
  const Ref<DynamicTextHandler> name = Create<DynamicTextHandler>("widgets/player-name");
  // The same emoji stands at both ends and in the middle, but only the outer ones are removed. The
  // blanks next to them stay, so the result is not trimmed.
  EXPECT_EQ(name->FilterMissingCharacterAndSurrogate("\U0001F600 A\U0001F600B \U0001F600"), " A\U0001F600B ");
}
