#pragma once
#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>
#include "engine/storage/KeptFile.h"
#include "server/Database.h"
#include "server/UnstoredSessions.h"

namespace server {

// Everything that the server remembers, in one SQLite database: accounts, the devices that play them, their sessions, the last
// answers, and recorded races. All threads share it; a call reads and changes it through a Transaction of its own. The file's last
// good copy lies beside it, and stands in when it is lost or damaged. What was paid for is noted in payments.txt, too.
// StateOpening.cpp brings it from the disk, also after a fall or from an earlier version; State.cpp does the rest.
class State {
 public:
  static constexpr int merged = 250;               // calls in the log, some 10 MB, before they are taken into the file
  static constexpr int64_t longestLog = 16 << 20;  // bytes; then it begins anew
  static constexpr const char* paymentsFile = "/payments.txt";

  State();
  ~State();                                               // with a copy of what it holds
  void Load(const std::string& folder);                   // std::runtime_error when another server has it
  const std::string& Economy() const { return economy; }  // the text that the game takes over; "": none
  std::string LastDevice();                               // on which somebody played; "": on none
  std::string Key();                                      // of this server's Encryption, always the same

 private:
  friend class Transaction;
  using Changes = std::function<void(Database&)>;
  using Reader = std::unique_ptr<Database, std::function<void(Database*)>>;
  struct Group;

  // ---- from the disk
  void LoadEconomy(const std::string& file);
  void Open();
  void OpenAlone();
  void OpenAgain();
  void StandIn();
  void MakeLayout();
  void ListAll();
  void TakeOver();
  void PutEarlierFilesAside();
  void TellAnew(Database& in) const;

  // ---- calls
  Reader Read();
  void Write(const Changes& changes);   // all of them, on the disk when it returns; or an exception, and none
  std::unique_lock<std::mutex> Turn();  // to write
  void EndGroup();
  void NotePayment(const std::string& payment, const std::string& product, int64_t account) const;

  // ---- beside them
  void Tend();
  void KeepCopy(Database& from);

  std::string folder, path, economy;
  std::optional<engine::KeptFile> before;  // the state of earlier versions; its lock is this one's, too
  bool isAlone = false;                    // one connection for all: the folder was full, or couldn't be written
  bool isOnlyShown = false;                // what is open then is a copy elsewhere, and nothing can be changed yet
  std::atomic<int64_t> lastAccount = 0;

  std::mutex resting;
  std::vector<std::unique_ptr<Database>> readers;  // that nobody uses now

  std::mutex writing;
  std::unique_ptr<Database> writer;
  std::atomic<int> waiting = 0;  // calls that are about to write
  std::shared_ptr<Group> group;  // of those that have written, and wait for the disk

  UnstoredSessions unstored;

  std::mutex tending;
  std::condition_variable wake;
  bool isEnding = false;
  std::atomic<int> unmerged = 0;  // calls that stand only in the log beside the file
  std::atomic<bool> isCopyOld = false;
  std::thread tender;
};

}  // namespace server
