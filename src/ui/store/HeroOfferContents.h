#pragma once
#include "game/meta/store/StoreItems.h"

class TranslationElement;
namespace engine {
class Declaration;
class Image;
class RawImage;
}  // namespace engine

// What comes with a hero's car, as its offer shows it in the store and in a popup of its own.
struct HeroOfferContents {
  engine::Ref<engine::Image> carIcon;  // its maker's logo
  engine::Ref<TranslationElement> carElement, cardsElement;
  engine::Ref<engine::RawImage> character, car, caseReward;  // whoever shows them gives them back

  void Declare(engine::Declaration& d);
  void Show(const StoreOfferData& offer);
  static Row<DCar> CarOf(const StoreOfferData& offer);
};
