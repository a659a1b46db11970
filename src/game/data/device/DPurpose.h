#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "game/data/DData.h"

// Says for which vehicles a graphics feature, such as smoke, is switched on: the player's car, opponents and so on. The settings of
// a graphics quality (DQuality) refer to such a row for each of their features.
class DPurpose : public DData {
 public:
  // What a vehicle is built for. ui: cars in the garage and in menus.
  ENUM_IN_CLASS(ePurpose, ui, player, opponent, ghost, traffic)

  std::vector<bool> properties;  // by ePurpose; a missing one counts as false

  bool GetProperty(ePurpose purpose) const { return size_t(purpose) < properties.size() && properties[size_t(purpose)]; }
};
