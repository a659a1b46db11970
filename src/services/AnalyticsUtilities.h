#pragma once
#include <string>

namespace Analytics {

// What is sent along with every event of the analytics services.
class Utilities {
 public:
  static inline std::string ORIENTATION;               // "Portrait" or "Landscape"; set before an event is logged
  static inline int64_t TIME = 0;                      // ms that the event took
  static inline std::string GRACE_PERIOD;              // "TRUE": the race ended after its round
  static inline int TAKEDOWNS = 0, CHECKPOINTS = 0;    // of this race
  static void ClearRaceCounts() { TAKEDOWNS = CHECKPOINTS = 0; }
};

}  // namespace Analytics
