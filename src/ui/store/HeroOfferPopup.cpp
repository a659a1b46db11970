/*
 * Presents a hero car offer and notes whether the player agrees to buy it. Initialize lets
 * contents fill the part shared with the store, then adds the price, cash, film and upgrade
 * details. A press on the purchase button only sets hasAgreed and closes the popup, after which
 * the caller reads HasPurchased and OfferData.
 */
#include "ui/store/HeroOfferPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/HeroCarsMovieInfo.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/garage/CarHeroUpgradeInfo.h"

using namespace engine;

namespace UI::Popups {

REGISTER(HeroOfferPopup);

void HeroOfferPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  // A plain struct member, so its fields are registered through the popup's own declaration.
  contents.Declare(d);
  FIELD(offerBackground);
  FIELD(movieLogo);
  FIELD(driversLabel);
  FIELD(priceLabel);
  FIELD(cashLabel);
  FIELD(purchaseButton);
  FIELD(carHeroInfo);
  CALL(ClosePopup);
}

Ref<HeroOfferPopup> HeroOfferPopup::ShowHeroOfferPopup(Shared<StoreOfferData> offerData, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<HeroOfferPopup>(UIPopupType::HeroOffer);
  if (!popup) return nullptr;
  popup->Initialize(offerData, std::move(closed));
  return popup;
}

void HeroOfferPopup::Initialize(Shared<StoreOfferData> offerData, ClosedCallback closed) {
  offer = offerData;
  OnInitialise(std::move(closed));
  offerBackground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEvent_Background"));
  contents.Show(*offer);
  priceLabel->SetText(offer->OfferPack->PriceString());
  cashLabel->SetText(StringHelpers::FormatValueCommas(offer->Rewards.Cash));
  const auto movieInfo = Data_Cars::HeroCarsMovieInfo().Item(offer->OfferPack->carID);
  // The film's row is optional: without it, the label and logo are hidden and left unfilled.
  driversLabel->object->SetActive(bool(movieInfo));
  movieLogo->object->SetActive(bool(movieInfo));
  if (movieInfo) {
    driversLabel->SetText(movieInfo->copy());  // names those who drove the car in the film
    movieLogo->SetTexture(Assets::LoadTexture(ResourceDirectory::uiMovieLogos, movieInfo->movieId));
  }
  const Row<DCar> car = HeroOfferContents::CarOf(*offer);
  carHeroInfo->object->SetActive(bool(car));
  // Initialized only with a real car; otherwise the panel stays hidden.
  if (car) carHeroInfo->Initialize(car);
  purchaseButton->onClick.Add<&HeroOfferPopup::OnPurchaseClick>(this);
}

void HeroOfferPopup::OnPurchaseClick() {
  // Set before closing, so that the closed callback can rely on it. Closing the popup any other
  // way leaves it false.
  hasAgreed = true;  // the caller buys the offer once the popup has closed
  ClosePopup();
}

void HeroOfferPopup::AtDestruction() {
  // A picture that gets a loaded texture in Initialize or in contents.Show has to be listed here.
  // The logo and the case are included even if this offer gave them none.
  for (auto& picture : {offerBackground, movieLogo, contents.character, contents.car, contents.caseReward})
    Assets::UnloadResourcesTexture(picture);
  UIPopupBase::AtDestruction();
}

}  // namespace UI::Popups
