#pragma once
#include <string>
#include <vector>
#include "ui/garage/GarageGridItemView.h"

// The cards of the visible cars. Creates cards when there are too few, and keeps those of cars that are no longer visible.
class GarageGridItemViewPool {
 public:
  void SetUp(const std::string& itemTemplate, engine::Ref<engine::RectTransform> container) {
    this->itemTemplate = itemTemplate;
    this->container = container;
  }
  engine::Ref<GarageGridItemView> Acquire();           // returns a visible card without a car
  void Release(engine::Ref<GarageGridItemView> view);  // hides the card, and keeps it for later
  // Returns the card of this car; null if there is none.
  engine::Ref<GarageGridItemView> Find(const std::string& carId) const;
  const std::vector<engine::Ref<GarageGridItemView>>& InUse() const { return inUse; }

 private:
  std::string itemTemplate;
  engine::Ref<engine::RectTransform> container;
  std::vector<engine::Ref<GarageGridItemView>> free;
  std::vector<engine::Ref<GarageGridItemView>> inUse;
};
