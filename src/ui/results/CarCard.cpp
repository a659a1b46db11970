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
  // The routine doesn't run on the owner, which may be inactive.
  if (car && !images.empty())
    loadingRoutine = KovraEngine::Vehicles::VehicleBuilder::Instance()->StartRoutine(RenderInto(images, car));
}

void CarCard::Release() {
  if (loadingRoutine) loadingRoutine->Stop();
  else if (car) RewardCardTextures::Unload(car);
  loadingRoutine = nullptr;
  car = nullptr;
}

Routine CarCard::RenderInto(Images images, Row<DCar> car) {
  static int64_t lastRenderedFrame = 0;
  const Ref<RawImage> firstImage = images.front();
  CarThumbs::ShowPlayerCar(firstImage, car);
  while (firstImage && (!firstImage->IsEnabled() || lastRenderedFrame == Clock::frame)) co_await NextFrame();
  if (!firstImage) co_return;
  lastRenderedFrame = Clock::frame;
  const Ref<Texture> card = RewardCardTextures::Load(car);
  for (const Ref<RawImage>& image : images)
    if (image) {
      image->SetTexture(card);
      image->SetEnabled(true);
    }
}

}  // namespace UI
