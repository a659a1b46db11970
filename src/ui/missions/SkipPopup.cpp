/*
 * Offers one skip, of a mission or of a race, and carries it out through the server. Show stores
 * what is to be skipped and fills the popup from the player's profile; a press sends the request,
 * and OnSkipReturned then closes the popup, refreshes the offer or shows the error. Whether
 * `mission` is set decides between the two kinds at each step, so it has to be stored before the
 * first UpdateState. The countdown leads back to UpdateState, so the popup can change its offer
 * while it is open.
 */
#include "ui/missions/SkipPopup.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DSpecialEvent.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SkipPopup);

void SkipPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(title);
  FIELD(timerText);
  FIELD(skipCost);
  FIELD(oneFreeSkipPerDay);
  FIELD(freeSkipButton);
  FIELD(goldSkipButton);
  FIELD(nextFreeSkipContainer);
  CALL(OnPressSkipRace);
  CALL(ButtonClose);
}

Ref<SkipPopup> SkipPopup::Show(Row<DRace> race, Shared<MissionData> mission, ClosedCallback closed) {
  const Ref<SkipPopup> popup = UIPopupManager::CreatePopup<SkipPopup>(UIPopupType::Skip);
  if (!popup) return CouldNotCreatePopup(closed);
  popup->race = race;
  popup->mission = mission;
  popup->UpdateState();
  popup->OnInitialise(std::move(closed));
  return popup;
}

// Reads the offer afresh from the profile each time: on opening, when the countdown ends, and
// after the server has rejected an outdated offer.
void SkipPopup::UpdateState() {
  if (mission) {
    const UserMissionsData& missions = Storage::User().MissionsData();
    title->SetText(UICopy::Popup_Skip_SkipMission()->copy());
    ShowOffer({.isFree = missions.IsSkipFree(), .cost = missions.SkipCost(), .nextFreeSkip = missions.SkipExpires()});
  } else {
    const UserProgressData& progress = Storage::User().ProgressData();
    title->SetText(UICopy::Popup_Skip_SkipRace()->copy());
    ShowOffer({.isFree = progress.IsSkipFree(), .cost = progress.SkipCost(), .nextFreeSkip = progress.SkipExpires()});
  }
}

void SkipPopup::ShowOffer(const Offer& offer) {
  freeSkipButton->object->SetActive(offer.isFree);
  oneFreeSkipPerDay->object->SetActive(offer.isFree);
  goldSkipButton->object->SetActive(!offer.isFree);
  nextFreeSkipContainer->SetActive(!offer.isFree);
  // Removed before the branch, so that a countdown from an earlier gold offer doesn't run on after
  // the skip has become free.
  CountdownTimersManager::RemoveTimer(timer);
  if (offer.isFree) return;
  skipCost->SetText("<sprite name=Gold_Black> " + StringHelpers::FormatValueCommas(offer.cost));
  CountdownTimersManager::SetTimer(
      timer, offer.nextFreeSkip, {.label = timerText, .onTimerExpired = To<&SkipPopup::UpdateState>(this)});
}

void SkipPopup::OnPressSkipRace() {
  // The name is read now, since the answer replaces the mission by the next one.
  const std::string name = mission ? mission->Mission()->NameSplit() : race->NameSplit();
  // The name is captured by value and TrackSkip is static, so reporting needs no member of the
  // popup.
  const delegateLoaded onAnswer(this, [this, name](Row<DServerCall> call, int error) {
    if (error == ErrorCode::SUCCESS) TrackSkip(name);
    OnSkipReturned(call, error);
  });
  // Shown before the request is sent, so that Hide in OnSkipReturned comes later even if the
  // answer arrives at once.
  Spinner::Show();
  if (mission) Storage::User().MissionsData().SpendMissionSkip(mission, onAnswer);
  else Storage::User().ProgressData().SpendRaceSkip(race, onAnswer);
}

// Reports the skip of a race, under its game mode. For missions on the mission board, where no mode is chosen, MissionPopup does
// so.
void SkipPopup::TrackSkip(const std::string& name) {
  const UserProgressData& progress = Storage::User().ProgressData();
  if (!progress.currentRace || !progress.currentGameMode) return;
  const std::string mode(EnumNames<eGameMode>::Of(progress.currentGameMode->GameMode()));
  if (dynamic_cast<DSpecialEvent*>(progress.currentRace->gameMode.Get()))
    // Series have a name of their own in analytics.
    Data_Common::Tracking().Hero_Escort()->LogEvent({.category = {mode}, .action = {"Skip"}, .label = {name}});
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {mode}, .action = {"Skip"}, .label = {name}});
}

void SkipPopup::OnSkipReturned(Row<DServerCall> item, int error) {
  // Hidden before the check below, since the spinner would otherwise stay on the screen when the
  // popup is gone.
  Spinner::Hide();
  if (IsDestroyed()) return;
  // The server has another price, or another time of the next free skip, than this device.
  const bool hasOfferChanged = error == ErrorCode::MISSION_SKIP_OUT_OF_SYNC || error == ErrorCode::RACE_SKIP_OUT_OF_SYNC;
  if (error == ErrorCode::SUCCESS) {
    // Set before closing, so that a `closed` callback that asks DidSkipRace gets the right answer.
    didSkipRace = true;
    ClosePopup();
  } else if (hasOfferChanged) UpdateState();
  else ShowUnhandledError(item, error);
}

void SkipPopup::OnPopupClosed() {
  // A countdown that ran on would call UpdateState on a closed popup.
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
