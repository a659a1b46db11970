#include "game/race/modes/RaceStart.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Clock.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/services/DeepLinkingHelper.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Ref, engine::Then, UI::Popups::MessagePopup;
using Response = MessagePopup::MessageResponse;

void RaceStart::Begin(Row<DRace> race, const RaceLoadOptions& loadOptions, DRace::Started onRaceStartReturned) {
  const bool hasStrengthChanged = race->RefreshedIdealPI();  // adapts the race to the player's car
  if (hasStrengthChanged) race->SetupOpponents();
  race->raceExtensions = 0;
  if (Storage::User().ProgressData().currentRace != race) race->SetAsCurrentRace();
  std::shared_ptr<RaceStart>(new RaceStart(race, loadOptions, std::move(onRaceStartReturned)))->CheckCarDamage();
}

static Response AnswerOf(Ref<UIPopupBase> popup) { return popup.As<MessagePopup>()->Response(); }

Ref<MessagePopup> RaceStart::Ask(Row<DMessageData> question, engine::Callback<Response> onAnswer) {
  const Ref<MessagePopup> popup =
      MessagePopup::ShowMessagePopup(question, Then([onAnswer](Ref<UIPopupBase> closedPopup) { onAnswer(AnswerOf(closedPopup)); }));
  if (!popup) onRaceStartReturned(false);  // another message is open, so this question would never be answered
  return popup;
}

// ---- the checks

void RaceStart::CheckCarDamage() {
  const auto car = race->gameMode ? race->gameMode->GetPlayerCarData(race) : nullptr;
  if (!car || car->IsCarDrivable()) return CheckCasesFull();

  Ask(Data_UI::MessagePopup().Setup_TooMuchDamage(), Then([self = shared_from_this(), car](Response answer) {
    self->onRaceStartReturned(false);
    if (answer != Response::Confirm) return;
    DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{MainNavModules::Garage, car->DCar()});
  }));
}

// Returns true if the player could win a case for which there is no free slot. In versus races, the player is asked only after the
// race.
static bool WouldCaseBeLost(Row<DRace> race) {
  const Row<DGameMode> mode = race->gameMode;
  if (!mode || mode->GameMode() == eGameMode::Versus || !Storage::User().CaseData().AreAllCaseSlotsFull()) return false;
  return mode->WouldWinningGiveCase(race, /*firstWin=*/!mode->IsRaceCompleted(race), /*racePosition=*/1);
}

static void ShowCaseSlots() {
  UIPopupManager::CloseAllActivePopups();
  DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{MainNavModules::Race});
}

// Leaves the screen on which the race was chosen, unless that is the home screen.
static void LeaveRaceSelection() {
  if (UIScreenManager::CurrentScreen() == UIScreenType::Home) return;
  if (auto screen = UIScreenManager::GetCurrentScreenInstance()) screen->HandleBackButton();
}

void RaceStart::CheckCasesFull() {
  if (Storage::User().SettingsData().Ignore_SlotsFullMessage() || !WouldCaseBeLost(race)) return CheckChallengeCashCap();

  UIPopupManager::Open(UIPopupType::CaseSlotsFull, {}, Then([self = shared_from_this()](Ref<UIPopupBase> popup) {
    const Response answer = AnswerOf(popup);
    if (answer == Response::Other) return self->CheckChallengeCashCap();  // the button "Race Anyway"
    self->onRaceStartReturned(false);
    if (answer == Response::Confirm) ShowCaseSlots();
    else LeaveRaceSelection();
  }));
}

void RaceStart::CheckChallengeCashCap() {
  const Row<DGameMode> mode = race->gameMode;
  const bool isChallenge = mode && mode->GameMode() == eGameMode::Challenge;
  if (!isChallenge) return CheckMaintenanceTime();

  auto& challenge = dynamic_cast<DChallenge&>(*mode);
  const auto state = challenge.GetChallengeInfo();
  const bool isCapReached = state && challenge.cashCap > 0 && !state->CanEarnCash();
  if (!isCapReached || state->CashCapLimitMessageSeen) return CheckMaintenanceTime();

  UI::Spinner::Hide();  // a caller may have shown it; it would cover the question
  const Ref<MessagePopup> question =
      Ask(Data_UI::MessagePopup().Race_CashCapReached(), Then([self = shared_from_this()](Response answer) {
        if (answer == Response::Confirm) self->CheckMaintenanceTime();
        else self->onRaceStartReturned(false);
      }));
  if (!question) return;
  state->CashCapLimitMessageSeen = true;
  question->SetModal(true);
  question->SetAllowModalClickToClose(false);
}

// Asks the player shortly before the server's maintenance, and for an hour after its start.
void RaceStart::CheckMaintenanceTime() {
  constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;
  const int64_t start = Storage::ServerSettings().TimeMaintenanceStarts;
  const int64_t timeUntilStart = start - UnbiasedTime::Now();  // ticks; negative after the start
  const bool isAnnounced = start > 0;
  const bool isNear = timeUntilStart < 5 * minute && timeUntilStart >= -60 * minute;
  if (!isAnnounced || !isNear) return AttemptStartRace();

  Ask(Data_UI::MessagePopup().Server_MaintenanceRace(), Then([self = shared_from_this()](Response answer) {
    if (answer == Response::Confirm) self->AttemptStartRace();
    else self->onRaceStartReturned(false);
  }));
}

// ---- the start

void RaceStart::AttemptStartRace() {
  QuonLog::Log("RACESTART: Attempting Race Start", QuonLog::Importance::Development);
  UI::Spinner::Show();
  ProfileRoutines::Start(SettleLastRace(shared_from_this()));
}

engine::Routine RaceStart::SettleLastRace(std::shared_ptr<RaceStart> self) {
  if (!RaceSettlement::IsSettled()) co_await RaceSettlement::Settle();
  if (RaceSettlement::IsSettled()) {
    self->AskServer();
  } else {  // the player has seen the reason already
    UI::Spinner::Hide();
    self->onRaceStartReturned(false);
  }
}

void RaceStart::AskServer() {
  UserData& user = Storage::User();
  // In versus races, "race" is the race that the server has drawn, since the callers pass VersusInfo::Race.
  const bool isAnotherRaceChosen = user.ProgressData().currentRace != race;
  if (isAnotherRaceChosen) {
    UI::Spinner::Hide();
    return onRaceStartReturned(false);
  }

  UI::Spinner::Show();  // messages about the last race have hidden the spinner
  user.StatsData().PlaytimeChanged();
  const Row<DGameMode> mode = user.ProgressData().currentGameMode;
  if (const auto event = user.ProgressData().GetEventInfo(mode)) event->SetEventRaceStarted();
  mode->StartRace(Then([self = shared_from_this()](Row<DServerCall> call, int error) { self->OnServerAnswered(call, error); }));
}

void RaceStart::OnServerAnswered(Row<DServerCall> call, int error) {
  UI::Spinner::Hide();
  const bool isAccepted = error == ErrorCode::SUCCESS;
  if (isAccepted) {
    // The server's seed determines the opponents, which replace the opponents that Begin has set up.
    if (call->ContainsKey("seed")) race->SetAsCurrentRace(call->GetItem("seed").AsInt());
    RaceLoader::LoadRaceAndStart(race, loadOptions);
  } else {
    ShowUnhandledError(call, error);
  }
  onRaceStartReturned(isAccepted);
}
