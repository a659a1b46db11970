#pragma once
#include <atomic>
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>
#include "engine/core/Value.h"
#include "engine/storage/KeptFile.h"
#include "server/Database.h"

namespace server {

using engine::Value;

// Everything that the server remembers, in one SQLite database: accounts, the devices that play them, their sessions, the last
// answers, and recorded races. All threads share it; a call reads and changes it through a Transaction of its own. The file's last
// good copy lies beside it, and stands in when it is lost or damaged. What was paid for is noted in payments.txt, too.
class State {
 public:
  State();
  ~State();                                               // with a copy of what it holds
  void Load(const std::string& folder);                   // std::runtime_error when another server has it
  const std::string& Economy() const { return economy; }  // the text that the game takes over; "": none
  std::string Recording(const std::string& id);           // "": there is none

 private:
  friend class Transaction;
  using Changes = std::function<void(Database&)>;
  using Reader = std::unique_ptr<Database, std::function<void(Database*)>>;
  struct Session {  // of a device that has no player yet, or that found no room on the disk
    std::string device, language;
  };
  struct Group;

  void LoadEconomy(const std::string& file);
  void Open();
  void OpenAlone();
  void Check();
  void MakeLayout();
  void TakeOver();
  void RecallPayments();
  void NotePayment(const std::string& payment, const std::string& product, int64_t account) const;
  void Tend();
  void KeepCopy(Database& from);

  Reader Read();
  void Write(const Changes& changes);   // all of them, on the disk when it returns; or an exception, and none
  std::unique_lock<std::mutex> Turn();  // to write
  void EndGroup();

  std::string folder, path, economy;
  std::optional<engine::KeptFile> before;      // the state of earlier versions; its lock is this one's, too
  bool hasForgotten = false;                   // its last changes: the games hold what never was
  bool isAlone = false;                        // one connection for all: the folder is full, or can't be written
  std::optional<Database::Error> notWritable;  // and why that one is only a copy
  std::atomic<int64_t> lastAccount = 0;

  std::mutex resting;
  std::vector<std::unique_ptr<Database>> readers;  // that nobody uses now

  std::mutex writing;
  std::unique_ptr<Database> writer;
  std::atomic<int> waiting = 0;  // calls that are about to write
  std::shared_ptr<Group> group;  // of those that have written, and wait for the disk

  std::mutex opening;
  std::map<std::string, Session> unstored;  // by their ids, the oldest first

  std::mutex tending;
  std::condition_variable wake;
  bool isEnding = false;
  std::atomic<int> unmerged = 0;  // calls that stand only in the log beside the file
  std::atomic<bool> isCopyOld = false;
  std::thread tender;
};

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
  std::string OpenSession(const std::string& device, const std::string& language);  // its id; the device's oldest one ends
  bool FindSession(const std::string& id);                                          // it is the call's from then on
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
  State::Session session;
  bool isSessionStored = false;
  std::map<int64_t, Document> accounts;
  std::vector<State::Changes> changes;  // beside accounts
};

}  // namespace server
