#pragma once
#include "engine/interface/Graphics.h"

class MarqueeText;
class OpponentLeaderboardData;
class UserCarData;

// Who drives in a versus race: flag, face, name, car and how strong it is.
class VersusInfoItem : public engine::RectPart {
 public:
  void ShowOpponent(const OpponentLeaderboardData& opponent);
  void ShowPlayer(UserCarData& car);
  void Declare(engine::Declaration& d) override;

 private:
  void SetFlag(const std::string& country);
  void SetPerformance(int index);
  void SetAvatar(engine::Ref<engine::Texture> texture);
  engine::Ref<engine::Image> countryFlagImage;
  engine::Ref<engine::RawImage> avatarImage;
  engine::Ref<engine::TextLabel> nameText, valueText, tierLabel;
  engine::Ref<MarqueeText> carNameText;
};
