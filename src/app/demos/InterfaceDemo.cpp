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
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

namespace {

// The texts of a popup consist of a title, a message and a button's label, separated by "|". DCopy only splits texts in the
// player's language.
constexpr size_t titlePart = 0, messagePart = 1;

void ShowLanguages(SceneObject& screen) {
  Ref<SceneObject> row = screen.FindDescendant("Row");
  const Row<DCopy> text = Data_UI::MessagePopup().Community_Open();
  using L = DCopy::eLanguage;
  for (L language : {L::en, L::ru, L::ja, L::ko, L::zh}) {
    Ref<SceneObject> newRow = row->Copy(row->Parent());
    newRow->Child("Language")->Get<TextLabel>()->SetText(DCopy::GetLanguageName(language));
    const std::string message = Split(text->GetCopy(language), '|')[messagePart];
    newRow->Child("Text")->Get<TextLabel>()->SetText(
        DCopy::GetVars(message, "<sprite name=Takedown_Icon>", "1,000,000", "<sprite name=Cash>"));
  }
  row->SetActive(false);
}

// Shows a title in each language and font, and lists the languages whose characters a font lacks.
void ShowFonts(SceneObject& screen) {
  screen.Child("Title")->Get<TextLabel>()->SetColor(Color::Hex(0x00FF00));  // marks the page as a test of fonts
  Ref<SceneObject> row = screen.FindDescendant("Row");
  const Row<DCopy> text = Data_UI::MessagePopup().Community_Open();
  for (eFont font : {eFont::Headline, eFont::Body})
    for (bool bold : {false, true}) {
      Ref<SceneObject> newRow = row->Copy(row->Parent());
      Ref<TextLabel> label = newRow->Child("Text")->Get<TextLabel>();
      label->SetFont(font);
      label->SetBold(bold);
      std::string titles, missingLanguages;
      for (int language = 0; language < int(DCopy::eLanguage::LENGTH); ++language) {
        const std::string title = Split(text->GetCopy(DCopy::eLanguage(language)), '|')[titlePart];
        titles += (titles.empty() ? "" : "  /  ") + title;
        if (!label->HasAllCharacters(title)) missingLanguages += " " + DCopy::GetLanguageName(DCopy::eLanguage(language));
      }
      label->SetText(titles);
      std::string description = font == eFont::Headline ? "headline" : "body";
      description += bold ? " bold" : " regular";
      if (!missingLanguages.empty()) description += ", lacks characters for" + missingLanguages;
      newRow->Child("Language")->Get<TextLabel>()->SetText(description);
    }
  row->SetActive(false);
}

// Adds rising stars, since particles can be part of the interface.
void ShowParticles(SceneObject& screen) {
  Ref<SceneObject> source = SceneObject::Create("Burst", &screen);
  RectOf(*source).SetPlace({.anchorMin = {.5f, 0}, .anchorMax = {.5f, 0}, .position = {0, 60}, .size = {0, 0}});
  source->Transform()->SetLocalEulerAngles({-90, 0, 0});  // upwards
  Ref<ParticleSystem> system = source->Add<ParticleSystem>();
  ParticleSettings& s = system->settings;
  s.rate = 40;
  s.loops = true;
  s.life = {.8f, 1.3f};
  s.size = {20, 56};
  s.speed = {250, 480};
  s.spread = 50;
  s.rotation = {-180, 180};
  s.spin = 200;
  s.space = ParticleSpace::Local;
  s.gravity = 300;
  source->Add<ParticleImage>()->SetSprite("icon/star");
  system->Play();
}

void ShowMessage() {
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Garage_IncreaseFavoriteSlots(), /*popupClosedCallback=*/nullptr, /*price=*/{"250"});
}

PictureAfter Begin(const std::string& choice) {
  const Ref<SceneObject> canvas = MakeInterface();
  if (choice == "gallery") ShowParticles(*Templates::Make("demo/Gallery", canvas));
  else if (choice == "fonts") ShowFonts(*Templates::Make("demo/Languages", canvas));
  else if (choice.empty() || choice == "list" || SetLanguage(choice)) {
    ShowLanguages(*Templates::Make("demo/Languages", canvas));
    if (choice != "list") ShowMessage();
  } else throw std::invalid_argument("unknown choice: " + choice);
  return PictureAfter{1};
}

const Demo demo("interface", "texts in five languages below a message; interface:list, :fonts, :gallery, :de …", &Begin);

}  // namespace
