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
  engine::Ref<engine::Image> carIcon;            // the manufacturer's logo
  engine::Ref<TranslationElement> carElement;    // the car's name
  engine::Ref<TranslationElement> cardsElement;  // the number of upgrade cards
  // The owner of this struct has to release the textures of these pictures with Assets::UnloadResourcesTexture.
  engine::Ref<engine::RawImage> character;
  engine::Ref<engine::RawImage> car;
  engine::Ref<engine::RawImage> caseReward;

  void Declare(engine::Declaration& d);
  void Show(const StoreOfferData& offer);
  static Row<DCar> CarOf(const StoreOfferData& offer);  // null if this version of the game doesn't have the car
};
