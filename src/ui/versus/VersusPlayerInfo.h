#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class MarqueeText;
class UserCarData;

// A driver's card: flag, avatar, name, car and performance. The car's name doesn't scroll until StartMarqueeText.
class VersusPlayerInfo : public engine::RectPart {
 public:
  void SetInfo(const std::string& name, UserCarData& car, const std::string& countryCode);
  void SetOpponentInfo(const std::string& name, Row<::DCar> car, int pi, const std::string& countryCode);  // car: null if unknown
  void SetCountry(const std::string& countryCode);
  void SetAvatarTexture(engine::Ref<engine::Texture> texture);
  void StartMarqueeText();
  void SetVisible(bool to) { object->SetActive(to); }
  void SetOpacity(float to);  // 0 to 1
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> countryFlagImage;
  engine::Ref<engine::RawImage> avatarImage;
  engine::Ref<engine::TextLabel> nameText;
  engine::Ref<engine::TextLabel> valueText;
  engine::Ref<engine::TextLabel> tierLabel;
  engine::Ref<MarqueeText> carNameText;
};
