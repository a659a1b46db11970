#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class UserCarData;

// A car's performance index, as a number.
class CarPIBar : public engine::Component {
 public:
  void SetValue(Row<DCar> carData, int upgradeLevel = 0);
  void SetValue(UserCarData& userCarData);
  void SetValue(int value, int max);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_ValueText;
  std::string m_TextFormat = "{0}/{1}";  // the index, and the car's maximum
  bool m_ShowMax = false;
};

// A type or a rarity of cars: icon and name.
class CarTypePanel : public engine::Component {
 public:
  void SetCarType(eCarType carType);
  void SetTypeColor(engine::Color color);
  void SetCarRarity(eRarity carRarity, engine::Color color);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> carIcon;
  engine::Ref<engine::TextLabel> carLabel;
};
