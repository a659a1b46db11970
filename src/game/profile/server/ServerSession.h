#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/net/HttpRequest.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"

class DMessageData;

// Sends one call at a time to the game server and returns its response: encrypts the parameters, aborts the request if it makes no
// progress, and decrypts the response. Repeats the call if the player agrees or if the server has lost the session, and reports
// only the final response. Each call has its own transport.
//   ServerSession.cpp          sending a call and processing its response
//   ServerSessionErrors.cpp    handling of the server's errors
class ServerSession {
 public:
  ENUM_IN_CLASS(CallStatus, None = 0, Sending = 1, OK = 5, Error = 10)
  using FinishedCallback = std::function<void(int error, const engine::Value& payload)>;
  static engine::Static<double> TimeOfLastSuccessfulCall;  // real time in s when any call last succeeded; -1: none yet

  void Call(Row<DServerCall> row, bool allowRetry, const engine::Value& parameters, FinishedCallback callFinished);
  bool CanStartCall() const { return callId.empty(); }  // false until the final response is reported
  void AbortCall();                                     // without calling back
  void SetCallTimeout(int seconds) { timeout = seconds; }

  int GetLastErrorID() const { return lastErrorID; }
  const std::string& GetLastErrorMessage() const { return lastErrorMessage; }
  Row<DServerCall> GetLastCall() const { return lastCall; }  // null before the first call

  // Fetches all of the player's data again, since game and server disagree. Only once, in case that this doesn't help.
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

  // ---- sending and receiving
  engine::Routine MakeCall();
  void Send(Row<DServerCall> row, const engine::Value& parameters);
  std::shared_ptr<engine::HttpRequest> Request(Row<DServerCall> row, engine::Value parameters);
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
  void ShowUpdateRequired();
  static void ShowLoggedInElsewhere();
  static void ApplyRefreshList(const engine::Value& reply);
  void LogServerError(int code) const;

  // ---- asking the player to retry
  void ShowMessagePopup(Row<DMessageData> message, bool allowCallRetry, std::vector<std::string> parameters);
  void OfferRetry();
  void ContinueSpinner();  // if the question has interrupted it
  static void KeepAccessible(engine::Ref<UIPopupBase> message);
  void Retry();
  void OnRetryPopupClosed();

  int timeout = 10;    // s without progress after which the call fails; DServerCall sets it before each call
  std::string callId;  // random id of the running call; "": none
  engine::Ref<engine::RunningRoutine> routine;
  std::shared_ptr<engine::HttpRequest> request;  // in progress
  bool isFetchingKey = false;                    // the request fetches the server's key, before the call itself
  Watchdog watchdog;
  FinishedCallback onCallFinished;

  Row<DServerCall> lastCall;
  engine::Value lastCallData;  // parameters sent
  engine::Value lastPayload;   // data received
  // The encrypted call, kept so that a retry is identical, and the server recognises it as the same call.
  struct {
    Row<DServerCall> row;
    std::string session;
    std::string body;
  } sealedCall;
  CallStatus callStatus = CallStatus::None;
  int lastErrorID = -1;  // an ErrorCode; -1: success
  std::string lastErrorMessage;

  bool allowRetry = true;
  bool pendingRetry = false;  // waiting for the player
  int retryAttempts = 0;      // number of retries of this call
  struct {
    Row<DMessageData> row;
    std::vector<std::string> parameters;
  } retryMessage;
  int retriesSeen = 0;  // If retriesConfirmed differs from it, the player has agreed in another call's message.
  engine::Ref<UIPopupBase> retryMessagePopup;
  bool interruptsSpinner = false;  // while the player is being asked

  bool reInitialising = false;    // requesting a new session
  bool wasReInitialised = false;  // a new session was already requested for this call, which is done only once
  bool resyncAttempted = false;   // the profile was already fetched again after an error
  bool appOutOfDate = false;      // the server supports only newer versions
};
