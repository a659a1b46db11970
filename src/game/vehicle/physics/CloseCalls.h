#pragma once
#include <functional>
#include "engine/core/Object.h"

namespace KovraEngine {

class CivilianCar;

// Notices when the player passes traffic closely without a scratch, and hands back whom. A pass counts a moment after it was seen,
// unless the two have touched by then; one second belongs to one pass. It gives boost, and the other's wake draws him along. Those that
// soon follow one another make a row, until he hits somebody, and each gives more than the last.
class CloseCalls {
 public:
  struct Times {
    float now, damage, civilianHit;  // s of the race: now, and when those happened last
  };
  struct Pass {
    engine::Ref<CivilianCar> whom;
    bool begins = false, counts = false;  // just now
    int inRow = 0;                        // of those that counted; 1: the first
    float boosts = 0;                     // times as much as the first of a row
  };
  bool CanCount(const Times& times) const;
  Pass Watch(const Times& times, const std::function<engine::Ref<CivilianCar>()>& findBeside);  // once a frame
  float DrawAlong(float time);  // m/s that the wakes of those whom he has passed add in so many s

 private:
  bool IsInRow(const Times& times) const;

  engine::Ref<CivilianCar> passed;
  float lastPass = -1, lastCounted = -1;  // s of the race
  int inRow = 0;
  float drawn = 0;  // m/s that they still have to give
  bool isPassing = false, hasCounted = false;
};

}  // namespace KovraEngine
