#pragma once
#include "toolkit/framework/AnimationDefinition.h"
#include "ui/garage/PerformanceIndexInfo.h"

// A car's maker and model.
class CarConstructorInfo : public engine::RectPart {
 public:
  void SetCar(Row<DCar> car, bool showLogo);
  void AnimateIn(engine::Ref<engine::RectTransform> index);  // they turn in one after the other, and that among them
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> carManufacturer, carModel;
  engine::Ref<engine::Image> manufacturerLogo;  // may be absent
  AnimationDefinition rotateAnimation = AnimationDefinition::Get("popupOpen");
};

// A car in short: maker, model, and how strong it is.
class CarInfo : public engine::RectPart {
 public:
  void SetCar(const UserCarData& carData, bool showCategory, bool animated);
  void SetCar(Row<DCar> car, bool showLogo);  // nobody's
  void AnimateIn();
  engine::Ref<::PerformanceIndexInfo> PerformanceIndexInfo() const { return performanceIndexInfo; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<::PerformanceIndexInfo> performanceIndexInfo;
  engine::Ref<::CarConstructorInfo> carConstructorInfo;  // may be absent
};
