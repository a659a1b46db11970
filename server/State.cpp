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

static constexpr int backupInterval = 600;  // s between two backups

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

State::Reader State::BeginRead() {
  const auto endRead = [](Database* database) noexcept {
    try {
      database->Execute("ROLLBACK");
    } catch (const Database::Error&) {}  // an error has already ended the transaction
  };
  Reader reader;
  if (isExclusive) {  // readers and writers share the only connection, one at a time
    writerMutex.lock();
    reader = Reader(writer.get(), [this, endRead](Database* database) {
      endRead(database);
      writerMutex.unlock();
    });
  } else {
    std::unique_ptr<Database> connection;
    {
      std::lock_guard lock(readersMutex);
      if (!readers.empty()) {
        connection = std::move(readers.back());
        readers.pop_back();
      }
    }
    if (!connection) connection = std::make_unique<Database>(path, /*isExclusive=*/false);
    reader = Reader(connection.release(), [this, endRead](Database* database) {
      endRead(database);
      std::lock_guard lock(readersMutex);
      readers.emplace_back(database);
    });
  }
  reader->Execute("BEGIN");
  return reader;
}

std::unique_lock<std::mutex> State::LockWriter() {
  ++waitingWriters;
  std::unique_lock lock(writerMutex);
  --waitingWriters;
  return lock;
}

// Applies the changes within the shared transaction. If no other call waits to write, this one commits it for all.
void State::Write(const Changes& changes) {
  auto lock = LockWriter();
  if (isTemporaryCopy) ReopenForWriting();
  if (!pendingCommit) {
    writer->Execute("BEGIN IMMEDIATE");
    pendingCommit = std::make_shared<GroupCommit>();
  }
  const auto ownCommit = pendingCommit;
  std::exception_ptr refusal;
  try {
    writer->Execute("SAVEPOINT call");
    try {
      changes(*writer);
    } catch (const Database::Error& e) {
      if (!e.IsConflict()) throw;
      refusal = std::make_exception_ptr(Transaction::Outdated());
    } catch (...) {
      refusal = std::current_exception();
    }
    if (refusal) writer->Execute("ROLLBACK TO call");
    writer->Execute("RELEASE call");
    ++callsSinceCheckpoint;
  } catch (const Database::Error&) {  // the disk fails, so no changes of the group can be stored
    ownCommit->error = std::current_exception();
  }
  if (ownCommit->error || !waitingWriters || isExclusive) FinishPendingCommit();
  else if (!refusal) ownCommit->finished.wait(lock, [&] { return ownCommit->isFinished; });
  if (refusal) std::rethrow_exception(refusal);
  if (ownCommit->error) std::rethrow_exception(ownCommit->error);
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
    engine::LogWarning("Game server: payments.txt can't be written; this payment is only in the database");
  if (file >= 0) ::close(file);
}

std::string State::LastDevice() {
  const Reader reader = BeginRead();
  auto row = reader->Query(
      "SELECT devices.id FROM devices JOIN accounts ON accounts.id = account "
      "ORDER BY document ->> '$.connected' DESC LIMIT 1");
  return row.Next() ? std::string(row.Text(0)) : "";
}

// Returns the server's key. It is created when other machines may call for the first time.
std::string State::EncryptionKey() {
  if (const Reader reader = BeginRead(); reader->Query("SELECT 1 FROM sqlite_schema WHERE name = 'keys'").Next())
    for (auto row = reader->Query("SELECT key FROM keys"); row.Next();) return std::string(row.Text(0));
  const std::string key = engine::ToHex(engine::SecureRandom(32));
  Write([&](Database& database) {
    database.ExecuteScript("CREATE TABLE keys(key TEXT NOT NULL) STRICT");
    database.Execute("INSERT INTO keys VALUES (?)", key);
  });
  return key;
}

// ---- maintenance

// Writes the log into the database file, and backs the file up from time to time.
void State::Maintain() {
  using Clock = std::chrono::steady_clock;
  std::unique_ptr<Database> database;
  auto nextBackup = Clock::now() + std::chrono::seconds(backupInterval);
  std::unique_lock lock(maintenanceMutex);
  for (;;) {
    wakeMaintainer.wait_until(lock, nextBackup, [this] { return isStopping || callsSinceCheckpoint >= checkpointThreshold; });
    if (isStopping) return;
    try {
      if (!database) {
        database = std::make_unique<Database>(path, /*isExclusive=*/false);
        // Timeout in ms. With the usual, longer one, a program that reads the file for long would block all players' calls.
        database->ExecuteScript("PRAGMA busy_timeout = 100");
      }
      if (callsSinceCheckpoint.exchange(0)) {
        database->ExecuteScript("PRAGMA wal_checkpoint(PASSIVE)");  // doesn't block writers
        if (Files::Size(path + "-wal") > maxLogSize) {
          // Blocks writers while the rest is merged, so that the log restarts from its beginning.
          const auto writerLock = LockWriter();
          if (pendingCommit) FinishPendingCommit();
          database->ExecuteScript("PRAGMA wal_checkpoint(RESTART)");
        }
      }
      if (Clock::now() < nextBackup) continue;
      const auto start = Clock::now();
      if (isBackupOutdated) UpdateBackup(*database);
      // Backups take at most a hundredth of the time.
      nextBackup = Clock::now() + std::max<Clock::duration>(std::chrono::seconds(backupInterval), 100 * (Clock::now() - start));
    } catch (const std::exception& e) {
      engine::LogError(std::string("Game server: ") + e.what());
      nextBackup = Clock::now() + std::chrono::seconds(backupInterval);
    }
  }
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
