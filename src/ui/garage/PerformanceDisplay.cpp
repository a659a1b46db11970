#include "ui/garage/PerformanceDisplay.h"
#include "data/DCopy.h"
#include "data/cars/DUpgradeData.h"
#include "data/sheets/ui/Copy.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "profile/UserCarData.h"

using namespace engine;

REGISTER(CarPIBar);
REGISTER(StatBar);
REGISTER(CarTypePanel);

void CarPIBar::Declare(Declaration& d) { Component::Declare(d); FIELD(m_ValueText); FIELD(m_TextFormat); FIELD(m_ShowMax); }

void CarPIBar::SetValue(Row<DCar> carData, int upgradeLevel) {
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(carData);
  SetValue(upgrades->CalculatePI(upgradeLevel), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
}
void CarPIBar::SetValue(UserCarData& userCarData) {
  const Row<DUpgradeData> upgrades = userCarData.UpgradeData();
  SetValue(userCarData.CurrentPerformanceIndex(), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
}
void CarPIBar::SetValue(int value, int max) { m_ValueText->SetText(m_ShowMax ? DCopy::GetVars(m_TextFormat, value, max) : std::to_string(value)); }

void StatBar::Declare(Declaration& d) { Component::Declare(d); FIELD(labelName); FIELD(labelStatIncrease); FIELD(bar); }

void StatBar::Init(Row<DCar> carData, UserCarData* own, eUpgradeInfoType type) {
  labelName->SetText(Data_UI::Copy().Garage_Categories()->Item(int(type)));
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(carData);
  const int level = own ? own->GetUpgradeLevel() : 0;
  auto at = [&](int of) { return own ? upgrades->GetUpgradeWithGlobalBonus(type, carData->carType, of) : upgrades->GetUpgradeStat(type, of); };
  const float now = at(level), gain = own && !upgrades->IsMaxLevel(level) ? at(level + 1) - now : 0;
  bar->SetValue(now, gain);
  const float whole = at(upgrades->maxUpgradeLevel) - at(0);
  const int share = whole > 0 ? int(std::lround(gain / whole * 1000)) : 0;             // thousandths of all that upgrades can add
  labelStatIncrease->SetText(share > 0 ? "+" + std::to_string(share / 10) + "." + std::to_string(share % 10) + "%" : "");
}

void CarTypePanel::Declare(Declaration& d) { Component::Declare(d); OPTIONAL(carIcon); OPTIONAL(carLabel); }

void CarTypePanel::SetCarType(eCarType carType) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarTypeIcon(carType));
  if (carLabel) carLabel->SetText(DCar::GetCarTypeCopy(carType)->copy());
}
void CarTypePanel::SetTypeColor(Colour colour) {
  if (carIcon) carIcon->SetColor(colour);
  if (carLabel) carLabel->SetColor(colour);
}
void CarTypePanel::SetCarRarity(eRarity carRarity, Colour colour) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(carRarity));
  if (!carLabel) return;
  carLabel->SetText(DRewardable::GetNameOfRarity(carRarity));
  carLabel->SetColor(colour);
}
