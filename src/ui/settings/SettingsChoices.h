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
  virtual std::string Current() const = 0;
  virtual void Select(const std::string& id) = 0;  // called when its button is pressed
  void SelectButton(const std::string& id);        // marks it
  void OnOpen() override;

 private:
  void AddButton(const Choice& choice);
  void ScrollTo(const std::string& id);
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
