/*
 * Presents a challenge's offer of upgrade cards as a button and as a popup, and carries out the
 * purchase. Both get the offer through AvailableOffer, so the code after that uses its car without
 * checking it again. A purchase runs from OnPurchaseClick, with a confirmation if the options ask
 * for one, through ClaimEventOffer to the server, and OnOfferClaimed then leads to the reveal of
 * the case. The button and the popup each have their own timer and card pictures, which they give
 * back in AtDestruction.
 */
#include "ui/events/ChallengeOffer.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/LeaderboardOffer.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/store/UpgradePurchasePopup.h"

using namespace engine;

// Returns the offer of a challenge; null if there is none, or if this version of the game doesn't know its car.
static Shared<ChallengeOfferData> AvailableOffer(const ChallengeInfo& challenge) {
  const auto offer = challenge.Offer();
  // Both cases give the same null, so callers need a single check. Whether the offer has expired
  // is not part of it.
  return offer && offer->Car() ? offer : nullptr;
}

static std::string CardCountText(const ChallengeOfferData& offer) {
  // Counts only the cards for the offer's car: 12 of them give "x12".
  return "x" + std::to_string(offer.Rewards().GetUpgradeCardsAmount(offer.Car()));
}

static void TrackOffer(const char* source, int price) {
  // The category tells the two places apart, "Button" or "Popup", while the label is the same for
  // both.
  Data_Common::Tracking().Challenge_Offer()->LogEvent({.category = {source}, .label = {"Offer pressed"}, .value = price});
}

// ---- the button on the panel

REGISTER(ChallengeOfferButton);

void ChallengeOfferButton::Declare(Declaration& d) {
  KovraButton::Declare(d);
  FIELD(titleLabel);
  FIELD(carLabel);
  FIELD(amountLabel);
  FIELD(upgradeCardsLabel);
  FIELD(timerLabel);
  FIELD(cards);
}
void ChallengeOfferButton::AtCreation() {
  KovraButton::AtCreation();
  onClick.Add<&ChallengeOfferButton::OnChallengeOfferClick>(this);
}
void ChallengeOfferButton::AtDestruction() {
  // The timer holds this button's label and a callback to it, so it has to go before the button
  // does.
  CountdownTimersManager::RemoveTimer(timer);
  carCard.Release();
  KovraButton::AtDestruction();
}

// May be called again with the same or another challenge. The challenge is kept for the click,
// which looks up its offer anew.
void ChallengeOfferButton::Setup(const Shared<ChallengeInfo>& to) {
  challenge = to;
  const auto offer = AvailableOffer(*challenge);
  object->SetActive(bool(offer));
  if (!offer) return;
  titleLabel->SetText(offer->Title());
  carLabel->SetText(offer->Car()->NameSplit());
  amountLabel->SetText(CardCountText(*offer));
  upgradeCardsLabel->SetText(UICopy::LeaderboardOffer_cards()->copy());
  carCard.Show(cards, offer->Car());
  CountdownTimersManager::SetTimer(timer, offer->SafeEndTime(),
      {.label = timerLabel, .onTimerExpired = To<&ChallengeOfferButton::OnCountdownTimerExpired>(this)});
  PlayRevealAnimation();
}

void ChallengeOfferButton::OnChallengeOfferClick() {
  // Counts the press itself, before it is known whether a popup can be created. The price is 0
  // because this press only opens the offer.
  TrackOffer("Button", /*price=*/0);
  // The default options ask for no confirmation, since the player has opened this popup on
  // purpose.
  UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, /*closed=*/{});
}

// ---- the popup

namespace UI::Popups {

REGISTER(ChallengeOfferPopup);

void ChallengeOfferPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(titleLabel);
  FIELD(descriptionLabel);
  FIELD(upgradeCardsLabel);
  FIELD(priceLabel);
  FIELD(timerLabel);
  FIELD(carLabel);
  FIELD(amountLabel);
  FIELD(background);
  FIELD(character);
  FIELD(car);
  FIELD(cards);
  FIELD(progress);
  FIELD(purchaseButton);
  FIELD(closeButton);
}
void ChallengeOfferPopup::AtCreation() {
  UIPopupBase::AtCreation();
  purchaseButton->onClick.Add<&ChallengeOfferPopup::OnPurchaseClick>(this);
  closeButton->onClick.Add<&ChallengeOfferPopup::ClosePopup>(this);
}
void ChallengeOfferPopup::AtDestruction() {
  CountdownTimersManager::RemoveTimer(timer);
  carCard.Release();
  for (auto& image : {background, character}) Assets::UnloadResourcesTexture(image);
  UIPopupBase::AtDestruction();
}

Ref<ChallengeOfferPopup> ChallengeOfferPopup::ShowChallengeOffer(
    const Shared<ChallengeInfo>& challenge, ClosedCallback closed, ChallengeOfferOptions options) {
  const auto offer = AvailableOffer(*challenge);
  const auto popup = offer ? UIPopupManager::CreatePopup<ChallengeOfferPopup>(UIPopupType::ChallengeOffer) : nullptr;
  // Having no offer and failing to create the popup end the same way, with the callback handed
  // over here. It is moved only on the successful path below.
  if (!popup) return CouldNotCreatePopup(closed);
  popup->challenge = challenge;
  popup->offer = offer;
  popup->options = options;
  // Initialise reads the offer, so the fields above must be set before it.
  popup->Initialise(std::move(closed));
  return popup;
}

void ChallengeOfferPopup::Initialise(ClosedCallback closed) {
  OnInitialise(std::move(closed));
  titleLabel->SetText(offer->Title());
  descriptionLabel->SetText(offer->Description());
  priceLabel->SetText(StringHelpers::FormatValueCommas(offer->Cost()));
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEvent_Background"));
  // The character is optional; without one its image is hidden.
  character->object->SetActive(bool(offer->Character()));
  if (offer->Character()) character->SetTexture(offer->Character()->GetCharacterImage(DStoryCharacter::eMood::Glad));

  // Not null, since ShowChallengeOffer creates the popup only for an offer with a known car.
  const Row<DCar> model = offer->Car();
  CarThumbs::ShowPlayerCar(car, model);
  carLabel->SetText(model->NameSplit());
  carCard.Show(cards, model);
  amountLabel->SetText(CardCountText(*offer));
  upgradeCardsLabel->SetText(offer->Additional());
  ShowProgress();

  CountdownTimersManager::SetTimer(timer, offer->SafeEndTime(),
      {.label = timerLabel, .onTimerExpired = To<&ChallengeOfferPopup::OnCountdownTimerExpired>(this)});
}

// Shows how many cards the player has for the car's next upgrade; hidden if the player doesn't own the car yet.
void ChallengeOfferPopup::ShowProgress() {
  // A loaned car counts as owned here.
  const auto ownedCar = ::Garage().GetTypeOfCarFromGarage(offer->Car(), LoanedCars::Include);
  progress->object->SetActive(bool(ownedCar));
  if (!ownedCar) return;
  // If the next upgrade needs 20 cards and the player has 5, Setup gets 20 and SetProgress gets 5.
  // The offered cards are not included.
  progress->Setup(float(ownedCar->GetNumberOfCardsToUpgrade()));
  progress->SetProgress(float(ownedCar->GetNumberOfCards()));
}

void ChallengeOfferPopup::OnCountdownTimerExpired() {
  // The confirmation belongs to this popup and reports back to it, so it is closed first. It is
  // null if the player hasn't been asked.
  if (upgradePurchasePopup) upgradePurchasePopup->ClosePopup();
  ClosePopup();
}

// ---- purchase

void ChallengeOfferPopup::OnPurchaseClick() {
  // Logged on each press, even if the player then declines the confirmation.
  TrackOffer("Popup", offer->Cost());
  if (!options.requiresConfirmation) return ClaimEventOffer();

  // The store's popup for upgrade cards asks for the confirmation. It shows these cards, but doesn't sell them.
  const auto cards = MakeShared<StoreCardItemData>(
      /*id=*/0, offer->Car(), offer->Rewards().GetUpgradeCardsAmount(offer->Car()), eCurrencyType::Gold, offer->Cost());
  upgradePurchasePopup =
      UpgradePurchasePopup::ShowConfirmation(cards, To<&ChallengeOfferPopup::OnConfirmStorePurchaseClosed>(this));
}
void ChallengeOfferPopup::OnConfirmStorePurchaseClosed(Ref<UIPopupBase> popup) {
  // Closing the confirmation in another way buys nothing and leaves the offer open.
  if (popup.As<UpgradePurchasePopup>()->PurchaseConfirmed()) ClaimEventOffer();
}

void ChallengeOfferPopup::ClaimEventOffer() {
  // hasPurchased is set only after a successful claim, so the player can try again after an error
  // or after declining to buy gold.
  if (hasPurchased) return;
  Spinner::Show();
  offer->Claim(To<&ChallengeOfferPopup::OnOfferClaimed>(this));
}

void ChallengeOfferPopup::OnOfferClaimed(Row<DServerCall> item, int error) {
  // Comes before all the early returns, so the spinner disappears whatever the result is.
  Spinner::Hide();
  // Has to come before the checks of the error, because it tells whether this reply is final or
  // the call will be repeated.
  const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(item, error);
  if (isRepeated) return;  // a popup offers the missing gold, and then calls this function again
  if (error == ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE) return;  // the player doesn't want to buy gold
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError("Purchase error", error);
  Cases().ParseNewServerCasesData(item, error);  // the case with the cards
  // The reveal screen works on pending cases, so a reply without one is reported instead of
  // leading there.
  if (!Cases().AreAnyInstantCasesPending()) return ShowUnhandledError("Purchase error: the server has sent no case", error);
  // Must be set before ClosePopup: the challenge's panel asks HasPurchased when the popup closes,
  // and would show the offer's button again if it were still false.
  hasPurchased = true;
  ClosePopup();
  Cases().GoToCaseRevealScreenForPendingCases();
}

}  // namespace UI::Popups
