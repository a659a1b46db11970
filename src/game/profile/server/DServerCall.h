#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Value.h"
#include "game/data/DData.h"

class DServerCall;
class Server;

// How a server call answers: itself, for its data (none when it was refused for its parameters), and an ErrorCode, -1 for success.
using delegateLoaded = engine::Callback<Row<DServerCall>, int>;

// A named call to the game server. Several go on side by side, each of them once at a time.
//   Data_Common::ServerCalls().carUpgrade()->Call({items, car.id, level}, To<&UserCarData::OnUpgraded>(this));
//   void OnUpgraded(Row<DServerCall> call, int error) { if (error == ErrorCode::SUCCESS) Take(call->GetItem("carDetails")); }
// On its way it takes the profile's changes along. Whatever the server's trouble is (no network, maintenance, another device)
// is told to the player by the call itself; its caller waits until it is over, and hears only the last answer.
class DServerCall : public DData {
 public:
  // Stored by this key: the ids of those on their way that change something. The next start finds which the game's end cut off.
  static constexpr const char* unanswered = "activeCall";

  std::string altCallID;                                  // the call whose address it shares; "": its own
  std::vector<std::string> paramters, optionalParamters;  // their names, in order
  bool canSendMiscData = false;                           // takes the profile's changes along
  std::string hideFlag;                                   // the section of the profile that it changes
  float callTimeoutMultiplier = 0;                        // of the time without progress after which it ends; 0: 1
  bool suppressErrors = false;                            // its caller hears of every failure, the player of none

  DServerCall();
  ~DServerCall() override;

  // Values in the order of the parameters, the optional ones last; or by their names, of which none is checked.
  void Call(engine::Value::List values = {}, delegateLoaded onLoaded = {}, bool allowRetry = true);
  void Call(engine::Value::Map values, delegateLoaded onLoaded = {}, bool allowRetry = true);
  void ClearCallback() { onLoadedCall = {}; }
  const delegateLoaded& OnLoadedCall() const { return onLoadedCall; }
  const engine::Value& PassedData() const { return passedData; }  // of the call in progress

  // ---- the last answer
  const engine::Value& GetData() const { return loadedData; }  // a map
  bool ContainsKey(std::string_view key) const { return loadedData.Has(key); }
  bool isOk() const;                                         // it says "status": "ok" or "repeat"
  const engine::Value& GetItem(std::string_view key) const;  // none, with a line in the log, when there is no such
  // T: int64_t, std::string, Value::Map or Value::List. Another type in the answer reads as 0, "" or empty, with a line in the log.
  template <class T> T GetItem(std::string_view key) const { return As<T>(Typed(key, KindOf<T>(), "GetItem<T>")); }
  template <class T> bool TryGetItem(std::string_view key, T& value) const {  // absent: false, and no line
    const engine::Value* item = ContainsKey(key) ? Typed(key, KindOf<T>(), "TryGetItem<T>") : nullptr;
    value = As<T>(item);
    return item;
  }
  const engine::Value::List& GetList(std::string_view key) const { return loadedData[key].AsList(); }  // absent: empty

  bool CanStartCall() const;                     // false until its last answer is there
  Server& GetServer() const { return *server; }  // what carries its calls
  float CallTimeoutMultiplier() const { return callTimeoutMultiplier > 0 ? callTimeoutMultiplier : 1; }

 private:
  template <class T> static engine::Value::Kind KindOf() { return engine::Value(T()).GetKind(); }
  template <class T> static T As(const engine::Value* item) {
    if (!item) return T();
    if constexpr (std::is_same_v<T, int64_t>) return item->AsLong();
    else if constexpr (std::is_same_v<T, std::string>) return item->AsText();
    else if constexpr (std::is_same_v<T, engine::Value::Map>) return item->AsMap();
    else return item->AsList();
  }
  const engine::Value* Typed(std::string_view key, engine::Value::Kind kind, const char* by) const;  // none: it isn't of that kind

  void ReportBlocked();
  void NoteUnanswered(bool is) const;
  void Dispatch(bool allowRetry, int timeout);
  void OnServerLoaded(const engine::Value& data, int error);
  void FallBackToUserStart(int error);

  bool isAtGate = false;        // accepted; the connection is tested first
  bool screenFallback = false;  // the player goes back to the start in a moment
  delegateLoaded onLoadedCall;
  engine::Value passedData, loadedData;
  std::unique_ptr<Server> server;
};
