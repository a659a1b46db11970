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
  if (writer && !isTemporaryCopy && isBackupOutdated) UpdateBackup(*writer);
}

// ---- reading and writing

static void EndRead(Database& database) noexcept {
  try {
    database.Execute("ROLLBACK");
  } catch (const Database::Error&) {}  // an error has already ended the transaction
}

State::Reader State::BeginRead() {
  Reader reader = isExclusive ? LockOnlyConnection() : TakeReadingConnection();
  reader->Execute("BEGIN");
  return reader;
}

// Locks and returns the only connection, which readers and writers then use one at a time.
State::Reader State::LockOnlyConnection() {
  writerMutex.lock();
  return Reader(writer.get(), [this](Database* connection) {
    EndRead(*connection);
    writerMutex.unlock();
  });
}

State::Reader State::TakeReadingConnection() {
  std::unique_ptr<Database> connection;
  {
    std::lock_guard lock(readersMutex);
    if (!readers.empty()) {
      connection = std::move(readers.back());
      readers.pop_back();
    }
  }
  if (!connection) connection = std::make_unique<Database>(path);
  return Reader(connection.release(), [this](Database* used) {
    EndRead(*used);
    std::lock_guard lock(readersMutex);
    readers.emplace_back(used);
  });
}

std::unique_lock<std::mutex> State::LockWriter() {
  ++waitingWriters;
  std::unique_lock lock(writerMutex);
  --waitingWriters;
  return lock;
}

// Applies a call's changes. Calls that write at the same time share one transaction: the last of them commits it, and the others
// wait for that.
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

  // A call whose changes were refused needn't wait for the shared commit. With a single database connection, each call commits at
  // once, since a waiting call would block all others.
  const bool isLast = !waitingWriters || isExclusive;
  if (isLast || commit->error) FinishPendingCommit();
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
  const Reader reader = BeginRead();  // "connected" is the time of the player's last session
  auto row = reader->Query(
      "SELECT devices.id FROM devices JOIN accounts ON accounts.id = account "
      "ORDER BY document ->> '$.connected' DESC LIMIT 1");
  return row.Next() ? std::string(row.Text(0)) : "";
}

// The key is created when other machines may call for the first time. Its table isn't part of the schema, since most servers never
// need it.
std::string State::EncryptionKey() {
  {
    const Reader reader = BeginRead();
    const bool hasKey = reader->Query("SELECT 1 FROM sqlite_schema WHERE name = 'keys'").Next();
    if (hasKey)
      if (auto row = reader->Query("SELECT key FROM keys"); row.Next()) return std::string(row.Text(0));
  }
  const std::string key = engine::ToHex(engine::SecureRandom(32));
  Write([&](Database& database) {
    database.ExecuteScript("CREATE TABLE keys(key TEXT NOT NULL) STRICT");
    database.Execute("INSERT INTO keys VALUES (?)", key);
  });
  return key;
}

// ---- maintenance

// Merges SQLite's write-ahead log into the database file, and backs the file up from time to time.
void State::Maintain() {
  using Clock = std::chrono::steady_clock;
  constexpr std::chrono::seconds backupInterval(600);
  auto nextBackup = Clock::now() + backupInterval;
  std::unique_ptr<Database> database;
  std::unique_lock lock(maintenanceMutex);
  for (;;) {
    wakeMaintainer.wait_until(lock, nextBackup, [this] { return isStopping || callsSinceCheckpoint >= checkpointThreshold; });
    if (isStopping) return;
    try {
      if (!database) {
        database = std::make_unique<Database>(path);
        // Timeout in ms. With the usual, longer one, a program that reads the file for long would block all players' calls.
        database->ExecuteScript("PRAGMA busy_timeout = 100");
      }
      if (callsSinceCheckpoint.exchange(0)) MergeLog(*database);
      if (Clock::now() < nextBackup) continue;

      const auto start = Clock::now();
      if (isBackupOutdated) UpdateBackup(*database);
      const auto duration = Clock::now() - start;
      // Backups take at most a hundredth of the time.
      nextBackup = Clock::now() + std::max<Clock::duration>(backupInterval, 100 * duration);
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

void State::UpdateBackup(Database& database) {
  const std::string temporary = path + ".copy";
  try {
    isBackupOutdated = false;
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
