#pragma once
#include <vector>
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/results/CarCard.h"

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
  engine::Ref<engine::TextLabel> titleLabel;
  engine::Ref<engine::TextLabel> carLabel;
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<engine::TextLabel> upgradeCardsLabel;
  engine::Ref<engine::TextLabel> timerLabel;
  std::vector<engine::Ref<engine::RawImage>> cards;
  UI::CarCard carCard;  // the picture on all cards
  CountdownTimersManager::Timer timer;
};

namespace UI::Popups {

struct ChallengeOfferOptions {
  bool requiresConfirmation = false;  // asks before a purchase, since a popup that opens by itself could cause accidental purchases
};

// The popup in which a character presents the offer. Purchased cards come in a case.
class ChallengeOfferPopup : public UIPopupBase {
 public:
  static engine::Ref<ChallengeOfferPopup> ShowChallengeOffer(
      const engine::Shared<ChallengeInfo>& challenge, ClosedCallback closed, ChallengeOfferOptions options = {});
  bool HasPurchased() const { return hasPurchased; }
  void OnPurchaseClick();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(ClosedCallback closed);
  void ShowProgress();
  void OnConfirmStorePurchaseClosed(engine::Ref<UIPopupBase> popup);
  void ClaimEventOffer();
  void OnOfferClaimed(Row<DServerCall> item, int error);
  void OnCountdownTimerExpired();

  engine::Shared<ChallengeInfo> challenge;
  engine::Shared<ChallengeOfferData> offer;
  ChallengeOfferOptions options;
  bool hasPurchased = false;
  engine::Ref<UpgradePurchasePopup> upgradePurchasePopup;  // asks for the confirmation
  engine::Ref<engine::TextLabel> titleLabel;
  engine::Ref<engine::TextLabel> descriptionLabel;
  engine::Ref<engine::TextLabel> upgradeCardsLabel;
  engine::Ref<engine::TextLabel> priceLabel;
  engine::Ref<engine::TextLabel> timerLabel;
  engine::Ref<engine::TextLabel> carLabel;
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::RawImage> character;
  engine::Ref<engine::RawImage> car;
  std::vector<engine::Ref<engine::RawImage>> cards;
  CarCard carCard;  // the picture on all cards
  engine::Ref<ProgressBar> progress;
  engine::Ref<KovraButton> purchaseButton;
  engine::Ref<KovraButton> closeButton;
  CountdownTimersManager::Timer timer;
};

}  // namespace UI::Popups
