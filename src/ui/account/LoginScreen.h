#pragma once
#include "ui/framework/UIScreenBase.h"
#include "ui/widgets/KovraButton.h"

class UIPopupBase;
namespace UI::Popups { class ConversationPopup; }

namespace UI {

// After the training a guest gets a name before the game goes on.
class LoginScreen : public UIScreenBase {
 public:
  LoginScreen() { screenType = UIScreenType::Login, showHeader = false; }
  void OnPressedLoginGuest();
  void HandleBackButton() override {}                  // there is nothing to go back to
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnNamePopupClosed(engine::Ref<UIPopupBase> popup);
  engine::Ref<Popups::ConversationPopup> popup;        // says what it is for
};

}  // namespace UI
