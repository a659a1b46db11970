#include "ui/garage/CarInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "toolkit/framework/AnimationHelper.h"

using namespace engine;

REGISTER(CarConstructorInfo);
REGISTER(CarInfo);

void CarConstructorInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(carManufacturer);
  FIELD(carModel);
  OPTIONAL(manufacturerLogo);
  FIELD(rotateAnimation);
}

void CarConstructorInfo::SetCar(Row<DCar> car, bool showLogo) {
  if (!car) return;
  // copy() is the model's name. A car without a manufacturer has its whole name there, which is shown in the first line.
  const std::string manufacturer = car->GetNameOfManufacturer();
  carManufacturer->SetText(manufacturer.empty() ? car->copy() : manufacturer);
  carModel->SetText(manufacturer.empty() ? "" : car->copy());
  if (!manufacturerLogo) return;
  manufacturerLogo->object->SetActive(showLogo);
  if (showLogo) manufacturerLogo->SetSprite(car->GetManufacturerIcon());
}

void CarConstructorInfo::AnimateIn(Ref<RectTransform> performanceIndex) {
  constexpr float fps = 30;  // the delays are whole frames of an animation at this rate
  const Ref<RectTransform> logo = manufacturerLogo ? &manufacturerLogo->rect : nullptr;
  const std::pair<Ref<RectTransform>, float> partsAndDelays[] = {
      {&carManufacturer->rect, 8 / fps}, {&carModel->rect, 10 / fps}, {performanceIndex, 12 / fps}, {logo, 14 / fps}};
  for (auto& [part, delay] : partsAndDelays)
    if (part && part->object->IsSwitchedOn()) AnimationHelper::RotateReveal(part, rotateAnimation, delay);
}

void CarInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(performanceIndexInfo);
  OPTIONAL(carConstructorInfo);
}

void CarInfo::SetCar(const UserCarData& carData, CarInfoOptions options) {
  performanceIndexInfo->UpdateDisplay(carData, {.category = options.showCategory, .animated = options.animated});
  if (carConstructorInfo) carConstructorInfo->SetCar(carData.DCar());
}

void CarInfo::SetCar(Row<DCar> car, bool showLogo) {
  performanceIndexInfo->UpdateDisplay(car, /*level=*/0, {.category = true});
  if (carConstructorInfo) carConstructorInfo->SetCar(car, showLogo);
}

void CarInfo::AnimateIn() {
  if (carConstructorInfo) carConstructorInfo->AnimateIn(&performanceIndexInfo->rect);
}
