#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class UserCarData;

// A car's performance index as a plain number. PerformanceIndexInfo shows more, and counts up after an upgrade.
class CarPIBar : public engine::Component {
 public:
  void SetValue(Row<DCar> carData, int upgradeLevel = 0);  // the index that the car has at this level, from 0
  void SetValue(UserCarData& userCarData);
  void SetValue(int value, int max);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_ValueText;
  std::string m_TextFormat = "{0}/{1}";  // the index, and the car's maximum
  bool m_ShowMax = false;                // false: only the index, without m_TextFormat
};
