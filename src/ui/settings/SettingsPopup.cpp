#include "ui/settings/SettingsPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SettingsPopup);

void SettingsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(settingsModule);
  FIELD(settingsLanguageModule);
  FIELD(settingsCountryModule);
  FIELD(settingsLegalModule);
  FIELD(settingsCreditsModule);
  FIELD(_userLabel);
  CALL(ShowLanguage);
  CALL(ShowCountry);
  CALL(ShowLegal);
  CALL(ShowCredits);
  CALL(ButtonClose);
}

Ref<SettingsPopup> SettingsPopup::ShowSettingsPopup(const ClosedCallback& callback) {
  Ref<SettingsPopup> popup = UIPopupManager::CreatePopup<SettingsPopup>(UIPopupType::Settings);
  if (popup) popup->Initialise(callback);
  return popup;
}

void SettingsPopup::Initialise(const ClosedCallback& callback) {
  OnInitialise(callback);
  for (const Ref<UIModule>& panel : object->All<UIModule>(Scope::Descendants))
    panel->SetVisible(panel == settingsModule, Transition::Instant);
  settingsLanguageModule->OnSelected = To<&SettingsPopup::OnLanguageSelected>(this);
  settingsCountryModule->OnSelected = To<&SettingsPopup::OnCountrySelected>(this);
  _userLabel->SetText(UICopy::Settings_Misc_UserID()->Vars(Storage::User().UserID()));
}

void SettingsPopup::Show(Ref<UIModule> panel) {
  if (openPanel) openPanel->SetVisible(false, Transition::Animated);
  settingsModule->SetVisible(!panel, Transition::Animated);
  openPanel = panel;
  if (panel) panel->SetVisible(true, Transition::Animated);
}

void SettingsPopup::OnLanguageSelected() {
  Show(nullptr);
  UIScreenManager::Instance()->ChangeOfLanguage();
}
void SettingsPopup::OnCountrySelected() {
  if (!IsDestroyed()) Show(nullptr);  // the popup may have been closed while the server was answering
}

void SettingsPopup::ButtonClose() {
  if (!openPanel) Settings::Track("Close", {});
  HandleBackButton();
}
void SettingsPopup::HandleBackButton() {
  if (openPanel) Show(nullptr);
  else ClosePopup();
}

void SettingsPopup::OnPopupClosed() {
  settingsModule->SetVisible(false, Transition::Animated);
  Storage::User().ProgressData().SendMiscDataIfRequired(/*callback=*/{});  // some settings are stored in the player's profile
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
