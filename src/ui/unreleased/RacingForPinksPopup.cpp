#include "ui/unreleased/RacingForPinksPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/MidPopupAnimation.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(RacingForPinksPopup);

void RacingForPinksPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(popupAnimation);
  FIELD(sureButton);
  FIELD(closeButton);
}

void RacingForPinksPopup::AtCreation() {
  UIPopupBase::AtCreation();
  sureButton->onClick.Add<&RacingForPinksPopup::OnPressImSure>(this);
  closeButton->onClick.Add<&RacingForPinksPopup::ClosePopup>(this);
}

// The popup counts as open from the start of its animation, and as closed at the end of it.
void RacingForPinksPopup::AnimateIn() {
  popupAnimation->AnimateIn();
  OnPopupOpened();
}
void RacingForPinksPopup::AnimateOut() { popupAnimation->AnimateOut(To<&RacingForPinksPopup::EndAnimateOut>(this)); }

}  // namespace UI::Popups
