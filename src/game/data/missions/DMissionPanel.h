#pragma once
#include <string>
#include "engine/core/Color.h"
#include "game/data/DData.h"

// The look of a mission's panel.
class DMissionPanel : public DData {
 public:
  std::string bannerBG;                 // image behind the banner
  std::string dialogueBG;               // image behind the dialogue
  engine::Color fontColor{0, 0, 0, 0};  // unused, since names have the same colour in all dialogues
  engine::Color iconColor{0, 0, 0, 1};  // of the race mode's icon and name; black: the usual colour
};
