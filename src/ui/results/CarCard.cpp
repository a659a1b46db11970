#include "ui/results/CarCard.h"
#include "engine/core/Frame.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "ui/results/RewardCardTextures.h"

using namespace engine;

namespace UI {

void CarCard::Show(const Images& images, Row<DCar> newCar) {
  if (car == newCar && language == DCopy::Language()) return;
  Release();
  car = newCar;
  language = DCopy::Language();
  for (const Ref<RawImage>& image : images) image->SetEnabled(false);
  // The routine runs on the vehicle builder, since that is always active.
  if (car) loadingRoutine = KovraEngine::Vehicles::VehicleBuilder::Instance()->StartRoutine(RenderInto(images, car));
}

void CarCard::Release() {
  if (loadingRoutine) loadingRoutine->Stop();
  else if (car) RewardCardTextures::Unload(car);
  loadingRoutine = nullptr;
  car = nullptr;
}

// Waits for the car's thumbnail, which is part of the card, and then renders the card. At most one card is rendered in each frame,
// so that a list of cards doesn't stop the game.
Routine CarCard::RenderInto(Images images, Row<DCar> shownCar) {
  static int64_t lastRenderedFrame = 0;  // the last frame in which any card was rendered
  const Ref<RawImage> firstImage = images.front();

  // ShowPlayerCar enables the image as soon as the thumbnail is loaded. So the first image is used to wait for it.
  CarThumbs::ShowPlayerCar(firstImage, shownCar);
  while (firstImage && !firstImage->IsEnabled()) co_await NextFrame();
  if (firstImage) firstImage->SetEnabled(false);

  while (lastRenderedFrame == Clock::frame) co_await NextFrame();
  if (!firstImage) co_return;  // the images were destroyed meanwhile
  lastRenderedFrame = Clock::frame;
  const Ref<Texture> card = RewardCardTextures::Load(shownCar);
  for (const Ref<RawImage>& image : images) {
    if (!image) continue;
    image->SetTexture(card);
    image->SetEnabled(true);
  }
}

}  // namespace UI
