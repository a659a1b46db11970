#include "game/profile/server/ServerSession.h"
#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/AnalyticsUtilities.h"
#include "server/Call.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Clock, engine::HttpRequest, engine::Routine, engine::Value;
using UI::Spinner;

engine::Static<double> ServerSession::TimeOfLastSuccessfulCall{-1};

void ServerSession::Call(Row<DServerCall> row, CallRetry retry, const Value& parameters, FinishedCallback callFinished) {
  if (appOutOfDate) return callFinished(ErrorCode::SERVER_APP_NEEDS_UPDATING, {});
  if (!CanStartCall()) return callFinished(ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS, {});

  onCallFinished = std::move(callFinished);
  callId = StringCollider::SuperString::RandomString(8);
  lastCall = row;
  lastCallData = parameters;
  allowRetry = retry;
  callStatus = CallStatus::Sending;
  lastErrorID = ErrorCode::SUCCESS;
  lastErrorMessage = "";
  lastPayload = nullptr;
  sealedCall = {};
  newSession = NewSession::NotRequested;
  pendingRetry = false;
  retryAttempts = 0;
  routine = ProfileRoutines::Start(MakeCall());
}

// Sends one request after another, until the final response has arrived:
//   1. for the key of a server on another machine, before the first call to it
//   2. the call itself
//   3. for a new session, if the server has lost the old one; then the call again
//   4. after some errors, the call again if the player agrees
Routine ServerSession::MakeCall() {
  const double start = Clock::realTime;
  Resend();
  while (request || pendingRetry) {
    const bool hasResponse = !pendingRetry && request->IsDone();
    if (hasResponse) {
      const std::shared_ptr<HttpRequest> response = std::exchange(request, nullptr);
      ProcessTheCall(*response);  // may send another request
      continue;
    }
    if (pendingRetry) OfferRetry();
    else watchdog.Check(*request);
    co_await engine::NextFrame();
  }

  TrackDuration(Clock::realTime - start);
  callId = "";  // reset first, since the callback may start another call
  ReportResult();
}

void ServerSession::ReportResult() {
  const FinishedCallback callback = std::exchange(onCallFinished, nullptr);
  if (!callback) return;
  try {
    callback(lastErrorID, lastPayload);
  } catch (...) {
    Spinner::Hide();  // the interrupted callback can't hide it any more
    UIScreenManager::LockUIInput(false);
    throw;
  }
}

void ServerSession::TrackDuration(double seconds) const {
  constexpr double slowFrom = .75;  // s; faster calls aren't reported
  if (seconds <= slowFrom) return;
  Analytics::Utilities::TIME = float(seconds * 1000);  // a value of the event
  Data_Common::Tracking().Event_Calls()->LogEvent({.action = {lastCall->id},
      .label = {callId, std::string(engine::EnumNames<CallStatus>::Of(callStatus))},
      .value = retryAttempts});
}

void ServerSession::AbortCall() {
  if (callId.empty()) return;
  QuonLog::Log("Abort Call Requested");
  SetError(ErrorCode::CALL_ERROR_ID_ABORTED, "Aborted");
  onCallFinished = nullptr;
  pendingRetry = false;
  callId = "";
  if (request) std::exchange(request, nullptr)->Abort();
  ContinueSpinner();
  if (routine) routine->Stop();
}

// ---- sending

void ServerSession::Send(Row<DServerCall> row, const Value& parameters) {
  watchdog = {.maxTimeWithoutProgress = lastCall->CallTimeoutMultiplier() * timeout};
  try {
    isFetchingKey = !Storage::ServerSettings().IsKeyExchangeDone();
    request = isFetchingKey ? Storage::ServerSettings().CreateKeyRequest() : CreateRequest(row, parameters);
    request->Send();
  } catch (const server::Refusal& refusal) {  // the game's own server can't start: a later version has been used here
    request = nullptr;
    SetError(refusal.code, refusal.what());
    HandleError(refusal.code);
  } catch (const std::exception& e) {  // Server informs the player of this error
    request = nullptr;
    SetError(ErrorCode::CALL_ERROR_ID_NOTSURE, e.what());
  }
}

std::shared_ptr<HttpRequest> ServerSession::CreateRequest(Row<DServerCall> row, Value parameters) {
  ::ServerSettings& settings = Storage::ServerSettings();
  const std::string session = settings.SessionID();
  // Seals a call only once, so that the server recognises a repetition.
  if (sealedCall.row != row || sealedCall.session != session) {
    parameters.EditMap();  // a map even without parameters
    if (!parameters.Has(WireFormat::deviceID)) settings.AddDeviceID(parameters);
    sealedCall = {row, session, WireFormat::Seal(parameters, session)};
  }
  const std::string& name = row->altCallID.empty() ? row->id : row->altCallID;
  auto request = HttpRequest::Put(settings.ServerCallURL() + name, sealedCall.body);
  request->SetExpectContinue(true);  // a server that refuses the call then doesn't have to receive its body
  request->SetHeader(WireFormat::sessionHeader, session.empty() ? WireFormat::noSession : session);
  request->SetHeader("Content-Type", WireFormat::contentType);
  return request;
}

// Aborts the request if neither upload nor download has progressed for too long. The upload comes first.
void ServerSession::Watchdog::Check(HttpRequest& request) {
  if (timeWithoutProgress >= maxTimeWithoutProgress) return request.Abort();
  const float progress = isDownload ? request.DownloadProgress() : request.UploadProgress();
  if (progress > lastProgress) {
    lastProgress = progress;
    timeWithoutProgress = 0;
  }
  if (!isDownload && lastProgress >= 1) {
    isDownload = true;
    lastProgress = -1;
  }
  constexpr float longestFrame = 2;  // s; in longer frames, the game itself was blocked, not the request
  if (Clock::realDelta < longestFrame) timeWithoutProgress += Clock::realDelta;
}

// ---- receiving; see WireFormat.h for the members of a response

void ServerSession::ProcessTheCall(const HttpRequest& response) {
  if (isFetchingKey && Storage::ServerSettings().ProcessKeyResponse(response)) return Resend();  // now sends the call itself
  const bool isOk = response.Error().empty() && response.Status() >= 200 && response.Status() < 300;
  if (isOk && !isFetchingKey) ProcessReply(response.Body());
  else ProcessTransportError(response);
  if (pendingRetry) {
    Spinner::Interrupt(/*text=*/nullptr);  // hides the spinner while the player is asked whether to retry
    interruptsSpinner = true;
  } else {
    ContinueSpinner();
  }
}

void ServerSession::ProcessReply(const std::string& body) {
  if (body.empty())
    return SetError(ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE, "ProcessTheCall::Empty String from downloadHandler.text");
  try {
    const Value reply = engine::ReadJson(body);
    if (!reply.IsMap()) throw std::invalid_argument("the response isn't a JSON object");
    if (reply.Has("error")) ProcessError(reply);
    else ProcessSuccess(reply);
  } catch (const std::exception& e) {  // logs only what precedes the first object, since objects may contain a session id
    const std::string start = body.substr(0, std::min<size_t>(64, body.find('{')));
    SetError(ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE,
        StringCollider::SuperString::Format("[DESERIALISATION_FAILURE] Message:[", e.what(), "] Text:[", start, "]"));
  }
}

static const std::string& NewSessionID(const Value& reply) { return reply["s"]["s"].AsText(); }  // "": the session continues

void ServerSession::ProcessSuccess(const Value& reply) {
  ::ServerSettings& settings = Storage::ServerSettings();
  TimeOfLastSuccessfulCall = Clock::realTime;
  settings.SetIsMaintenanceMode(false);
  if (const std::string& session = NewSessionID(reply); !session.empty()) settings.SetSessionID(session);
  if (newSession == NewSession::Requested) {
    newSession = NewSession::Tried;  // the call is repeated next; it fails if the server doesn't know the new session either
    QuonLog::Log("Resending initial request");
    HideFlags::RequestSection("ALL");  // the player's data in this response isn't parsed
    return Resend();
  }
  callStatus = CallStatus::OK;
  lastErrorID = ErrorCode::SUCCESS;
  lastErrorMessage = "";
  ExtractPayload(reply);
}

void ServerSession::ExtractPayload(const Value& reply) {
  lastPayload = Value::Map();
  if (reply.Has("p")) {
    if (!reply["p"].IsText()) throw std::invalid_argument("the payload isn't text");
    const std::string& newSessionID = NewSessionID(reply);  // not the stored one, which another call may have changed
    const Value payload = WireFormat::Open(reply["p"].AsText(), newSessionID.empty() ? sealedCall.session : newSessionID);
    if (payload.IsMap()) lastPayload = payload;
    else SetError(ErrorCode::CALL_ERROR_ID_INVALID_PAYLOAD, "Broken Payload");
  }
  const Value& envelope = reply.Has("result") ? reply["result"] : reply;
  if (envelope.Has("extra")) lastPayload.Set("extra", envelope["extra"]);
}

// Returns true if a proxy got no response from the server. The server may still have executed the call.
static bool IsGatewayError(int status) { return status >= 502 && status <= 504; }

void ServerSession::ProcessTransportError(const HttpRequest& response) {
  const std::string status = std::to_string(response.Status());
  // The server always answers the request for its key. Another response comes from the network, such as the login page of a hotel.
  const bool hasReachedServer = response.Error().empty() && !IsGatewayError(response.Status()) && !isFetchingKey;
  if (hasReachedServer) {
    SetError(ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE, status);
  } else {
    SetError(ErrorCode::CALL_ERROR_ID_NORESPONSE, response.Error().empty() ? status : response.Error());
    ShowMessagePopup({Data_UI::MessagePopup().Network_ConnectionError(), {std::to_string(retryAttempts)}}, allowRetry);
  }
  const std::string alternative = lastCall->altCallID.empty() ? "" : " (" + lastCall->altCallID + ")";
  QuonLog::LogError("Call error. Call: [" + lastCall->id + "]" + alternative + " \nError:[" + std::to_string(lastErrorID) +
      "]\nMessage: " + lastErrorMessage);
}

void ServerSession::SetError(int code, std::string message) {
  callStatus = CallStatus::Error;
  lastErrorID = code;
  lastErrorMessage = std::move(message);
}
