#pragma once
#include "engine/core/Color.h"
#include "game/data/DData.h"

// The look of a mission's panel. fontColor is unused, since names have the same colour in all dialogues.
class DMissionPanel : public DData {
 public:
  std::string bannerBG, dialogueBG;  // images
  engine::Color fontColor{0, 0, 0, 0}, iconColor{0, 0, 0, 0};
};
