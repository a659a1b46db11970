#pragma once
#include "ui/garage/CarInfiniteScroller.h"

// Spins while a car of a CarInfiniteScroller is being built, then fades out. Not used by the game yet.
class GarageCarLoadingSpinner : public engine::Component {
 public:
  // Calls back once the car is built: at once if it isn't loading, or if the spinner is already visible for another car.
  void SetScrollItem(engine::Ref<Car3DScrollerItem> item, engine::Callback<> carLoaded);
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Graphic> image;
  engine::Ref<Car3DScrollerItem> scrollItem;
  engine::Callback<> onCarLoaded;
  float alpha = 0;  // opacity of the image
};
