#pragma once
#include "toolkit/framework/UIPopupBase.h"
#include "ui/results/RewardCards.h"

class CaseCardRarityBadge;
class KovraButton;
namespace UI {
class CarRewardInfoPanel;
}

namespace UI::Popups {

// Shows the card that an advert has brought, and what it adds to its car.
class RewardBonusCardPopup : public UIPopupBase {
 public:
  // Returns null if such a popup is open already.
  static engine::Ref<RewardBonusCardPopup> ShowRewardBonusCard(RewardItem reward, ClosedCallback closed);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(RewardItem reward, ClosedCallback closed);
  void SetPartsVisible(bool visible);
  void Animate(const RewardItem& reward);

  engine::Ref<CaseCardRarityBadge> badge;
  engine::Ref<RewardCardView2D> card;
  engine::Ref<CarRewardInfoPanel> rewardInfo;
  engine::Ref<KovraButton> nextButton;
};

}  // namespace UI::Popups
