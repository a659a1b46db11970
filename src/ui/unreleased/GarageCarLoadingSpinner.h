#pragma once
#include "ui/unreleased/CarInfiniteScroller.h"

// Not used by the game yet. Spins while a car of a CarInfiniteScroller is being built, then fades out.
class GarageCarLoadingSpinner : public engine::Component {
 public:
  // Shows the spinner until the item's car is built, then calls carLoaded. Calls it at once if no car is being built.
  // If the spinner is still visible for an earlier item, carLoaded is also called at once. The spinner then stays until the new
  // item's car is built, and only the callback of the earlier item waits for it.
  void SetScrollItem(engine::Ref<Car3DScrollerItem> item, engine::Callback<> carLoaded);
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Graphic> image;
  engine::Ref<Car3DScrollerItem> scrollItem;
  engine::Callback<> onCarLoaded;
  float alpha = 0;  // opacity of the image
};
