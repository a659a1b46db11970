/*
 * Fills the icon and the label from the lookups of DCar and DRewardable, for either a type or a
 * rarity.
 */
#include "ui/garage/CarTypePanel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(CarTypePanel);

void CarTypePanel::Declare(Declaration& d) {
  Component::Declare(d);
  // Only the icon may be missing: the methods check carIcon for null but use carLabel unchecked.
  OPTIONAL(carIcon);
  FIELD(carLabel);
}

void CarTypePanel::SetCarType(eCarType carType) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarTypeIcon(carType));
  carLabel->SetText(DCar::GetCarTypeCopy(carType)->copy());
}

void CarTypePanel::SetTypeColor(Color color) {
  if (carIcon) carIcon->SetColor(color);
  carLabel->SetColor(color);
}

void CarTypePanel::SetCarRarity(eRarity carRarity, Color nameColor) {
  if (carIcon) carIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(carRarity));
  carLabel->SetText(DRewardable::GetNameOfRarity(carRarity));
  carLabel->SetColor(nameColor);
}
