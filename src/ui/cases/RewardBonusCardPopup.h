#pragma once
#include "toolkit/framework/UIPopupBase.h"
#include "ui/results/RewardCards.h"

class CaseCardRarityBadge;
class KovraButton;
namespace UI {
class CarRewardInfoPanel;
}

namespace UI::Popups {

// The card that an advert has brought, and what it adds to its car.
class RewardBonusCardPopup : public UIPopupBase {
 public:
  static engine::Ref<RewardBonusCardPopup> ShowRewardBonusCard(RewardItem card, ClosedCallback closed);  // null if one is open
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(RewardItem reward, ClosedCallback closed);
  void Animate();
  void SetPartsVisible(bool visible);
  RewardItem data;
  engine::Ref<CaseCardRarityBadge> badge;
  engine::Ref<RewardCardView2D> card;
  engine::Ref<CarRewardInfoPanel> rewardInfo;
  engine::Ref<KovraButton> nextButton;
};

}  // namespace UI::Popups
