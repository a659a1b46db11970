#pragma once
#include <functional>
#include "engine/core/Object.h"

namespace KovraEngine {

class CivilianCar;

// Notices when the player passes traffic closely without a scratch, and hands back whom. A pass counts a moment after it was seen,
// unless the two have touched by then; one second belongs to one pass. Those that soon follow one another make a row, until he hits
// somebody.
class CloseCalls {
 public:
  struct Times {
    float now, damage, civilianHit;  // s of the race: now, and when those happened last
  };
  struct Pass {
    engine::Ref<CivilianCar> whom;
    bool begins = false, counts = false;  // just now
    int inRow = 0;                        // of those that counted; 1: the first
  };
  bool CanCount(const Times& times) const;
  Pass Watch(const Times& times, const std::function<engine::Ref<CivilianCar>()>& findBeside);  // once a frame

 private:
  bool IsInRow(const Times& times) const;

  engine::Ref<CivilianCar> passed;
  float lastPass = -1, lastCounted = -1;  // s of the race
  int inRow = 0;
  bool isPassing = false, hasCounted = false;
};

}  // namespace KovraEngine
