#pragma once
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/StoryCharacterImage.h"
#include "ui/results/CurrencyShowerController.h"

namespace UI::Popups {

// Asks the player during the tutorial to enable notifications. Agreeing is rewarded with gold, but only the first time that this
// popup appears.
class TutorialNotificationPopup : public MessagePopup {
 public:
  static engine::Ref<TutorialNotificationPopup> ShowTutorialNotificationPopup(const ClosedCallback& popupClosedCallback);
  void OnConfirmPressed() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetUp(const ClosedCallback& popupClosedCallback);
  void OnNotificationSettingChanged(Row<DServerCall> item, int error);
  void OnGoldAdded(Row<DServerCall> item, int error);
  void PlayCurrencyShowerAndClose();
  void OnShowerFinished(CurrencyShowerController::CoinData coin);
  void OnEndNotificationsPopup() { MessagePopup::OnConfirmPressed(); }  // closes the popup as confirmed

  engine::Ref<StoryCharacterImage> character;
  engine::Ref<engine::TextLabel> goldAmount;
  engine::Ref<engine::TextLabel> enableNotifications;
};

}  // namespace UI::Popups
