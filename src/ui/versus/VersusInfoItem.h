#pragma once
#include "ui/versus/VersusPlayerInfo.h"

class OpponentLeaderboardData;

// The card of a driver in a versus race.
class VersusInfoItem : public VersusPlayerInfo {
 public:
  void ShowOpponent(const OpponentLeaderboardData& opponent);
  void ShowPlayer(UserCarData& car);
};
