#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include "game/data/races/DRace.h"

// A value that is counted during a race, such as the time in the air: how it is shown, and what it is worth.
class DStatsTracking : public DCopy {
 public:
  std::string unit;    // "s", "m", or "x" for a number of events; "" for points
  std::string prefix;  // shown before the value, such as "+"

  // ---- the label that appears in the HUD while the value grows
  // The label appears once the value has grown by minDisplayValue without a break. With instantDisplay, it appears as soon as the
  // total has reached minDisplayValue.
  float minDisplayValue = 0;
  bool instantDisplay = false;
  float lifeTime = 0;  // how long the label stays, in s
  int decimalPlaces = 2;

  // ---- what the value is worth
  float boostRefillMultiplier = 0;  // points for the boost meter per unit: see BoostMeter
  float conversionToCash = 0;       // cash per unit
  float maxValue = 0;               // anything above isn't worth cash
  float GetCashConversion() const { return conversionToCash; }
  float ClampValue(float value) const { return std::min(maxValue, value); }

  // ---- the results of the race
  bool showInResults = true;
  bool CanShowInResults() const;              // always true in challenges and leaderboard events
  std::string GetStatCopy(float stat) const;  // "2.0s", "x5", "1.23 km"

  // Returns the value that decides the score in races of this mode; null if there is none.
  static Row<DStatsTracking> GetStatFromRaceMode(DRace::eRaceMode raceMode);

  // ---- not called by the game yet
  std::string GetStatCopy(int64_t score) const;  // text for a score from the server, which stores times in ms
};
