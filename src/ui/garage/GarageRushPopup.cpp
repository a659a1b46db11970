#include "ui/garage/GarageRushPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AdsManager.h"
#include "game/services/AdvertisingHelpers.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(GarageRushPopup);

void GarageRushPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(txtDeliveryTime);
  FIELD(txtCost);
  FIELD(txtTimeDecrease);
  FIELD(txtWatchVideo);
  FIELD(txtHeading);
  FIELD(txtYouCantRace);
  FIELD(btnWatchAd);
  FIELD(btnRush);
  FIELD(characterImage);
  CALL(Cancel);
  CALL(OnClickRepairWithCash);
  CALL(OnClickRepairWithVideoAd);
}

bool GarageRushPopup::ShouldWatchAdButtonBeVisible() {
  return UserSettingsData::GDPR_HasConsented() && AdsManager::IsSupersonicRewardReady();
}

// A character says that the repair is free. Then the car is repaired, and onComplete is called.
static void RepairForFree(Shared<UserCarData> car, UIPopupBase::ClosedCallback onComplete) {
  const Ref<UIPopupManager> popupManager = UIPopupManager::Instance();  // outlives the popups of the garage
  const auto onAnswer = [onComplete](Row<DServerCall> item, int error) {
    UI::Spinner::Hide();
    if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
    onComplete(nullptr);
  };
  const auto repair = [popupManager, car, onAnswer](Ref<UIPopupBase>) {
    UI::Spinner::Show();
    car->InstantRepairCar(To(popupManager.Get(), onAnswer));
  };
  const bool usesFirstText = Random::Value() > .5f;  // one of two texts, at random
  auto& lines = Data_UI::TutorialPopup();
  const auto conversation = UI::Popups::ConversationPopup::ShowConversationPopup(
      usesFirstText ? lines.Repairs_Free_1() : lines.Repairs_Free_2(), UIPopupBase::ClosedCallback(popupManager.Get(), repair));
  if (!conversation) repair(nullptr);  // another conversation is open
}

Ref<GarageRushPopup> GarageRushPopup::ShowRushRepairPopup(Shared<UserCarData> rushCar, ClosedCallback popupClosedCallback) {
  if (Storage::User().InFreeRepairPeriod()) {
    RepairForFree(rushCar, std::move(popupClosedCallback));
    return nullptr;
  }
  const auto popup = UIPopupManager::CreatePopup<GarageRushPopup>(UIPopupType::Garage_Rush);
  if (!popup) return nullptr;
  popup->Initialise(std::move(rushCar), std::move(popupClosedCallback));
  return popup;
}

void GarageRushPopup::Initialise(Shared<UserCarData> car, ClosedCallback popupClosedCallback) {
  carData = std::move(car);
  characterImage->SetTexture(Data_UI::Character().Char_Bastro()->GetCharacterImage(DStoryCharacter::eMood::Sorry));
  ShowVideoOffer();
  UpdateText();
  OnInitialise(std::move(popupClosedCallback));
  CountdownTimersManager::SetTimer(timer, carData->TimeRepairFinished(),
      {.label = txtDeliveryTime,
          .onTimerUpdated = To<&GarageRushPopup::OnTimerUpdated>(this),
          .onTimerExpired = To<&GarageRushPopup::ClosePopup>(this)});
}

void GarageRushPopup::ShowVideoOffer() {
  const bool hasVideo = ShouldWatchAdButtonBeVisible();
  btnWatchAd->object->SetActive(hasVideo);
  if (!hasVideo) btnRush->rect.SetPlace({.size = btnRush->rect.Size()});  // without the video button, the rush button is centred

  const float secondsSaved = Data_Cars::Settings().Globals()->adTimeReduction * 3600;
  const float remainingSeconds = float(carData->TimeToRepair()) / float(Clock::TicksPerSecond);
  const bool showsTimeSaved = remainingSeconds > secondsSaved;  // otherwise the video ends the repair
  txtTimeDecrease->SetText("-" + StringHelpers::FormatTimeGreatestHideZeroUnit(secondsSaved));
  txtTimeDecrease->object->Parent()->SetActive(showsTimeSaved);
  if (showsTimeSaved) return;

  // The label for the time saved is hidden, so the button's text takes all the space at the right of the icon.
  constexpr float iconWidth = 100, rightMargin = 16, height = 60;  // units
  txtWatchVideo->rect.SetPlace({.anchorMin = {0, .5f},
      .anchorMax = {1, .5f},
      .pivot = {0, .5f},
      .position = {iconWidth, 0},
      .size = {-iconWidth - rightMargin, height}});
}

void GarageRushPopup::UpdateText() {
  const auto tooDamaged = Data_UI::MessagePopup().Setup_TooMuchDamage();
  const bool isDrivable = carData->IsCarDrivable();
  txtHeading->SetText(isDrivable ? UICopy::Garage_SpeedUp()->copy() : tooDamaged->Title());
  txtYouCantRace->SetText(tooDamaged->Body());
  txtYouCantRace->object->SetActive(!isDrivable);
}

void GarageRushPopup::OnTimerUpdated(float, int64_t) {
  txtCost->SetText(StringHelpers::FormatValueCommas(carData->RepairCost()));
  UpdateText();  // a wreck may be drivable by now
}

// ---- shortening the repair

void GarageRushPopup::OnClickRepairWithCash() {
  UI::Spinner::Show();
  carData->InstantRepairCar(UI::Header::HoldUpdates(UI::Header::Until::Answered, To<&GarageRushPopup::OnCarRepaired>(this)));
}

void GarageRushPopup::OnClickRepairWithVideoAd() {
  AdvertisingHelpers::WatchAd(To<&GarageRushPopup::OnAdWatched>(this), "Repair_Speed_Up");
}

void GarageRushPopup::OnAdWatched() {
  UI::Spinner::Show();
  carData->SpeedUpRepair(To<&GarageRushPopup::OnCarRepaired>(this));
}

// Called with the server's answer to a payment, or to a video, which may only have shortened the repair.
void GarageRushPopup::OnCarRepaired(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  if (IsDestroyed()) return;
  didRushSuccessfully = true;
  ClosePopup();
}

void GarageRushPopup::Cancel() {
  didRushSuccessfully = false;
  ClosePopup();
}

void GarageRushPopup::StopTimer() {
  if (timer) CountdownTimersManager::RemoveTimer(std::exchange(timer, nullptr));
}

void GarageRushPopup::OnPopupClosed() {
  StopTimer();
  UIPopupBase::OnPopupClosed();
}

void GarageRushPopup::AtDestruction() {
  StopTimer();
  Assets::UnloadResourcesTexture(characterImage);
  UIPopupBase::AtDestruction();
}
