#pragma once
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/net/HttpRequest.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"

class DMessageData;

// Carries one call at a time to the game server and brings its answer back: seals and sends it, ends it when nothing moves any
// more, opens the answer. It sends it again when the player says so or the server has lost the session, and reports the last
// answer only. Each call has a transport of its own.
//   ServerSession.cpp          the way of a call
//   ServerSessionErrors.cpp    what the game does about each of the server's errors
class ServerSession {
 public:
  ENUM_IN_CLASS(CallStatus, None = 0, Sending = 1, OK = 5, Error = 10)
  using Finished = std::function<void(int error, const engine::Value& payload)>;
  static engine::Static<double> TimeOfLastSuccessfulCall;  // s of real time, of any call; -1: none yet

  void Call(Row<DServerCall> row, bool allowRetry, const engine::Value& parameters, Finished callFinished);
  bool CanStartCall() const { return callId.empty(); }  // false until its last answer is reported
  void AbortCall();                                     // nobody is called back
  void SetCallTimeout(int seconds) { timeout = seconds; }

  CallStatus GetCallStatus() const { return callStatus; }
  int GetLastErrorID() const { return lastErrorID; }
  const std::string& GetLastErrorMessage() const { return lastErrorMessage; }
  Row<DServerCall> GetLastCall() const { return lastCall; }  // none before the first
  bool PendingRetry() const { return pendingRetry; }

  void OnForceServerResync();  // game and server don't agree on what the player has: all of it is fetched anew, once

 private:
  // Ends a request in which nothing has moved for too long.
  struct Watchdog {
    double idle = 0, waited = 0;  // s
    float seen = -1;              // of the progress
    bool isDownload = false;
    void Look(engine::HttpRequest& request);
  };

  // ---- the way of a call
  engine::Routine MakeCall();
  void Send(Row<DServerCall> row, const engine::Value& parameters);
  std::shared_ptr<engine::HttpRequest> Request(Row<DServerCall> row, engine::Value parameters);
  void SendAgain() { Send(lastCall, lastCallData); }
  void ProcessTheCall(const engine::HttpRequest& answered);
  void ProcessReply(const std::string& body);
  void ProcessSuccess(const engine::Value& reply);
  void ExtractPayload(const engine::Value& reply);
  void ProcessTransportError(const engine::HttpRequest& answered);
  void SetError(int code, std::string message);
  void TrackDuration(double seconds) const;

  // ---- the server's errors
  void ProcessError(const engine::Value& reply);
  void React(int code);
  void ReInitialise();
  void Resync(int code);
  void ShowMaintenance();
  void ShowUpdateRequired();
  static void ShowLoggedInElsewhere();
  static void ApplyRefreshList(const engine::Value& reply);
  void LogServerError(int code) const;

  // ---- asking the player to try again
  void ShowMessagePopup(Row<DMessageData> message, bool allowCallRetry, std::vector<std::string> parameters);
  void OfferRetry();
  static void KeepInReach(engine::Ref<UIPopupBase> message);
  void Retry();
  void OnRetryPopupClosed();

  int timeout = 10;    // s without progress
  std::string callId;  // drawn for each call; "": none runs
  engine::Ref<engine::RunningRoutine> routine;
  std::shared_ptr<engine::HttpRequest> request;  // on its way
  bool isMeeting = false;                        // it asks a server elsewhere for its key first
  Watchdog watchdog;
  Finished onCallFinished;

  Row<DServerCall> lastCall;
  engine::Value lastCallData, lastPayload;  // what it was sent, what came back
  // sent again as it is: so the server knows it for the same call
  struct {
    Row<DServerCall> row;
    std::string session, body;
  } sealed;
  CallStatus callStatus = CallStatus::None;
  int lastErrorID = -1;
  std::string lastErrorMessage;

  bool allowRetry = true;
  bool pendingRetry = false;  // waits for the player
  int retryAttempts = 0;      // of this call
  struct {
    Row<DMessageData> row;
    std::vector<std::string> parameters;
  } retryMessage;
  int retriesSeen = 0;  // that the player had said yes to when this call began to wait
  engine::Ref<UIPopupBase> retryMessagePopup;
  bool interruptsSpinner = false;  // since the player was asked

  bool reInitialising = false;    // a new session is asked for
  bool wasReInitialised = false;  // in this call: once is enough
  bool resyncAttempted = false;   // the profile was fetched anew after an error
  bool appOutOfDate = false;      // the server speaks to newer versions only
};
