#include "ui/garage/GarageGridItemView.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/UIColors.h"
#include "ui/garage/CarEventInfo.h"

using namespace engine;

REGISTER(GarageGridItemOwnedCarInfo);
REGISTER(GarageGridItemView);

// ---- level and damage

void GarageGridItemOwnedCarInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_LevelLabel);
  FIELD(m_LevelBar);
  FIELD(m_DamageBar);
  FIELD(m_LevelMaxBar);
}

void GarageGridItemOwnedCarInfo::UpdateLevelInfo() {
  UserCarData& car = *Data();
  const bool isMaxLevel = car.IsMaxUpgradeLevel();
  m_LevelLabel->SetText(UICopy::Garage_LevelX_Small()->Vars(car.GetUpgradeLevel() + 1));
  m_LevelLabel->SetColor(isMaxLevel ? UIColors::HUD_Yellow : UIColors::Font_White);
  m_LevelMaxBar->SetActive(isMaxLevel);
  m_LevelBar->object->SetActive(!isMaxLevel);
  if (isMaxLevel) return;
  m_LevelBar->Setup(float(car.GetNumberOfCardsToUpgrade()));
  m_LevelBar->SetProgress(float(car.GetNumberOfCards()));
}

static Color DamageColor(DamageState state) {
  switch (state) {
    case DamageState::Totalled: return UIColors::Font_Red;
    case DamageState::Warning: return UIColors::HUD_Orange;
    default: return UIColors::UI_Selected;
  }
}

void GarageGridItemOwnedCarInfo::UpdateDamageInfo() {
  const float damage = Data()->Damage();
  m_DamageBar->object->SetActive(damage > 0);
  m_DamageBar->Setup(/*maxValue=*/1, /*minValue=*/0, /*labelIsInt=*/false);
  m_DamageBar->SetProgress(1 - damage);
  m_DamageBar->BarFillImage()->SetColor(DamageColor(Data()->DamageState()));
}

// ---- card

void GarageGridItemView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_BackgroundImage);
  FIELD(m_StateFrame);
  FIELD(m_RarityBadgeImage);
  FIELD(m_CarTypeImage);
  FIELD(m_ThumbnailImage);
  FIELD(m_CarNameText);
  FIELD(m_CarManufacturerText);
  FIELD(m_StateText);
  FIELD(m_HeroBadge);
  FIELD(m_RecommendedBadge);
  FIELD(m_OnLoanBadge);
  FIELD(m_UpgradeIcon);
  FIELD(m_RepairIcon);
  FIELD(m_LockIcon);
  FIELD(m_PIBar);
  FIELD(m_OwnedCarInfo);
}

void GarageGridItemView::AtCreation() { object->Get<KovraButton>()->onClick.Add<&GarageGridItemView::OnClicked>(this); }

GarageGridItemView::Ownership GarageGridItemView::OwnershipOf(const GarageGridItemModel& model) const {
  const bool isLentByEvent = mUserCarData && mUserCarData->IsSpecialCar();
  const bool isLentByRace = model.AllowRace.value_or(false);  // only cars that a race lends have this override
  if (isLentByEvent || isLentByRace) return Ownership::Lent;
  if (mUserCarData) return Ownership::Owned;
  return mCarData->HasUserLevelUnlockBeenMet() ? Ownership::None : Ownership::Locked;
}

void GarageGridItemView::OnBinding(Shared<GarageGridItemModel> model) {
  mCarData = model->CarData;
  mUserCarData = Storage::User().GarageData().GetTypeOfCarFromGarage(mCarData, LoanedCars::Include);
  ownership = OwnershipOf(*model);
  ShowAsRecommended(false);
  RefreshView();
}

void GarageGridItemView::OnUnbinding(Shared<GarageGridItemModel>) {
  m_OwnedCarInfo->Unbind();
  m_OnLoanBadge->Unbind();
  m_ThumbnailImage->SetTexture(nullptr);
  CarThumbs::FlagCarThumbToUnload(mCarData);
}

void GarageGridItemView::RefreshView() {
  if (!Data()) return;
  m_OwnedCarInfo->object->SetActive(bool(mUserCarData));
  const bool isBound = mUserCarData && m_OwnedCarInfo->Data() == mUserCarData;
  if (isBound) m_OwnedCarInfo->UpdateView();  // binding the same car again would change nothing
  else m_OwnedCarInfo->Bind(mUserCarData);
  UpdateInfoView();
  UpdateState();
  ReloadThumbnail();
}

void GarageGridItemView::UpdateInfoView() {
  DCar::SetTextFieldToCarDisplayName(m_CarNameText, mCarData);
  m_CarManufacturerText->SetText(mCarData->GetNameOfManufacturer());
  m_RarityBadgeImage->SetSprite(mCarData->GetCarCardRarityBadgeImage());
  m_CarTypeImage->SetSprite(mCarData->GetCarTypeIcon());
  m_HeroBadge->SetActive(mCarData->IsHeroUnlocked());
  m_OnLoanBadge->object->SetActive(IsLoaned());
  m_OnLoanBadge->Bind(IsLoaned() ? mCarData : nullptr);
  m_LockIcon->SetActive(IsLocked());

  if (mUserCarData) m_PIBar->SetValue(*mUserCarData);
  else m_PIBar->SetValue(mCarData);
  const bool isShownInHeading = IsLocked() && !mCarData->IsHeroUnlocked();  // the heading above its group names the level required
  m_StateText->SetText(IsInGarage() || isShownInHeading ? "" : mCarData->HowToUnlock());

  const float brightness = IsLocked() ? .5f : 1;
  const Color shade(brightness, brightness, brightness);
  m_CarNameText->SetMultiplier(shade);
  m_CarManufacturerText->SetMultiplier(shade);
  m_ThumbnailImage->SetShader(IsLocked() ? "Interface/Grey" : "");
}

// Shows the most important state of the car by an icon and the colour of the frame.
void GarageGridItemView::UpdateState() {
  const bool isBroken = mUserCarData && !mUserCarData->IsCarDrivable();
  const bool canUpgrade = !isBroken && CanUpgradeCar();
  const bool isMaxLevel = IsOwned() && mUserCarData->IsMaxUpgradeLevel();
  m_RepairIcon->SetActive(isBroken);
  m_UpgradeIcon->SetActive(canUpgrade);
  Color frameColor{1, 1, 1, .1f};
  if (isBroken) frameColor = UIColors::Font_Red;
  else if (canUpgrade) frameColor = UIColors::UI_Selected;
  else if (IsLoaned()) frameColor = UIColors::News_Blue;
  else if (isMaxLevel) frameColor = UIColors::HUD_Yellow;
  m_StateFrame->SetColor(frameColor);
}

bool GarageGridItemView::CanUpgradeCar() const { return mUserCarData && mUserCarData->CanCarBeUpgraded(); }

// ---- picture

void GarageGridItemView::ReloadThumbnail() {
  const Shared<KovraEngine::Vehicles::VehicleDescriptor> customDescriptor = Data()->Descriptor;
  if (customDescriptor) CarThumbs::Show(m_ThumbnailImage, mCarData, customDescriptor.get());
  else CarThumbs::ShowPlayerCar(m_ThumbnailImage, mCarData);
}
