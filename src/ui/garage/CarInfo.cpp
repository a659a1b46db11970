#include "ui/garage/CarInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "toolkit/framework/AnimationHelper.h"

using namespace engine;

REGISTER(CarConstructorInfo);
REGISTER(CarInfo);

// ---- manufacturer and model

void CarConstructorInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(carManufacturer);
  FIELD(carModel);
  FIELD(manufacturerLogo);
}

void CarConstructorInfo::SetCar(Row<DCar> car, bool showLogo) {
  // copy() is the model's name. A car without a manufacturer has its whole name there, which is shown in the first line.
  const std::string manufacturer = car->GetNameOfManufacturer();
  carManufacturer->SetText(manufacturer.empty() ? car->copy() : manufacturer);
  carModel->SetText(manufacturer.empty() ? "" : car->copy());
  manufacturerLogo->object->SetActive(showLogo);
  manufacturerLogo->SetSprite(car->GetManufacturerIcon());
}

void CarConstructorInfo::AnimateIn(Ref<RectTransform> performanceIndex) {
  constexpr float fps = 30;  // the delays are whole frames of an animation at this rate
  const AnimationDefinition& rotateAnimation = AnimationDefinition::Get("popupOpen");
  AnimationHelper::RotateReveal(&carManufacturer->rect, rotateAnimation, 8 / fps);
  AnimationHelper::RotateReveal(&carModel->rect, rotateAnimation, 10 / fps);
  AnimationHelper::RotateReveal(performanceIndex, rotateAnimation, 12 / fps);
  const bool showsLogo = manufacturerLogo->object->IsSwitchedOn();
  if (showsLogo) AnimationHelper::RotateReveal(&manufacturerLogo->rect, rotateAnimation, 14 / fps);
}

// ---- a car in brief

void CarInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(performanceIndexInfo);
  FIELD(carConstructorInfo);
}

void CarInfo::SetCar(const UserCarData& carData, CarInfoOptions options) {
  performanceIndexInfo->UpdateDisplay(carData, {.category = options.showCategory, .animated = options.animated});
  carConstructorInfo->SetCar(carData.DCar());
}

void CarInfo::SetCar(Row<DCar> car, bool showLogo) {
  performanceIndexInfo->UpdateDisplay(car, /*level=*/0, {.category = true});
  carConstructorInfo->SetCar(car, showLogo);
}

void CarInfo::AnimateIn() { carConstructorInfo->AnimateIn(&performanceIndexInfo->rect); }
