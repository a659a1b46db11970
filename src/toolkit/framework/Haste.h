#pragma once
#include "engine/core/Routine.h"

// For shows that a touch or a key hurries on: from then on none of their waits takes time.
class Haste {
 public:
  engine::Routine Wait(float seconds);  // of real time
  void Calm() { isHurried = false; }    // for what follows

 private:
  bool isHurried = false;
};
