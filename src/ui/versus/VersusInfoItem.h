#pragma once
#include "ui/versus/VersusPlayerInfo.h"

class OpponentLeaderboardData;

// The card of a driver in the versus hall. VersusPlayerInfo contains its parts; this class takes the data, including the avatar,
// from an opponent or the player.
class VersusInfoItem : public VersusPlayerInfo {
 public:
  void ShowOpponent(const OpponentLeaderboardData& opponent);
  void ShowPlayer(UserCarData& car);

 private:
  void OnAvatarLoaded(engine::Ref<engine::Texture> texture, bool isBuiltIn);
};
