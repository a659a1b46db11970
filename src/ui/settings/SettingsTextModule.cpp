#include "ui/settings/SettingsTextModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/CreditsCopy.h"
#include "game/data/sheets/ui/LegalCopy.h"

using namespace engine;

namespace UI {

REGISTER(SettingsTextModule);

void SettingsTextModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(credits);
  FIELD(contentLabel);
}

template <class Sheet> static std::string JoinTexts(Sheet&& sheet) {
  std::string text;
  for (const Row<DCopy> row : sheet) text += row->copy() + "\n\n";
  return text;
}

void SettingsTextModule::OnOpen() {
  UIModule::OnOpen();
  contentLabel->SetText(credits ? JoinTexts(Data_UI::CreditsCopy()) : JoinTexts(Data_UI::LegalCopy()));
  if (Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants)) list->SetNormalizedPosition({0, 1});  // the top
}

}  // namespace UI
