#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"

// Settings of an endless takedown race, in which opponents keep coming and each takedown adds time. There are standard, special
// and boss targets, each with the same kinds of settings.
class DEndlessTakedown : public DData {
 public:
  float idealSessionLength = 0;  // s until the time that a takedown adds has fallen to bonusTimeMin
  float bonusTimeMin = 0;        // s
  int cashPerCombo = 0;          // multiplied by the number of takedowns in a row
  int pointsPerCombo = 0;        // likewise

  std::vector<std::string> standardOpponents;  // ids of opponents
  int maxStandardTargets = 0;                  // at a time
  float bonusTimeStandardTarget = 0;           // s that a takedown adds at first
  float healthRepairStandardTarget = 0;        // points of health that the player regains
  std::vector<int> cashStandardTarget;         // by takedown; the last value applies to all further ones
  float rampageMultiplierStandardTarget = 0;   // factor for filling the fury meter

  std::vector<std::string> specialOpponents;
  int maxSpecialTargets = 0;
  int specialTargetFrequency = 0;  // takedowns of standard targets until the next special one
  float bonusTimeSpecialTarget = 0;
  float healthRepairSpecialTarget = 0;
  float pointsMultiplierSpecialTarget = 0;
  std::vector<int> cashSpecialTargets;
  float rampageMultiplierSpecialTarget = 0;

  std::vector<std::string> bossOpponents;
  int maxBossTargets = 0;
  int bossTargetFrequency = 0;  // takedowns of other targets until the next boss
  float bonusTimeBossTarget = 0;
  float healthRepairBossTarget = 0;
  float pointsMultiplierBossTarget = 0;
  std::vector<int> cashBossTargets;
  float rampageMultiplierBossTarget = 0;
};
