/*
 * Takes a race from the player's request to loading, through a chain of checks that either hand
 * over to the next one or first ask the player in a popup. The order is car damage, full case
 * slots, the cash cap of a challenge, server maintenance, and then the call that starts the race.
 * Popups and that call answer later, so the callback waits in the member onRaceStartReturned, and
 * the load options travel by value in the lambdas. The callback gets true only after the call has
 * returned without an error.
 */
#include "data/sheets/ui/MessagePopup.h"
#include "meta/events/ChallengeInfo.h"
#include "profile/Storage.h"
#include "profile/UnbiasedTime.h"
#include "profile/UserCarData.h"
#include "profile/UserCaseData.h"
#include "profile/UserData.h"
#include "profile/UserProgressData.h"
#include "profile/UserSettingsData.h"
#include "profile/UserStatsData.h"
#include "profile/server/ErrorCode.h"
#include "profile/server/ServerSettings.h"
#include "race/modes/DChallenge.h"
#include "race/modes/DGameMode.h"
#include "race/session/RaceLoader.h"
#include "services/DeepLinkingHelper.h"
#include "ui/cases/CaseSlotsFullPopup.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/home/HomeHistoryTag.h"

using engine::Ref, UI::Popups::MessagePopup;
using Response = MessagePopup::MessageResponse;

static Response AnswerOf(Ref<UIPopupBase> popup) { return popup.As<MessagePopup>()->Response(); }

void DRace::StartRace(Started onRaceStartReturned) { StartRace(RaceLoadOptions::Default(), std::move(onRaceStartReturned)); }

void DRace::StartRace(const RaceLoadOptions& loadOptions, Started onReturned) {
  onRaceStartReturned = std::move(onReturned);
  if (RefreshedIdealPI()) SetupOpponents();
  raceExtensions = 0;
  if (Storage::User().ProgressData().currentRace != this) SetAsCurrentRace();

  const auto car = gameMode ? gameMode->GetPlayerCarData(this) : nullptr;
  // Without a game mode or car data there is no damage to check, so the race goes on as with a
  // drivable car.
  if (!car || car->IsCarDrivable()) return CheckCasesFull(loadOptions);
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Setup_TooMuchDamage(), {this, [this, car](Ref<UIPopupBase> popup) {
    if (AnswerOf(popup) != Response::Confirm) return;
    onRaceStartReturned(false);
    DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{MainNavModules::Garage, car->DCar()}, false);
  }});
}

void DRace::CheckCasesFull(const RaceLoadOptions& loadOptions) {
  UserData& user = Storage::User();
  const bool wants = gameMode && gameMode->GameMode() != eGameMode::Versus && !user.SettingsData().Ignore_SlotsFullMessage();
  // The popup appears only if the slots are full and a win would give a case. The test of wants
  // has to come first, since it also keeps a null gameMode from being used here.
  if (!wants || !user.CaseData().AreAllCaseSlotsFull() || !gameMode->WouldWinningGiveCase(this, !gameMode->IsRaceCompleted(this), 1))
    return CheckChallengeCashCap(loadOptions);
  CaseSlotsFullPopup::ShowCaseSlotsFullPopup({this, [this, loadOptions](Ref<UIPopupBase> popup) {
    const Response answer = AnswerOf(popup);
    // Other goes on with the race in spite of the full slots, while Confirm gives up the start and
    // leads to the home screen.
    if (answer == Response::Other) return CheckChallengeCashCap(loadOptions);
    if (answer == Response::Confirm) {
      UIPopupManager::CloseAllActivePopups();
      onRaceStartReturned(false);
      DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{MainNavModules::Race}, false);
    } else if (UIScreenManager::CurrentScreen() != UIScreenType::Home) {
      if (auto screen = UIScreenManager::GetCurrentScreenInstance()) screen->HandleBackButton();
    }
  }});
}

void DRace::CheckChallengeCashCap(const RaceLoadOptions& loadOptions) {
  // In modes other than a challenge this stays null, and so does state, which ends the check
  // below.
  const Row<DChallenge> challenge = gameMode && gameMode->GameMode() == eGameMode::Challenge ? dynamic_cast<DChallenge*>(gameMode.Get()) : nullptr;
  const auto state = challenge ? challenge->GetChallengeInfo() : nullptr;
  // A cap of 0 or less means that there is none. The question is only for a player who can't earn
  // more cash and hasn't seen the message yet.
  if (!state || challenge->cashCap <= 0 || state->CanEarnCash() || state->CashCapLimitMessageSeen) return CheckMaintenanceTime(loadOptions);
  UI::Spinner::Hide();
  auto answered = [this, loadOptions](Ref<UIPopupBase> popup) { if (AnswerOf(popup) == Response::Confirm) CheckMaintenanceTime(loadOptions); };
  const Ref<MessagePopup> question = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_CashCapReached(), {this, answered});
  if (question) question->SetModal(true), question->SetAllowModalClickToClose(false);
}

void DRace::CheckMaintenanceTime(const RaceLoadOptions& loadOptions) {
  // A tick is 100 ns, so an hour has 36,000,000,000 of them.
  constexpr int64_t hour = 36'000'000'000, soon = 3'000'000'000;       // ticks; 5 minutes
  const int64_t start = Storage::ServerSettings().TimeMaintenanceStarts, now = UnbiasedTime::Now();
  // Asks from 5 minutes before the start of the maintenance until an hour after it; a start of 0
  // or less skips the question. With a start at 12:00, the popup appears after 11:55 and up to
  // 13:00.
  if (start <= 0 || start < now - hour || start >= now + soon) return AttemptStartRace(loadOptions);
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Server_MaintenanceRace(), {this, [this, loadOptions](Ref<UIPopupBase> popup) {
    if (AnswerOf(popup) == Response::Confirm) AttemptStartRace(loadOptions);
    else onRaceStartReturned(false);
  }});
}

void DRace::AttemptStartRace(const RaceLoadOptions& loadOptions) {
  QuonLog::Log("RACESTART: Attempting Race Start", QuonLog::Importance::Development);
  UI::Spinner::Show(false, nullptr);
  UserData& user = Storage::User();
  user.StatsData().PlaytimeChanged();
  // The mode that is started is the current one of the progress data, not the member gameMode.
  const Row<DGameMode> mode = user.ProgressData().currentGameMode;
  if (const auto event = user.ProgressData().GetEventInfo(mode)) event->SetEventRaceStarted();
  mode->StartRace({this, [this, loadOptions](Row<DServerCall> item, int error) {
    UI::Spinner::Hide();
    if (error == ErrorCode::NO_ERROR) {
      // A seed in the answer makes the race current once more, this time with the seed, before the
      // loader runs.
      if (item->ContainsKey("seed")) SetAsCurrentRace(item->GetItem("seed").AsInt());
      RaceLoader::LoadRaceAndStart(this, loadOptions);
    } else {
      UIPopupManager::ShowUnhandledError(item, error, nullptr, nullptr);
    }
    // Reached on success and on failure, after the loader was called or the error was shown.
    onRaceStartReturned(error == ErrorCode::NO_ERROR);
  }});
}
