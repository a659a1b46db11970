#pragma once
#include "game/data/races/DRace.h"

// A value that is counted during a race: how it is shown, and the cash that it is worth.
class DStatsTracking : public DCopy {
 public:
  // The HUD shows the value once it has grown by minDisplayValue. Up to maxValue, each 1 is worth that much cash.
  float minDisplayValue = 0, maxValue = 0, conversionToCash = 0;
  float lifeTime = 0;               // s for which the HUD shows it
  float boostRefillMultiplier = 0;  // how much the value fills the boost meter
  std::string unit, prefix;
  int decimalPlaces = 2;
  bool showInResults = true, instantDisplay = false;

  bool CanShowInResults() const;  // always true in challenges and leaderboard events
  float GetCashConversion() const { return conversionToCash; }
  float ClampValue(float value) const { return std::min(maxValue, value); }
  std::string GetStatCopy(float stat) const;    // "2.0s", "x5", "1.23 km"
  std::string GetStatCopy(int64_t stat) const;  // times in ms
  // Returns the value that scores the mode; null for other modes.
  static Row<DStatsTracking> GetStatFromRaceMode(DRace::eRaceMode raceMode);
};
