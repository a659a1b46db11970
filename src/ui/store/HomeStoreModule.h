#pragma once
#include <any>
#include <vector>
#include "game/meta/store/StoreItems.h"
#include "ui/home/HomeScreenModule.h"
#include "ui/store/PanelScroller.h"
#include "ui/store/Purchases.h"

class StoreScrollItem;
namespace UI::Store {
class StoreOfferPackScrollItem;
}

// The store, a tab of the home screen: special offers, upgrade cards, cases, gold, cash, and the removal of adverts.
//   HomeStoreModule.cpp           sections, scrolling and highlights
//   HomeStoreModulePurchases.cpp  reactions to presses, and purchases
class HomeStoreModule : public HomeScreenModule {
 public:
  ENUM_IN_CLASS(StoreScrollerTarget, Else, GoldPack, CashDivider, GoldDivider)
  // ---- for players who can't pay: set by popups before the store opens
  // What the store highlights once it has scrolled to gold or cash (see ParseHistoryTag). Else: nothing.
  StoreScrollerTarget currencyTypeRedirection = StoreScrollerTarget::Else;
  void SetGoldRequested(int to) { goldRequested = to; }  // for GoldPack: highlights the smallest pack with this much gold

  bool IsCurrent() const;    // true while the player is in the store
  void RefreshOfferPacks();  // removes offers that were bought or have expired
  // Asks for new upgrade cards. Has to be called when the player has got a car, since there are cards for it then.
  void OnCardsRefreshNow();

  std::any GetHistoryTag() override { return lastDataPressed; }
  void ParseHistoryTag(const std::any& tag) override;  // tag: the row of a currency, to whose section the store scrolls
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
  void CreateGenerics();  // items of no other kind; so far, only the removal of adverts
  void CreateCards();
  void CreateCases();
  void CreateGold();
  void CreateCash();
  Item AddDivider(const char* section, Row<DCopy> title, bool hasInfo = false);
  Item GetOfferItem(const StoreOfferData& offer) const;  // the template for the offer's kind; null if the kind is unknown
  void CheckOfferPacksSeen();  // scrolls to offers that are new to the player, flashes them, and marks them as seen
  engine::Routine FlashOffers(std::vector<engine::Ref<UI::Store::StoreOfferPackScrollItem>> offers);
  void HighlightTarget();
  void HighlightSufficientPack(int gold);

  // ---- daily change of the cards
  void RefreshCards();
  void OnCardTimerExpired() {
    if (IsCurrent()) RefreshCards();
  }
  void OnRefreshStore(Row<DServerCall> call, int error);

  // ---- purchases
  void OnItemPressed(const ScrollerData& data);
  void BuyForMoney(engine::Ref<StoreScrollItem> item);
  void Buy(engine::Ref<StoreScrollItem> item, Row<DPurchase> purchase);
  void OnServerPurchaseConfirmed(Row<DPurchase> purchase, Purchases::Outcome outcome);
  void ClaimPurchases(engine::Ref<engine::Transform> origin);
  void OnPurchasesClaimed(Row<DServerCall> call, int error);
  void RefreshGenerics();  // removes items that were bought

  engine::Ref<PanelScroller> scroller;

  // ---- templates of the entries
  Item offerPackCommonPanel;
  Item offerPackVersusPanel;
  Item offerPackHeroPanel;
  Item offerPackChainVorlanPanel;
  Item offerPackChainDreskPanel;
  Item offerPackChainGoldPanel;
  Item offerPackBundlePanel;
  Item storeCardPanel;
  Item storeCasePanel;
  Item goldPackPanel;
  Item cashPackPanel;
  Item removeAdsPanel;
  Item dividerPanel;
  Item caseBottomDivider;
  Item storeCardTimer;

  // ---- state
  Item goldDivider;                           // null if no gold is sold
  Item cashDivider;                           // null if no cash is sold
  engine::Ref<StoreScrollItem> selectedItem;  // the item being purchased
  ScrollerData lastDataPressed;               // data of the entry that was pressed last
  int goldRequested = 0;
  // True once the player has bought something for real money in this visit. Leaving the store without paying at all awards an
  // achievement. True at first, since OnClose is also called for a store that never opened.
  bool didPurchaseItem = true;
  int goldBefore = 0;  // the player's gold when the store was opened
  int cashBefore = 0;  // the player's cash when the store was opened
};
