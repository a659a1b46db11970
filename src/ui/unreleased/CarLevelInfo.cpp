/*
 * Fills a plate with either a car's upgrade level or a hero car's bonus, keeps it at the car's
 * roof on the screen, and fades it in and out. SetLevelInfo() and SetHeroCarInfo() each hide the
 * other's container and replace the car that AfterFrame() follows, so the later of the two decides
 * what is shown. Whether the plate as a whole is visible is up to SetVisible().
 */
#include "ui/unreleased/CarLevelInfo.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"
#include "engine/render/Camera.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(CarLevelInfo);

void CarLevelInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(levelInfoContainer);
  FIELD(levelNumberLabel);
  FIELD(txtBuffDescription);
  FIELD(txtBuffIncrease);
  FIELD(txtBuffCategory);
  FIELD(progressContainer);
  FIELD(maxLevel);
  FIELD(tapToUpgradeLabel);
  FIELD(heroCarInfoContainer);
  FIELD(progressBar);
  FIELD(arrow);
}

void CarLevelInfo::SetLevelInfo(Shared<UserCarData> userCarData, VehicleRef anchor) {
  if (!userCarData) return;
  vehicle = anchor;
  const bool isMaxLevel = userCarData->IsMaxUpgradeLevel();
  levelInfoContainer->object->SetActive(true);
  heroCarInfoContainer->SetActive(false);
  // At the highest level there is nothing left to upgrade, so the plate can't be pressed, and the
  // progress gives way to the label for the highest level.
  levelInfoContainer->SetInteractable(!isMaxLevel);
  progressContainer->SetActive(!isMaxLevel);
  maxLevel->SetActive(isMaxLevel);
  const int shownLevel = userCarData->GetUpgradeLevel() + 1;  // levels count from 0, but are shown from 1
  levelNumberLabel->SetText(isMaxLevel ? "" : std::to_string(shownLevel));
  if (isMaxLevel) return;
  progressBar->Setup(float(userCarData->GetNumberOfCardsToUpgrade()), /*minValue=*/0, /*labelIsInt=*/false);
  progressBar->SetProgress(float(userCarData->GetNumberOfCards()));
  // The bar needs both numbers before its fill is read: 10 of 20 cards give .5 and the link
  // colour, 20 of 20 give 1 and the good colour.
  arrow->SetColor(progressBar->GetFillValueNormalized() >= 1 ? colors::Good : colors::Link);
  tapToUpgradeLabel->SetActive(userCarData->CanCarBeUpgraded());
}

void CarLevelInfo::SetHeroCarInfo(Row<DCar> car, VehicleRef anchor) {
  vehicle = anchor;
  levelInfoContainer->object->SetActive(false);
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  // For a car without such a bonus, both containers are now hidden.
  heroCarInfoContainer->SetActive(upgrades->HasGlobalBuff());
  if (!upgrades->HasGlobalBuff()) return;
  const Shared<UserCarData> ownedCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  // A car that the player doesn't own is shown with the bonus of level 0, the lowest.
  const float bonus = upgrades->GetGlobalBonusAmount(ownedCar ? ownedCar->GetUpgradeLevel() : 0);
  txtBuffIncrease->SetText(StringHelpers::FormatValueAsPercent(bonus, /*includeSign=*/false));
  // The enum value serves as the index, so the order of the enum has to match that of the texts in
  // the sheet.
  const std::string category = UICopy::Garage_Categories()->Item(int(upgrades->globalBonusCategory));
  txtBuffCategory->SetText(category);
  // These texts don't mention the category, since it has its own label.
  txtBuffDescription->SetText(upgrades->HasGlobalBuffForAllCars()
          ? UICopy::Garage_Info_GlobalBuff_AllCarsNone()->copy()
          : UICopy::Garage_Info_GlobalBuff_None()->Vars(category, DCar::GetCategoryFilterCopy(upgrades->globalBonusCars)));
}

void CarLevelInfo::AfterFrame() {
  const Ref<Camera> camera = Camera::Main();
  if (vehicle && camera) {
    // The roof is a point relative to the car, so it goes through world space to the screen. The
    // depth is dropped, since the plate lies flat at z = 0.
    const Vector3 roof = vehicle->object->Transform()->TransformPoint(vehicle->Data.collisionRoof);
    rect.SetPosition(Vector3(Vector2(camera->WorldToScreen(roof)), 0));
  }
}

void CarLevelInfo::SetVisible(bool visible, Transition transition) {
  // The plate starts as shown, so a first call with true does nothing, not even a fade.
  if (isShown == visible) return;
  isShown = visible;
  const Ref<CanvasGroup> group = object->Get<CanvasGroup>();
  // Otherwise an earlier fade would go on changing the opacity against the new one.
  Tween::KillAll(group);
  // A plate that fades out has to stay active until the end of the fade, which then deactivates
  // it.
  object->SetActive(visible || transition == Transition::Animated);
  const float targetAlpha = visible ? 1 : 0;
  if (transition == Transition::Instant) return group->SetAlpha(targetAlpha);
  // Each fade starts from the opposite end, 0 to 1 or 1 to 0, even if an earlier one was stopped
  // halfway.
  group->SetAlpha(1 - targetAlpha);
  const Ref<Tween> fade = Tween::Fade(group, targetAlpha, .25f)->SetEase(Ease::InQuint);
  if (!visible) fade->OnComplete(To(this, [this] { object->SetActive(false); }));
}
