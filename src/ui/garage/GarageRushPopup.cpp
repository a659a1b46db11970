/*
 * Takes the player to a quicker repair along one of two paths. In the free period, a conversation
 * leads straight to a repair request and no popup is created. Otherwise the popup fills its texts
 * and buttons once, and a countdown on the car's repair time then keeps the price and the heading
 * current, and closes the popup when it expires. Both buttons lead to OnCarRepaired, the one for
 * the video by way of OnAdWatched.
 */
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

// ---- free repairs for new players

static void RepairForFree(const Shared<UserCarData>& car, const UIPopupBase::ClosedCallback& onComplete) {
  UI::Spinner::Show();
  car->InstantRepairCar(Then([onComplete](Row<DServerCall> item, int error) {
    // Hidden before the result is looked at, so that the spinner goes away after a failure too.
    UI::Spinner::Hide();
    if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
    onComplete(nullptr);
  }));
}

// A character says that the repair is free. The car is repaired when the player has read that.
static void OfferFreeRepair(const Shared<UserCarData>& car, const UIPopupBase::ClosedCallback& onComplete) {
  auto& texts = Data_UI::TutorialPopup();
  const bool usesFirstText = Random::Value() > .5f;
  // Holds its own copies of the car and the callback, because it runs when the conversation
  // closes, long after this function has returned.
  const UIPopupBase::ClosedCallback repair = Then([car, onComplete](Ref<UIPopupBase>) { RepairForFree(car, onComplete); });
  const auto conversation =
      UI::Popups::ConversationPopup::ShowConversationPopup(usesFirstText ? texts.Repairs_Free_1() : texts.Repairs_Free_2(), repair);
  const bool isAnotherConversationOpen = !conversation;
  // Without a conversation there is no closing to wait for, so the repair starts at once.
  if (isAnotherConversationOpen) RepairForFree(car, onComplete);
}

// ---- contents

Ref<GarageRushPopup> GarageRushPopup::ShowRushRepairPopup(Shared<UserCarData> rushCar, ClosedCallback popupClosedCallback) {
  if (Storage::User().InFreeRepairPeriod()) {
    OfferFreeRepair(rushCar, popupClosedCallback);
    return nullptr;
  }
  const auto popup = UIPopupManager::CreatePopup<GarageRushPopup>(UIPopupType::Garage_Rush);
  // Unlike in the free period, popupClosedCallback hasn't been passed on at this point, so a
  // caller can't rely on it after this null.
  if (!popup) return nullptr;
  popup->Initialise(std::move(rushCar), std::move(popupClosedCallback));
  return popup;
}

// The car has to be stored first, as the steps after it read carData. The timer is set last, when
// the popup is ready for its callbacks.
void GarageRushPopup::Initialise(Shared<UserCarData> car, ClosedCallback popupClosedCallback) {
  carData = std::move(car);
  characterImage->SetTexture(Data_UI::Character().Char_Bastro()->GetCharacterImage(DStoryCharacter::eMood::Sorry));
  ShowButtons();
  ShowTimeSaved();
  UpdateText();
  OnInitialise(std::move(popupClosedCallback));
  CountdownTimersManager::SetTimer(timer, carData->TimeRepairFinished(),
      {.label = txtDeliveryTime,
          .onTimerUpdated = To<&GarageRushPopup::OnTimerUpdated>(this),
          .onTimerExpired = To<&GarageRushPopup::ClosePopup>(this)});
}

void GarageRushPopup::AtDestruction() {
  // The timer holds a label and two callbacks of this popup, so it must not outlast it.
  CountdownTimersManager::RemoveTimer(timer);
  Assets::UnloadResourcesTexture(characterImage);
  UIPopupBase::AtDestruction();
}

bool GarageRushPopup::ShouldWatchAdButtonBeVisible() {
  // The consent is tested first; without it, the ads manager isn't even asked.
  return UserSettingsData::GDPR_HasConsented() && AdsManager::IsSupersonicRewardReady();
}

void GarageRushPopup::ShowButtons() {
  const bool hasVideo = ShouldWatchAdButtonBeVisible();
  btnWatchAd->object->SetActive(hasVideo);
  // Only the size is carried over. The other values of the place fall back to their defaults,
  // which drops the position set by the template.
  if (!hasVideo) btnRush->rect.SetPlace({.size = btnRush->rect.Size()});  // centres the only button
}

// Shows how much time the video saves, unless it ends the repair.
void GarageRushPopup::ShowTimeSaved() {
  constexpr float secondsPerHour = 3600;
  // The setting is in hours: .5 gives 1800 seconds.
  const float secondsSaved = Data_Cars::Settings().Globals()->adTimeReduction * secondsPerHour;
  // Converts ticks to seconds, as floats, so that fractions aren't cut off before the comparison.
  const float secondsLeft = float(carData->TimeToRepair()) / float(Clock::TicksPerSecond);
  // If the video saves 1800 seconds, a car with 1200 left is finished by it and the label is
  // hidden; with 2400 left, "-" and the time saved are shown. Equal times count as finished.
  const bool endsRepair = secondsLeft <= secondsSaved;
  txtTimeDecrease->SetText("-" + StringHelpers::FormatTimeGreatestHideZeroUnit(secondsSaved));
  // Switches the parent, so that whatever surrounds the label disappears with it.
  txtTimeDecrease->object->Parent()->SetActive(!endsRepair);
  if (endsRepair) txtWatchVideo->rect.SetAnchoredPosition({txtWatchVideo->rect.AnchoredPosition().x, 0});  // centred vertically
}

void GarageRushPopup::UpdateText() {
  const auto tooDamaged = Data_UI::MessagePopup().Setup_TooMuchDamage();
  const bool isDrivable = carData->IsCarDrivable();
  // A car that can't be driven gets the title of the damage message, whose body is shown below it.
  // Otherwise the heading just offers the speed-up.
  txtHeading->SetText(isDrivable ? UICopy::Garage_SpeedUp()->copy() : tooDamaged->Title());
  txtYouCantRace->SetText(tooDamaged->Body());
  txtYouCantRace->object->SetActive(!isDrivable);
}

void GarageRushPopup::OnTimerUpdated(float, int64_t) {
  // The price is written nowhere else in this class, so it first appears with the timer's first
  // update.
  txtCost->SetText(StringHelpers::FormatValueCommas(carData->RepairCost()));
  UpdateText();  // a wreck may be drivable by now
}

// ---- buttons

void GarageRushPopup::OnClickRepairWithCash() {
  UI::Spinner::Show();
  carData->InstantRepairCar(UI::Header::HoldUpdates(UI::Header::Until::Answered, To<&GarageRushPopup::OnCarRepaired>(this)));
}

void GarageRushPopup::OnClickRepairWithVideoAd() {
  // Nothing is asked of the server here; that waits until OnAdWatched.
  AdvertisingHelpers::WatchAd(To<&GarageRushPopup::OnAdWatched>(this), "Repair_Speed_Up");
}

void GarageRushPopup::OnAdWatched() {
  UI::Spinner::Show();
  carData->SpeedUpRepair(To<&GarageRushPopup::OnCarRepaired>(this));
}

// Called with the server's answer to a payment, or to a video, which may only have shortened the repair.
void GarageRushPopup::OnCarRepaired(Row<DServerCall> item, int error) {
  // Has to come before both early returns, or the spinner would stay on the screen.
  UI::Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  // The popup may have gone while the server was working, for instance because the timer expired.
  // An error is still shown in that case, as it is handled above.
  if (IsDestroyed()) return;
  // Set before closing, so that the code told of the closing can already read DidRushSuccessfully.
  didRushSuccessfully = true;
  ClosePopup();
}
