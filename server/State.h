#pragma once
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>
#include "engine/storage/DurableFile.h"
#include "server/Database.h"
#include "server/UnstoredSessions.h"

namespace server {

// Everything that the server stores, in one SQLite database: accounts, their devices and sessions, recent responses, and recorded
// races. All threads share it; each call reads and changes it through its own Transaction. A backup of the file lies beside it, and
// replaces it if it is lost or damaged. Payments are also recorded in payments.txt.
//   State.cpp            reading, writing and backups
//   StateOpening.cpp     loading, also after a crash or without write access
//   StateImport.cpp      importing the files of earlier versions
class State {
 public:
  // After this many calls, some 10 MB, the write-ahead log is merged into the database file.
  static constexpr int checkpointThreshold = 250;
  static constexpr int64_t maxLogSize = 16 << 20;  // bytes; a longer log is merged completely, while writers wait
  static constexpr const char* paymentsFile = "/payments.txt";

  State();
  ~State();                                               // updates the backup
  void Load(const std::string& folder);                   // throws std::runtime_error if another server uses it
  const std::string& Economy() const { return economy; }  // changed economy data, for the game; "" if there is none
  std::string LastDevice();                               // the device that played last; "" if there is none
  std::string EncryptionKey();                            // key with which this server encrypts; never changes

 private:
  friend class Transaction;
  using Changes = std::function<void(Database&)>;
  // A connection with an open read transaction. Its destructor ends the transaction and releases the connection.
  using ReadTransaction = std::unique_ptr<Database, std::function<void(Database*)>>;
  struct GroupCommit;  // calls that write at the same time and share one commit

  // ---- opening
  void LoadEconomy(const std::string& file);       // file: path of economy.txt
  void Open();                                     // throws a Database::Error, for instance without write access
  void OpenExclusively();                          // for a folder without write access
  void OpenTemporaryCopy();                        // for a file without write access
  void ReopenForWriting();                         // tries to open the original file instead of the temporary copy
  void RestoreBackup();                            // copies the backup, repairs the copy, and uses it as the database
  void RepairAfterLoss(Database& database) const;  // the backup lacks the latest rewards and payments
  void RestorePayments(Database& database) const;
  void UpgradeSchema();
  void UpdateListings();  // fills the tables of names and leaderboards again, from all accounts

  // ---- files of earlier versions
  void ImportLegacyState();
  void ArchiveLegacyFiles();

  // ---- calls
  ReadTransaction BeginRead();              // begins to read, on a connection that it gets from one of the next two functions
  ReadTransaction LockOnlyConnection();     // waits for the only connection; called if isExclusive is set
  ReadTransaction TakeReadingConnection();  // takes an idle connection, or opens one; called if isExclusive isn't set
  // Saves the changes on the disk before it returns. If it throws, nothing has changed.
  void Write(const Changes& changes);
  std::exception_ptr ApplyOrUndo(const Changes& changes);  // null if the changes were made
  std::unique_lock<std::mutex> LockWriter();
  void FinishPendingCommit();
  void LogPayment(const std::string& payment, const std::string& product, int64_t account) const;

  // ---- maintenance
  void Maintain();  // runs on a thread of its own
  void MergeLog(Database& database);
  std::chrono::steady_clock::time_point BackUpIfOutdated(Database& database);  // returns when to call it next
  void UpdateBackup(Database& database);

  std::string folder;
  std::string path;                               // path of the database file
  std::string economy;                            // see Economy()
  std::optional<engine::DurableFile> legacyFile;  // state file of earlier versions; its lock also protects the database
  bool isExclusive = false;                       // all threads share one connection, since the folder was full or read-only
  bool isTemporaryCopy = false;                   // whether the open database is a copy in another folder; changes are refused then
  std::atomic<int64_t> lastAccountId = 0;

  std::mutex readersMutex;                         // guards `readers`
  std::vector<std::unique_ptr<Database>> readers;  // idle connections

  std::mutex writerMutex;  // guards `writer` and `pendingCommit`
  std::unique_ptr<Database> writer;
  std::atomic<int> waitingWriters = 0;         // calls that are about to write
  std::shared_ptr<GroupCommit> pendingCommit;  // calls that have written and wait for the commit

  UnstoredSessions unstoredSessions;

  std::mutex maintenanceMutex;  // guards `isStopping`
  std::condition_variable wakeMaintainer;
  bool isStopping = false;
  std::atomic<int> callsSinceCheckpoint = 0;  // calls that are only in the log
  std::atomic<bool> isBackupOutdated = false;
  std::thread maintainer;
};

}  // namespace server
