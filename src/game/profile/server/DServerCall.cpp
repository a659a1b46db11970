#include "game/profile/server/DServerCall.h"
#include "core/QuonLog.h"
#include "engine/animation/Tween.h"
#include "engine/core/Text.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Value;

DServerCall::DServerCall() : server(std::make_unique<Server>()) {}
DServerCall::~DServerCall() = default;

static std::string Joined(const std::vector<std::string>& names) {
  std::string text;
  for (auto& name : names) text += (text.empty() ? "" : ", ") + name;
  return text;
}

// ---- sending

bool DServerCall::CanStartCall() const { return !isAwaitingLatencyTest && server->CanStartCall(); }

void DServerCall::Call(Value::List values, delegateLoaded onLoaded, CallRetry retry) {
  const size_t required = paramters.size();
  if (values.size() < required || values.size() > required + optionalParamters.size()) {
    QuonLog::LogError("'" + id + "'.Call() got " + std::to_string(values.size()) +
            " values, but we expected: " + Joined(paramters) + ". Optional: " + Joined(optionalParamters),
        QuonLog::Importance::Beta);
    return onLoaded(nullptr, ErrorCode::CALL_ERROR_ID_WRONG_PARAMS);
  }
  Value::Map valuesByName;
  for (size_t i = 0; i < values.size(); ++i) {
    const std::string& name = i < required ? paramters[i] : optionalParamters[i - required];
    valuesByName[name] = std::move(values[i]);
  }
  Call(std::move(valuesByName), std::move(onLoaded), retry);
}

void DServerCall::Call(Value::Map values, delegateLoaded onLoaded, CallRetry retry) {
  const bool isLatencyTest = this == Data_Common::ServerCalls().sessionLatencyTest();
  const bool isFiltered = ServerCallFiltering::ENABLED && !isLatencyTest;  // other calls wait for the test, so it is never blocked
  if (isFiltered && ServerCallFiltering::TrackQuery(id)) {
    onLoaded(this, ErrorCode::TOO_MANY_SERVER_CALLS);
    return ReportBlocked();
  }
  if (!CanStartCall()) {
    QuonLog::LogWarning("DServerCall::Call Blocked Another CAll In progress [" + id + "] - Error: CALL_ERROR_ID_CALL_IN_PROGRESS");
    return onLoaded(this, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  }
  onLoadedCall = std::move(onLoaded);
  passedData = std::move(values);
  AddPendingChanges();
  DispatchAfterLatencyTest(retry);
}

void DServerCall::ReportBlocked() {
  const std::string logEntry = "ServerCallFiltering::TrackQuery: Blocked! for :[" + id + "]";
  if (!CanStartCall()) return QuonLog::LogError(logEntry);
  int count = 0;
  const bool mustInformServer = ServerCallFiltering::ServerLoggedQuery(id, count);
  QuonLog::LogError(logEntry + " with queries:[" + std::to_string(count) + "]");
  if (!mustInformServer) return;
  Data_Common::ServerCalls().overquery()->Call(Value::List{id, count}, engine::To(this, [](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) QuonLog::Log("OnOverQueryServerNotificationReturned. Logged to Server");
  }));
}

void DServerCall::AddPendingChanges() {
  server->NumberCall();
  UserData& user = Storage::User();
  if (canSendMiscData && user.IsLoggedIn()) {
    user.ProgressData().GetMiscData(passedData.EditMap());
    user.MissionsData().GetMissionsData(passedData.EditMap());
  }
  RaceSettlement::AddReceipt(passedData);  // if the call reports a race's result
}

void DServerCall::DispatchAfterLatencyTest(CallRetry retry) {
  ServerSettings& settings = Storage::ServerSettings();
  const bool keepsSessionAlive = this == Data_Common::ServerCalls().sessionKeepAlive() && settings.HasSessionID();
  if (keepsSessionAlive) return Dispatch(retry, CallLatencyDetector::DefaultTimeout);  // needs no measured timeout

  // Calls back at once if no test is due. The call that makes the test gets here as well: it doesn't wait, since a test is running.
  isAwaitingLatencyTest = true;
  settings.KeepAliveAndCheckLatency(
      engine::To(this, [this, retry](Row<DServerCall>, int) { Dispatch(retry, Storage::ServerSettings().ServerTimeout()); }));
}

void DServerCall::Dispatch(CallRetry retry, int timeout) {
  isAwaitingLatencyTest = false;
  SetStoredAsRunning(true);
  server->SetCallTimeout(timeout);
  server->Call(this, retry, passedData, [this](int error, const Value& data) { OnServerLoaded(data, error); });
}

void DServerCall::SetStoredAsRunning(bool isRunning) const {
  if (hideFlag.empty()) return;  // the call neither changes nor loads the player's profile
  std::vector<std::string> calls = Storage::GetStringArray(runningCallsKey, ',');
  std::erase(calls, id);
  if (isRunning) calls.push_back(id);
  if (calls.empty()) Storage::Delete(runningCallsKey);
  else Storage::SetStringArray(runningCallsKey, calls, ',');
}

// ---- return to the start screen after an error

// Returns true if the player can stay on the current screen.
static bool CanContinueAfter(int error) {
  if (error == ErrorCode::INVENTORY_VALUE_BELOW_ZERO) return true;  // the player is offered the missing currency
  const bool isRacing = GameEngine::IsInstantiated();
  const UserData& user = Storage::User();
  const bool hasSession = user.IsLoggedIn() && user.HasSessionID();
  if (isRacing || !hasSession) return true;
  const bool isCheckingSession = !Data_Common::ServerCalls().sessionKeepAlive()->CanStartCall();  // that call's response decides
  return isCheckingSession || !UIScreenManager::IsInstantiated() || UIScreenManager::CurrentScreen() == UIScreenType::Home;
}

void DServerCall::FallBackToUserStart(int error) {
  if (screenFallback) return;
  QuonLog::LogError("DServerCall:OnServerLoaded - Error:[" + std::to_string(error) + "]");
  constexpr float delay = 1.47f;  // s, in which the caller can show its own message, or go home
  screenFallback = true;
  engine::Tween::Delay(delay, engine::To(this, [this] {
    screenFallback = false;
    if (UIScreenManager::CurrentScreen() == UIScreenType::Home) return;
    UIScreenManager::ClearScreenHistory();
    UIScreenManager::SwitchScreen(UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
    UIPopupManager::CloseAllActivePopupsExceptType(UIPopupType::Message);
  }))->SetUnscaled();
}

// ---- response

void DServerCall::OnServerLoaded(const Value& data, int error) {
  // Some servers put the whole response into a single member. The game's own server doesn't.
  const bool hasSingleSection = data.Count() == 1 && data.AsMap().begin()->second.IsMap();
  loadedData = hasSingleSection ? data.AsMap().begin()->second : data;

  if (canSendMiscData) {
    Storage::User().ProgressData().ParseMiscData(this, error);
    Storage::User().MissionsData().ParseMissionsUpdateData(this, error);
  }
  RaceSettlement::OnAnswer(passedData, error);
  if (ErrorCode::IsClientError(error))
    HideFlags::RequestSection(hideFlag);  // it's unknown whether the server has executed the call
  ParseTimeAndVersion();

  if (error != ErrorCode::SUCCESS && !CanContinueAfter(error)) FallBackToUserStart(error);
  onLoadedCall(this, error);
  const bool isRunningAgain = !CanStartCall();  // the callback has made this call again, which needs its data
  if (!isRunningAgain) EndCall();
}

void DServerCall::ParseTimeAndVersion() const {
  // If a call that changes data is repeated, the server sends the original response again, which contains an old time.
  const bool mayTimeBeOld = !hideFlag.empty();
  if (!mayTimeBeOld && loadedData["time"].IsNumber()) Storage::ServerSettings().CheckServerTime(loadedData["time"].AsLong());
  if (loadedData["profileVersion"].IsNumber()) HideFlags::SetSeenVersion(loadedData["profileVersion"].AsLong());
}

void DServerCall::EndCall() {
  passedData = nullptr;
  onLoadedCall = {};  // the caller may be destroyed before the next call
  SetStoredAsRunning(false);
}

bool DServerCall::isOk() const {
  const std::string& status = loadedData["status"].AsText();
  return engine::EqualIgnoringCase(status, "ok") || engine::EqualIgnoringCase(status, "repeat");
}

const Value& DServerCall::GetItem(std::string_view key) const {
  if (!ContainsKey(key)) QuonLog::LogError("The key '" + std::string(key) + "' does not exist inside '" + id + "'");
  return loadedData[key];
}

// ---- not called by the game yet

const Value* DServerCall::FindTyped(std::string_view key, Value::Kind kind, const char* caller) const {
  static constexpr const char* kindNames[] = {
      "nothing", "bool", "long", "double", "text", "list", "map"};  // in Value::Kind's order
  if (!loadedData.Count()) {
    QuonLog::LogError("null!!, Get <T> of '" + std::string(key) + "'");
    return nullptr;
  }
  if (key.empty()) {
    QuonLog::LogError("null key supplied.");
    return nullptr;
  }
  const Value& item = GetItem(key);
  if (item.GetKind() == kind) return &item;
  if (ContainsKey(key))
    QuonLog::LogError(std::string(caller) + "[" + std::string(key) + "] type is invalid. T: " + kindNames[int(kind)] +
        ", Expected: " + kindNames[int(item.GetKind())]);
  return nullptr;
}
