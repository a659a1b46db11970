#pragma once
#include <string>
#include <vector>
#include "ui/garage/GarageGridItemView.h"

// The cards of GarageGridList. Only visible cars have one: cards that scroll out of view are kept, and reused for other cars.
class GarageGridItemViewPool {
 public:
  void SetContainer(engine::Ref<engine::RectTransform> to) { container = to; }  // the parent of all cards; has to be set first
  engine::Ref<GarageGridItemView> Acquire();                                    // returns a visible card without a car
  void Release(engine::Ref<GarageGridItemView> view);  // hides the card, and keeps it for later; no-op for null

  const std::vector<engine::Ref<GarageGridItemView>>& InUse() const { return inUse; }
  engine::Ref<GarageGridItemView> Find(const std::string& carId) const;  // null if the car has no card

 private:
  engine::Ref<engine::RectTransform> container;
  std::vector<engine::Ref<GarageGridItemView>> free;
  std::vector<engine::Ref<GarageGridItemView>> inUse;
};
