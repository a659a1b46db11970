#pragma once
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"

class TranslationElement;

namespace UI {

// The main panel of the settings: units, language, country, links and version, in addition to the controls of SettingsUI.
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
  bool isRefreshing = false;  // changes of the toggles don't come from the player now
};

// A scrollable list of all texts of a sheet.
class SettingsTextModule : public UIModule {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool credits = false;  // true: shows the credits; false: the legal texts
  engine::Ref<engine::TextLabel> contentLabel;
};

// A list of buttons, of which one is selected.
class SettingsChoiceModule : public UIModule {
 public:
  engine::Callback<> OnSelected;  // called when the choice has been applied
  void Declare(engine::Declaration& d) override;

 protected:
  struct Choice {
    std::string id;
    std::string caption;  // may be ""
    std::string picture;  // a sprite; may be ""
  };
  virtual std::vector<Choice> Choices() const = 0;
  virtual std::string Current() const = 0;
  virtual void Select(const std::string& id) = 0;
  void SelectButton(const std::string& id);
  void OnOpen() override;

 private:
  engine::Ref<engine::SceneObject> button;  // the template
  struct ChoiceButton {
    std::string id;
    engine::Ref<engine::SceneObject> object;
    engine::Subscription clickSubscription;
  };
  std::vector<ChoiceButton> buttons;
};

class SettingsLanguageModule : public SettingsChoiceModule {
 protected:
  std::vector<Choice> Choices() const override;
  std::string Current() const override;
  void Select(const std::string& id) override;
};

class SettingsCountryModule : public SettingsChoiceModule {
 protected:
  std::vector<Choice> Choices() const override;
  std::string Current() const override;
  void Select(const std::string& id) override;

 private:
  void OnCountrySet(Row<DServerCall> item, int error);
};

}  // namespace UI
