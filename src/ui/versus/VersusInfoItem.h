#pragma once
#include "ui/versus/VersusPlayerInfo.h"

class OpponentLeaderboardData;

// A driver's card that is filled from an opponent's or the player's data, including the avatar.
class VersusInfoItem : public VersusPlayerInfo {
 public:
  void ShowOpponent(const OpponentLeaderboardData& opponent);
  void ShowPlayer(UserCarData& car);
};
