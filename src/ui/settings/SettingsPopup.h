#pragma once
#include "toolkit/framework/UIPopupBase.h"
#include "ui/settings/SettingsCountryModule.h"
#include "ui/settings/SettingsLanguageModule.h"
#include "ui/settings/SettingsModule.h"
#include "ui/settings/SettingsTextModule.h"
#include "ui/settings/SettingsUI.h"

namespace UI::Popups {

// The settings popup. Lists and long texts cover the main panel; going back returns there first.
class SettingsPopup : public UIPopupBase {
 public:
  static engine::Ref<SettingsPopup> ShowSettingsPopup(const ClosedCallback& callback);  // null if the popup is open already
  void Initialise(const ClosedCallback& callback);

  void ShowLanguage() { Show(settingsLanguageModule); }
  void ShowCountry() { Show(settingsCountryModule); }
  void ShowLegal() {
    Settings::Track("Show", {"Legal Info"});
    Show(settingsLegalModule);
  }
  void ShowCredits() {
    Settings::Track("Show", {"Credits"});
    Show(settingsCreditsModule);
  }
  void ButtonClose();
  void HandleBackButton() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Show(engine::Ref<UIModule> panel);  // covers the main panel; null: shows only the main panel
  void OnLanguageSelected();
  void OnCountrySelected();

  engine::Ref<SettingsModule> settingsModule;
  engine::Ref<SettingsLanguageModule> settingsLanguageModule;
  engine::Ref<SettingsCountryModule> settingsCountryModule;
  engine::Ref<SettingsTextModule> settingsLegalModule;
  engine::Ref<SettingsTextModule> settingsCreditsModule;
  engine::Ref<engine::TextLabel> _userLabel;  // shows the player's id, for support
  engine::Ref<UIModule> openPanel;            // panel that covers the main one; may be null
};

}  // namespace UI::Popups
