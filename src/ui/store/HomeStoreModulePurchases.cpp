#include "core/QuonLog.h"
#include "data/sheets/common/Tracking.h"
#include "data/sheets/ui/ConvoPopup.h"
#include "profile/Profile.h"
#include "profile/UserCaseData.h"
#include "profile/UserData.h"
#include "profile/UserStoreData.h"
#include "profile/server/ErrorCode.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/store/HeroOfferPopup.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StorePress.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace UI::Popups;
using namespace UI::Store;

static void Track(const char* kind, const std::string& what) { Data_Common::Tracking().Event_Store()->LogEvent({}, {"Press"}, {kind, what}); }

void HomeStoreModule::OnItemPressed(const ScrollerData& data) {
  if (StorePress::IsTooSoon()) return;
  lastDataPressed = data;
  const auto item = scroller->GetItem(data).As<StoreScrollItem>();
  if (!item || StorePress::Open(item)) return;
  if (const auto gold = item.As<StoreGoldScrollItem>()) {
    Track("Gold Pack", gold->ItemData()->Data->iap->id);
    Buy(item, gold->ItemData()->Data);
  } else if (const auto generic = item.As<StoreGenericScrollItem>()) {
    Buy(item, generic->ItemData()->Data);
  } else if (const auto pack = item.As<StoreOfferPackScrollItem>()) {
    const Offer offer = pack->OfferData();
    Track("Offer Pack", offer->OfferPack->id);
    if (offer->Type != StoreOfferData::OfferType::Hero) return Buy(item, offer->OfferPack);
    HeroOfferPopup::ShowHeroOfferPopup(offer, {this, [this, item](Ref<UIPopupBase> closing) {
      const auto popup = closing.As<HeroOfferPopup>();
      if (popup && popup->HasPurchased() && item) Buy(item, popup->OfferData()->OfferPack);
    }});
  }
}

void HomeStoreModule::Buy(Ref<StoreScrollItem> item, Row<DPurchase> purchase) {
  selectedItem = item;
  Purchases::Buy(purchase, To<&HomeStoreModule::OnServerPurchaseConfirmed>(this));
}

void HomeStoreModule::OnServerPurchaseConfirmed(Row<DPurchase> purchase, Purchases::Outcome outcome) {
  if (outcome == Purchases::Outcome::Failed) UIPopupManager::ShowUnhandledError("Purchase error", ErrorCode::UNKNOWN_ERROR, nullptr, {});
  if (outcome != Purchases::Outcome::Paid || IsGone()) return;
  didPurchaseItem = true;
  if (const Offer offer = Storage::User().StoreData().GetOfferData(purchase->id)) {
    offer->SetPurchased();
    if (const auto pack = selectedItem.As<StoreOfferPackScrollItem>()) pack->SetPurchased();
  }
  if (const Row<DStoreGeneric> generic = dynamic_cast<DStoreGeneric*>(purchase.Get())) {
    if (const auto item = Storage::User().StoreData().GetGenericData(generic)) item->IsPurchased = true;
    ConversationPopup::ShowConversationPopup(Data_UI::ConvoPopup().RemoveAds());
  }
  ClaimPurchases(selectedItem ? selectedItem->Source() : nullptr);
}

void HomeStoreModule::ClaimPurchases(Ref<Transform> origin) { Purchases::Claim(origin, To<&HomeStoreModule::OnPurchasesClaimed>(this)); }

void HomeStoreModule::OnPurchasesClaimed(Row<DServerCall> call, int error) {
  if (error != ErrorCode::SUCCESS) UIPopupManager::ShowUnhandledError(call, error, nullptr, {});
  if (IsGone() || !call) return;
  RefreshOfferPacks(), RefreshGenerics();
  if (Cases().AreAnyInstantCasesPending()) Cases().GoToCaseRevealScreenForPendingCases(UIScreenType::None, true, false);
}
