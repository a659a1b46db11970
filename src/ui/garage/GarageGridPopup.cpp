#include "ui/garage/GarageGridPopup.h"
#include "profile/UserData.h"

using namespace engine;

// Until there is a garage to choose in, the strongest car that fits is taken.
Ref<GarageGridPopup> GarageGridPopup::Open(const GarageGridPopupSettings& settings) {
  NotBuilt("GarageGridPopup::Open");
  Shared<UserCarData> best;
  for (auto& [guid, car] : Storage::User().GarageData().StoredCars())
    if ((!settings.CarFilter || settings.CarFilter->Match(car->DCar())) &&
        (!best || car->CurrentPerformanceIndex() > best->CurrentPerformanceIndex())) best = car;
  if (best) Tween::Delay(0, {&Storage::User(), [best, choose = settings.OnCarSelected] { choose(best->DCar()); }});
  return nullptr;
}
