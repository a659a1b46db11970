#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

// Shows a type or a rarity of cars as an icon and a name, for example where a race permits only such cars.
class CarTypePanel : public engine::Component {
 public:
  void SetCarType(eCarType carType);
  void SetTypeColor(engine::Color color);                         // colours icon and name
  void SetCarRarity(eRarity carRarity, engine::Color nameColor);  // the icon of a rarity has colours of its own

  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> carIcon;  // null in templates that only have room for the name
  engine::Ref<engine::TextLabel> carLabel;
};
