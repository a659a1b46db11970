#pragma once
#include "ui/unreleased/CarInfiniteScroller.h"

// Not used by the game yet. Spins while a car of a CarInfiniteScroller is being built, then fades out.
class GarageCarLoadingSpinner : public engine::Component {
 public:
  // Calls back once the car is built, at once if it isn't loading. A visible spinner goes on for the new car, and keeps the
  // callback of the old one; the new callback is then called at once.
  void SetScrollItem(engine::Ref<Car3DScrollerItem> item, engine::Callback<> carLoaded);
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Graphic> image;
  engine::Ref<Car3DScrollerItem> scrollItem;
  engine::Callback<> onCarLoaded;
  float alpha = 0;  // opacity of the image
};
