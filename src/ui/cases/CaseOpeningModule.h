#pragma once
#include <string>
#include <vector>
#include "game/meta/cases/RewardData.h"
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
// possessions. At the end all cards lie side by side, and an advert may bring another card.
//   CaseOpeningModule.cpp    the case and its cards
//   CaseOpeningSummary.cpp   the summary of all cards, and the advert
class CaseOpeningModule : public UIModule {
 public:
  static constexpr size_t MaxRewardsDisplayedInSummary = 12;
  static constexpr size_t CardsPerRow = 4;        // usual number in the summary; CardsInRow returns the actual number
  static constexpr float maxSummaryScale = 1.2f;  // the cards of the summary fill the space, but don't get larger than this

  // ---- called before the module opens
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  void SetData(engine::Shared<RewardData> rewards, Row<DVersusBonus> bonus);  // bonus: null for that of the player's league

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
  enum class Phase {
    AwaitsCard,  // the case opens, or begins to eject a card: taps have no effect
    ShowsCard,   // a card comes out of the case, or lies beside it: a tap continues
    Summary      // all cards lie side by side: only the buttons continue
  };
  struct BonusCardPicture {  // a picture of a card that an advert may bring
    int garagePower = 1;     // minimum level of the player at which it is shown
    engine::SpriteName graphic;
    void Declare(engine::Declaration& d);
  };

  // ---- one card after another. The first three functions are called by the case's animation, the fourth by the card.
  void OnCaseOpen();
  void OnCardEjected();       // the card begins to come out, face down
  void OnCardFlip();          // the card has come out, and is turned over
  void OnCardFlipComplete();  // the card lies face up
  void RevealNextCard();      // called by a tap
  const UI::RewardItem& Current() const { return rewardItems.at(rewardIndex); }

  // ---- what is visible beside the card
  void HideCard();  // hides the card, too
  bool ShouldShowLeaguePerks() const;
  void ShowInfo();
  void AnimateInfo();
  void UpdateRewardCount();  // the number of cards that are still in the case
  static void UpdateHeaderMoney(eCurrencyType currency);

  // ---- summary
  void StartSummaryMode();
  void CreateSummaryCards();
  void LayOutSummary();
  void ClearSummary();
  void OnOrientationChanged(bool isPortrait);
  void ShowNextButton();
  void Continue();  // leaves the module

  // ---- a bonus card for an advert
  bool CanOfferBonusCard() const;
  void OfferBonusCard();
  void EndBonusCardOffer();
  engine::Routine CyclePictures(std::vector<std::string> pictures);
  void OnWatchedAd();
  void OnBonusCardClosed(engine::Ref<UIPopupBase>) { OnSummaryNextClick(); }

  // ---- set by the template: the card, and what is visible beside it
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

  // ---- set by the template: the summary
  engine::Ref<engine::RectTransform> summaryContainer;
  engine::Ref<engine::RectTransform> summaryCardRows;
  engine::Ref<UI::RewardCardView2D> summaryCardToClone;
  engine::Ref<KovraButton> summaryNextButton;
  engine::Ref<KovraButton> summaryWatchAdButton;
  engine::Ref<KovraButton> summarySkipButton;
  engine::Ref<engine::Image> summaryWatchAdCard;
  std::vector<BonusCardPicture> summaryWatchAdCardAssets;

  // ---- state
  engine::Ref<CaseAnimation> caseAnimation;
  std::vector<UI::RewardItem> rewardItems;  // rewards in the order in which they appear
  size_t rewardIndex = 0;                   // the reward whose card is shown
  Phase phase = Phase::AwaitsCard;
  engine::Ref<engine::Tween> infoTween;
  std::vector<engine::Ref<UI::RewardCardView2D>> summaryCards;
  engine::Ref<engine::RunningRoutine> pictureRoutine;  // runs CyclePictures
};
