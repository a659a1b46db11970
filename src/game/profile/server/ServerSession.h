#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/net/HttpRequest.h"
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/UIPopupBase.h"

class DMessageData;

// The transport of a call, the lowest of three layers:
//   DServerCall     what the game uses: a named call with its parameters and its last response
//   Server          decides whether the caller or the player is informed of an error
//   ServerSession   sends the call and receives the response
// There is one for each DServerCall, so it sends one call at a time. It encrypts the parameters, aborts the request if it makes no
// progress, and decrypts the response. It repeats the call if the player agrees or if the server has lost the session, and reports
// only the final response.
//   ServerSession.cpp          sending a call and processing its response
//   ServerSessionErrors.cpp    handling of the server's errors
//   ServerSessionRetry.cpp     the question whether to retry the call
class ServerSession {
 public:
  ENUM_IN_CLASS(CallStatus, None = 0, Sending = 1, OK = 5, Error = 10)
  using FinishedCallback = std::function<void(int error, const engine::Value& payload)>;
  static engine::Static<double> TimeOfLastSuccessfulCall;  // real time in s when any call last succeeded; -1: none yet

  void Call(Row<DServerCall> row, CallRetry retry, const engine::Value& parameters, FinishedCallback callFinished);
  bool CanStartCall() const { return callId.empty(); }  // false until the final response is reported
  void AbortCall();                                     // without calling back
  void SetCallTimeout(int seconds) { timeout = seconds; }

  int GetLastErrorID() const { return lastErrorID; }
  const std::string& GetLastErrorMessage() const { return lastErrorMessage; }
  Row<DServerCall> GetLastCall() const { return lastCall; }  // null before the first call

  // Fetches all of the player's data again, since game and server disagree. Does nothing if this was already done because of the
  // same error.
  void OnForceServerResync();

  // ---- not called by the game yet
  CallStatus GetCallStatus() const { return callStatus; }
  bool PendingRetry() const { return pendingRetry; }

 private:
  // Aborts a request that has made no progress for too long.
  struct Watchdog {
    double maxTimeWithoutProgress = 0;  // s
    double timeWithoutProgress = 0;     // s
    float lastProgress = -1;
    bool isDownload = false;
    void Check(engine::HttpRequest& request);
  };

  // The encrypted call, kept so that a retry is identical, and the server recognises it as the same call.
  struct SealedCall {
    Row<DServerCall> row;
    std::string session;
    std::string body;
  };
  // Whether a new session has been requested because the server had lost the old one. This is done only once for each attempt.
  enum class NewSession { NotRequested, Requested, Tried };

  struct RetryMessage {
    Row<DMessageData> row;
    std::vector<std::string> parameters = {};
  };

  // ---- sending and receiving: Call starts MakeCall, which sends requests and waits for each response. ProcessTheCall passes it to
  // ProcessTransportError or ProcessReply, and ProcessReply passes it to ProcessSuccess or ProcessError.
  engine::Routine MakeCall();
  void ReportResult();
  void Send(Row<DServerCall> row, const engine::Value& parameters);
  std::shared_ptr<engine::HttpRequest> CreateRequest(Row<DServerCall> row, engine::Value parameters);
  void Resend() { Send(lastCall, lastCallData); }
  void ProcessTheCall(const engine::HttpRequest& response);
  void ProcessReply(const std::string& body);
  void ProcessSuccess(const engine::Value& reply);
  void ExtractPayload(const engine::Value& reply);
  void ProcessTransportError(const engine::HttpRequest& response);
  void SetError(int code, std::string message);
  void TrackDuration(double seconds) const;

  // ---- server errors
  void ProcessError(const engine::Value& reply);
  void HandleError(int code);
  void ReInitialise();
  void Resync(int code);
  void ShowMaintenance();
  RetryMessage MaintenanceMessage() const;
  void ShowUpdateRequired();
  static void ShowLoggedInElsewhere();
  static void ApplyRefreshList(const engine::Value& reply);
  void LogServerError(int code) const;

  // ---- asking the player to retry: see ServerSessionRetry.cpp
  void ShowMessagePopup(RetryMessage message, CallRetry retry);
  void OfferRetry();
  void ShowRetryMessage();
  void ContinueSpinner();  // if the question has interrupted it
  void Retry();
  void OnRetryPopupClosed();

  // ---- the running call, or the last one. Each call resets all of this.
  std::string callId;  // random id; "": no call is running
  Row<DServerCall> lastCall;
  engine::Value lastCallData;  // parameters sent
  SealedCall sealedCall;
  FinishedCallback onCallFinished;
  CallStatus callStatus = CallStatus::None;
  int lastErrorID = ErrorCode::SUCCESS;
  std::string lastErrorMessage;
  engine::Value lastPayload;  // data received
  NewSession newSession = NewSession::NotRequested;
  CallRetry allowRetry = CallRetry::Offer;
  bool pendingRetry = false;  // waiting for the player's decision
  int retryAttempts = 0;      // how often the player was asked

  // ---- its HTTP request
  int timeout = 10;                              // s without progress after which it fails; DServerCall sets it before each call
  engine::Ref<engine::RunningRoutine> routine;   // runs MakeCall
  std::shared_ptr<engine::HttpRequest> request;  // null: none is in progress
  bool isFetchingKey = false;                    // the request fetches the server's key, before the call itself
  Watchdog watchdog;

  // ---- the question whether to retry
  RetryMessage retryMessage;
  int knownConfirmations = 0;                  // tells whether the player has agreed to retry in the message of another call
  engine::Ref<UIPopupBase> retryMessagePopup;  // null: not shown
  bool interruptsSpinner = false;              // the spinner was hidden for the question, and has to be shown again

  // ---- kept from call to call
  bool resyncAttempted = false;  // the profile was already fetched again after an error
  bool appOutOfDate = false;     // the server supports only newer versions
};
