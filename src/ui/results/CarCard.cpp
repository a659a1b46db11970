#include "ui/results/CarCard.h"
#include "engine/core/Frame.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "ui/results/RewardCardTextures.h"

using namespace engine;

namespace UI {

void CarCard::Show(const Images& images, Row<DCar> wanted) {
  if (car == wanted && language == DCopy::Language()) return;
  Drop();
  car = wanted;
  language = DCopy::Language();
  for (const Ref<RawImage>& image : images) image->SetEnabled(false);
  // The routine doesn't run on the owner, which may be inactive.
  if (car && !images.empty()) loading = KovraEngine::Vehicles::VehicleBuilder::Instance()->StartRoutine(Paint(images, car));
}

void CarCard::Drop() {
  if (loading) loading->Stop();
  else if (car) RewardCardTextures::Unload(car);
  loading = nullptr;
  car = nullptr;
}

Routine CarCard::Paint(Images images, Row<DCar> car) {
  static int64_t lastPainted = 0;  // frame
  const Ref<RawImage> first = images.front();
  CarThumbs::ShowPlayerCar(first, car);
  while (first && (!first->IsEnabled() || lastPainted == Clock::frame)) co_await NextFrame();
  if (!first) co_return;
  lastPainted = Clock::frame;
  const Ref<Texture> card = RewardCardTextures::Load(car);
  for (const Ref<RawImage>& image : images)
    if (image) {
      image->SetTexture(card);
      image->SetEnabled(true);
    }
}

}  // namespace UI
