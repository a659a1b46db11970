#pragma once
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"

class UIPopupBase;
namespace UI::Popups {
class ConversationPopup;
}

namespace UI {

// After the training the player gets a name before the game goes on, or goes on as the one that their social network knows.
class LoginScreen : public UIScreenBase {
 public:
  LoginScreen() {
    screenType = UIScreenType::Login;
    showHeader = false;
  }
  void OnPressedLoginGuest();
  void HandleBackButton() override {}  // there is nothing to go back to
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Track(const std::string& account);  // which button was pressed
  void ChooseName();
  void OnNamePopupClosed(engine::Ref<UIPopupBase> popup);
  engine::Ref<engine::RectTransform> headline;
  engine::Ref<engine::SceneObject> body;
  engine::Ref<Popups::ConversationPopup> popup;  // says what it is for
};

}  // namespace UI
