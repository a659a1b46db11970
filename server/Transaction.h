#pragma once
#include <map>
#include "engine/core/Value.h"
#include "server/State.h"

namespace server {

using engine::Value;

// The state as one call sees it, from its first look on. What the call changes is kept when it ends well, all or nothing.
class Transaction {
 public:
  explicit Transaction(State& state) : state(state) {}

  // Somebody else has changed what the call has read: it has to be carried out anew.
  struct Outdated {};
  // request: by what the call is known if it is sent again; "": that does no harm. What can't be written hasn't happened, and is a
  // Database::Error, unless the next call of the kind does it all again.
  void Commit(const std::string& request, const std::string& reply, bool canDoWithout = false);
  bool HasChanged() const;

  const std::string& Economy() const { return state.Economy(); }

  // ---- sessions
  std::string OpenSession(const Session& session, int64_t time);  // its id; the device's oldest one ends. time: Unix seconds
  bool FindSession(const std::string& id);                        // it is the call's from then on
  const std::string& Device() const { return session.device; }
  const std::string& Language() const { return session.language; }  // of a device without a player; "": unknown
  std::string AnswerTo(const std::string& request);                 // that the session had before; "": none

  // ---- players
  int64_t AccountOf(const std::string& device);  // 0: none yet
  void Attach(const std::string& device, int64_t account);
  void Detach(const std::string& device);  // its sessions end
  int64_t NewAccountId() { return ++state.lastAccount; }
  void DeleteAccount(int64_t id);    // with all that leads to it
  const Value& Account(int64_t id);  // the player's document; none: no such account
  int64_t VersionOf(int64_t id);     // of the document, as the call leaves it: each change raises it
  void Keep(int64_t id, Value account);

  // ---- players as others come upon them; see Listing
  int64_t OwnerOf(const std::string& mark);  // 0: nobody
  struct Standing {
    int64_t account, score;
    std::string row;
  };
  // All but that account, the best first
  std::vector<Standing> Standings(const std::string& board, int64_t account, int64_t first, int64_t count);
  int64_t CountAbove(const std::string& board, int64_t score, int64_t account);  // who stand before one with that score

  // ---- payments: each gives its goods once, also when its player is gone or the state's last changes are
  bool IsUsed(const std::string& payment);
  void Use(const std::string& payment, const std::string& product, int64_t account);
  std::vector<std::string> TakeForgotten(int64_t account);  // the products that got lost with such changes

  // ---- recordings, which go with their player
  bool HasRecording(const std::string& id);
  std::pair<int64_t, std::string> Recording(const std::string& id);  // and whose it is; 0: there is none
  void KeepRecording(const std::string& id, int64_t account, const std::string& recording);
  void DropRecording(const std::string& id);

 private:
  struct Document {
    int64_t version = 0;  // 0: it isn't stored yet
    Value before, now;
  };
  Document& Find(int64_t account);
  Database& Now();
  static State::Changes Storing(int64_t id, const Document& account);

  State& state;
  State::Reader reader;
  std::string sessionId;
  Session session;
  bool isSessionStored = false;
  std::map<int64_t, Document> accounts;
  std::vector<State::Changes> changes;  // beside accounts
};

}  // namespace server
