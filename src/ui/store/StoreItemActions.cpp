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

static Static<double> nextPressTime;  // earliest time of the next press, in s of real time

bool StoreItemActions::TryAcceptPress() {
  constexpr double minPressInterval = 1.74;  // s; by then, the popup of the last press has opened and covers the items
  if (Clock::realTime < nextPressTime) {
    QuonLog::Log("Stop spamming the button!", QuonLog::Importance::Development);
    return false;
  }
  nextPressTime = Clock::realTime + minPressInterval;
  return true;
}

// Shows the purchased cards as sold: the purchase has replaced the record that the item shows.
static void CelebrateCardPurchase(StoreCardScrollItem& item, int cardId) {
  for (const auto& card : Storage::User().StoreData().Cards()) {
    if (card->ID != cardId) continue;
    item.Refresh(card);
    item.PlayUnlockAnimation();
  }
}

static void SellCards(Ref<StoreCardScrollItem> item) {
  const auto onPopupClosed = [item](Ref<UIPopupBase> closedPopup) {
    const auto popup = closedPopup.As<UpgradePurchasePopup>();
    if (item && popup && popup->HasPurchased()) CelebrateCardPurchase(*item, popup->CardData()->ID);
  };
  UpgradePurchasePopup::ShowUpgradePurchasePopup(item->ItemData(), To(item.Get(), onPopupClosed));
}

// Shows a text above the cards, which says that they have already been bought.
static void ShowAlreadyPurchased(const StoreCardScrollItem& item) {
  constexpr float distanceFromTop = 200;  // units
  const Vector2 topCenter = item.rect.Rect().At({.5f, 1});
  const Vector2 position = item.rect.ToScreen()(topCenter - Vector2(0, distanceFromTop));
  AnimationHelper::AnimateFloatingText("shopCard" + std::to_string(item.ItemData()->ID),
      UICopy::FloatingText_Shop_AlreadyPurchased()->copy(), position, RectOf(item.object->Parent()));
}

static void OpenCards(Ref<StoreCardScrollItem> item) {
  const auto cards = item->ItemData();
  if (!cards) return;  // a place without an offer
  if (cards->IsPurchased) ShowAlreadyPurchased(*item);
  else SellCards(item);
}

bool StoreItemActions::OpenPurchasePopup(Ref<StoreScrollItem> item) {
  if (const auto aCase = item.As<StoreCaseScrollItem>()) CaseContentPopup::ShowCaseContentPopup(aCase->ItemData());
  else if (item.As<StoreCashScrollItem>()) ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(item);
  else if (const auto cards = item.As<StoreCardScrollItem>()) OpenCards(cards);
  else return false;
  return true;
}
