/*
 * Fills the pictures and texts of a hero car offer for whichever owner embeds this struct. Show
 * looks up the car and its film separately by the same carID, so one can be missing without the
 * other.
 */
#include "ui/store/HeroOfferContents.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/sheets/cars/HeroCarsMovieInfo.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Character.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/TranslationElement.h"

void HeroOfferContents::Declare(engine::Declaration& d) {
  FIELD(carIcon);
  FIELD(carElement);
  FIELD(cardsElement);
  FIELD(character);
  FIELD(car);
  FIELD(caseReward);
}

Row<DCar> HeroOfferContents::CarOf(const StoreOfferData& offer) { return Data_Cars::car().Item(offer.OfferPack->carID); }

void HeroOfferContents::Show(const StoreOfferData& offer) {
  const Row<DCar> model = CarOf(offer);  // the member `car` is its picture
  // Without the car's row, the icon and both texts keep their previous content.
  if (model) {
    carIcon->SetSprite(model->GetManufacturerIcon());
    carElement->SetParam(0, model->copy());
    constexpr const char* cardCount = "25";  // each hero car is sold with this many upgrade cards
    cardsElement->SetParams(0, {cardCount, model->copy()});
  }
  const auto& cases = offer.Rewards.Cases;
  caseReward->object->SetActive(!cases.empty());
  // Only the first case is pictured, even if the offer has several.
  if (!cases.empty()) caseReward->SetTexture(cases[0]->GetTexture());

  // Shows the story character who presents this car in its promotional film.
  const auto movieInfo = Data_Cars::HeroCarsMovieInfo().Item(offer.OfferPack->carID);
  // A missing film and a missing character both end in null, which hides the picture below.
  const Row<DStoryCharacter> storyCharacter = movieInfo ? Data_UI::Character().Item(movieInfo->character) : nullptr;
  character->object->SetActive(bool(storyCharacter));
  if (storyCharacter) character->SetTexture(storyCharacter->GetCharacterImage(DStoryCharacter::eMood::Glad));
  // Needs no car row, since the pack itself names the image.
  car->SetTexture(Assets::LoadTexture(ResourceDirectory::uiSeries, offer.OfferPack->carImage));
}
