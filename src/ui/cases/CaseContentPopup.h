#pragma once
#include "game/meta/store/StoreItems.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

class BuyButton;
class CardRarityUI;
class DVersusBonus;
class HelpShiftInfoButton;

namespace UI::Popups {

// The contents of a case, and how to get it. A case in a slot can start to unlock, be opened early for gold or shortened by an
// advert, or has to wait for another one; in the tutorial this is free. A case of the store has a price, and opens at once.
//   CaseContentPopup.cpp          what it shows
//   CaseContentPopupActions.cpp   what is done with the case
class CaseContentPopup : public UIPopupBase {
 public:
  static engine::Ref<CaseContentPopup> ShowCaseContentPopup(int slot, ClosedCallback closed);  // null if one is open
  static engine::Ref<CaseContentPopup> ShowCaseContentPopup(engine::Shared<StoreCaseItemData> item, ClosedCallback closed);
  static void CountForTutorial();  // has to be called when a case was opened, in whatever way

  void OnStartUnlockCaseClicked();
  void OnOpenNowClicked();
  void OnClickWatchAd();
  void Tutorial_OnOpenFreeClicked();
  void ButtonClose();
  void AnimateIn() override;
  void OnPopupClosed() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  static bool IsTutorial();  // true if a versus race of the tutorial has just been won
  static engine::Ref<CaseContentPopup> Create(const ClosedCallback& closed);
  void Initialise(int slot);
  void InitialiseStore(engine::Shared<StoreCaseItemData> item);
  void ShowPrice();
  void OnSaleTimerExpired();
  void ShowCase(Row<DCase> dCase, Row<DVersusBonus> bonus);  // bonus: null for the player's own
  void AtCaseLanded();
  void OnTurned(bool isPortrait);
  void ShowVariant();
  void ShowContents(Row<DVersusBonus> bonus);
  void PopulateRarity(Row<DVersusBonus> bonus);
  void SetArticle();
  void StartCountdown();
  void CheckCasesTutorial();
  void ShowFreeCaseTutorial(float pointerDelay);
  void OnUnlockStarted(Row<DServerCall> item, int error);
  void OnCaseTimeUpdated(float seconds, int64_t ticks);
  void Rush();
  void OnAdWatched();
  void OnCaseTimeReduced(Row<DServerCall> item, int error);
  void OnRushCasePopupOpenNowReturned(Row<DServerCall> item, int error);
  void OnConfirmPurchaseButtonPressed();
  void BuyForMoney();
  void OnPurchaseNewCasesFinalised(Row<DServerCall> item, int error);
  void Track(const char* action, const std::vector<std::string>& label = {}) const;
  void Track_On_Case_SpeedUp(const char* by) const;

  int caseSlot = 0;
  Row<DCase> caseData;
  engine::Ref<engine::TextLabel> caseName, timeText, timeCaption, costText, cashLabel, cashAmount, cardAmount, watchVideoText;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::Image> currencyImage, caseSmoke;
  engine::Ref<KovraButton> startUnlockButton, watchAdButton, tutorialFreeButton;
  engine::Ref<engine::SceneObject> openNowPanel, otherUnlockInProgress, storeNote, containsContainer, chanceOfContainer;
  engine::Ref<engine::RectTransform> popupArrow;  // points at the slot
  engine::Ref<CardRarityUI> cardRarityToClone, chanceOfCard;
  engine::Ref<HelpShiftInfoButton> infoButton;
  engine::Ref<BuyButton> confirmPurchaseButton;
  engine::Shared<StoreCaseItemData> storeItem;  // null if the case is in a slot
  CountdownTimersManager::Timer timer;
  int buyOutGoldCost = 0;  // price of opening it now
};

}  // namespace UI::Popups
