/*
 * Sells a cash pack for gold after a second press. Initialise keeps the chosen item and its data,
 * then InitPurchase puts a copy of that item in the popup and turns the copy's button into the buy
 * button. A press sends the server a single change of gold and cash, and the answer comes back to
 * OnPurchasesClaimed. That method records the result and closes the popup, unless the player
 * lacked the gold.
 */
#include "ui/store/ConfirmStorePurchasePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/home/Header.h"

using namespace engine;
using Analytics::Utilities;

namespace UI::Popups {

REGISTER(ConfirmStorePurchasePopup);

void ConfirmStorePurchasePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(container);
  CALL(OnPurchasePressed);
  CALL(ClosePopup);
}

void ConfirmStorePurchasePopup::AtCreation() {
  UIPopupBase::AtCreation();
  ResponsiveOrientationTrigger::OnChanged.Add<&ConfirmStorePurchasePopup::OnOrientationChanged>(this);
}

Ref<ConfirmStorePurchasePopup> ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(
    Ref<StoreScrollItem> selectedItem, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<ConfirmStorePurchasePopup>(UIPopupType::ConfirmStorePurchase);
  // If no popup could be created, closed is dropped without being called, so the caller has to
  // check for null.
  if (!popup) return nullptr;
  popup->Initialise(selectedItem, std::move(closed));
  return popup;
}

void ConfirmStorePurchasePopup::Initialise(Ref<StoreScrollItem> item, ClosedCallback closed) {
  selectedItem = item;
  // Kept apart from the item, because the answer to a purchase still needs the price and value
  // when the store's item may be gone.
  data = item->Data<Shared<StoreCashItemData>>();
  OnInitialise(std::move(closed));
  InitPurchase();
}

// Adds a copy of the selected item. A press on the copy buys the item.
void ConfirmStorePurchasePopup::InitPurchase() {
  constexpr float distanceBelowCenter = 95;  // units
  currentItem = selectedItem->object->Copy(container)->Get<StoreScrollItem>();
  const Vector2 size = selectedItem->rect.Size();  // the copy keeps the size that the item has in its list
  // With anchors and pivot all in the middle, the position is the offset between the two centres.
  currentItem->rect.SetPlace({.anchorMin = Vector2(.5f),
      .anchorMax = Vector2(.5f),
      .pivot = Vector2(.5f),
      .position = {0, -distanceBelowCenter},
      .size = size});
  currentItem->rect.SetLocalScale(1);
  currentItem->SetData(data);
  if (const auto purchaseButton = container->Get<LandscapePurchaseButton>(Scope::Descendants)) purchaseButton->InitPos();
  currentItem->Button()->onClick.RemoveAll();  // in the store, a press opens this popup
  currentItem->Button()->onClick.Add<&ConfirmStorePurchasePopup::OnPurchasePressed>(this);
  // The Return key may still be held from the selection. It mustn't buy the item.
  currentItem->Button().As<KovraButton>()->SetReturnKey(KovraButton::ReturnKeyUse::OnlyChosen);
}

void ConfirmStorePurchasePopup::OnOrientationChanged(bool) {
  // The subscription starts in AtCreation, before Initialise has set either item, so both are
  // checked.
  if (selectedItem && currentItem) currentItem->rect.SetSize(selectedItem->rect.Size());
}

void ConfirmStorePurchasePopup::Track(const std::string& result) const {
  Data_Common::Tracking().Event_Store()->LogEvent(
      {.action = {"Purchase Result"}, .label = {"Virtual Currency", data->Data->id, result}});
}

void ConfirmStorePurchasePopup::OnPurchasePressed() {
  // Stays off until OnPurchasesClaimed, so that a second press can't send a second exchange.
  currentItem->Button()->SetInteractable(false);
  Data_Common::Tracking().Event_Store()->LogEvent(
      {.category = {"Cash Pack", data->Data->id}, .action = {"Press"}, .label = {"Purchase"}});
  Spinner::Show();
  RewardData changes;  // the price is a negative reward
  // A pack that sells 20000 cash for 50 gold becomes gold -50 and cash +20000 in one request.
  changes.AddRewards(Data_Common::CurrencyRewards().Gold(), -data->Cost.Value);
  changes.AddRewards(Data_Common::CurrencyRewards().Cash(), data->Value);
  Storage::User().InventoryData().SendRewardsToServer(
      changes, Header::HoldUpdates(Header::Until::CoinsLanded, To<&ConfirmStorePurchasePopup::OnPurchasesClaimed>(this)));
}

void ConfirmStorePurchasePopup::OnPurchasesClaimed(Row<DServerCall> call, int error) {
  const bool hasDeclined = error == ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;  // the player lacks gold, and buys none
  Spinner::Hide();
  // Cleared before the result is examined, so a failed purchase leaves no counts from an earlier
  // one.
  Utilities::ClearTransactionCounts();
  if (error == ErrorCode::SUCCESS) {
    // Has to be set before ClosePopup, so that whoever handles the closing can rely on
    // HasPurchased.
    hasPurchased = true;
    Utilities::TRANSACTION_CASH = data->Value;
    Utilities::TRANSACTION_GOLD = -data->Cost.Value;
    Track("Success");
    const Ref<Transform> origin = selectedItem ? selectedItem->Source() : nullptr;  // null if the player has left the store
    Header::CurrencyShower(eCurrencyType::Cash, data->Value, {.start = origin, .showOverPopup = true, .withTextAnimation = true});
  } else if (hasDeclined) Track("Fail");
  else ShowUnhandledError(call, error);
  // The answer can arrive after the popup is gone. The result is still recorded above, but the
  // button mustn't be touched.
  if (IsDestroyed()) return;
  currentItem->Button()->SetInteractable(true);
  // Other errors close the popup too, with hasPurchased still false.
  if (!hasDeclined) ClosePopup();  // after declining, the player may choose again
}

}  // namespace UI::Popups
