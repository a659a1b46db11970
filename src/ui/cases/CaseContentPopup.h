#pragma once
#include <cstdint>
#include <string>
#include <vector>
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

// The contents of a case, and the ways to open it. A case in a slot takes hours to unlock, and only one unlocks at a time. An
// advert shortens the wait, and gold ends it. In the tutorial, the player can end it for free. A case in the store opens as soon as
// it is bought.
//   CaseContentPopup.cpp          what it shows
//   CaseContentPopupActions.cpp   what its buttons do
//   CaseContentPopupTutorial.cpp  how it guides new players
class CaseContentPopup : public UIPopupBase {
 public:
  // If the popup can't open, these functions return null and don't call `closed`. This also applies if the slot is empty.
  static engine::Ref<CaseContentPopup> ShowCaseContentPopup(int slot, ClosedCallback closed = {});
  static engine::Ref<CaseContentPopup> ShowCaseContentPopup(engine::Shared<StoreCaseItemData> item, ClosedCallback closed = {});
  static void AdvanceTutorial();  // has to be called after a case in a slot was opened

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
  enum class SlotState { CanStart, Unlocking, UnlockingGift, WaitsForOther };  // gift: the player can open it for free

  static engine::Ref<CaseContentPopup> Create(const ClosedCallback& closed);
  void Initialise(int slot);
  void InitialiseStore(engine::Shared<StoreCaseItemData> item);

  // ---- the case and its contents. bonus: of the league in which the case was won; null: of the player's present league.
  void ShowCase(Row<DCase> dCase, Row<DVersusBonus> bonus);
  void ShowContents(Row<DVersusBonus> bonus);
  void PopulateRarity(Row<DVersusBonus> bonus);
  void AtCaseLanded();
  void OnOrientationChanged(bool isPortrait);

  // ---- a case in a slot
  SlotState CurrentState() const;
  void ShowSlotState();
  void PointArrowAtSlot();
  void SetArticle();  // sets the help article for this type of case
  void UpdateOnceOtherCaseIsReady();
  void ShowWaitingTime();  // how long the case will take once its countdown begins
  void StartCountdown();   // shows the time that remains
  void ShowTimeSavedByAdvert(int64_t remainingTicks);
  void OnCaseTimeUpdated(float, int64_t remainingTicks) { ShowGoldPrice(remainingTicks); }
  void ShowGoldPrice(int64_t remainingTicks);
  void OnUnlockStarted(Row<DServerCall> item, int error);
  void OpenForGold();
  void OnRushCasePopupOpenNowReturned(Row<DServerCall> item, int error);  // called after the case was opened for gold
  void OnAdWatched();
  void OnCaseTimeReduced(Row<DServerCall> item, int error);

  // ---- the tutorial
  static bool IsTutorial();   // true until the cases of the tutorial's two versus races are opened
  void CheckCasesTutorial();  // points at the button that a new player has to press next
  void ShowFreeCaseTutorial(float pointerDelay = 0);

  // ---- a case in the store
  void ShowPrice();
  void OnSaleTimerExpired();
  void OnConfirmPurchaseButtonPressed();
  void BuyForMoney();
  void OnPurchaseNewCasesFinalised(Row<DServerCall> item, int error);  // called after the purchase of a case

  // ---- analytics
  enum class SpeedUp { Gold, Advert };
  void Track(const char* action, const std::vector<std::string>& label = {}) const;
  void Track_On_Case_SpeedUp(SpeedUp method) const;

  // ---- the case
  int caseSlot = 0;
  Row<DCase> caseData;
  engine::Shared<StoreCaseItemData> storeItem;  // null if the case is in a slot
  CountdownTimersManager::Timer timer;  // ends with the countdown of a case in a slot, or with the sale of a case in the store
  int buyOutGoldCost = 0;               // gold for opening the case now

  // ---- set by the template
  engine::Ref<engine::TextLabel> caseName;
  engine::Ref<engine::TextLabel> timeText;
  engine::Ref<engine::TextLabel> timeCaption;
  engine::Ref<engine::TextLabel> costText;
  engine::Ref<engine::TextLabel> cashLabel;
  engine::Ref<engine::TextLabel> cashAmount;
  engine::Ref<engine::TextLabel> cardAmount;
  engine::Ref<engine::TextLabel> watchVideoText;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::Image> currencyImage;
  engine::Ref<engine::Image> caseSmoke;
  engine::Ref<KovraButton> startUnlockButton;
  engine::Ref<KovraButton> watchAdButton;
  engine::Ref<KovraButton> tutorialFreeButton;
  engine::Ref<engine::SceneObject> openNowPanel;
  engine::Ref<engine::SceneObject> otherUnlockInProgress;
  engine::Ref<engine::SceneObject> storeNote;
  engine::Ref<engine::SceneObject> containsContainer;
  engine::Ref<engine::SceneObject> chanceOfContainer;
  engine::Ref<engine::RectTransform> popupArrow;  // points at the slot
  engine::Ref<CardRarityUI> cardRarityToClone;
  engine::Ref<CardRarityUI> chanceOfCard;
  engine::Ref<HelpShiftInfoButton> infoButton;
  engine::Ref<BuyButton> confirmPurchaseButton;
};

}  // namespace UI::Popups
