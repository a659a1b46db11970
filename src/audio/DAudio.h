#pragma once
#include "data/DData.h"

// A sound, known to the game by its row, to the sound layer by its event.
class DAudio : public DData {
 public:
  std::string eventName;
};
