#pragma once
#include <string>
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"

class UIPopupBase;
namespace UI::Popups {
class ConversationPopup;
}

namespace UI {

// The screen after the training, on which new players choose a name. Adults can link a social network account first. If that
// account already belongs to another player, the game can continue as that player.
class LoginScreen : public UIScreenBase {
 public:
  LoginScreen() {
    screenType = UIScreenType::Login;
    showHeader = false;
  }
  void OnPressedLoginGuest();          // continues without a social network account
  void HandleBackButton() override {}  // there is no screen to go back to
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowExplanation();
  void TrackPress(const std::string& button);  // reports to analytics which button was pressed
  void ChooseName();
  void OnNamePopupClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<engine::RectTransform> headline;
  engine::Ref<engine::SceneObject> body;
  engine::Ref<Popups::ConversationPopup> explanation;  // a story character explains the screen
};

}  // namespace UI
