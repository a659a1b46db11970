#pragma once
#include "toolkit/framework/AnimationDefinition.h"
#include "ui/garage/PerformanceIndexInfo.h"

// A car's maker and model, which turn in one after the other.
class CarConstructorInfo : public engine::RectPart {
 public:
  void SetCar(Row<DCar> car, bool showLogo);
  void AnimateIn();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> carManufacturer, carModel;
  engine::Ref<engine::Image> manufacturerLogo;  // it and the next one may be absent
  engine::Ref<engine::RectTransform> pi;
  AnimationDefinition rotateAnimation = AnimationDefinition::Get("popupOpen");
};

// A car in short: maker, model, and how strong it is.
class CarInfo : public engine::RectPart {
 public:
  void SetCar(const UserCarData& carData, bool showCategory, bool animated);
  void SetCar(Row<DCar> car, bool showLogo);  // nobody's
  engine::Ref<::PerformanceIndexInfo> PerformanceIndexInfo() const { return performanceIndexInfo; }
  engine::Ref<::CarConstructorInfo> CarConstructorInfo() const { return carConstructorInfo; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<::PerformanceIndexInfo> performanceIndexInfo;
  engine::Ref<::CarConstructorInfo> carConstructorInfo;  // may be absent
};
