#pragma once
#include <string>
#include <vector>
#include "game/meta/cases/RewardData.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/results/RewardCards.h"

class CaseCardRarityBadge;
class DVersusBonus;
class UIPopupBase;
namespace UI {
class CarRewardInfoPanel;
class CaseLeaguePerksBadge;
class CurrencyRewardInfoPanel;
}  // namespace UI

// Opens a case for the player: it ejects its cards one after another, and each turns over and shows what it adds to the player's
// possessions. At the end all cards lie side by side, and an advert may bring another one. A tap continues.
//   CaseOpeningModule.cpp    the case and its cards
//   CaseOpeningSummary.cpp   the summary of all cards, and the advert
class CaseOpeningModule : public UIModule {
 public:
  static constexpr size_t MaxRewardsDisplayedInSummary = 12;
  static constexpr size_t CardsPerRow = 4;  // number of cards per row in the summary, unless rows of another length are more even

  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  // Has to be called before the module opens. bonus: that of the case's league.
  void SetData(engine::Shared<RewardData> rewards, Row<DVersusBonus> bonus);
  void OnButtonClick();        // called for a tap anywhere: reveals the next card, or shows the summary after the last one
  bool ShowsLastCard() const;  // true if the last card is completely out of the case
  void OnSummaryNextClick();
  void OnSummaryWatchAdClick();
  void OnSummarySkipClick();

  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  struct BonusCardPicture {  // a picture of a card that an advert may bring
    int garagePower = 1;     // minimum level of the player at which it is shown
    engine::SpriteName graphic;
    void Declare(engine::Declaration& d);
  };

  // ---- card by card. The animation calls the first four in this order; then a tap calls RevealNextCard.
  void OnCaseOpen();
  void OnCardEjected();       // the card begins to come out, face down
  void OnCardFlip();          // the card has come out, and is turned over
  void OnCardFlipComplete();  // the card lies face up
  void RevealNextCard();      // if a card is still coming out, completes that instead

  // ---- what these steps show
  void HideAll();
  void TrackOpening(const DCase& dCase) const;
  bool ShouldShowLeaguePerks() const;
  void ShowInfo();  // shows the texts beside the card
  void AnimateInfo();
  static void UpdateHeaderMoney(eCurrencyType currency);  // shows the new amount, once the player has seen the card
  void UpdateRewardCount();
  const UI::RewardItem& Current() const { return rewardItems.at(rewardIndex); }

  // ---- summary
  void StartSummaryMode();
  void Continue();  // leaves the module
  void ClearSummary();
  void OnOrientationChanged(bool isPortrait);
  void LayOutSummary();
  void ShowNextButton();
  bool CanOfferBonusCard() const;
  void OfferBonusCard();
  void EndBonusCardOffer();
  engine::Routine ShowBonusCards(std::vector<std::string> pictures);
  void OnWatchedAd();
  void ShowBonusCard(Row<DServerCall> item, int error);
  void OnBonusCardClosed(engine::Ref<UIPopupBase>) { OnSummaryNextClick(); }

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<UI::RewardCardView3D> rewardCard;
  engine::Ref<engine::TextLabel> headline;
  engine::Ref<engine::TextLabel> rewardCount;
  engine::Ref<engine::RectTransform> rewardCountContainer;
  engine::Ref<engine::RectTransform> tapHint;
  engine::Ref<UI::CaseLeaguePerksBadge> leaguePerksBadge;
  engine::Ref<CaseCardRarityBadge> cardRarityBadge;
  engine::Ref<engine::SceneObject> carUnlockedMessage;
  engine::Ref<engine::CanvasGroup> infoPanelContainer;
  engine::Ref<UI::CurrencyRewardInfoPanel> currencyRewardInfo;
  engine::Ref<UI::CarRewardInfoPanel> carRewardInfo;

  engine::Ref<engine::RectTransform> summaryContainer;
  engine::Ref<engine::RectTransform> summaryCardRows;
  engine::Ref<UI::RewardCardView2D> summaryCardToClone;
  engine::Ref<KovraButton> summaryNextButton;
  engine::Ref<KovraButton> summaryWatchAdButton;
  engine::Ref<KovraButton> summarySkipButton;
  engine::Ref<engine::Image> summaryWatchAdCard;
  std::vector<BonusCardPicture> summaryWatchAdCardAssets;

  std::vector<UI::RewardItem> rewardItems;  // rewards in the order in which they appear
  std::vector<engine::Ref<UI::RewardCardView2D>> summaryCards;
  size_t rewardIndex = 0;
  engine::Ref<engine::RunningRoutine> bonusCardRoutine;  // flicks through the cards that an advert may bring
  UI::RewardItem bonusCard;                              // the card that the last advert has brought
  bool canContinue = false;                              // true: a tap reveals the next card
  bool isSummary = false;
  engine::Ref<engine::Tween> infoTween;
};
