// Handling of the errors that the server reports.
#include <charconv>
#include "core/QuonLog.h"
#include "game/data/Definitions.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/missions/ConversationLine.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Ref, engine::Value;
using UI::Spinner, UI::Popups::MessagePopup;

static void BringPopupsToFront() {
  if (auto manager = UIPopupManager::InstanceOrDefault()) manager->ForcePopupsToFront();
}

void ServerSession::ProcessError(const Value& reply) {
  if (!reply["error"].IsNumber()) throw std::invalid_argument("the error code isn't a number");
  const int code = reply["error"].AsInt();
  ExtractPayload(reply);
  SetError(code, reply["message"].AsText());

  // UserData::RefreshUserInfo sets this flag until the profile has been fetched again. Fetching it again wouldn't help.
  const bool isRefreshPending = Storage::Get("RefreshUserInfo", false);
  if (!isRefreshPending) resyncAttempted = false;
  HandleError(code);
  const bool willRepeatCall = newSession == NewSession::Requested && request;
  if (willRepeatCall) return;  // the call will be repeated, so this error doesn't matter
  ApplyRefreshList(reply);
  LogServerError(code);
}

void ServerSession::HandleError(int code) {
  // Later calls that don't suppress errors inform the player.
  if (lastCall->suppressErrors && code != ErrorCode::SERVER_REQUIRES_INIT) return;
  switch (code) {
    case ErrorCode::DATABASE_UPDATING:
      Storage::ServerSettings().ResetLatency();
      return ShowMessagePopup({Data_UI::MessagePopup().Server_UpdatingDB()}, CallRetry::Offer);
    case ErrorCode::UNHANDLED_ERROR_EIGHT:
    case ErrorCode::UNHANDLED_ERROR_ELEVEN:
    case ErrorCode::VERSUS_NOT_IN_LEAGUE: return Resync(code);
    case ErrorCode::SERVER_MAINTENANCE:
    case ErrorCode::SERVER_BUSY:
    case ErrorCode::SHEETS_BEING_UPDATED: return ShowMaintenance();
    // The player has to log in again. This also interrupts a screen transition, which may be waiting for this very call.
    case ErrorCode::ACCOUNT_NOT_LOGGEDIN:
      return UIScreenManager::SwitchScreen(UIScreenType::Startup, {.forceIfTransitioning = true});
    case ErrorCode::SERVER_REQUIRES_INIT: return ReInitialise();
    case ErrorCode::SERVER_APP_NEEDS_UPDATING: return ShowUpdateRequired();
    case ErrorCode::SESSION_INACTIVE: return ShowLoggedInElsewhere();
    default:
      if (ErrorCode::IsClientError(code) && Spinner::IsVisible()) Spinner::Hide();
  }
}

// The server has lost the session: requests a new one, then repeats the call.
void ServerSession::ReInitialise() {
  if (newSession != NewSession::NotRequested) return;  // the server has lost the new session, too
  newSession = NewSession::Tried;                      // stays so if Send fails, which leaves no request
  Send(Data_Common::ServerCalls().sessionInit(), Server::ServerInitVars());
  if (request) newSession = NewSession::Requested;
}

void ServerSession::Resync(int code) {
  if (resyncAttempted) return;  // the player was informed, and the profile is fetched again already
  ShowUnhandledError(lastCall, code);
  OnForceServerResync();
}

void ServerSession::OnForceServerResync() {
  if (resyncAttempted) return;
  resyncAttempted = true;
  Spinner::Show();
  Storage::User().RefreshUserInfo({.fullRefresh = true}, engine::To(this, [](Row<DServerCall>, int) { Spinner::Hide(); }));
}

void ServerSession::ShowMaintenance() {
  Storage::ServerSettings().SetIsMaintenanceMode(true);
  ShowMessagePopup(MaintenanceMessage(), CallRetry::Offer);
}

// Composes a message from texts that exist in other messages, so that it is already translated.
static Row<DMessageData> StorageErrorMessage(const std::string& title, const std::string& reason) {
  const std::string& button = Data_UI::MessagePopup().Server_MaintenanceEndUnknown()->Confirm();
  const std::string text = title + "|" + reason + "|" + button;
  auto message = std::make_unique<DMessageData>();
  message->messageType = DMessageData::eMessageType::Alert;
  using D = DCopy;  // the loop below lists all languages of DCopy
  for (auto language : {&D::en, &D::es, &D::zh, &D::ja, &D::ko, &D::fr, &D::de, &D::it, &D::pt, &D::ru, &D::zt})
    message.get()->*language = text;
  return Definitions::Keep(std::move(message));
}

// The message about the end of the maintenance counts in quarters of an hour.
static int RoundToQuarters(double seconds) {
  constexpr int quarter = 15;         // min
  constexpr double maxSeconds = 1e6;  // over a week; prevents an overflow
  const int quarters = int(std::nearbyint(std::min(seconds, maxSeconds) / 60 / quarter));
  return std::max(1, quarters) * quarter;
}

ServerSession::RetryMessage ServerSession::MaintenanceMessage() const {
  auto& messages = Data_UI::MessagePopup();
  // A server on this device also reports maintenance if it can't save its files, which the player can fix.
  if (Storage::ServerSettings().IsServerLocal()) {
    if (lastErrorMessage == ErrorCode::diskFull)
      return {StorageErrorMessage(messages.Error_Unhandled_Live()->Title(), UICopy::General_NotEnoughSpace()->copy())};
    if (lastErrorMessage == ErrorCode::notWritable)
      return {StorageErrorMessage(UICopy::General_Storage_Title()->copy(), UICopy::General_Storage_Access()->copy())};
  }
  if (!lastPayload.Has("extra")) return {messages.Server_MaintenanceEndUnknown()};

  const std::string remaining = lastPayload["extra"].ToText();  // s; sent as a number or as text
  double seconds = 0;
  std::from_chars(remaining.data(), remaining.data() + remaining.size(), seconds);
  if (seconds < 1) return {messages.Server_MaintenanceEndOverdue()};
  return {messages.Server_MaintenanceEnd(), {std::to_string(RoundToQuarters(seconds))}};
}

// Whatever the player chooses leads to the store page, since this version can't be used any more.
void ServerSession::ShowUpdateRequired() {
  appOutOfDate = true;
  const auto popup =
      UIPopupManager::Open(UIPopupType::Conversation, ConversationLine(Data_UI::ConvoPopup().Server_UpdateRequired()));
  if (popup)
    popup->onCheckCanClose = [](Ref<UIPopupBase>) {
      Data_Common::ExternalLinks().AppStoreLink()->LinkOut();
      return false;
    };
}

// ---- the account is in use on another device

// The server has moved the player to this device. The game starts again with the received profile, or with the login after an
// error.
static void OnDeviceActive(Row<DServerCall>, int error) {
  Spinner::Hide();
  UIPopupManager::CloseAllActivePopups();
  UIScreenManager::ClearScreenHistory();
  if (GameEngine::IsInstantiated()) GameEngine::Instance()->Shutdown();
  UIScreenManager::SwitchScreen(error == ErrorCode::SUCCESS ? UIScreenType::UpdatingContent : UIScreenType::UserStart,
      {.forceIfTransitioning = true, .recordScreenHistory = false});
}

static bool IsConfirmed(Ref<UIPopupBase> popup) {
  const auto message = popup.As<MessagePopup>();
  return message && message->Response() == MessagePopup::MessageResponse::Confirm;
}

void ServerSession::ShowLoggedInElsewhere() {
  Spinner::Hide();
  UserData* const user = &Storage::User();
  const auto popup = UIPopupManager::Open(UIPopupType::LoggedAnotherDevice, {}, engine::To(user, [user](Ref<UIPopupBase> closed) {
    const bool isClosedByGame = !IsConfirmed(closed);  // the player can only confirm, see onCheckCanClose
    if (isClosedByGame) return Spinner::Hide();
    Spinner::Show();
    user->ConfirmDeviceActive({user, &OnDeviceActive});
  }));
  if (popup) popup->onCheckCanClose = &IsConfirmed;
  BringPopupsToFront();
}

// ---- sections that the next session start has to deliver

void ServerSession::ApplyRefreshList(const Value& reply) {
  const Value& list = reply["result"]["extra"]["refresh"];
  if (!list.IsList() && !list.IsNone()) QuonLog::LogError("The server's \"refresh\" value isn't a list");
  for (const Value& section : list.AsList()) HideFlags::RequestSection(section.AsText());
  if (list.Count()) HideFlags::SetRefreshRequested();
}

void ServerSession::LogServerError(int code) const {
  const std::string alternative = lastCall->altCallID.empty() ? "" : " altCallID:[" + lastCall->altCallID + "]";
  const std::string line = "ServerSession::ProcessError: ServerCall:[" + lastCall->id + "]" + alternative + " Error:[" +
      std::to_string(code) + "] Message: [" + lastErrorMessage + "]";
  if (Server::IsSilentError(code) && alternative.empty()) QuonLog::LogWarning(line);
  else QuonLog::LogError(line);
}
