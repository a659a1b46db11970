#pragma once
#include "engine/core/Declaration.h"

namespace KovraEngine {

// How long the end of a race is shown, in s. A level or the trigger that ends the race can override these times.
struct LevelEndDelay {
  bool isOverride = false;
  float cinematicOutro = 2.25f;
  float victoryAnimation = 2;
  float endScreenLose = 1;
  float endScreenWin = 3.5f;
  bool IsOverride() const { return isOverride; }
  friend LevelEndDelay operator*(LevelEndDelay delay, float value) {
    return {delay.isOverride, delay.cinematicOutro * value, delay.victoryAnimation * value, delay.endScreenLose * value,
        delay.endScreenWin * value};
  }
  void Declare(engine::Declaration& d) {
    FIELD(isOverride);
    FIELD(cinematicOutro);
    FIELD(victoryAnimation);
    FIELD(endScreenLose);
    FIELD(endScreenWin);
  }
};

}  // namespace KovraEngine
