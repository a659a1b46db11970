#include "ui/garage/CarTypePanel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(CarTypePanel);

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

void CarTypePanel::SetCarRarity(eRarity carRarity, Color color) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(carRarity));
  if (!carLabel) return;
  carLabel->SetText(DRewardable::GetNameOfRarity(carRarity));
  carLabel->SetColor(color);
}
