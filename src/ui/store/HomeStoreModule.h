#pragma once
#include "game/meta/store/StoreItems.h"
#include "ui/home/HomeScreenModule.h"
#include "ui/store/PanelScroller.h"
#include "ui/store/Purchases.h"

class StoreScrollItem;
namespace UI::Store {
class StoreOfferPackScrollItem;
}

// The store, a tab of the home screen: special offers, upgrade cards, cases, gold, cash, no more adverts.
//   HomeStoreModule.cpp           what it shows, and where it leads the eye
//   HomeStoreModulePurchases.cpp  what a press does
class HomeStoreModule : public HomeScreenModule {
 public:
  ENUM_IN_CLASS(StoreScrollerTarget, Else, GoldPack, CashDivider, GoldDivider)
  StoreScrollerTarget currencyTypeRedirection = StoreScrollerTarget::Else;  // what shines when the way there ends; once
  void SetGoldRequested(int to) { goldRequested = to; }  // what the player lacked: the pack that is enough shines

  bool IsCurrent() const;    // the player is here
  void RefreshOfferPacks();  // without those bought or over
  void OnCardsRefreshNow();  // the garage has changed

  std::any GetHistoryTag() override { return lastDataPressed; }
  void ParseHistoryTag(const std::any& tag) override;  // the row of a currency: goes to where it is sold
  void OnScreenSlidingStarts(bool slideIn) override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  using Item = engine::Ref<BaseScrollerItem>;
  using Offer = engine::Shared<StoreOfferData>;

  // ---- sections
  void CreateItems();
  void CreateOfferPacks();
  void CreateGenerics();
  void CreateCards();
  void CreateCases();
  void CreateGold();
  void CreateCash();
  engine::Ref<BaseScrollerItem> AddDivider(const char* section, Row<DCopy> title, bool hasInfo = false);
  Item GetOfferItem(const StoreOfferData& offer) const;  // its template; none for a kind that isn't known
  void CheckOfferPacksSeen();
  engine::Routine LightUp(std::vector<engine::Ref<UI::Store::StoreOfferPackScrollItem>> offers);
  void ShowTarget();

  // ---- other cards each day
  void RefreshCards();
  void OnCardTimerExpired() {
    if (IsCurrent()) RefreshCards();
  }
  void OnRefreshStore(Row<DServerCall> call, int error);

  // ---- purchases
  void OnItemPressed(const ScrollerData& data);
  void Buy(engine::Ref<StoreScrollItem> item, Row<DPurchase> purchase);
  void OnServerPurchaseConfirmed(Row<DPurchase> purchase, Purchases::Outcome outcome);
  void ClaimPurchases(engine::Ref<engine::Transform> origin);
  void OnPurchasesClaimed(Row<DServerCall> call, int error);
  void RefreshGenerics();

  engine::Ref<PanelScroller> scroller;
  Item offerPackCommonPanel, offerPackVersusPanel, offerPackHeroPanel, offerPackChainVorlanPanel, offerPackChainDreskPanel,
      offerPackChainGoldPanel, offerPackBundlePanel, storeCardPanel, storeCasePanel, goldPackPanel, cashPackPanel, removeAdsPanel,
      dividerPanel, caseBottomDivider, storeCardTimer;
  Item goldDivider, cashDivider;              // none: nothing of it is sold
  engine::Ref<StoreScrollItem> selectedItem;  // whose purchase is running
  ScrollerData lastDataPressed;
  int goldRequested = 0;
  bool didPurchaseItem = true;         // for money, or came from the rewards screen
  int goldBefore = 0, cashBefore = 0;  // when the player came
};
