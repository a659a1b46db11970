/*
 * Shows a car's name, logo, rarity, type and tier, with a tooltip for the tier. Bind stores the
 * car and refreshes each part from the stored members. A null userCarData stands for a car that
 * the player doesn't own; the level passed to Bind counts only then. For the first car, Bind
 * leaves the logo's fade to TransitionIn; later calls start it themselves if the logo changes.
 */
#include "ui/garage/CarHeader.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/Tooltip.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(CarHeader);

void CarHeader::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(m_ManufacturerText);
  FIELD(m_ModelText);
  FIELD(m_RarityText);
  FIELD(m_TypeText);
  FIELD(m_ManufacturerLogo);
  FIELD(m_RarityBadge);
  FIELD(m_TypeIcon);
  FIELD(m_TierInfo);
  FIELD(m_TierInfoButton);
}

void CarHeader::Bind(Row<DCar> carData, Shared<UserCarData> userCarData, int level) {
  // Has to be read before mCarData is overwritten. carData must not be null, since the update
  // methods use it without a check.
  const bool isFirstCar = !mCarData;
  mCarData = carData;
  mUserCarData = std::move(userCarData);
  mLevel = level;
  UpdateRarityAndTypeBadges();
  UpdateNamePlateText();
  UpdateTierPlate();
  UpdateLogo(isFirstCar);
}

void CarHeader::UpdateRarityAndTypeBadges() {
  m_RarityBadge->SetSprite(mCarData->GetCarCardRarityBadgeImage());
  m_RarityText->SetText(mCarData->GetRarityName());
  m_RarityText->SetColor(mCarData->GetRarityColor());
  m_TypeIcon->SetSprite(mCarData->GetCarTypeIcon());
  m_TypeText->SetText(mCarData->GetCarTypeCopy()->copy());
}

void CarHeader::UpdateNamePlateText() {
  m_ManufacturerText->SetText(mCarData->GetNameOfManufacturer());
  DCar::SetTextFieldToCarDisplayName(m_ModelText, mCarData);
}

void CarHeader::UpdateTierPlate() {
  // The player's own data brings its own level. Without it, the plate is filled from the car and
  // mLevel, and then marked as unowned.
  if (mUserCarData) {
    m_TierInfo->UpdateDisplay(*mUserCarData, {});
  } else {
    m_TierInfo->UpdateDisplay(mCarData, mLevel, {});
    m_TierInfo->SetUnownedStatus();
  }
  UpdateTierTooltip();
}

void CarHeader::UpdateLogo(bool isFirstCar) {
  const std::string logo = mCarData->GetManufacturerIcon();
  // Compared before SetSprite, since the two would be equal afterwards. Two cars with the same
  // logo in a row thus cause no fade.
  const bool logoChanges = m_ManufacturerLogo->Sprite() != logo;
  m_ManufacturerLogo->SetSprite(logo);
  if (logoChanges && !isFirstCar) FadeInLogo(/*delay=*/0);  // the first logo fades in later, in TransitionIn
}

void CarHeader::FadeInLogo(float delay) {
  // An older fade would otherwise keep raising the alpha while the new one waits for its delay.
  Tween::KillAll(m_ManufacturerLogo);
  m_ManufacturerLogo->SetAlpha(0);
  Tween::Fade(m_ManufacturerLogo, 1, LogoFadeInDuration)->SetDelay(delay)->SetUnscaled();
}

// ---- the tooltip

static std::string GetCategoryTooltipDescription(eCarType type) {
  switch (type) {
    case eCarType::Classic: return UICopy::Garage_Tier_Classic_Description()->copy();
    case eCarType::Muscle: return UICopy::Garage_Tier_Muscle_Description()->copy();
    case eCarType::Street: return UICopy::Garage_Tier_Street_Description()->copy();
    case eCarType::Sport: return UICopy::Garage_Tier_Sport_Description()->copy();
    case eCarType::Super: return UICopy::Garage_Tier_Super_Description()->copy();
    case eCarType::Hyper: return UICopy::Garage_Tier_Hyper_Description()->copy();
    // Other types leave the description in the tooltip empty.
    default: return "";
  }
}

void CarHeader::UpdateTierTooltip() {
  // Follows the same choice as UpdateTierPlate, so that plate and tooltip agree. CalculatePI gets
  // the level as stored: level 2 with a maximum of 5 is calculated as 2, but shown as 3 of 6.
  const int level = mUserCarData ? mUserCarData->GetUpgradeLevel() : mLevel;
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(mCarData);
  // Levels count from 0, but are shown from 1.
  m_TierInfoButton->SetTooltipText(
      UICopy::Tooltip_Tier_Info()->Vars(upgrades->CalculatePI(level), level + 1, upgrades->maxUpgradeLevel + 1,
          DCar::GetCategoryFilterCopy(mCarData->carType), GetCategoryTooltipDescription(mCarData->carType)));
}

// ---- animations. The texts passed to Play name states of assets/animators/carHeader.json.

Ref<Animator> CarHeader::Animator() const { return object->Get<engine::Animator>(); }

void CarHeader::TransitionIn() {
  Animator()->Play("Base.Reveal");
  // Hides the logo at once and fades it in after the delay, while the reveal is already playing.
  FadeInLogo(/*delay=*/1);
}

void CarHeader::PlayLevelUpAnimation() { Animator()->Play("Base.LevelUp"); }
void CarHeader::StopLevelUpAnimation() { Animator()->Play("Base.Idle"); }

// ---- not called by the game yet

void CarHeader::PlayLevelPlateReveal() { Animator()->Play("LevelPlate.Reveal"); }
