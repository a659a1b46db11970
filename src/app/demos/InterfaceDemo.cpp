// Parts of the interface: a list of texts in several languages with a message on top, or all pictures and widgets.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/interface/ParticleImage.h"
#include "engine/interface/Template.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

namespace {

void ShowLanguages(SceneObject& screen) {
  Ref<SceneObject> row = screen.FindDescendant("Row");
  const Row<DCopy> text = Data_UI::MessagePopup().Community_Open();
  using L = DCopy::eLanguage;
  for (L language : {L::en, L::ru, L::ja, L::ko, L::zh}) {
    Ref<SceneObject> newRow = row->Copy(row->Parent());
    newRow->Child("Language")->Get<TextLabel>()->SetText(DCopy::GetLanguageName(language));
    // The text consists of a title, a message and a button's label, separated by "|". This shows the message.
    const std::string fullText = text->GetCopy(language);
    newRow->Child("Text")->Get<TextLabel>()->SetText(
        DCopy::GetVars(fullText.substr(fullText.find('|') + 1, fullText.find('|', fullText.find('|') + 1) - fullText.find('|') - 1),
            "<sprite name=Takedown_Icon>", "1,000,000", "<sprite name=Cash>"));
  }
  row->SetActive(false);
}

// Shows a title in each language and font, and lists the languages whose characters a font lacks.
void ShowFonts(SceneObject& screen) {
  screen.Child("Title")->Get<TextLabel>()->SetColor(Color::Hex(0x00FF00));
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
        const std::string fullText = text->GetCopy(DCopy::eLanguage(language)), title = fullText.substr(0, fullText.find('|'));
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

// Stars that rise between the other elements.
void ShowParticles(SceneObject& screen) {
  Ref<SceneObject> source = SceneObject::Create("Burst", &screen);
  // Placement: both anchors, the pivot, position and size.
  RectOf(*source).SetPlace({{.5f, 0}, {.5f, 0}, {.5f, .5f}, {0, 60}, {0, 0}});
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

// Choices: "interface:list" without the message, "interface:fonts", "interface:gallery", "interface:de" for another language.
float Begin(const std::string& choice) {
  DCopy::Language();  // the first call sets the system's language
  if (auto language = EnumNames<DCopy::eLanguage>::Find(choice)) DCopy::SetLanguage(*language);
  Ref<SceneObject> screen = Templates::Make(choice == "gallery" ? "demo/Gallery" : "demo/Languages", MakeInterface());
  if (choice == "gallery") {
    ShowParticles(*screen);
    return 1;
  }
  if (choice == "fonts") {
    ShowFonts(*screen);
    return 1;
  }
  ShowLanguages(*screen);
  if (choice == "list") return 1;
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Garage_IncreaseFavoriteSlots(), /*popupClosedCallback=*/nullptr, {"250"});
  return 1;
}

const Demo demo("interface", "texts in five languages below a message; interface:list, :fonts, :gallery, :de …", &Begin);

}  // namespace
