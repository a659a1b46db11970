#pragma once
#include "game/data/DData.h"

// Which quality a known device starts with. Its id is the model as the device reports it.
class DDeviceQuality : public DData {
 public:
  std::string name;       // as it is sold
  std::string qualityID;  // a row of the quality sheet
};
