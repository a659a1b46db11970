#pragma once
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"

namespace UI {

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
  virtual std::string CurrentId() const = 0;
  virtual void Apply(const std::string& id) = 0;  // called when the choice's button is pressed
  void MarkButton(const std::string& id);         // shows which choice applies
  void OnOpen() override;

 private:
  void AddButton(const Choice& choice);
  void ScrollTo(const std::string& id);
  engine::Ref<engine::SceneObject> button;  // copied for each choice
  struct ChoiceButton {
    std::string id;
    engine::Ref<engine::SceneObject> object;
    engine::Subscription clickSubscription;
  };
  std::vector<ChoiceButton> buttons;
};

// Sets the language of the game's texts and news.
class SettingsLanguageModule : public SettingsChoiceModule {
 protected:
  std::vector<Choice> Choices() const override;
  std::string CurrentId() const override;
  void Apply(const std::string& id) override;
};

// Sets the country in the player's profile.
class SettingsCountryModule : public SettingsChoiceModule {
 protected:
  std::vector<Choice> Choices() const override;
  std::string CurrentId() const override;
  void Apply(const std::string& id) override;

 private:
  void OnCountrySet(Row<DServerCall> item, int error);
};

}  // namespace UI
