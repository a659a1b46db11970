/*
 * Writes a car's performance index into a label. Both public overloads work out the current index
 * and the one at the last upgrade level, and the private overload turns the two into text.
 */
#include "ui/garage/CarPIBar.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/profile/UserCarData.h"

using namespace engine;

REGISTER(CarPIBar);

void CarPIBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ValueText);
  FIELD(m_ShowMax);
  FIELD(m_TextFormat);
}

void CarPIBar::SetValue(Row<DCar> carData, int upgradeLevel) {
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(carData);
  SetValue(upgrades->CalculatePI(upgradeLevel), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
}

void CarPIBar::SetValue(const UserCarData& userCarData) {
  const Row<DUpgradeData> upgrades = userCarData.UpgradeData();
  SetValue(userCarData.CurrentPerformanceIndex(), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
}

void CarPIBar::SetValue(int value, int max) {
  // An index of 512 with a maximum of 640 reads "512/640" in the default format, and "512" without
  // m_ShowMax.
  m_ValueText->SetText(m_ShowMax ? DCopy::GetVars(m_TextFormat, value, max) : std::to_string(value));
}
