#include "server/State.h"
#include <fcntl.h>
#include <unistd.h>
#include <filesystem>
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"
#include "server/Transaction.h"

namespace server {

namespace fs = std::filesystem;
using engine::Files;

// Calls that write at the same time share one database transaction, and so one flush to the disk.
struct State::GroupCommit {
  std::condition_variable finished;
  bool isFinished = false;
  std::exception_ptr error;
};

State::State() = default;
State::~State() {
  if (maintainer.joinable()) {
    {
      std::lock_guard lock(maintenanceMutex);
      isStopping = true;
    }
    wakeMaintainer.notify_all();
    maintainer.join();
  }
  readers.clear();
  if (writer && !isTemporaryCopy && isBackupOutdated) UpdateBackup(*writer);  // the backup then has the last changes
}

// ---- reading and writing

static void EndRead(Database& database) noexcept {
  try {
    database.Execute("ROLLBACK");
  } catch (const Database::Error&) {}  // an error has already ended the transaction
}

State::ReadTransaction State::BeginRead() {
  ReadTransaction transaction = isExclusive ? LockOnlyConnection() : TakeReadingConnection();
  transaction->Execute("BEGIN");
  return transaction;
}

// Locks and returns the only connection, which readers and writers then use one at a time.
State::ReadTransaction State::LockOnlyConnection() {
  writerMutex.lock();
  return ReadTransaction(writer.get(), [this](Database* connection) {
    EndRead(*connection);
    writerMutex.unlock();
  });
}

// Takes an idle connection, or opens a new connection if there is none.
State::ReadTransaction State::TakeReadingConnection() {
  std::unique_ptr<Database> connection;
  {
    std::lock_guard lock(readersMutex);
    if (!readers.empty()) {
      connection = std::move(readers.back());
      readers.pop_back();
    }
  }
  if (!connection) connection = std::make_unique<Database>(path);
  return ReadTransaction(connection.release(), [this](Database* used) {
    EndRead(*used);
    std::lock_guard lock(readersMutex);
    readers.emplace_back(used);
  });
}

// Waits for the writing connection and locks it. Meanwhile, this call counts as a waiting writer, so that the call before it can
// leave the commit to it.
std::unique_lock<std::mutex> State::LockWriter() {
  ++waitingWriters;
  std::unique_lock lock(writerMutex);
  --waitingWriters;
  return lock;
}

// Applies a call's changes. Calls that write at the same time share one transaction:
//   - If another call is waiting to write, this call leaves the commit to that call, and waits until the changes are stored.
//   - If no other call follows, this call commits the changes of all calls.
//   - If this call's changes were refused, it has nothing to store, and so doesn't wait.
//   - If the disk fails, this call ends the transaction at once, and all of its calls fail.
void State::Write(const Changes& changes) {
  auto lock = LockWriter();
  if (isTemporaryCopy) ReopenForWriting();
  if (!pendingCommit) {
    writer->Execute("BEGIN IMMEDIATE");
    pendingCommit = std::make_shared<GroupCommit>();
  }
  const auto commit = pendingCommit;
  std::exception_ptr refusal;  // only concerns this call
  try {
    refusal = ApplyOrUndo(changes);
  } catch (const Database::Error&) {  // the disk fails, so no call's changes can be stored
    commit->error = std::current_exception();
  }

  // With a single database connection, each call commits at once, since a waiting call would block all others.
  const bool mustCommit = !waitingWriters || isExclusive || commit->error;
  if (mustCommit) FinishPendingCommit();
  else if (!refusal) commit->finished.wait(lock, [&] { return commit->isFinished; });
  if (refusal) std::rethrow_exception(refusal);
  if (commit->error) std::rethrow_exception(commit->error);
}

// Applies changes within the shared transaction. If they can't be made, undoes them and returns the reason.
std::exception_ptr State::ApplyOrUndo(const Changes& changes) {
  std::exception_ptr refusal;
  writer->Execute("SAVEPOINT call");
  try {
    changes(*writer);
  } catch (const Database::Error& e) {
    if (!e.IsConflict()) throw;
    refusal = std::make_exception_ptr(Transaction::Outdated());  // another call was faster, for example with the same player name
  } catch (...) {
    refusal = std::current_exception();
  }
  if (refusal) writer->Execute("ROLLBACK TO call");
  writer->Execute("RELEASE call");
  ++callsSinceCheckpoint;
  return refusal;
}

// Commits the changes of all calls that share the transaction, and wakes them. After an error, undoes all of these changes.
void State::FinishPendingCommit() {
  const auto commit = std::exchange(pendingCommit, nullptr);
  try {
    if (!commit->error) writer->Execute("COMMIT");
  } catch (const Database::Error&) {
    commit->error = std::current_exception();
  }
  if (commit->error) {
    try {
      writer->Execute("ROLLBACK");
    } catch (const Database::Error&) {}  // the transaction has already been rolled back
  } else {
    isBackupOutdated = true;
    if (callsSinceCheckpoint >= checkpointThreshold) wakeMaintainer.notify_all();
  }
  commit->isFinished = true;
  commit->finished.notify_all();
}

void State::LogPayment(const std::string& payment, const std::string& product, int64_t account) const {
  // Begins with a line break, since the previous line may be incomplete.
  const std::string line = "\n" + engine::WriteJson(engine::Value::List{payment, product, account}) + "\n";
  const int file = ::open((folder + paymentsFile).c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (file < 0 || ::write(file, line.data(), line.size()) != ssize_t(line.size()) || ::fdatasync(file))
    engine::LogWarning("Game server: " + folder + paymentsFile + " can't be written; this payment is only in the database");
  if (file >= 0) ::close(file);
}

std::string State::LastDevice() {
  const ReadTransaction transaction = BeginRead();
  auto row = transaction->Query(  // "connected" is the time of the player's last session
      "SELECT devices.id FROM devices JOIN accounts ON accounts.id = account "
      "ORDER BY document ->> '$.connected' DESC LIMIT 1");
  return row.Next() ? std::string(row.Text(0)) : "";
}

// Returns the key, which is created when the server first accepts calls from other machines. Its table isn't part of the schema,
// since most servers never need it.
std::string State::EncryptionKey() {
  {
    const ReadTransaction transaction = BeginRead();
    const bool hasKey = transaction->Query("SELECT 1 FROM sqlite_schema WHERE name = 'keys'").Next();
    if (hasKey) {
      auto row = transaction->Query("SELECT key FROM keys");
      if (row.Next()) return std::string(row.Text(0));
    }
  }
  const std::string key = engine::ToHex(engine::SecureRandom(32));
  Write([&](Database& database) {
    database.ExecuteScript("CREATE TABLE keys(key TEXT NOT NULL) STRICT");
    database.Execute("INSERT INTO keys VALUES (?)", key);
  });
  return key;
}

// ---- maintenance

using Clock = std::chrono::steady_clock;
static constexpr std::chrono::seconds backupInterval(600);

// Merges SQLite's write-ahead log into the database file after checkpointThreshold calls, and backs the file up from time to time.
void State::Maintain() {
  auto nextBackup = Clock::now() + backupInterval;
  std::unique_ptr<Database> database;
  std::unique_lock lock(maintenanceMutex);
  for (;;) {
    wakeMaintainer.wait_until(lock, nextBackup, [this] { return isStopping || callsSinceCheckpoint >= checkpointThreshold; });
    if (isStopping) return;
    try {
      if (!database) {
        database = std::make_unique<Database>(path);
        // Waits at most 100 ms while another program locks the file. With the usual, longer timeout, such a program would block all
        // players' calls.
        database->ExecuteScript("PRAGMA busy_timeout = 100");
      }
      if (callsSinceCheckpoint.exchange(0)) MergeLog(*database);
      if (Clock::now() >= nextBackup) nextBackup = BackUpIfOutdated(*database);
    } catch (const std::exception& e) {
      engine::LogError(std::string("Game server: ") + e.what());
      nextBackup = Clock::now() + backupInterval;
    }
  }
}

void State::MergeLog(Database& database) {
  database.ExecuteScript("PRAGMA wal_checkpoint(PASSIVE)");  // doesn't block writers
  if (Files::Size(path + "-wal") <= maxLogSize) return;
  // Blocks writers while the rest is merged, so that the log restarts from its beginning.
  const auto writerLock = LockWriter();
  if (pendingCommit) FinishPendingCommit();  // calls may be waiting for the next writer to commit, which is this thread
  database.ExecuteScript("PRAGMA wal_checkpoint(RESTART)");
}

Clock::time_point State::BackUpIfOutdated(Database& database) {
  const auto start = Clock::now();
  if (isBackupOutdated) UpdateBackup(database);
  const auto end = Clock::now();
  return end + std::max<Clock::duration>(backupInterval, 100 * (end - start));  // backups take at most a hundredth of the time
}

void State::UpdateBackup(Database& database) {
  const std::string temporary = path + ".copy";
  try {
    isBackupOutdated = false;  // before copying, since the copy may lack changes that are made meanwhile
    database.CopyTo(temporary);
    Files::CommitTemporary(temporary, path + ".last");
  } catch (const std::exception& e) {
    isBackupOutdated = true;
    std::error_code ignored;
    fs::remove(temporary, ignored);
    engine::LogWarning(std::string("Game server: the database can't be backed up: ") + e.what());
  }
}

}  // namespace server
