#pragma once
#include "engine/core/Colour.h"
#include "game/data/DData.h"

// How the panel of a mission looks. Unused: fontColor, since names have one colour wherever somebody speaks.
class DMissionPanel : public DData {
 public:
  std::string bannerBG, dialogueBG;  // images
  engine::Colour fontColor{0, 0, 0, 0}, iconColor{0, 0, 0, 0};
};
