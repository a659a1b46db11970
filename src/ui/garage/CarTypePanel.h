#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

// A type or a rarity of cars: icon and name.
class CarTypePanel : public engine::Component {
 public:
  void SetCarType(eCarType carType);
  void SetTypeColor(engine::Color color);                     // colours icon and name
  void SetCarRarity(eRarity carRarity, engine::Color color);  // color: of the name; the icon keeps its own
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> carIcon;
  engine::Ref<engine::TextLabel> carLabel;
};
