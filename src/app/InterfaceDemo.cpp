// The interface to look at: a list of texts in several languages with a message over it, or every picture and widget.
#include "app/Demo.h"
#include "data/DCopy.h"
#include "data/sheets/ui/MessagePopup.h"
#include "engine/core/Core.h"
#include "engine/interface/Template.h"
#include "ui/framework/MessagePopup.h"
#include "ui/framework/TranslationElement.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"

using namespace engine;

namespace {

void ShowLanguages(SceneObject& screen) {
  Ref<SceneObject> row = screen.Nearest("Row");
  const Row<DCopy> text = Data_UI::MessagePopup().Community_Open();
  using L = DCopy::eLanguage;
  for (L language : {L::en, L::ru, L::ja, L::ko, L::zh}) {
    Ref<SceneObject> made = row->Copy(row->Parent());
    made->Child("Language")->Get<TextLabel>()->SetText(DCopy::GetLanguageName(language));
    const std::string whole = text->GetCopy(language);
    made->Child("Text")->Get<TextLabel>()->SetText(DCopy::GetVars(whole.substr(whole.find('|') + 1, whole.find('|', whole.find('|') + 1) - whole.find('|') - 1),
                                                                  "<sprite name=Takedown_Icon>", "1,000,000", "<sprite name=Cash>"));
  }
  row->SetActive(false);
}

// "interface:list" without the message, "interface:gallery", "interface:de": the message in that language
float Begin(const std::string& choice) {
  DCopy::Language();                                   // the first question settles the system's own
  if (auto language = EnumNames<DCopy::eLanguage>::Find(choice)) DCopy::SetLanguage(*language);
  Ref<SceneObject> root = Templates::Make("ui/UI", nullptr);
  Ref<SceneObject> canvas = root->Get<UIScreenManager>()->Canvas()->object;
  root->Get<UIScreenManager>()->SetEnabled(false);     // the game would start its own screens
  Ref<SceneObject> screen = Templates::Make(choice == "gallery" ? "demo/Gallery" : "demo/Languages", canvas);
  if (choice == "gallery") return 1;
  ShowLanguages(*screen);
  if (choice == "list") return 1;
  UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Garage_IncreaseFavoriteSlots(), nullptr, {"250"});
  return 1;
}

const Demo demo("interface", "a list of texts in five languages with a message over it; interface:list, interface:gallery, interface:de …", &Begin);

}  // namespace
