#pragma once
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"

class TranslationElement;

namespace UI {

// The main panel of the settings: beside what SettingsUI controls, units, language, flag, links and the version.
class SettingsModule : public UIModule {
 public:
  void UpdateLanguage();
  void UpdateCountry();

  void OnPressPrivacy();
  void OnPressTerms();
  void OnPressEULA();
  void OnPressHelp();
  void OnPressAchievements();
  void OnPressVersion();  // again and again: shows the way to fetch the profile anew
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
  engine::Ref<engine::Toggle> notificationsToggle, unitsToggle, minimapToggle, batterySavingModeToggle;
  engine::Ref<engine::TextLabel> languageButtonLabel;
  engine::Ref<engine::Image> countryIcon;
  engine::Ref<TranslationElement> version;
  engine::Ref<engine::SceneObject> resyncContainer;
  int versionTaps = 0;  // since it was opened
  bool isRefreshing = false;
};

// The texts of a sheet, one below the other, to scroll through.
class SettingsTextModule : public UIModule {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool credits = false;  // else the legal texts
  engine::Ref<engine::TextLabel> contentLabel;
};

// Buttons of which one is selected: a copy of the template for each choice.
class SettingsChoiceModule : public UIModule {
 public:
  engine::Callback<> OnSelected;  // the choice has been taken over
  void Declare(engine::Declaration& d) override;

 protected:
  struct Choice {
    std::string id, caption, picture;  // a sprite; either may be ""
  };
  virtual std::vector<Choice> Choices() const = 0;
  virtual std::string Current() const = 0;
  virtual void Select(const std::string& id) = 0;
  void SelectButton(const std::string& id);
  void OnOpen() override;

 private:
  engine::Ref<engine::SceneObject> button;  // the template
  struct Made {
    std::string id;
    engine::Ref<engine::SceneObject> object;
    engine::Subscription pressed;
  };
  std::vector<Made> buttons;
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
