#pragma once
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "toolkit/framework/UIModule.h"

namespace UI {

// A scrolling list of buttons, of which one is marked as the current choice. Subclasses define the choices, and apply them.
class SettingsChoiceModule : public UIModule {
 public:
  engine::Callback<> OnSelected;  // called when the choice has been applied
  void Declare(engine::Declaration& d) override;

 protected:
  struct Choice {
    std::string id;
    std::string caption;
    std::string picture;  // a sprite; "": none
  };
  virtual std::vector<Choice> Choices() const = 0;
  virtual std::string CurrentId() const = 0;
  virtual void Apply(const std::string& id) = 0;  // called when the choice's button is pressed
  void MarkButton(const std::string& id);         // marks this choice instead of the last one
  void OnOpen() override;

 private:
  void AddButton(const Choice& choice);
  void ScrollTo(const std::string& id);

  struct ChoiceButton {
    std::string id;
    engine::Ref<engine::SceneObject> object;
    engine::Subscription clickSubscription;
  };
  std::vector<ChoiceButton> buttons;
  engine::Ref<engine::SceneObject> button;  // copied for each choice
};

}  // namespace UI
