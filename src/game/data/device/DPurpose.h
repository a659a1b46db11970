#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "game/data/DData.h"

// Switches one feature of vehicles on or off, for each purpose that a vehicle is built for.
class DPurpose : public DData {
 public:
  ENUM_IN_CLASS(ePurpose, ui, player, opponent, ghost, traffic)  // ui: cars in the garage and in menus

  std::vector<bool> properties;  // by ePurpose

  bool GetProperty(ePurpose purpose) const { return size_t(purpose) < properties.size() && properties[size_t(purpose)]; }
};
