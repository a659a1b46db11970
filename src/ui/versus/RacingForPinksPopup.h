#pragma once
#include <utility>
#include "toolkit/framework/UIPopupBase.h"

class KovraButton;
class MidPopupAnimation;

namespace UI::Popups {

// Asks the player to confirm a race in which the loser's car is at stake. The caller has to close the popup. Currently only a demo
// opens it.
class RacingForPinksPopup : public UIPopupBase {
 public:
  // The callback is called when the player confirms.
  void SetCallback(engine::Callback<> popupClosedCallback) { ImSure = std::move(popupClosedCallback); }
  void OnPressImSure() {
    if (ImSure) ImSure();
  }
  void AnimateIn() override;
  void AnimateOut() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void EndAnimateOut() { UIPopupBase::AnimateOut(); }
  engine::Ref<MidPopupAnimation> popupAnimation;
  engine::Ref<KovraButton> sureButton;
  engine::Ref<KovraButton> closeButton;
  engine::Callback<> ImSure;
};

}  // namespace UI::Popups
