#include "ui/unreleased/GarageCarLoadingSpinner.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(GarageCarLoadingSpinner);

void GarageCarLoadingSpinner::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(image);
}

void GarageCarLoadingSpinner::SetScrollItem(Ref<Car3DScrollerItem> item, Callback<> carLoaded) {
  scrollItem = item;
  if (!item || !item->IsLoadingCar() || object->IsSwitchedOn()) return carLoaded();
  onCarLoaded = std::move(carLoaded);
  alpha = 0;
  object->SetActive(true);
}

void GarageCarLoadingSpinner::EachFrame() {
  constexpr float degreesPerSecond = 100;
  constexpr float fadeInSpeed = 3, fadeOutSpeed = 5;  // change of the opacity per s
  image->object->Transform()->Rotate({0, 0, -degreesPerSecond * Timers::UIDT()});
  const bool isLoading = scrollItem && scrollItem->IsLoadingCar();  // the item may be destroyed while its car is being built
  alpha = Clamp01(alpha + Timers::UIDT() * (isLoading ? fadeInSpeed : -fadeOutSpeed));
  image->SetAlpha(alpha);
  if (isLoading) return;

  // Calls back as soon as the car is built, while the spinner fades out. The callback is cleared, so that it is called only once.
  const Callback<> callback = std::exchange(onCarLoaded, {});
  callback();
  if (alpha <= 0) object->SetActive(false);
}
