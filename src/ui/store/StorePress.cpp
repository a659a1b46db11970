/*
 * Routes a press on a store item to the popup that sells it, and limits how often presses count.
 * The item's type decides: cases and cash go straight to their popups, while a card passes through
 * OpenCard, which opens the upgrade popup or, if the card is already bought, only floats a message
 * above it. When the upgrade popup closes after a purchase, OnCardsClosed brings the item up to
 * date. Open doesn't check the time limit itself; that is left to its callers.
 */
#include "ui/store/StorePress.h"
#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "toolkit/framework/AnimationHelper.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/store/ConfirmStorePurchasePopup.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreProductItems.h"
#include "ui/store/UpgradePurchasePopup.h"

using namespace engine;
using namespace UI::Popups;
using namespace UI::Store;

static Static<double> nextPress;  // s of real time

bool StorePress::IsTooSoon() {
  constexpr double pause = 1.74;  // s
  if (Clock::realTime < nextPress) {
    QuonLog::Log("Stop spamming the button!", QuonLog::Importance::Development);
    return true;
  }
  // A refused press doesn't move the limit. After a press accepted at 10 s, one at 11 s is refused
  // and one at 11.8 s is accepted.
  nextPress = Clock::realTime + pause;
  return false;
}

// After a purchase, updates the item with the store's current data.
static void OnCardsClosed(Ref<StoreCardScrollItem> item, Ref<UIPopupBase> popup) {
  const auto sale = popup.As<UpgradePurchasePopup>();
  if (!item || !sale || !sale->HasPurchased()) return;
  for (auto& card : Storage::User().StoreData().Cards())
    if (card->ID == sale->CardData()->ID) item->Refresh(card, true);
}

static void OpenCard(Ref<StoreCardScrollItem> item) {
  const auto card = item->ItemData();
  if (!card) return;  // an empty place
  if (!card->IsPurchased) {
    UpgradePurchasePopup::ShowUpgradePurchasePopup(
        card, To(item.Get(), [item](Ref<UIPopupBase> popup) { OnCardsClosed(item, popup); }));
    return;
  }
  const Vector2 top = item->rect.Rect().At({.5f, 1});
  AnimationHelper::AnimateFloatingText("shopCard" + std::to_string(card->ID), UICopy::FloatingText_Shop_AlreadyPurchased()->copy(),
      item->rect.ToScreen()(top - Vector2(0, 200)), RectOf(item->object->Parent()));
}

bool StorePress::Open(Ref<StoreScrollItem> item) {
  if (const auto aCase = item.As<StoreCaseScrollItem>()) CaseContentPopup::ShowCaseContentPopup(aCase->ItemData(), {});
  else if (item.As<StoreCashScrollItem>()) ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(item, {});
  else if (const auto cards = item.As<StoreCardScrollItem>()) OpenCard(cards);
  else return false;
  return true;
}
