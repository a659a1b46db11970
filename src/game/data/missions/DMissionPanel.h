#pragma once
#include <string>
#include "engine/core/Color.h"
#include "game/data/DData.h"

// The look of a mission in the list of missions, and in the popup in which its character speaks.
class DMissionPanel : public DData {
 public:
  std::string bannerBG;                 // background image in the list
  std::string dialogueBG;               // background image of the popup
  engine::Color iconColor{0, 0, 0, 1};  // of the race mode's icon and name in the popup; black: the usual colour
  engine::Color fontColor{0, 0, 0, 0};  // unused, since names have the same colour in all popups
};
