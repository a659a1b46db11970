#include "ui/garage/CarHeroUpgradeInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/Store.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(CarHeroUpgradeInfo);
REGISTER(CarHeroInfo);

void CarHeroUpgradeInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(carsLabel);
  FIELD(categoryLabel);
  FIELD(percentageLabel);
}

// Returns the row with the car's bonus for other cars; null if it has none.
static Row<DUpgradeData> FindBonus(Row<DCar> car) {
  const Row<DUpgradeData> upgrades = DCar::TryGetCarUpgradeData(car->id);
  return upgrades && upgrades->HasGlobalBuff() ? upgrades : nullptr;
}

void CarHeroUpgradeInfo::Initialize(Row<DCar> car) {
  const Row<DUpgradeData> upgrades = FindBonus(car);
  object->SetActive(bool(upgrades));
  if (!upgrades) return;
  carsLabel->SetText(upgrades->HasGlobalBuffForAllCars()
          ? UICopy::Store_HeroOfferIncreasesAllCars()->copy()
          : UICopy::Store_HeroOfferIncreasesCars()->Vars(DCar::GetCategoryFilterCopy(upgrades->globalBonusCars)));
  categoryLabel->SetText(UICopy::Garage_Categories()->Item(int(upgrades->globalBonusCategory)));  // texts are in the enum's order

  // The text always has one decimal, which is written smaller, as is the percent sign: 12<sup>.5%</sup>
  const std::string percent = StringHelpers::FormatValueCommas(upgrades->globalBonusMax * 100, 1);
  const size_t decimalPoint = percent.find_first_of(".,");
  percentageLabel->SetText(percent.substr(0, decimalPoint) + "<sup>" + percent.substr(decimalPoint) + "%</sup>");
}

void CarHeroInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_BuffDescriptionText);
}

void CarHeroInfo::Bind(Row<DCar> car) {
  const Row<DUpgradeData> upgrades = car->IsHeroUnlocked() ? FindBonus(car) : nullptr;
  object->SetActive(bool(upgrades));
  if (!upgrades) return;
  const std::string category = UICopy::Garage_Categories()->Item(int(upgrades->globalBonusCategory));
  m_BuffDescriptionText->SetText(upgrades->HasGlobalBuffForAllCars()
          ? UICopy::Garage_Info_GlobalBuff_AllCars()->Vars(category)
          : UICopy::Garage_Info_GlobalBuff()->Vars(category, DCar::GetCategoryFilterCopy(upgrades->globalBonusCars)));
}
