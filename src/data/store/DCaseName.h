#pragma once
#include "data/DCopy.h"

// How a case is called and how it looks.
class DCaseName : public DCopy {
 public:
  std::string imageID, clipsName, logoMaterialName, embersColor;
};
