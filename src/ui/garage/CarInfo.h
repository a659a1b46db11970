#pragma once
#include "ui/garage/PerformanceIndexInfo.h"

// A car's manufacturer ("constructor") and model.
class CarConstructorInfo : public engine::RectPart {
 public:
  void SetCar(Row<DCar> car, bool showLogo = true);
  // Turns manufacturer, model, performance index and logo into view, one after another. performanceIndex: the element that shows
  // the index, which lies outside this component.
  void AnimateIn(engine::Ref<engine::RectTransform> performanceIndex);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> carManufacturer;
  engine::Ref<engine::TextLabel> carModel;
  engine::Ref<engine::Image> manufacturerLogo;
};

struct CarInfoOptions {
  bool showCategory = true;  // the car's type, such as Muscle
  bool animated = false;     // counts from the previous performance index
};

// A car in brief: manufacturer, model, type and performance index.
class CarInfo : public engine::RectPart {
 public:
  void SetCar(const UserCarData& carData, CarInfoOptions options = {});  // with the upgrades of the player's car
  void SetCar(Row<DCar> car, bool showLogo = true);                      // without upgrades
  void AnimateIn();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<PerformanceIndexInfo> performanceIndexInfo;
  engine::Ref<CarConstructorInfo> carConstructorInfo;
};
