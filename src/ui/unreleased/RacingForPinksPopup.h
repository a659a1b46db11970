#pragma once
#include <utility>
#include "toolkit/framework/UIPopupBase.h"

class KovraButton;
class MidPopupAnimation;

namespace UI::Popups {

// Not used by the game yet.
// Asks the player to confirm a race in which the loser's car is at stake. The caller has to close the popup.
class RacingForPinksPopup : public UIPopupBase {
 public:
  void SetCallback(engine::Callback<> onConfirmed) { ImSure = std::move(onConfirmed); }
  void OnPressImSure() { ImSure(); }
  void AnimateIn() override;
  void AnimateOut() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void EndAnimateOut() { UIPopupBase::AnimateOut(); }
  engine::Ref<MidPopupAnimation> popupAnimation;
  engine::Ref<KovraButton> sureButton;  // confirms the race
  engine::Ref<KovraButton> closeButton;
  engine::Callback<> ImSure;  // called when the player confirms
};

}  // namespace UI::Popups
