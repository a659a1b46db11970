#pragma once
#include "engine/core/Routine.h"

// Waits that the player can skip: after a touch or a key, all further waits of an animated sequence end at once.
class Haste {
 public:
  engine::Routine Wait(float seconds);  // of real time
  void Calm() { isHurried = false; }    // lets further waits take their time again

 private:
  bool isHurried = false;
};
