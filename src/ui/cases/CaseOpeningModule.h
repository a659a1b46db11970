#pragma once
#include "meta/cases/RewardData.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/framework/UIModule.h"
#include "ui/results/RewardCards.h"
#include "ui/widgets/KovraButton.h"

class DVersusBonus;

// Opens a case before the player: it spits out its cards one after another, each turns over and says what it adds to what the
// player has; in the end all of them lie side by side. A tap goes on.
class CaseOpeningModule : public UIModule {
 public:
  static constexpr size_t MaxRewardsDisplayedInSummary = 12;

  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  void SetData(engine::Shared<RewardData> rewards, Row<DVersusBonus> bonus);           // before it opens
  void OnButtonClick();
  void OnSummaryNextClick();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void AtCaseOpen();
  void AtCardSpat();
  void AtCardFlip();
  void ShowInfo();                                     // beside the card
  void StartSummaryMode();
  void ClearSummary();
  const UI::RewardItem& Current() const { return rewardItems.at(rewardIndex); }

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<UI::RewardCardView3D> rewardCard;
  engine::Ref<UI::RewardCardView2D> summaryCardToClone;
  engine::Ref<engine::CanvasGroup> infoPanel;
  engine::Ref<engine::TextLabel> headline, infoTitle, infoAmount, infoNote, rewardCount;
  engine::Ref<engine::RectTransform> summaryContainer, tapHint;
  engine::Ref<KovraButton> summaryNextButton;

  std::vector<UI::RewardItem> rewardItems;             // in the order in which they come
  std::vector<engine::Ref<UI::RewardCardView2D>> summaryCards;
  size_t rewardIndex = 0;
  engine::Ref<engine::Tween> counting;                 // of what the player has
  bool canSkip = false, isSummary = false;
};
