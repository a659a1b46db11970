#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSession.h"

// Connects a DServerCall, which is what the game uses, with its transport, a ServerSession. Decides whether an error is reported to
// the caller, the player, or both (see ErrorCode::IsSpecialError). Each DServerCall has a Server of its own.
class Server {
 public:
  using ResponseCallback = std::function<void(int error, const engine::Value& payload)>;

  bool CanStartCall() const { return session.CanStartCall(); }
  void Call(Row<DServerCall> row, CallRetry retry, const engine::Value& parameters, ResponseCallback onReturn);
  // Aborts the call without calling back. Returns false if it has already succeeded, or if this server belongs to another call.
  bool AbortCall(Row<DServerCall> row);
  void SetCallTimeout(int seconds) { session.SetCallTimeout(seconds); }
  int LastError() const { return session.GetLastErrorID(); }
  const std::string& LastErrorMessage() const { return session.GetLastErrorMessage(); }

  // True for errors that occur in normal play, and therefore aren't logged as errors.
  static constexpr bool IsSilentError(int code) {
    constexpr int unnamedError = 59;  // only sent by other servers than the game's own
    return code == ErrorCode::INVENTORY_VALUE_BELOW_ZERO || code == unnamedError;
  }
  static engine::Value::Map ServerInitVars();  // parameters of each session start: system, language, version …

  // Numbers calls and changes of the profile in a common sequence, so that no response overwrites a change newer than its call: a
  // mission that was changed after the call was numbered keeps its progress when the response arrives.
  static int64_t NextSequenceNumber();
  void NumberCall() { callNumber = NextSequenceNumber(); }  // call it before adding the changes to the parameters
  bool IsOlderThan(int64_t changeNumber) const { return callNumber < changeNumber; }

 private:
  Row<DServerCall> LastCall() const { return session.GetLastCall(); }
  void AbortActiveCall();
  void OnServerCallReturned(Row<DServerCall> row, int error, const engine::Value& payload);

  ServerSession session;
  ResponseCallback onCallDataReturned;
  int64_t callNumber = 0;  // sequence number of the current or last call
};
