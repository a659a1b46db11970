/*
 * Shows the upgrade cards on offer for a car, and either buys them or only records the player's
 * answer. Both public functions go through Show, which stores the offer and the purpose before
 * Initialize, because the later steps read them. For a purchase, OnBuyClick sends the request,
 * OnPurchaseCompleted takes the answer, and AnimatePurchased plays the result while the popup
 * stays open. For a confirmation, the same press only sets a flag and closes the popup. Callers
 * read the outcome once it is closed.
 */
#include "ui/store/UpgradePurchasePopup.h"
#include "core/UnbiasedTime.h"
#include "engine/animation/Sequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/cases/CaseCardRarityBadge.h"
#include "ui/garage/CarPIBar.h"
#include "ui/home/Header.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/store/BuyButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(UpgradePurchasePopup);

void UpgradePurchasePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(cards);
  FIELD(carNameLabel);
  FIELD(carBrandLabel);
  FIELD(levelText);
  FIELD(quantityText);
  FIELD(cardRarityBadge);
  FIELD(progress);
  FIELD(pIBar);
  FIELD(buyButton);
  FIELD(purchasedContainer);
  FIELD(sparksContainer);
  FIELD(flash);
  FIELD(outerGlow);
  CALL(OnClosePressed);
}

Ref<UpgradePurchasePopup> UpgradePurchasePopup::ShowUpgradePurchasePopup(Offer offer, ClosedCallback closed) {
  return Show(offer, Purpose::Purchase, std::move(closed));
}

Ref<UpgradePurchasePopup> UpgradePurchasePopup::ShowConfirmation(Offer offer, ClosedCallback closed) {
  return Show(offer, Purpose::Confirmation, std::move(closed));
}

Ref<UpgradePurchasePopup> UpgradePurchasePopup::Show(Offer offer, Purpose purpose, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<UpgradePurchasePopup>(UIPopupType::Store_UpgradePurchase);
  // The caller then gets null, and its closed callback isn't called.
  if (!popup) return nullptr;
  popup->offer = offer;
  popup->purpose = purpose;
  popup->Initialize(std::move(closed));
  return popup;
}

void UpgradePurchasePopup::Initialize(ClosedCallback closed) {
  // Loaned cars count too. If the player has no such car, userCar stays null, which SetProperties
  // and AnimatePurchased check.
  userCar = Storage::User().GarageData().GetTypeOfCarFromGarage(offer->Car, LoanedCars::Include);
  SetProperties();
  buyButton->SetPrice(offer->Cost);
  buyButton->SetSale(offer->Sale);
  buyButton->ShowSaleBanner(offer->Sale);
  buyButton->SetPressedCallback(To<&UpgradePurchasePopup::OnBuyClick>(this));
  OnInitialise(std::move(closed));
  // A confirmation has no countdown, so it stays open when the store gets new cards.
  if (purpose == Purpose::Purchase) CloseWhenOfferEnds();
}

void UpgradePurchasePopup::CloseWhenOfferEnds() {
  const int64_t endTime = Storage::User().StoreData().UpgradeCardsNextRefresh();
  if (UnbiasedTime::Now() >= endTime) return;  // the store is still waiting for its new cards
  CountdownTimersManager::SetTimer(timer, endTime, {.onTimerExpired = To<&UpgradePurchasePopup::OnOfferEnded>(this)});
}

void UpgradePurchasePopup::OnOfferEnded() {
  // After a purchase the popup stays, so that the animation isn't cut off. A request without an
  // answer doesn't count as a purchase yet, so the popup may close before the answer comes;
  // OnPurchaseCompleted allows for that.
  if (!hasPurchased) ClosePopup();
}

void UpgradePurchasePopup::SetProperties() {
  const Row<DCar> car = offer->Car;
  carNameLabel->SetText(car->copy());
  carBrandLabel->SetText(car->GetNameOfManufacturer());
  const int level = userCar ? userCar->GetUpgradeLevel() : 0;
  levelText->SetText(UICopy::Garage_LevelX_Small()->Vars(level + 1));  // players count levels from 1
  quantityText->SetText("x" + std::to_string(offer->Value));
  cardRarityBadge->Bind(car);
  cardRarityBadge->Reveal();
  for (auto& image : cards) image->SetTexture(RewardCardTextures::Load(car));
  // These parts stay hidden until AnimatePurchased and PlayFinalFlash show them.
  for (Ref<SceneObject> partAfterPurchase : {purchasedContainer, sparksContainer, Ref(flash->object), Ref(outerGlow->object)})
    partAfterPurchase->SetActive(false);

  // Without the car there is no progress to show, and the PI bar gets the car's general data
  // instead of the player's own car.
  progress->object->SetActive(bool(userCar));
  if (!userCar) {
    pIBar->SetValue(car);
    return;
  }
  pIBar->SetValue(*userCar);
  // With 10 cards needed and 4 owned, the bar is set up for 10 and placed at 4. This is the state
  // before the purchase, to which AnimatePurchased adds the new cards.
  progress->Setup(float(userCar->GetNumberOfCardsToUpgrade()));
  progress->SetProgress(float(userCar->GetNumberOfCards()));
}

void UpgradePurchasePopup::AtDestruction() {
  CountdownTimersManager::RemoveTimer(timer);
  // The offer is null if the popup is destroyed before Show has set it; no textures were loaded
  // then.
  if (offer)
    for (size_t i = 0; i < cards.size(); ++i) RewardCardTextures::Unload(offer->Car);  // SetProperties loads it for each picture
  UIPopupBase::AtDestruction();
}

// ---- buying

void UpgradePurchasePopup::Track(const char* action, const std::vector<std::string>& label) const {
  Data_Common::Tracking().Event_Store()->LogEvent(
      {.category = {"Store Card", offer->Car->id, "x" + std::to_string(offer->Value)}, .action = {action}, .label = label});
}

// Only the player's own closing is logged. OnOfferEnded and a confirmed purchase call ClosePopup
// directly.
void UpgradePurchasePopup::OnClosePressed() {
  Track("Close", {});
  ClosePopup();
}

void UpgradePurchasePopup::OnBuyClick() {
  Track("Press", {"Purchase"});
  if (purpose == Purpose::Confirmation) {
    purchaseConfirmed = true;
    return ClosePopup();
  }
  // Prevents a second request while the first is under way. OnPurchaseCompleted enables the button
  // again and hides the spinner, whether or not the purchase succeeded.
  buyButton->SetInteractable(false);
  Spinner::Show();
  Storage::User().StoreData().PurchaseUpgrade(
      offer, Header::HoldUpdates(Header::Until::Answered, To<&UpgradePurchasePopup::OnPurchaseCompleted>(this)));
}

void UpgradePurchasePopup::OnPurchaseCompleted(Row<DServerCall> call, int error) {
  Spinner::Hide();
  hasPurchased = error == ErrorCode::SUCCESS;
  if (!hasPurchased) ShowUnhandledError(call, error);
  // The steps above don't need the popup's parts, so the spinner goes away and an error is shown
  // even if the popup has closed meanwhile. The steps below use its parts and must stay after this
  // check.
  if (IsDestroyed()) return;
  buyButton->SetInteractable(true);
  if (hasPurchased) StartRoutine(AnimatePurchased());
}

// Returns the time in s from one card to the next, which is shorter if there are many.
static float CardInterval(int cardCount) {
  // Keeps large offers from taking long: 20 cards take 20 * .05 = 1 s, 30 take .9 s and 50 take 1
  // s.
  if (cardCount <= 20) return .05f;
  return cardCount <= 30 ? .03f : .02f;
}

// Adds one card per step to the bar, if the player has the car, and plays the flash together with
// the last one. The button was enabled again just before, so it has to be hidden here to prevent
// another purchase of the same offer.
Routine UpgradePurchasePopup::AnimatePurchased() {
  buyButton->object->SetActive(false);
  purchasedContainer->SetActive(true);
  const int count = offer->Value;
  for (int card = 1; card <= count; ++card) {
    if (userCar) progress->BounceIncrement(1, /*withFlash=*/true);
    if (card == count) PlayFinalFlash();
    co_await RealSeconds(CardInterval(count));
  }
}

// The glow rises for .15 s and fades for .1 s, so it ends after .25 s. The flash begins at full
// strength, holds for .1 s and is gone after .35 s. Both ignore the game's time scale, like the
// RealSeconds between the cards.
void UpgradePurchasePopup::PlayFinalFlash() {
  outerGlow->SetAlpha(0);
  outerGlow->object->SetActive(true);
  const Ref<Sequence> glowSequence = Sequence::Create();
  glowSequence->Append(Tween::Fade(outerGlow, 1, .15f)->SetEase(Ease::OutQuad));
  glowSequence->Append(Tween::Fade(outerGlow, 0, .1f)->SetEase(Ease::InQuad));
  glowSequence->SetUnscaled();

  flash->SetAlpha(1);
  flash->object->SetActive(true);
  Tween::Fade(flash, 0, .25f)->SetDelay(.1f)->SetUnscaled();

  sparksContainer->SetActive(true);
}

}  // namespace UI::Popups
