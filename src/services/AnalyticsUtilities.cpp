/*
 * Fills the shared texts that describe the screen and a car; each call overwrites what the one
 * before it left.
 */
#include "services/AnalyticsUtilities.h"
#include "data/cars/DCar.h"
#include "engine/window/Screen.h"

namespace Analytics {

void Utilities::SetOrientation() { ORIENTATION = engine::Screen::IsPortrait() ? "Portrait" : "Landscape"; }

void Utilities::SetCar(const DCar& car) {
  CAR_NAME = car.id;
  CAR_TIER = engine::EnumNames<eCarTier>::Of(car.tier);
  TYPE = engine::EnumNames<eCarType>::Of(car.carType);
}

}  // namespace Analytics
