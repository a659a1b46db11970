#include "ui/garage/GarageCarPopup.h"
#include "data/cars/DUpgradeData.h"
#include "data/races/DRace.h"
#include "data/sheets/audio/sounds.h"
#include "data/sheets/common/Tracking.h"
#include "data/sheets/ui/Copy.h"
#include "data/sheets/ui/TutorialPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "profile/UserData.h"
#include "profile/UserGarageData.h"
#include "profile/UserTutorialData.h"
#include "services/AnalyticsUtilities.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/garage/GarageShowroom.h"
#include "ui/home/Header.h"
#include "ui/widgets/KovraButton.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;
using UI::Popups::ConversationPopup;

REGISTER(GarageCarPopup);

void GarageCarPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(showroom); FIELD(carName); FIELD(manufacturer); FIELD(level); FIELD(unlockText); FIELD(requiredPI); FIELD(rarityBadge); FIELD(performanceIndex);
  FIELD(ownedInfo); FIELD(upgradeButton); FIELD(repairButton); FIELD(raceButton); FIELD(previousButton); FIELD(nextButton);
  FIELD(upgradeCost); FIELD(repairCost); FIELD(repairTime); FIELD(cards); FIELD(stats);
  CALL(ClosePopup); CALL(Next); CALL(Previous); CALL(OnUpgradeClicked); CALL(OnRepairClicked); CALL(OnRaceClicked);
}

Ref<GarageCarPopup> GarageCarPopup::Open(const GarageCarPopupSettings& settings) {
  const Ref<GarageCarPopup> popup = UIPopupManager::CreatePopup<GarageCarPopup>(UIPopupType::Garage_Car, true, false);
  if (popup) popup->Initialize(settings);
  else LogError("GarageCarPopup::Open popup is null");
  return popup;
}

void GarageCarPopup::AtCreation() {
  UIPopupBase::AtCreation();
  SetAllowModalClickToClose(false);
}

void GarageCarPopup::Initialize(const GarageCarPopupSettings& to) {
  settings = to;
  OnInitialise(settings.OnClosed);
  GarageCarViewData& view = settings.GarageViewData;
  if (!view.SelectedCar) view.SelectedCar = DCar::GetRandomOwnedCar();
  if (!view.SelectedCar) view.SelectedCar = DCar::GetRandomPlayableCar();
  const bool hasMore = view.CarList.size() > 1;
  previousButton->SetActive(hasMore), nextButton->SetActive(hasMore);
  SelectCar(view.SelectedCar);
  ShowTutorial();
}

// ---- the car

void GarageCarPopup::Step(int by) {
  const auto& all = settings.GarageViewData.CarList;
  const auto at = std::ranges::find(all, car);
  const int count = int(all.size()), index = at == all.end() ? 0 : int(at - all.begin());
  if (count > 0) SelectCar(all[size_t((index + by + count) % count)]);
}

void GarageCarPopup::SelectCar(Row<DCar> to) {
  car = to, userCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, true);
  if (userCar) userCar->SetNew(false);
  const auto look = settings.GarageViewData.GetCarOverrides(car).Descriptor;
  showroom->Show(look ? *look : userCar ? userCar->CarCustomiseData() : *car->GetDefaultDescriptor());
  Refresh();
}

void GarageCarPopup::Refresh() {
  DCar::SetTextFieldToCarDisplayName(carName, car, true);
  manufacturer->SetText(car->GetNameOfManufacturer());
  rarityBadge->SetSprite(car->GetCarCardRarityBadgeImage());
  if (userCar) performanceIndex->SetValue(*userCar);
  else performanceIndex->SetValue(car);
  for (size_t i = 0; i < stats.size(); ++i) stats[i]->Init(car, userCar.get(), eUpgradeInfoType(i));
  ownedInfo->SetActive(bool(userCar)), unlockText->object->SetActive(!userCar);
  unlockText->SetText(userCar ? "" : car->HowToUnlock());
  if (userCar) {
    level->SetText(Data_UI::Copy().Garage_LevelX_Small()->Vars(userCar->GetUpgradeLevel() + 1));
    const bool isMax = userCar->IsMaxUpgradeLevel();
    cards->Setup(isMax ? 1 : float(userCar->GetNumberOfCardsToUpgrade()));
    cards->SetProgress(isMax ? 1 : float(userCar->GetNumberOfCards()));
    cards->SetLabelVisible(!isMax);
  }
  RefreshButtons();
}

// ---- what may be done

bool GarageCarPopup::CanUpgradeCar() const { return userCar && !userCar->IsMaxUpgradeLevel() && settings.GarageViewData.AllowUpgrade; }

bool GarageCarPopup::CanRaceCar() const {
  const GarageCarViewData& view = settings.GarageViewData;
  if (!view.AllowRace) return false;
  const std::optional<bool> decided = view.GetCarOverrides(car).AllowRace;
  return decided.value_or(bool(userCar) && !userCar->IsSpecialCar());
}

bool GarageCarPopup::IsStrongEnough() const {
  const Row<DRace> race = settings.GarageViewData.SelectedRace;
  return !race || !race->carOverride.empty() || (userCar ? userCar->CurrentPerformanceIndex() : 0) >= race->requiredPI;
}

void GarageCarPopup::RefreshButtons() {
  UserData& user = Storage::User();
  const bool isBroken = userCar && userCar->Damage() > 0 && userCar->IsRepairInProgress();
  upgradeButton->SetActive(CanUpgradeCar()), repairButton->SetActive(isBroken), raceButton->SetActive(CanRaceCar());
  if (CanUpgradeCar()) {
    const int cost = DUpgradeData::GetUpgradeCost(car, userCar->GetUpgradeLevel());
    upgradeCost->SetText(StringHelpers::FormatValueCommas(cost));
    upgradeButton->Get<KovraButton>()->SetInteractable(userCar->CanCarBeUpgraded());
  }
  if (isBroken) {
    const int cost = user.InFreeRepairPeriod() ? 0 : userCar->RepairCost();
    repairCost->SetText(StringHelpers::FormatValueCommas(cost));
    repairTime->SetText(StringHelpers::FormatTimeGreatestDHMSNoBold(float(userCar->TimeToRepair()) / float(Clock::TicksPerSecond)));
  }
  const bool isReady = IsStrongEnough();
  raceButton->Get<KovraButton>()->SetInteractable(isReady && (!userCar || userCar->IsCarDrivable()));
  requiredPI->object->SetActive(CanRaceCar() && !isReady);
  if (!isReady) requiredPI->SetText(std::to_string(settings.GarageViewData.SelectedRace->requiredPI));
}

void GarageCarPopup::EachFrame() {
  untilRefresh -= Clock::realDelta;
  if (untilRefresh > 0 || !repairButton->IsSwitchedOn()) return;
  untilRefresh = .5f;
  RefreshButtons();
}

// ---- buttons

static void LogPress(const char* what) {
  Analytics::Utilities::SetOrientation();
  Data_Common::Tracking().Event_Garage()->LogEvent({}, {"Press"}, {what});
}

void GarageCarPopup::OnUpgradeClicked() {
  LogPress("Upgrade");
  strengthBefore = userCar->CurrentPerformanceIndex();
  UI::Spinner::Show(false, nullptr);
  userCar->UpgradeCarCashAndCards(userCar->GetUpgradeLevel(), To<&GarageCarPopup::OnCarChanged>(this));
}
void GarageCarPopup::OnRepairClicked() {
  LogPress("Repair");
  UI::Spinner::Show(false, nullptr);
  userCar->InstantRepairCar(To<&GarageCarPopup::OnCarChanged>(this));
}
void GarageCarPopup::OnCarChanged(Row<DServerCall>, int error) {       // what went wrong, the profile tells
  UI::Spinner::Hide();
  UI::Header::UpdateMoney(true, true), UI::Header::UpdatePower();
  if (IsGone()) return;
  UserTutorialData& tutorials = Storage::User().TutorialData();
  const bool wasLesson = error == -1 && tutorials.IsTutorialInProgress(Tutorial::Upgrade);
  if (wasLesson) tutorials.SetTutorialComplete(Tutorial::Upgrade);
  Refresh();
  if (userCar->CurrentPerformanceIndex() > std::exchange(strengthBefore, INT_MAX)) CountUp();
  if (wasLesson) ShowTutorial();
}

// The car has become better.
void GarageCarPopup::CountUp() {
  const Row<DUpgradeData> upgrades = userCar->UpgradeData();
  const int max = upgrades->CalculatePI(upgrades->maxUpgradeLevel), now = userCar->CurrentPerformanceIndex();
  const int before = upgrades->CalculatePI(userCar->GetUpgradeLevel() - 1);
  const Ref<CarPIBar> number = performanceIndex;
  Tween::Value<int>(number, [before] { return before; }, [number, max](int index) { number->SetValue(index, max); }, now, .8f)->SetUnscaled();
  Tween::PunchScale(&RectOf(*number->object), Vector3(.2f), .8f)->SetUnscaled();
  Data_Audio::sounds().UIGarageFitPart()->Play();
}

void GarageCarPopup::OnRaceClicked() {
  LogPress("Race");
  settings.OnRaceCarSelected(car);
}

// A new player is shown how to upgrade, and which way leads to the race.
void GarageCarPopup::ShowTutorial() {
  const UserTutorialData& tutorials = Storage::User().TutorialData();
  if (tutorials.IsTutorialInProgress(Tutorial::Upgrade) && CanUpgradeCar()) {
    UI::Popups::ConversationPopupSettings how;
    how.BlockClickThrough = true;
    how.TutorialSettings = UI::Popups::TutorialPopupSettings{.TutorialTarget = &RectOf(*upgradeButton), .ShowPointer = true, .ButtonEnabled = true};
    ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_UpgradeInfo_1(), how);
  } else if (tutorials.IsCarRestricted() && CanRaceCar()) {
    ConversationPopup::ShowFingerPopup(true, &RectOf(*raceButton));
  }
}
