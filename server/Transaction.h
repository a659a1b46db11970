#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Value.h"
#include "server/State.h"
#include "server/UnstoredSessions.h"

namespace server {

using engine::Value;

// A call's view of the state, as of its first access. Its changes are stored together when the call succeeds, or not at all.
class Transaction {
 public:
  explicit Transaction(State& state) : state(state) {}
  const std::string& Economy() const { return state.Economy(); }  // changed numbers of the data sheets; "" if there are none

  // ---- storing the changes (TransactionCommit.cpp)
  // Thrown if another call has changed data that this call has read. This call then has to be repeated.
  struct Outdated {};
  // Optional: the changes may be lost, since the next call of this kind makes them again.
  enum class Storing { Required, Optional };
  // Throws Outdated, or Database::Error if required changes can't be written.
  //   request   digest of the call, by which it is recognised if it is sent again; "" if repeating it does no harm
  void Commit(const std::string& request, const std::string& reply, Storing storing);
  bool HasChanged() const;

  // ---- sessions
  // Returns the session's id. Each device keeps only its latest few sessions. time: in Unix seconds
  std::string OpenSession(const Session& session, int64_t time);
  bool ResumeSession(const std::string& id);  // makes it the session of this call; false if it is unknown
  const std::string& Device() const { return session.details.device; }
  const std::string& Language() const { return session.details.language; }  // of a device that has no player yet; "" if unknown
  std::string StoredReply(const std::string& request);                      // "" if this session has stored none

  // ---- players
  int64_t AccountOf(const std::string& device);  // 0 if there is none yet
  void LinkDevice(const std::string& device, int64_t account);
  void UnlinkDevice(const std::string& device);             // ends its sessions
  int64_t NewAccountId() { return ++state.lastAccountId; }  // never given again, even if this transaction isn't stored
  void DeleteAccount(int64_t id);                           // also deletes everything that refers to the account
  const Value& Account(int64_t id);                         // the player's document; none if there is no such account
  int64_t VersionOf(int64_t id);                            // version of the document after this call; each change raises it
  void SetAccount(int64_t id, Value account);               // replaces the player's document

  // ---- data by which players find each other, see Listing
  int64_t OwnerOf(const std::string& mark);  // mark: such as "name SwiftFox"; 0 if no player has it
  struct ListedPlayer {
    int64_t account;
    int64_t score;
    std::string row;
  };
  // Returns the best players first. first: number of players to skip
  std::vector<ListedPlayer> Standings(const std::string& board, int64_t exceptAccount, int64_t first, int64_t count);
  int64_t CountAbove(const std::string& board, int64_t score, int64_t account);  // number of players ahead of this one

  // ---- payments: each grants its goods once, even if its player is deleted or the state's last changes are lost
  bool IsPaymentUsed(const std::string& payment);
  void UsePayment(const std::string& payment, const std::string& product, int64_t account);
  // Returns the paid products that were lost with the last changes, each of them only once.
  std::vector<std::string> TakeLostPurchases(int64_t account);

  // ---- recordings, which are deleted with their player
  bool HasRecording(const std::string& id);
  struct StoredRecording {
    int64_t owner = 0;  // 0: there is no such recording
    std::string text;
  };
  StoredRecording Recording(const std::string& id);
  void AddRecording(const std::string& id, int64_t account, const std::string& recording);
  void DeleteRecording(const std::string& id);

 private:
  struct CurrentSession {
    std::string id;
    Session details;
    bool isStored = false;  // in the database; otherwise in state.unstoredSessions
  };
  struct Document {
    int64_t version = 0;  // 0: not stored yet
    Value original;
    Value current;
    bool HasChanged() const { return !(current == original); }
  };

  // ---- reading
  Database& Snapshot();                     // the database as of this transaction's first access
  Document& LoadDocument(int64_t account);  // reads the document from the database at the first call

  // ---- writing, for Commit
  static State::Changes PrepareStoring(int64_t id, const Document& account);
  bool StoreSession(Database& database) const;
  void StoreReply(Database& database, const std::string& request, const std::string& reply) const;
  bool HasSwitchedDevice() const;

  State& state;
  State::ReadTransaction snapshot;  // empty before the first access
  CurrentSession session;
  std::map<int64_t, Document> accounts;  // documents that this transaction has read or replaced, by account
  std::vector<State::Changes> changes;   // all except those of accounts
};

}  // namespace server
