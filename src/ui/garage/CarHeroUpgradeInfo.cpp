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

// Returns the row with the car's bonus for other cars; null if it has none.
static Row<DUpgradeData> FindBonus(Row<DCar> car) {
  const Row<DUpgradeData> upgrades = DCar::TryGetCarUpgradeData(car->id);
  return upgrades && upgrades->HasGlobalBuff() ? upgrades : nullptr;
}

// Returns what the bonus improves, such as "power". The texts are in the order of the enumeration.
static std::string CategoryOf(const DUpgradeData& bonus) {
  return UICopy::Garage_Categories()->Item(int(bonus.globalBonusCategory));
}

// ---- in reveals and offers

void CarHeroUpgradeInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(carsLabel);
  FIELD(categoryLabel);
  FIELD(percentageLabel);
}

// Returns 12<sup>.5%</sup> for .125: the decimal, which is never left out, and the percent sign are written smaller.
static std::string PercentText(float fraction) {
  const std::string percent = StringHelpers::FormatValueCommas(fraction * 100, /*decimalPoints=*/1);
  const size_t decimalPoint = percent.find_first_of(".,");
  return percent.substr(0, decimalPoint) + "<sup>" + percent.substr(decimalPoint) + "%</sup>";
}

void CarHeroUpgradeInfo::Initialize(Row<DCar> car) {
  const Row<DUpgradeData> bonus = FindBonus(car);
  object->SetActive(bool(bonus));
  if (!bonus) return;
  carsLabel->SetText(bonus->HasGlobalBuffForAllCars()
          ? UICopy::Store_HeroOfferIncreasesAllCars()->copy()
          : UICopy::Store_HeroOfferIncreasesCars()->Vars(DCar::GetCategoryFilterCopy(bonus->globalBonusCars)));
  categoryLabel->SetText(CategoryOf(*bonus));
  percentageLabel->SetText(PercentText(bonus->globalBonusMax));
}

// ---- in the garage

void CarHeroInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_BuffDescriptionText);
}

void CarHeroInfo::Bind(Row<DCar> car) {
  const Row<DUpgradeData> bonus = car->IsHeroUnlocked() ? FindBonus(car) : nullptr;
  object->SetActive(bool(bonus));
  if (!bonus) return;
  m_BuffDescriptionText->SetText(bonus->HasGlobalBuffForAllCars()
          ? UICopy::Garage_Info_GlobalBuff_AllCars()->Vars(CategoryOf(*bonus))
          : UICopy::Garage_Info_GlobalBuff()->Vars(CategoryOf(*bonus), DCar::GetCategoryFilterCopy(bonus->globalBonusCars)));
}
