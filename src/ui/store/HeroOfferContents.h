#pragma once
#include "game/meta/store/StoreItems.h"

class TranslationElement;
namespace engine {
class Declaration;
class Image;
class RawImage;
}  // namespace engine

// What the offer of a hero car contains, as shown in the store and in its own popup.
struct HeroOfferContents {
  engine::Ref<engine::Image> carIcon;  // the manufacturer's logo
  engine::Ref<TranslationElement> carElement, cardsElement;
  engine::Ref<engine::RawImage> character, car, caseReward;  // the owner of this struct has to release their textures

  void Declare(engine::Declaration& d);
  void Show(const StoreOfferData& offer);
  static Row<DCar> CarOf(const StoreOfferData& offer);
};
