#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"

// Settings of an endless takedown race, in which opponents keep coming and each takedown adds time.
class DEndlessTakedown : public DData {
 public:
  float idealSessionLength = 0;  // s; from this time of the race on, a takedown adds only bonusTimeMin
  float bonusTimeMin = 0;        // s; the least time that a takedown adds
  int cashPerCombo = 0;          // multiplied by the number of takedowns in a row
  int pointsPerCombo = 0;        // multiplied by the number of takedowns in a row

  // ---- standard targets
  std::vector<std::string> standardOpponents;  // ids of opponents
  int maxStandardTargets = 0;                  // maximum number of these targets at a time
  float bonusTimeStandardTarget = 0;           // s that a takedown adds at first; later takedowns add less
  float healthRepairStandardTarget = 0;        // points of health that a takedown gives back to the player's car
  std::vector<int> cashStandardTarget;  // cash for the first takedown, the second and so on; the last value applies to all others
  float rampageMultiplierStandardTarget = 0;  // factor for how much a takedown fills the fury meter

  // ---- special targets. Members without a comment mean the same as for standard targets.
  int specialTargetFrequency = 0;  // takedowns of standard targets until the next special one appears
  std::vector<std::string> specialOpponents;
  int maxSpecialTargets = 0;
  float bonusTimeSpecialTarget = 0;
  float healthRepairSpecialTarget = 0;
  std::vector<int> cashSpecialTargets;
  float rampageMultiplierSpecialTarget = 0;

  // ---- bosses
  int bossTargetFrequency = 0;  // takedowns of other targets until the next boss appears
  std::vector<std::string> bossOpponents;
  int maxBossTargets = 0;
  float bonusTimeBossTarget = 0;
  float healthRepairBossTarget = 0;
  std::vector<int> cashBossTargets;
  float rampageMultiplierBossTarget = 0;

  // ---- columns without effect: see TakedownOpponentData::PointsMultiplier
  float pointsMultiplierSpecialTarget = 0;
  float pointsMultiplierBossTarget = 0;
};
