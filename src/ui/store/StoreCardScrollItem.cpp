/*
 * Shows an offer of upgrade cards for a car, and the countdown to the next change of such offers.
 * InitData looks up the player's car and renders its card, while ShowOffer fills in everything
 * that can change later and is therefore run again by AtEnable. Refresh replaces the data, for
 * instance after a purchase, and PlayUnlockAnimation then celebrates it.
 */
#include "ui/store/StoreCardScrollItem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/store/AttentionGlow.h"

using namespace engine;

namespace UI::Store {

REGISTER(StoreCardScrollItem);
REGISTER(StoreCardTimerScrollItem);

void StoreCardScrollItem::Declare(Declaration& d) {
  StoreScrollItem::Declare(d);
  FIELD(cards);
  FIELD(amountContainer);
  FIELD(amountLabel);
  FIELD(progress);
  FIELD(purchasedTick);
  FIELD(purchasedLabel);
  FIELD(contentContainer);
  FIELD(emptyContainer);
  FIELD(highlight);
  FIELD(highlightOver);
  FIELD(glow);
  FIELD(outerGlow);
  FIELD(particles);
}

void StoreCardScrollItem::InitData() {
  const Item item = ItemData();
  emptyContainer->SetActive(!item);
  contentContainer->SetActive(bool(item));
  if (!item) return;
  // A loaned car counts as well, so its progress is shown. An offer without a car has no progress.
  userCar = item->Car ? Storage::User().GarageData().GetTypeOfCarFromGarage(item->Car, LoanedCars::Include) : nullptr;
  ShowOffer();
  carCard.Show(cards, item->Car);
}

// Requires an offer, since the item is used without a check. It also relies on userCar, which
// InitData sets beforehand.
void StoreCardScrollItem::ShowOffer() {
  const Item item = ItemData();
  const bool isSold = item->IsPurchased;
  amountContainer->SetActive(!isSold);
  purchaseButton->object->SetActive(!isSold);
  purchasedTick->SetActive(isSold);
  purchasedLabel->SetActive(isSold);

  SetText(nameLabel, item->Car ? item->Car->copy() : "");
  amountLabel->SetText("x" + std::to_string(item->Value));
  purchaseButton->SetPrice(item->Cost);
  // Sold cards no longer show a sale, even if it is still running.
  SetSale(isSold ? std::nullopt : item->Sale);

  progress->object->SetActive(!isSold && userCar);
  if (!userCar) return;
  // The bar's full length is the number of cards that the upgrade takes. A player with 12 of 20
  // cards sees it at 12 out of 20.
  progress->Setup(float(userCar->GetNumberOfCardsToUpgrade()));
  progress->SetProgress(float(userCar->GetNumberOfCards()));
}

void StoreCardScrollItem::Refresh(const Item& newData) {
  // An empty text counts as data, so the list keeps the place visible, but ItemData returns null
  // for it.
  const ScrollerData emptyPlace = std::string();
  SetData(newData ? ScrollerData(newData) : emptyPlace);
}

// Updates the item: while the store was closed, the player may have got cards of this car, or the sale may have ended.
void StoreCardScrollItem::AtEnable() {
  // A place without an offer has nothing to update, and ShowOffer would fail on null.
  if (ItemData()) ShowOffer();
}

void StoreCardScrollItem::UnloadData() {
  StoreScrollItem::UnloadData();
  carCard.Release();
  userCar = nullptr;
}

void StoreCardScrollItem::PlayUnlockAnimation() {
  const AttentionGlow attentionGlow{
      .highlight = highlight,
      .highlightOver = highlightOver,
      .glow = glow,
      .outerGlow = outerGlow,
      .particles = particles,
      .color = Color::Hex(0xA9D0FF),
      .particlesDelay = .1f,
      .growTime = 3,
      .growDelay = .15f,
      .fadeTime = 2,
      .fadeDelay = .35f,
  };
  attentionGlow.Play();
}

// ---- the countdown

void StoreCardTimerScrollItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(timerLabel);
}

void StoreCardTimerScrollItem::InitData() {
  // The data must be set, since the pointer is followed without a check. Refresh takes care of
  // that.
  const int64_t nextChange = *Data<Shared<int64_t>>();
  // The timer is kept in the member so that UnloadData can remove it before it calls back into an
  // unloaded item.
  StoreScrollItem::CountDown(timer, nextChange, timerLabel, To<&StoreCardTimerScrollItem::OnCountdownTimerExpired>(this));
}

}  // namespace UI::Store
