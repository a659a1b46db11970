#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"

// Settings of an endless takedown race, in which opponents keep coming and each takedown adds time. There are standard, special
// and boss targets, each with the same kinds of settings.
class DEndlessTakedown : public DData {
 public:
  float idealSessionLength = 0;  // s; from this time of the race on, a takedown adds only bonusTimeMin
  float bonusTimeMin = 0;        // least time that a takedown adds, in s
  int cashPerCombo = 0;          // multiplied by the number of takedowns in a row
  int pointsPerCombo = 0;        // multiplied by the number of takedowns in a row

  std::vector<std::string> standardOpponents;  // ids of opponents
  int maxStandardTargets = 0;                  // maximum number of targets at a time
  float bonusTimeStandardTarget = 0;           // time in s that a takedown adds at first; later ones add less
  float healthRepairStandardTarget = 0;        // points of health that the player regains
  std::vector<int> cashStandardTarget;         // cash for each takedown; the last value applies to all further ones
  float rampageMultiplierStandardTarget = 0;   // factor for filling the fury meter

  std::vector<std::string> specialOpponents;
  int maxSpecialTargets = 0;
  int specialTargetFrequency = 0;  // takedowns of standard targets until the next special one
  float bonusTimeSpecialTarget = 0;
  float healthRepairSpecialTarget = 0;
  float pointsMultiplierSpecialTarget = 0;  // unused
  std::vector<int> cashSpecialTargets;
  float rampageMultiplierSpecialTarget = 0;

  std::vector<std::string> bossOpponents;
  int maxBossTargets = 0;
  int bossTargetFrequency = 0;  // takedowns of other targets until the next boss
  float bonusTimeBossTarget = 0;
  float healthRepairBossTarget = 0;
  float pointsMultiplierBossTarget = 0;  // unused
  std::vector<int> cashBossTargets;
  float rampageMultiplierBossTarget = 0;
};
