#pragma once
#include "data/DData.h"
#include "engine/core/NotBuilt.h"

// A sound, known to the game by its row, to the sound layer by its event.
class DAudio : public DData {
 public:
  std::string eventName;
  void Play() const { engine::NotBuilt("DAudio::Play"); }              // on no object
};
