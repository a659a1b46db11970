#pragma once
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"

class TranslationElement;

namespace UI {

// The main panel of the settings: units, language, country, links and version. The controls for sound, steering and graphics belong
// to SettingsUI, a component of the same object.
class SettingsModule : public UIModule {
 public:
  void UpdateLanguage();
  void UpdateCountry();

  void OnPressPrivacy();
  void OnPressTerms();
  void OnPressEULA();
  void OnPressHelp();
  void OnPressAchievements();
  void OnPressVersion();  // repeated presses reveal the button that reloads the profile
  void OnPressResyncUserData();

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void RefreshSettings();
  void ToggleChangedNotification();
  void OnNotificationsChanged(Row<DServerCall> item, int error);
  void ToggleChangedUnits();
  void ToggleChangedMinimap();
  void ToggleChangedBatterySavingMode();
  void OnLogoutConfirmed();
  void OnResyncComplete(Row<DServerCall> item, int error);

  engine::Ref<engine::SceneObject> notificationsContainer;
  engine::Ref<engine::Toggle> notificationsToggle;
  engine::Ref<engine::Toggle> unitsToggle;
  engine::Ref<engine::Toggle> minimapToggle;
  engine::Ref<engine::Toggle> batterySavingModeToggle;
  engine::Ref<engine::TextLabel> languageButtonLabel;
  engine::Ref<engine::Image> countryIcon;
  engine::Ref<TranslationElement> version;
  engine::Ref<engine::SceneObject> resyncContainer;
  int versionTaps = 0;        // since the panel was opened
  bool isRefreshing = false;  // RefreshSettings is setting the toggles, so their events are ignored
};

}  // namespace UI
