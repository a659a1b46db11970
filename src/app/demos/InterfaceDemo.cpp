// Parts of the interface:
//   ./play --demo interface            a list of texts in several languages, with a message on top
//   ./play --demo interface:de         the same, with the message in German
//   ./play --demo interface:list       the list without the message
//   ./play --demo interface:fonts      the fonts, and the languages whose characters they lack
//   ./play --demo interface:gallery    all pictures
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
#include "engine/interface/ParticleImage.h"
#include "engine/interface/Template.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

namespace {

// ---- the template demo/Languages: rows with a heading and a text

struct TextRow {
  Ref<TextLabel> heading;
  Ref<TextLabel> text;
};

// Adds a copy of the template's row below the previous ones, and hides the original.
TextRow AddRow(SceneObject& page) {
  const Ref<SceneObject> original = page.FindDescendant("Row");
  const Ref<SceneObject> row = original->Copy(original->Parent());
  original->SetActive(false);
  row->SetActive(true);
  return {.heading = row->Child("Language")->Get<TextLabel>(), .text = row->Child("Text")->Get<TextLabel>()};
}

// Returns the title or the message of a popup in any language. DCopy only splits texts in the player's language.
enum class PopupPart { Title, Message };
std::string SampleText(PopupPart part, DCopy::eLanguage language) {
  return Split(Data_UI::MessagePopup().Community_Open()->GetCopy(language), '|')[size_t(part)];
}

void ShowLanguages(Ref<SceneObject> canvas) {
  const Ref<SceneObject> page = Templates::Make("demo/Languages", canvas);
  using enum DCopy::eLanguage;
  for (const DCopy::eLanguage language : {en, ru, ja, ko, zh}) {
    const TextRow row = AddRow(*page);
    row.heading->SetText(DCopy::GetLanguageName(language));
    const std::string message = SampleText(PopupPart::Message, language);
    row.text->SetText(DCopy::GetVars(message, "<sprite name=Takedown_Icon>", "1,000,000", "<sprite name=Cash>"));
  }
}

// Adds a title in all languages, and lists the languages whose characters the font lacks.
void AddFontRow(SceneObject& page, eFont font, bool isBold) {
  const TextRow row = AddRow(page);
  row.text->SetFont(font);
  row.text->SetBold(isBold);

  std::string titles, incompleteLanguages;
  for (int i = 0; i < int(DCopy::eLanguage::LENGTH); ++i) {
    const auto language = DCopy::eLanguage(i);
    const std::string title = SampleText(PopupPart::Title, language);
    titles += (titles.empty() ? "" : "  /  ") + title;
    if (!row.text->HasAllCharacters(title)) incompleteLanguages += " " + DCopy::GetLanguageName(language);
  }
  row.text->SetText(titles);

  std::string heading = font == eFont::Headline ? "headline" : "body";
  heading += isBold ? " bold" : " regular";
  if (!incompleteLanguages.empty()) heading += ", lacks characters for" + incompleteLanguages;
  row.heading->SetText(heading);
}

void ShowFonts(Ref<SceneObject> canvas) {
  const Ref<SceneObject> page = Templates::Make("demo/Languages", canvas);
  page->Child("Title")->Get<TextLabel>()->SetColor(Color::Hex(0x00FF00));  // marks the page as a test of fonts
  for (const eFont font : {eFont::Headline, eFont::Body})
    for (const bool isBold : {false, true}) AddFontRow(*page, font, isBold);
}

// ---- the gallery

// Adds stars that rise from the middle of the lower edge. Particles below a canvas have sizes and speeds in its units.
void AddRisingStars(Ref<SceneObject> page) {
  const Ref<SceneObject> source = SceneObject::Create("Stars", page);
  RectOf(*source).SetPlace({.anchorMin = {.5f, 0}, .anchorMax = {.5f, 0}, .position = {0, 60}, .size = {0, 0}});
  source->Transform()->SetLocalEulerAngles({-90, 0, 0});  // upwards
  const Ref<ParticleSystem> stars = source->Add<ParticleSystem>();
  stars->settings = {.rate = 40,
      .loops = true,
      .life = {.8f, 1.3f},
      .size = {20, 56},
      .speed = {250, 480},
      .rotation = {-180, 180},
      .spread = 50,
      .space = ParticleSpace::Local,
      .gravity = 300,
      .spin = 200};
  source->Add<ParticleImage>()->SetSprite("icon/star");
  stars->Play();
}

void ShowGallery(Ref<SceneObject> canvas) { AddRisingStars(Templates::Make("demo/Gallery", canvas)); }

// ---- the demo

void ShowMessage() {
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Garage_IncreaseFavoriteSlots(), /*popupClosedCallback=*/nullptr, /*price=*/{"250"});
}

PictureAfter Begin(const std::string& choice) {
  const Ref<SceneObject> canvas = MakeInterface();
  if (choice == "gallery") ShowGallery(canvas);
  else if (choice == "fonts") ShowFonts(canvas);
  else if (choice == "list") ShowLanguages(canvas);
  else {
    if (!choice.empty() && !SetLanguage(choice)) throw std::invalid_argument("unknown choice: " + choice);
    ShowLanguages(canvas);
    ShowMessage();
  }
  return PictureAfter{1};
}

const Demo demo("interface", "texts in five languages below a message; interface:list, :fonts, :gallery, :de …", &Begin);

}  // namespace
