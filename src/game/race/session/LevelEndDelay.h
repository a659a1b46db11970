#pragma once
#include "engine/core/Declaration.h"

namespace KovraEngine {

// How long the end of a race is shown, in s. A level or the trigger that ends the race can override these times.
// Two delays run in parallel. The race continues for cinematicOutro and then victoryAnimation, before it slows to a stop. The
// results open after the server's answer and a further delay of endScreenWin or endScreenLose.
struct LevelEndDelay {
  bool isOverride = false;  // true if these times replace the default ones
  float cinematicOutro = 2.25f;
  float victoryAnimation = 2;  // left out if the player quits
  float endScreenLose = 1;     // delay of the end screen after a wreck that ended the race
  float endScreenWin = 3.5f;   // delay of the end screen after any other end, even a defeat
  void Declare(engine::Declaration& d) {
    FIELD(isOverride);
    FIELD(cinematicOutro);
    FIELD(victoryAnimation);
    FIELD(endScreenLose);
    FIELD(endScreenWin);
  }

  // ---- not called by the game yet
  bool IsOverride() const { return isOverride; }
  friend LevelEndDelay operator*(LevelEndDelay delay, float value) {
    return {delay.isOverride, delay.cinematicOutro * value, delay.victoryAnimation * value, delay.endScreenLose * value,
        delay.endScreenWin * value};
  }
};

}  // namespace KovraEngine
