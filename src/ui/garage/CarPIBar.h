#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class UserCarData;

// A car's performance index as a plain number. PerformanceIndexInfo shows more, and counts up after an upgrade.
class CarPIBar : public engine::Component {
 public:
  void SetValue(Row<DCar> carData, int upgradeLevel = 0);  // the index that the car has at this level, from 0
  void SetValue(const UserCarData& userCarData);
  void Declare(engine::Declaration& d) override;

 private:
  void SetValue(int value, int max);  // max: the index at the car's last level
  engine::Ref<engine::TextLabel> m_ValueText;
  bool m_ShowMax = false;                // shows the maximum, too, in the format below
  std::string m_TextFormat = "{0}/{1}";  // value and maximum
};
