#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include "game/data/races/DRace.h"

// A value that is counted during a race: how it is shown, and the cash that it is worth.
class DStatsTracking : public DCopy {
 public:
  float minDisplayValue = 0;        // the HUD shows the value once it has grown by this without a break
  float maxValue = 0;               // anything above isn't worth cash
  float conversionToCash = 0;       // cash per unit of the value
  float lifeTime = 0;               // how long the HUD shows the value, in s
  float boostRefillMultiplier = 0;  // how much the value fills the boost meter
  std::string unit;                 // such as "s"
  std::string prefix;               // shown before the value
  int decimalPlaces = 2;
  bool showInResults = true;
  bool instantDisplay = false;  // the HUD shows it as soon as the total is minDisplayValue, however slowly it grows

  bool CanShowInResults() const;  // always true in challenges and leaderboard events
  float GetCashConversion() const { return conversionToCash; }
  float ClampValue(float value) const { return std::min(maxValue, value); }
  std::string GetStatCopy(float stat) const;  // "2.0s", "x5", "1.23 km"
  // Returns the value that scores the mode; null for other modes.
  static Row<DStatsTracking> GetStatFromRaceMode(DRace::eRaceMode raceMode);

  // ---- not called by the game yet
  std::string GetStatCopy(int64_t score) const;  // text for a score as the server stores it, with times in ms
};
