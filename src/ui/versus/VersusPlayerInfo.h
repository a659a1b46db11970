#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class MarqueeText;
class UserCarData;

// The parts of a driver's card: flag, avatar, name, car and performance. VersusInfoItem fills them.
class VersusPlayerInfo : public engine::RectPart {
 public:
  void SetInfo(const std::string& name, UserCarData& car, const std::string& countryCode);  // shows the player's own name and car
  // car: null if unknown. performanceIndex: 0 if unknown.
  void SetOpponentInfo(const std::string& name, Row<DCar> car, int performanceIndex, const std::string& countryCode);
  void SetAvatarTexture(engine::Ref<engine::Texture> texture);
  void StartMarqueeText();  // scrolls the name of the car, if it is long
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetVisible(bool to) { object->SetActive(to); }
  void SetOpacity(float to);  // 0 to 1

 private:
  void SetCountry(const std::string& countryCode);

  engine::Ref<engine::Image> countryFlagImage;
  engine::Ref<engine::RawImage> avatarImage;
  engine::Ref<engine::TextLabel> nameText;
  engine::Ref<engine::TextLabel> valueText;  // the car's performance index
  engine::Ref<engine::TextLabel> tierLabel;  // the tier that follows from it
  engine::Ref<MarqueeText> carNameText;
};
