#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Value.h"
#include "game/data/DData.h"

class DServerCall;
class Server;

// Callback of a server call. Receives the call, from which the response can be read, and an ErrorCode. The call is null if its
// parameters were wrong.
using delegateLoaded = engine::Callback<Row<DServerCall>, int>;

// Whether the game offers the player to repeat the call after a connection error.
enum class CallRetry { Offer, Never };

// A named call to the game server. Different calls run concurrently, but the same call only once at a time.
//   Data_Common::ServerCalls().carUpgrade()->Call({items, car.id, level}, To<&UserCarData::OnUpgraded>(this));
//   void OnUpgraded(Row<DServerCall> call, int error) { if (error == ErrorCode::SUCCESS) Take(call->GetItem("carDetails")); }
// Calls with canSendMiscData also send the profile's pending changes. The call itself informs the player about missing connections,
// maintenance, or the use of another device. Its caller receives only the final response, and none at all if the game has to start
// again. Unlike the rows of other data sheets, these also have a state: the call in progress and its last response.
class DServerCall : public DData {
 public:
  // Storage key for the ids of running calls that have a hideFlag, separated by commas. By these, the next start detects calls that
  // were interrupted by the end of the game.
  static constexpr const char* runningCallsKey = "activeCall";

  std::string altCallID;                       // the call whose address it shares; "": none
  std::vector<std::string> paramters;          // names, in order
  std::vector<std::string> optionalParamters;  // names, in order
  bool canSendMiscData = false;                // the profile's pending changes are sent along
  std::string hideFlag;                        // section of the profile that the call changes or loads, see HideFlags; "": none
  float callTimeoutMultiplier = 0;             // factor on the timeout; 0 counts as 1
  bool suppressErrors = false;                 // reports every error to the caller, and none to the player

  DServerCall();
  ~DServerCall() override;

  // Takes the values in the order of the parameters. Optional parameters come last.
  void Call(engine::Value::List values = {}, delegateLoaded onLoaded = {}, CallRetry retry = CallRetry::Offer);
  // Takes the values by the names of their parameters, which aren't checked.
  void Call(engine::Value::Map values, delegateLoaded onLoaded = {}, CallRetry retry = CallRetry::Offer);
  void ClearCallback() { onLoadedCall = {}; }                          // the caller of an aborted call isn't called back
  const delegateLoaded& OnLoadedCall() const { return onLoadedCall; }  // for popups that repeat the call
  const engine::Value& PassedData() const { return passedData; }       // parameters of the call in progress

  // ---- the last response
  const engine::Value& GetData() const { return loadedData; }  // a map
  bool ContainsKey(std::string_view key) const { return loadedData.Has(key); }
  bool isOk() const;                                         // "status" is "ok" or "repeat"
  const engine::Value& GetItem(std::string_view key) const;  // logs an error if the key is absent
  const engine::Value::List& GetList(std::string_view key) const { return loadedData[key].AsList(); }

  bool CanStartCall() const;                     // false until the last call is answered
  Server& GetServer() const { return *server; }  // sends its calls
  float CallTimeoutMultiplier() const { return callTimeoutMultiplier > 0 ? callTimeoutMultiplier : 1; }

  // ---- not called by the game yet
  // T: int64_t, std::string, Value::Map or Value::List. A value of another type reads as 0, "" or empty, and is logged.
  template <class T> T GetItem(std::string_view key) const { return As<T>(FindTyped(key, KindOf<T>(), "GetItem<T>")); }
  template <class T> bool TryGetItem(std::string_view key, T& value) const {  // false if the key is absent or has another type
    const engine::Value* item = ContainsKey(key) ? FindTyped(key, KindOf<T>(), "TryGetItem<T>") : nullptr;
    value = As<T>(item);
    return item;
  }

 private:
  // ---- sending
  void ReportBlocked();      // logs that there were too many calls, and informs the server once
  void AddPendingChanges();  // adds the profile's changes to the parameters
  // If a latency test is due, the call waits for the test, and is sent even if the test fails.
  void DispatchAfterLatencyTest(CallRetry retry);
  void Dispatch(CallRetry retry, int timeout);    // timeout: in s
  void SetStoredAsRunning(bool isRunning) const;  // see runningCallsKey

  // ---- the response
  void OnServerLoaded(const engine::Value& data, int error);
  void ParseTimeAndVersion() const;
  void EndCall();
  void FallBackToUserStart(int error);  // returns to the start screen after a moment

  delegateLoaded onLoadedCall;
  engine::Value passedData;
  engine::Value loadedData;
  bool isAwaitingLatencyTest = false;
  bool screenFallback = false;  // the return to the start screen is scheduled
  std::unique_ptr<Server> server;

  // ---- for GetItem<T> and TryGetItem
  template <class T> static engine::Value::Kind KindOf() { return engine::Value(T()).GetKind(); }
  template <class T> static T As(const engine::Value* item) {
    if (!item) return T();
    if constexpr (std::is_same_v<T, int64_t>) return item->AsLong();
    else if constexpr (std::is_same_v<T, std::string>) return item->AsText();
    else if constexpr (std::is_same_v<T, engine::Value::Map>) return item->AsMap();
    else return item->AsList();
  }
  // Returns null if the value has another type.
  const engine::Value* FindTyped(std::string_view key, engine::Value::Kind kind, const char* caller) const;
};
