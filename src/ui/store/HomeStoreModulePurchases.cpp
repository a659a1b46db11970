/*
 * Carries a press on a store entry through to the claimed purchase. OnItemPressed logs the press
 * and offers the item to the purchase popup; what the popup doesn't take goes to BuyForMoney,
 * which picks the purchase record by the item's kind. Buy remembers the item in selectedItem and
 * starts the payment, whose answer arrives in OnServerPurchaseConfirmed. A paid purchase is marked
 * there and then claimed, and OnPurchasesClaimed updates the lists and opens the reveal screens.
 */
#include "core/QuonLog.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/store/HeroOfferPopup.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreItemActions.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace UI::Popups;
using namespace UI::Store;

using Labels = std::vector<std::string>;

// Returns the item's description for analytics.
static Labels GetTrackingLabels(Ref<StoreScrollItem> item) {
  // The id of the linked iap takes precedence; a purchase without one is logged under its own id.
  const auto productId = [](const DPurchase& purchase) { return purchase.iap ? purchase.iap->id : purchase.id; };
  if (const auto cash = item.As<StoreCashScrollItem>()) return {"Cash Pack", cash->ItemData()->Data->id};
  if (const auto gold = item.As<StoreGoldScrollItem>()) return {"Gold Pack", productId(*gold->ItemData()->Data)};
  if (const auto aCase = item.As<StoreCaseScrollItem>()) return {"Store Case", productId(*aCase->ItemData()->Data)};
  if (const auto offer = item.As<StoreOfferPackScrollItem>()) return {"Offer Pack", offer->OfferData()->OfferPack->id};
  // A place without a card has no labels.
  const auto cardItem = item.As<StoreCardScrollItem>();
  const auto card = cardItem ? cardItem->ItemData() : nullptr;
  // For a car with the id "a" and a Value of 5, the labels are "Store Card", "a", "x5". Kinds not
  // tested above, such as generic items, end here with an empty list.
  return card && card->Car ? Labels{"Store Card", card->Car->id, "x" + std::to_string(card->Value)} : Labels();
}

void HomeStoreModule::OnItemPressed(const ScrollerData& data) {
  // A refused press leaves lastDataPressed as it was and logs nothing.
  if (!StoreItemActions::TryAcceptPress()) return;
  lastDataPressed = data;
  const auto item = scroller->GetItem(data).As<StoreScrollItem>();
  if (!item) return;
  // Items without labels aren't logged, but can still be bought below.
  if (const Labels labels = GetTrackingLabels(item); !labels.empty())
    Data_Common::Tracking().Event_Store()->LogEvent({.action = {"Press"}, .label = labels});
  if (!StoreItemActions::OpenPurchasePopup(item)) BuyForMoney(item);
}

void HomeStoreModule::BuyForMoney(Ref<StoreScrollItem> item) {
  if (const auto gold = item.As<StoreGoldScrollItem>()) return Buy(item, gold->ItemData()->Data);
  if (const auto generic = item.As<StoreGenericScrollItem>()) return Buy(item, generic->ItemData()->Data);
  const auto pack = item.As<StoreOfferPackScrollItem>();
  // Cash, cases and cards have no branch here, so for them nothing happens.
  if (!pack) return;
  const Offer offer = pack->OfferData();
  if (offer->Type != StoreOfferData::OfferType::Hero) return Buy(item, offer->OfferPack);
  // A hero offer is bought only if its popup closes with HasPurchased set. The item is tested
  // again then, since it may have been removed from the list in the meantime.
  HeroOfferPopup::ShowHeroOfferPopup(offer, To(this, [this, item](Ref<UIPopupBase> closedPopup) {
    const auto popup = closedPopup.As<HeroOfferPopup>();
    if (popup && popup->HasPurchased() && item) Buy(item, popup->OfferData()->OfferPack);
  }));
}

void HomeStoreModule::Buy(Ref<StoreScrollItem> item, Row<DPurchase> purchase) {
  // Has to be set before the payment starts: the answer brings only the purchase and its outcome,
  // not the item.
  selectedItem = item;
  Purchases::Buy(purchase, To<&HomeStoreModule::OnServerPurchaseConfirmed>(this));
}

// Called when the platform's store has answered: marks the item as purchased, or reports the error.
void HomeStoreModule::OnServerPurchaseConfirmed(Row<DPurchase> purchase, Purchases::Outcome outcome) {
  if (outcome == Purchases::Outcome::Failed) ShowUnhandledError("Purchase error", ErrorCode::UNKNOWN_ERROR);
  // A failure is reported even if the store is gone by now, but everything below needs the living
  // module.
  if (outcome != Purchases::Outcome::Paid || IsDestroyed()) return;
  // Set before the claim, so the payment counts even if claiming fails.
  didPurchaseItem = true;
  if (const Offer offer = Storage::User().StoreData().GetOfferData(purchase->id)) {
    offer->SetPurchased();
    if (const auto pack = selectedItem.As<StoreOfferPackScrollItem>()) pack->SetPurchased();
  }
  // Null for purchases of other kinds, which skip this block.
  if (const Row<DStoreGeneric> generic = dynamic_cast<DStoreGeneric*>(purchase.Get())) {
    if (const auto item = Storage::User().StoreData().GetGenericData(generic)) item->IsPurchased = true;
    // Marks the item's own record too: it is outdated if the server has sent new records since the item was created.
    if (const auto item = selectedItem.As<StoreGenericScrollItem>()) item->ItemData()->IsPurchased = true;
    ConversationPopup::ShowConversationPopup(Data_UI::ConvoPopup().RemoveAds());  // so far the only generic product
  }
  // Without an item, the claim has no origin but still takes place.
  ClaimPurchases(selectedItem ? selectedItem->Source() : nullptr);
}

void HomeStoreModule::ClaimPurchases(Ref<Transform> origin) {
  Purchases::Claim(To<&HomeStoreModule::OnPurchasesClaimed>(this), origin);
}

void HomeStoreModule::OnPurchasesClaimed(Row<DServerCall> call, int error) {
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(call, error);  // earlier purchases may have been claimed even then
  if (IsDestroyed() || !call) return;                                // null: there was nothing to claim
  RefreshOfferPacks();
  RefreshGenerics();
  // Cases come first: cars are revealed here only if no instant case is pending.
  if (Cases().AreAnyInstantCasesPending()) Cases().GoToCaseRevealScreenForPendingCases();
  else if (UI::Garage::CarRevealModule::HasCarsToReveal())
    UI::Garage::CarRevealScreen::OpenCarReveal({.forceIfTransitioning = true});
}
