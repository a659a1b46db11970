#pragma once
#include "game/profile/server/ServerSession.h"

// Stands between a call and its transport, and decides who hears of an error: the caller, the player, or both.
class Server {
 public:
  using Returned = std::function<void(const engine::Value& payload, int error)>;

  bool CanStartCall() const { return session.CanStartCall(); }
  void Call(Row<DServerCall> row, bool allowRetry, const engine::Value& parameters, Returned onReturn);
  bool AbortCall(Row<DServerCall> row);  // false: another call runs, or it has succeeded; else nobody is called back
  void AbortActiveCall();
  void SetCallTimeout(int seconds) { session.SetCallTimeout(seconds); }
  int LastError() const { return session.GetLastErrorID(); }
  const std::string& LastErrorMessage() const { return session.GetLastErrorMessage(); }
  Row<DServerCall> LastCall() const { return session.GetLastCall(); }

  static constexpr bool IsSilentError(int code) { return code == 59 || code == 302; }  // part of the game: no line in the log
  static engine::Value::Map ServerInitVars();  // what every session start tells: system, language, version …

  // Calls and the profile's changes are numbered together, so that no answer takes back what is newer than its call.
  static int64_t NumberChange();
  void NumberCall() { number = NumberChange(); }  // before it takes the changes along
  bool IsOlderThan(int64_t change) const { return number < change; }

 private:
  void OnServerCallReturned(Row<DServerCall> row, int error, const engine::Value& payload);

  ServerSession session;
  Returned onCallDataReturned;
  int64_t number = 0;  // of the call in progress, or the last one
};
