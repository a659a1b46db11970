#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"

class DCar;

namespace Analytics {

ENUM(DimensionIndexes, NONE, GAME_MODE = 8, RACE_MODE = 23)            // the numbers that the services know

// What is sent along with every event of the analytics services.
class Utilities {
 public:
  static inline std::string ORIENTATION;               // "Portrait" or "Landscape"; set before an event is logged
  static inline std::string AGE;                       // of a new player
  static inline int64_t TIME = 0;                      // ms that the event took
  static inline std::string GRACE_PERIOD;              // "TRUE": the race ended after its round
  static inline int TAKEDOWNS = 0, CHECKPOINTS = 0;    // of this race
  static inline int TRANSACTION_CASH = 0, TRANSACTION_GOLD = 0;        // change by what was just bought or won
  static inline std::string CAR_NAME, CAR_TIER, TYPE;  // the car it was for; or the type is a case's
  static inline std::string CASE_ORIGIN;

  static void UpdateTime(int64_t) { engine::NotBuilt("Analytics::Utilities::UpdateTime"); }             // of the server, s since 1970
  static std::string GetDimensionValue(DimensionIndexes) { return engine::NotBuilt("Analytics::Utilities::GetDimensionValue"); }
  static void SetOrientation();
  static void SetCar(const DCar& car);
  static void ClearRaceCounts() { TAKEDOWNS = CHECKPOINTS = 0; }
  static void ClearTransactionCounts() { TRANSACTION_CASH = TRANSACTION_GOLD = 0; }
};

}  // namespace Analytics
