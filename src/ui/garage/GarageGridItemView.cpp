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

// ---- GarageGridItemOwnedCarInfo

void GarageGridItemOwnedCarInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_LevelLabel);
  FIELD(m_LevelBar);
  FIELD(m_DamageBar);
  FIELD(m_LevelMaxBar);
}

void GarageGridItemOwnedCarInfo::UpdateLevelInfo(const UserCarData& car) {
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

void GarageGridItemOwnedCarInfo::UpdateDamageInfo(const UserCarData& car) {
  const float damage = car.Damage();
  m_DamageBar->object->SetActive(damage > 0);
  m_DamageBar->Setup(/*maxValue=*/1, /*minValue=*/0, /*labelIsInt=*/false);
  m_DamageBar->SetProgress(1 - damage);
  m_DamageBar->BarFillImage()->SetColor(DamageColor(car.DamageState()));
}

// ---- GarageGridItemView

void GarageGridItemView::Declare(Declaration& d) {
  Component::Declare(d);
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

GarageGridItemView::Ownership GarageGridItemView::OwnershipOf(
    const GarageGridItemModel& model, const Shared<::UserCarData>& userCar) {
  const bool isLentByEvent = userCar && userCar->IsSpecialCar();
  const bool isLentByRace = model.AllowRace.value_or(false);  // only cars that a race lends have this override
  if (isLentByEvent || isLentByRace) return Ownership::Lent;
  if (userCar) return Ownership::Owned;
  return model.CarData->HasUserLevelUnlockBeenMet() ? Ownership::None : Ownership::Locked;
}

void GarageGridItemView::OnBinding(Shared<GarageGridItemModel> model) {
  mCarData = model->CarData;
  mUserCarData = Storage::User().GarageData().GetTypeOfCarFromGarage(mCarData, LoanedCars::Include);
  ownership = OwnershipOf(*model, mUserCarData);
  ShowAsRecommended(false);
  RefreshView();
}

void GarageGridItemView::OnUnbinding(Shared<GarageGridItemModel>) {
  m_OnLoanBadge->Unbind();
  m_ThumbnailImage->SetTexture(nullptr);
  CarThumbs::FlagCarThumbToUnload(mCarData);
}

void GarageGridItemView::RefreshView() {
  if (!Data()) return;
  m_OwnedCarInfo->object->SetActive(bool(mUserCarData));
  if (mUserCarData) m_OwnedCarInfo->UpdateView(*mUserCarData);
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
  if (mUserCarData) m_PIBar->SetValue(*mUserCarData);
  else m_PIBar->SetValue(mCarData);

  // Locked cars are grouped by the level that unlocks them. The heading of the group names that level.
  const bool doesHeadingTellLevel = IsLocked() && !mCarData->IsHeroUnlocked();
  const bool needsExplanation = !IsInGarage() && !doesHeadingTellLevel;
  m_StateText->SetText(needsExplanation ? mCarData->HowToUnlock() : "");

  m_LockIcon->SetActive(IsLocked());
  const float brightness = IsLocked() ? .5f : 1;
  const Color shade(brightness, brightness, brightness);
  m_CarNameText->SetMultiplier(shade);
  m_CarManufacturerText->SetMultiplier(shade);
  m_ThumbnailImage->SetShader(IsLocked() ? "Interface/Grey" : "");
}

// Shows the car's most important state by an icon, and by the colour of the card's frame.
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

void GarageGridItemView::ReloadThumbnail() {
  const Shared<KovraEngine::Vehicles::VehicleDescriptor> prescribedLook = Data()->Descriptor;
  if (prescribedLook) CarThumbs::Show(m_ThumbnailImage, mCarData, prescribedLook.get());
  else CarThumbs::ShowPlayerCar(m_ThumbnailImage, mCarData);
}
