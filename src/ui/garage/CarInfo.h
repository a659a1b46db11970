#pragma once
#include "toolkit/framework/AnimationDefinition.h"
#include "ui/garage/PerformanceIndexInfo.h"

// A car's manufacturer ("constructor") and model.
class CarConstructorInfo : public engine::RectPart {
 public:
  void SetCar(Row<DCar> car, bool showLogo = true);
  // Reveals manufacturer, model, performance index and logo one after another by turning them. performanceIndex: the element that
  // shows the index, which lies outside this component.
  void AnimateIn(engine::Ref<engine::RectTransform> performanceIndex);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> carManufacturer;
  engine::Ref<engine::TextLabel> carModel;
  engine::Ref<engine::Image> manufacturerLogo;  // optional
  AnimationDefinition rotateAnimation = AnimationDefinition::Get("popupOpen");
};

struct CarInfoOptions {
  bool showCategory = true;  // the car's type, such as Muscle
  bool animated = false;     // counts from the previous performance index
};

// A car in brief: manufacturer, model and performance index.
class CarInfo : public engine::RectPart {
 public:
  void SetCar(const UserCarData& carData, CarInfoOptions options = {});
  void SetCar(Row<DCar> car, bool showLogo = true);  // shows a car that the player doesn't own
  void AnimateIn();
  engine::Ref<::PerformanceIndexInfo> PerformanceIndexInfo() const { return performanceIndexInfo; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<::PerformanceIndexInfo> performanceIndexInfo;
  engine::Ref<::CarConstructorInfo> carConstructorInfo;  // optional
};
