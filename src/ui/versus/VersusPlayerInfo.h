#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class MarqueeText;
class UserCarData;

// The card of a driver: flag, avatar, name, car and performance index. VersusInfoItem fills it.
class VersusPlayerInfo : public engine::RectPart {
 public:
  // These two functions fill the card, except for the avatar. countryCode: two letters; "" if unknown.
  void SetInfo(const std::string& name, UserCarData& car, const std::string& countryCode);  // car: one that the player owns
  // car: null if unknown. performanceIndex: 0 if unknown.
  void SetOpponentInfo(const std::string& name, Row<DCar> car, int performanceIndex, const std::string& countryCode);
  void SetAvatarTexture(engine::Ref<engine::Texture> texture);  // null hides the avatar
  void StartMarqueeText();  // scrolls the name of the car if it is too long for its line, until the card is filled again
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetVisible(bool to) { object->SetActive(to); }
  void SetOpacity(float to);  // 0 to 1

 private:
  void SetCountry(const std::string& countryCode);

  engine::Ref<engine::Image> countryFlagImage;
  engine::Ref<engine::RawImage> avatarImage;
  engine::Ref<engine::TextLabel> nameText;
  engine::Ref<MarqueeText> carNameText;
  engine::Ref<engine::TextLabel> valueText;  // the car's performance index
  engine::Ref<engine::TextLabel> tierLabel;  // the tier to which this index belongs
};
