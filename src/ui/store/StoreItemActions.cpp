#include "ui/store/StoreItemActions.h"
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

static Static<double> nextPressTime;  // s of real time

bool StoreItemActions::TryAcceptPress() {
  constexpr double minPressInterval = 1.74;  // s; by then, the popup of the last press has opened and covers the items
  if (Clock::realTime < nextPressTime) {
    QuonLog::Log("The press came too soon after the last one.", QuonLog::Importance::Development);
    return false;
  }
  nextPressTime = Clock::realTime + minPressInterval;
  return true;
}

// After a purchase, updates the item with the store's current data.
static void OnPurchasePopupClosed(Ref<StoreCardScrollItem> item, Ref<UIPopupBase> popup) {
  const auto purchasePopup = popup.As<UpgradePurchasePopup>();
  if (!item || !purchasePopup || !purchasePopup->HasPurchased()) return;
  for (auto& card : Storage::User().StoreData().Cards())
    if (card->ID == purchasePopup->CardData()->ID) item->Refresh(card, /*justPurchased=*/true);
}

static void OpenCard(Ref<StoreCardScrollItem> item) {
  const auto card = item->ItemData();
  if (!card) return;  // an empty place
  if (!card->IsPurchased) {
    UpgradePurchasePopup::ShowUpgradePurchasePopup(
        card, To(item.Get(), [item](Ref<UIPopupBase> popup) { OnPurchasePopupClosed(item, popup); }));
    return;
  }
  // The cards have already been bought: says so above them.
  constexpr float textDistance = 200;  // units from the upper edge
  const Vector2 topCenter = item->rect.Rect().At({.5f, 1});
  AnimationHelper::AnimateFloatingText("shopCard" + std::to_string(card->ID), UICopy::FloatingText_Shop_AlreadyPurchased()->copy(),
      item->rect.ToScreen()(topCenter - Vector2(0, textDistance)), RectOf(item->object->Parent()));
}

bool StoreItemActions::OpenPurchasePopup(Ref<StoreScrollItem> item) {
  if (const auto aCase = item.As<StoreCaseScrollItem>()) CaseContentPopup::ShowCaseContentPopup(aCase->ItemData());
  else if (item.As<StoreCashScrollItem>()) ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(item);
  else if (const auto cards = item.As<StoreCardScrollItem>()) OpenCard(cards);
  else return false;
  return true;
}
