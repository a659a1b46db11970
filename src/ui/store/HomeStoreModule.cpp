#include "ui/store/HomeStoreModule.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Store.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "game/services/DAchievements.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreDividerScrollItem.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace UI::Store;

REGISTER(HomeStoreModule);

static UserStoreData& Store() { return Storage::User().StoreData(); }

void HomeStoreModule::Declare(Declaration& d) {
  HomeScreenModule::Declare(d);
  FIELD(scroller);
  FIELD(offerPackCommonPanel);
  FIELD(offerPackVersusPanel);
  FIELD(offerPackHeroPanel);
  FIELD(offerPackChainVorlanPanel);
  FIELD(offerPackChainDreskPanel);
  FIELD(offerPackChainGoldPanel);
  FIELD(offerPackBundlePanel);
  FIELD(storeCardPanel);
  FIELD(storeCasePanel);
  FIELD(goldPackPanel);
  FIELD(cashPackPanel);
  FIELD(removeAdsPanel);
  FIELD(dividerPanel);
  FIELD(caseBottomDivider);
  FIELD(storeCardTimer);
}

void HomeStoreModule::AtCreation() {
  HomeScreenModule::AtCreation();
  scroller->onItemSelectedCallback = To<&HomeStoreModule::OnItemPressed>(this);
}

bool HomeStoreModule::IsCurrent() const {
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  return home && home->mainNav->GetSelectedModule() == MainNavModules::Store;
}

// ---- opening and closing

// Creates the items when the store first opens. Each further time, they are updated, and those that were sold are removed.
void HomeStoreModule::OnOpen() {
  Data_Common::Tracking().Screen_Store()->LogScreen();
  // A player who comes from the rewards screen has opened a case that they bought here.
  didPurchaseItem = UIScreenManager::LastScreenRaw() == UIScreenType::Rewards;
  goldBefore = Storage::User().Gold();
  cashBefore = Storage::User().Cash();
  if (scroller->Items().empty()) CreateItems();
  else {
    scroller->ForceRefreshData();
    RefreshOfferPacks();
    RefreshGenerics();
  }
  HomeScreenModule::OnOpen();
  scroller->UpdateLayout();
  ClaimPurchases(/*origin=*/nullptr);  // claims purchases from an earlier run of the game
  CheckOfferPacksSeen();
  UI::Header::SetInfoPanelVisible(true);
}

void HomeStoreModule::OnClose() {
  HomeScreenModule::OnClose();
  const bool hasPaid = Storage::User().Gold() < goldBefore || Storage::User().Cash() < cashBefore;
  if (!didPurchaseItem && !hasPaid) DAchievements::Unlock(Data_Common::Achievements().shopNoBuy()->id);
  UI::RewardCardTextures::UnloadUnused();
}

// ---- sections

void HomeStoreModule::CreateItems() {
  CreateOfferPacks();
  CreateGenerics();
  CreateCards();
  CreateCases();
  CreateGold();
  CreateCash();
}

HomeStoreModule::Item HomeStoreModule::AddDivider(const char* section, Row<DCopy> title, bool hasInfo) {
  const Item item = scroller->AddDivider(section, dividerPanel, title);
  if (!hasInfo) item.As<StoreDividerScrollItem>()->HideInfoButton();
  return item;
}

void HomeStoreModule::CreateOfferPacks() {
  if (Store().OffersAvailable().empty()) return;
  AddDivider("Offers", UICopy::Store_StoreOffers());
  for (const Offer& offer : std::vector(Store().OffersAvailable())) {  // a copy, since TriggerOffer can change the list
    // The time of the starter pack begins when the player first sees it.
    if (offer->Name == Data_Common::OfferPacks().promoOffer1()->id && offer->IsTriggable()) Store().TriggerOffer(offer);
    if (!offer->IsAvailable()) continue;
    if (const Item itemTemplate = GetOfferItem(*offer)) scroller->AddItem(itemTemplate, offer);
    else {
      const std::string type(EnumNames<StoreOfferData::OfferType>::Of(offer->Type));
      QuonLog::LogError("Cannot create the Special Offer item. Type not identified: " + type);
    }
  }
}

// Each chain of offers has its own template: one for each character who sells a chain, and one for gold.
HomeStoreModule::Item HomeStoreModule::GetOfferItem(const StoreOfferData& offer) const {
  using enum StoreOfferData::OfferType;
  switch (offer.Type) {
    case Common: return offerPackCommonPanel;
    case Versus: return offerPackVersusPanel;
    case Hero: return offerPackHeroPanel;
    case Bundle: return offerPackBundlePanel;
    case Chain: break;
  }
  const std::string& pack = offer.OfferPack->id;
  if (pack == Data_Common::OfferPacks().chainVorlan()->id) return offerPackChainVorlanPanel;
  if (pack == Data_Common::OfferPacks().chainDresk()->id) return offerPackChainDreskPanel;
  return pack.find("chainGold") != pack.npos ? offerPackChainGoldPanel : nullptr;
}

void HomeStoreModule::CreateGenerics() {
  for (auto& item : Store().Generic())
    if (item->Type == StoreItemData::ItemType::RemoveAds && !item->IsPurchased) scroller->AddItem(removeAdsPanel, item);
}

void HomeStoreModule::CreateCards() {
  constexpr size_t minPlaces = 3;
  const auto& cards = Store().Cards();
  if (cards.empty()) return;
  AddDivider("Cards", UICopy::Store_StoreCards());
  const auto timer =
      scroller->AddItem(storeCardTimer, MakeShared<int64_t>(Store().UpgradeCardsNextRefresh())).As<StoreCardTimerScrollItem>();
  timer->OnTimerExpired = To<&HomeStoreModule::OnCardTimerExpired>(this);
  const ScrollerData emptyPlace = std::string();  // an item with null stays hidden, so an empty text stands for a free place
  for (size_t i = 0; i < std::max(cards.size(), minPlaces); ++i)
    scroller->AddItem(storeCardPanel, i < cards.size() ? ScrollerData(cards[i]) : emptyPlace);
}

// Returns false until the platform's store has sent the price. Products without a price can't be offered. caller: for the log
static bool IsPriceKnown(Row<DIAP> product, const std::string& caller) {
  if (!product || product->productInfoLoaded()) return true;
  LogInfo("HomeStoreModule::" + caller + ":: DIAP sku:[" + product->SKU() + "] is not loaded.");
  return false;
}

void HomeStoreModule::CreateCases() {
  constexpr size_t maxCases = 6;
  const auto& cases = Store().Cases();
  if (cases.empty()) return;
  AddDivider("Cases", UICopy::Store_StoreCases(), /*hasInfo=*/true);
  scroller->AddItem(caseBottomDivider, Row<DCopy>(UICopy::Store_StoreCasesOpenImmediately()));
  for (size_t i = 0; i < std::min(cases.size(), maxCases); ++i)
    if (IsPriceKnown(cases[i]->Data->iap, "CreateCases")) scroller->AddItem(storeCasePanel, cases[i]);
}

void HomeStoreModule::CreateGold() {
  constexpr size_t maxPacks = 6;
  constexpr int grayPackCount = 3;  // the larger packs after these have a golden background
  const auto& packs = Store().Gold();
  if (packs.empty()) return;
  goldDivider = AddDivider("Gold", Data_Common::CurrencyRewards().Gold());
  for (size_t i = 0; i < std::min(packs.size(), maxPacks); ++i) {
    packs[i]->ImageIndex = int(i) + 1;
    if (!IsPriceKnown(packs[i]->Data->iap, "CreateGoldPacks")) continue;
    scroller->AddItem(goldPackPanel, packs[i]).As<StoreGoldScrollItem>()->SetGoldBg(int(i) >= grayPackCount);
  }
}

void HomeStoreModule::CreateCash() {
  constexpr size_t maxPacks = 3;
  const auto& packs = Store().Cash();
  if (packs.empty()) return;
  cashDivider = AddDivider("Cash", Data_Common::CurrencyRewards().Cash());
  for (size_t i = 0; i < std::min(packs.size(), maxPacks); ++i) scroller->AddItem(cashPackPanel, packs[i]);
}

// ---- removing items

void HomeStoreModule::RefreshOfferPacks() {
  for (auto& item : scroller->ItemsOf<StoreOfferPackScrollItem>())
    if (item->IsPurchased() || !item->OfferData()->IsAvailable()) scroller->RemoveItem(item->Data());
}
void HomeStoreModule::RefreshGenerics() {
  for (auto& item : scroller->ItemsOf<StoreGenericScrollItem>())
    if (item->ItemData()->IsPurchased) scroller->RemoveItem(item->Data());
}

// ---- highlighting items

void HomeStoreModule::CheckOfferPacksSeen() {
  std::vector<Ref<StoreOfferPackScrollItem>> unseenItems;
  for (auto& item : scroller->ItemsOf<StoreOfferPackScrollItem>())
    if (!item->OfferData()->HasSeen()) unseenItems.push_back(item);
  for (auto& item : unseenItems) item->OfferData()->SetSeen();
  const Item lastItem = unseenItems.empty() ? nullptr : unseenItems.back();
  StartRoutine(FlashOffers(std::move(unseenItems)));
  if (lastItem && currencyTypeRedirection == StoreScrollerTarget::Else) scroller->FocusOnItem(lastItem, {.waitForSlide = true});
  AlertsManager::ForceUpdateAlertStates({AlertType::Store_OfferPack, AlertType::Store_Any});
}

// Waits until the tab has slid in: otherwise the short flash would end before the player sees the offers.
Routine HomeStoreModule::FlashOffers(std::vector<Ref<StoreOfferPackScrollItem>> offers) {
  const Ref<HomeScreen> home = object->Get<HomeScreen>(Scope::Ancestors);
  do {
    co_await NextFrame();
  } while (UIScreenManager::Transitioning() || (home && home->mainNav->IsSliding()));
  for (auto& offer : offers)
    if (offer) offer->Animate();
}

// Scrolls to gold or cash when the header or a popup has sent the player here. HighlightTarget then shows what to buy.
void HomeStoreModule::ParseHistoryTag(const std::any& tag) {
  const Row<DCurrency>* currency = std::any_cast<Row<DCurrency>>(&tag);
  if (!currency || !*currency) return;
  const Item divider = (*currency)->currencyType == eCurrencyType::Cash ? cashDivider : goldDivider;
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  const bool isSliding = !home || home->mainNav->IsSliding();  // a home screen that is still opening isn't the current one yet
  if (divider)
    scroller->FocusOnItem(divider, {.waitForSlide = isSliding, .onArrived = To<&HomeStoreModule::HighlightTarget>(this)});
}

void HomeStoreModule::HighlightTarget() {
  const auto target = std::exchange(currencyTypeRedirection, StoreScrollerTarget::Else);
  const int gold = std::exchange(goldRequested, 0);
  switch (target) {
    case StoreScrollerTarget::GoldDivider: return goldDivider.As<StoreDividerScrollItem>()->AnimateDividerSheen();
    case StoreScrollerTarget::CashDivider: return cashDivider.As<StoreDividerScrollItem>()->AnimateDividerSheen();
    case StoreScrollerTarget::GoldPack: return HighlightSufficientPack(gold);
    case StoreScrollerTarget::Else: return;
  }
}
void HomeStoreModule::HighlightSufficientPack(int gold) {
  for (auto& pack : scroller->ItemsOf<StoreGoldScrollItem>())
    if (pack->ItemData()->Value >= gold) {
      pack->StartRoutine(pack->HighlightPack());
      return;
    }
}

// ---- daily change of the cards, and sales

void HomeStoreModule::OnScreenSlidingStarts(bool slideIn) {
  if (slideIn) RefreshCards();
}
void HomeStoreModule::RefreshCards() {
  if (Storage::User().IsLoggedIn()) Store().RefreshStoreIfRequired(To<&HomeStoreModule::OnRefreshStore>(this));
}

void HomeStoreModule::OnCardsRefreshNow() {
  if (Storage::User().IsLoggedIn()) Store().RefreshStoreNow(To<&HomeStoreModule::OnRefreshStore>(this));
}

void HomeStoreModule::OnRefreshStore(Row<DServerCall>, int) {
  if (IsDestroyed()) return;
  const auto& cards = Store().Cards();
  size_t cardIndex = 0;
  for (auto& item : scroller->ItemsOf<StoreCardScrollItem>()) {
    item->Refresh(cardIndex < cards.size() ? cards[cardIndex] : nullptr);
    ++cardIndex;
  }
  constexpr int64_t minute = 60 * Clock::TicksPerSecond;
  const int64_t nextRefresh = Store().UpgradeCardsNextRefresh(), now = UnbiasedTime::Now();
  // If the new cards haven't arrived, requests them again after a minute. A time in the past would cause endless requests.
  for (auto& timer : scroller->ItemsOf<StoreCardTimerScrollItem>()) timer->Refresh(nextRefresh > now ? nextRefresh : now + minute);
  // A sale may have begun.
  for (auto& item : scroller->ItemsOf<StoreCaseScrollItem>())
    if (const auto currentData = Store().GetCaseData(item->ItemData()->Data)) item->SetData(currentData);
  for (auto& item : scroller->ItemsOf<StoreCashScrollItem>())
    if (const auto currentData = Store().GetCashData(item->ItemData()->Data)) item->SetData(currentData);
}
