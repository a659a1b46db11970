#pragma once
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

class ChallengeOfferData;
class ProgressBar;
namespace UI::Popups {
class UpgradePurchasePopup;
}

// The button for a challenge's offer, visible on the challenge's panel until the offer expires.
class ChallengeOfferButton : public KovraButton {
 public:
  void Setup(const engine::Shared<ChallengeInfo>& to);
  void OnChallengeOfferClick();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnCountdownTimerExpired() { object->SetActive(false); }
  engine::Shared<ChallengeInfo> challenge;
  engine::Ref<engine::TextLabel> titleLabel, carLabel, amountLabel, upgradeCardsLabel, timerLabel;
  std::vector<engine::Ref<engine::RawImage>> cards;
  CountdownTimersManager::Timer timer;
};

namespace UI::Popups {

// The popup in which a character presents the offer. Purchased cards come in a case.
class ChallengeOfferPopup : public UIPopupBase {
 public:
  // requiresConfirmation: the popup opens by itself, so a purchase has to be confirmed.
  static engine::Ref<ChallengeOfferPopup> ShowChallengeOffer(
      const engine::Shared<ChallengeInfo>& challenge, ClosedCallback closed, bool requiresConfirmation);
  bool HasPurchased() const { return hasPurchased; }
  void OnPurchaseClick();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(ClosedCallback closed);
  void OnConfirmStorePurchaseClosed(engine::Ref<UIPopupBase> popup);
  void ClaimEventOffer();
  void OnOfferClaimed(Row<DServerCall> item, int error);
  void OnCountdownTimerExpired();

  engine::Shared<ChallengeInfo> challenge;
  engine::Shared<ChallengeOfferData> offer;
  bool requiresConfirmation = false, hasPurchased = false;
  engine::Ref<UpgradePurchasePopup> upgradePurchasePopup;
  engine::Ref<engine::TextLabel> titleLabel, descriptionLabel, upgradeCardsLabel, priceLabel, timerLabel, carLabel, amountLabel;
  engine::Ref<engine::RawImage> background, character, car;
  std::vector<engine::Ref<engine::RawImage>> cards;
  engine::Ref<ProgressBar> progress;
  engine::Ref<KovraButton> purchaseButton, closeButton;
  CountdownTimersManager::Timer timer;
};

}  // namespace UI::Popups
