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

// The server offers good players of a challenge upgrade cards for one car. This button on the challenge's panel opens the offer. It
// disappears when the offer expires.
class ChallengeOfferButton : public KovraButton {
 public:
  void Setup(const engine::Shared<ChallengeInfo>& to);  // hides the button if the challenge has no offer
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
  // Asks again before a purchase: if the popup opens by itself, the player may press the button by accident.
  bool requiresConfirmation = false;
};

// The popup in which a character presents the offer. The player gets purchased cards in a case.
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
  void OnCountdownTimerExpired();

  engine::Shared<ChallengeInfo> challenge;  // owns the offer, which refers to it
  engine::Shared<ChallengeOfferData> offer;
  ChallengeOfferOptions options;
  CountdownTimersManager::Timer timer;
  engine::Ref<engine::TextLabel> timerLabel;
  engine::Ref<engine::TextLabel> titleLabel;
  engine::Ref<engine::TextLabel> descriptionLabel;
  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::RawImage> character;
  engine::Ref<engine::RawImage> car;
  engine::Ref<engine::TextLabel> carLabel;
  std::vector<engine::Ref<engine::RawImage>> cards;
  CarCard carCard;  // the picture on all cards
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<engine::TextLabel> upgradeCardsLabel;  // a text below the cards
  engine::Ref<ProgressBar> progress;
  engine::Ref<KovraButton> closeButton;

  // ---- purchase
  void OnConfirmStorePurchaseClosed(engine::Ref<UIPopupBase> popup);
  void ClaimEventOffer();
  void OnOfferClaimed(Row<DServerCall> item, int error);

  bool hasPurchased = false;
  engine::Ref<engine::TextLabel> priceLabel;
  engine::Ref<KovraButton> purchaseButton;
  engine::Ref<UpgradePurchasePopup> upgradePurchasePopup;  // asks for the confirmation
};

}  // namespace UI::Popups
