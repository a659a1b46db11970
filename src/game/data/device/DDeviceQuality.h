#pragma once
#include <string>
#include "game/data/DData.h"

// The initial graphics quality for a known device. The id is the model that the device reports.
class DDeviceQuality : public DData {
 public:
  std::string name;       // product name
  std::string qualityID;  // a row of the quality sheet
};
