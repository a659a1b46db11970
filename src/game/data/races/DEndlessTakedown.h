#pragma once
#include "game/data/DData.h"

// Settings of an endless takedown race, in which opponents keep coming and each takedown adds time: standard, special and boss
// targets.
class DEndlessTakedown : public DData {
 public:
  // In s. The time that a takedown adds falls to bonusTimeMin until the race has lasted for idealSessionLength.
  float idealSessionLength = 0, bonusTimeMin = 0;
  int cashPerCombo = 0, pointsPerCombo = 0;  // multiplied by the number of takedowns in a row

  std::vector<std::string> standardOpponents;  // ids of opponents
  int maxStandardTargets = 0;                  // at a time
  float bonusTimeStandardTarget = 0;           // s
  float healthRepairStandardTarget = 0;        // points of health that the player regains
  std::vector<int> cashStandardTarget;         // by takedown; the last value applies to all further ones
  float rampageMultiplierStandardTarget = 0;   // factor for filling the fury meter

  std::vector<std::string> specialOpponents;
  int maxSpecialTargets = 0, specialTargetFrequency = 0;  // frequency: standard takedowns until the next one
  float bonusTimeSpecialTarget = 0, healthRepairSpecialTarget = 0, pointsMultiplierSpecialTarget = 0;
  std::vector<int> cashSpecialTargets;
  float rampageMultiplierSpecialTarget = 0;

  std::vector<std::string> bossOpponents;
  int maxBossTargets = 0, bossTargetFrequency = 0;
  float bonusTimeBossTarget = 0, pointsMultiplierBossTarget = 0, healthRepairBossTarget = 0;
  std::vector<int> cashBossTargets;
  float rampageMultiplierBossTarget = 0;
};
