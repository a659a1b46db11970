#pragma once
#include "engine/core/Routine.h"

// Waits that the player can skip: after a touch or a key, all further waits of an animated sequence end at once.
class SkippableWaits {
 public:
  engine::Routine Wait(float seconds);  // seconds: real time, not game time
  void Reset() { isSkipped = false; }   // lets the next waits take their full time again

 private:
  bool isSkipped = false;
};
