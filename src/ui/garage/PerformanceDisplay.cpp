/*
 * Writes a car's performance index, and a type or rarity of cars, into labels and icons of the
 * template. Two of the SetValue overloads work out the index and its maximum from the car's
 * upgrade data, and pass them to the third, which writes the text. The values aren't stored, so a
 * change of car or level shows only after another call.
 */
#include "ui/garage/PerformanceDisplay.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/profile/UserCarData.h"

using namespace engine;

REGISTER(CarPIBar);
REGISTER(CarTypePanel);

void CarPIBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ValueText);
  FIELD(m_TextFormat);
  FIELD(m_ShowMax);
}

void CarPIBar::SetValue(Row<DCar> carData, int upgradeLevel) {
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(carData);
  SetValue(upgrades->CalculatePI(upgradeLevel), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
}

void CarPIBar::SetValue(UserCarData& userCarData) {
  const Row<DUpgradeData> upgrades = userCarData.UpgradeData();
  SetValue(userCarData.CurrentPerformanceIndex(), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
}

void CarPIBar::SetValue(int value, int max) {
  // With the default format, 120 and 300 give "120/300"; without m_ShowMax the text is "120" and
  // max is ignored.
  m_ValueText->SetText(m_ShowMax ? DCopy::GetVars(m_TextFormat, value, max) : std::to_string(value));
}

void CarTypePanel::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(carIcon);
  OPTIONAL(carLabel);
}

void CarTypePanel::SetCarType(eCarType carType) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarTypeIcon(carType));
  if (carLabel) carLabel->SetText(DCar::GetCarTypeCopy(carType)->copy());
}

void CarTypePanel::SetTypeColor(Color color) {
  if (carIcon) carIcon->SetColor(color);
  if (carLabel) carLabel->SetColor(color);
}

// Uses the same icon and label as SetCarType, so the later call wins. The colour applies to the
// label alone; the icon keeps the one it has.
void CarTypePanel::SetCarRarity(eRarity carRarity, Color color) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(carRarity));
  if (!carLabel) return;
  carLabel->SetText(DRewardable::GetNameOfRarity(carRarity));
  carLabel->SetColor(color);
}
