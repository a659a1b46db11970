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

static constexpr int copyInterval = 600;  // s between two copies of the file

// Calls that write at the same time share one database transaction, and so one flush to the disk.
struct State::Group {
  std::condition_variable over;
  bool isOver = false;
  std::exception_ptr failed;
};

State::State() = default;
State::~State() {
  if (maintainer.joinable()) {
    {
      std::lock_guard lock(maintenanceMutex);
      isEnding = true;
    }
    wake.notify_all();
    maintainer.join();
  }
  readers.clear();
  if (writer && !isTemporaryCopy && isCopyOld) UpdateCopy(*writer);
}

// ---- reading and writing

State::Reader State::Read() {
  const auto end = [](Database* database) noexcept {
    try {
      database->Do("ROLLBACK");
    } catch (const Database::Error&) {}  // an error has already ended the transaction
  };
  Reader reader;
  if (isAlone) {
    writerMutex.lock();
    reader = Reader(writer.get(), [this, end](Database* database) {
      end(database);
      writerMutex.unlock();
    });
  } else {
    std::unique_ptr<Database> free;
    {
      std::lock_guard lock(readersMutex);
      if (!readers.empty()) {
        free = std::move(readers.back());
        readers.pop_back();
      }
    }
    if (!free) free = std::make_unique<Database>(path, false);
    reader = Reader(free.release(), [this, end](Database* database) {
      end(database);
      std::lock_guard lock(readersMutex);
      readers.emplace_back(database);
    });
  }
  reader->Do("BEGIN");
  return reader;
}

std::unique_lock<std::mutex> State::LockWriter() {
  ++waiting;
  std::unique_lock lock(writerMutex);
  --waiting;
  return lock;
}

// Applies the changes within the shared transaction. A call that finds no other one waiting commits it for all.
void State::Write(const Changes& changes) {
  auto lock = LockWriter();
  if (isTemporaryCopy) ReopenForWriting();
  if (!group) {
    writer->Do("BEGIN IMMEDIATE");
    group = std::make_shared<Group>();
  }
  const auto ownGroup = group;
  std::exception_ptr refused;
  try {
    writer->Do("SAVEPOINT call");
    try {
      changes(*writer);
    } catch (const Database::Error& e) {
      if (!e.IsConflict()) throw;
      refused = std::make_exception_ptr(Transaction::Outdated());
    } catch (...) {
      refused = std::current_exception();
    }
    if (refused) writer->Do("ROLLBACK TO call");
    writer->Do("RELEASE call");
    ++unmerged;
  } catch (const Database::Error&) {  // the disk fails, so no changes of the group can be stored
    ownGroup->failed = std::current_exception();
  }
  if (ownGroup->failed || !waiting || isAlone) EndGroup();
  else if (!refused) ownGroup->over.wait(lock, [&] { return ownGroup->isOver; });
  if (refused) std::rethrow_exception(refused);
  if (ownGroup->failed) std::rethrow_exception(ownGroup->failed);
}

void State::EndGroup() {
  const auto ending = std::exchange(group, nullptr);
  try {
    if (!ending->failed) writer->Do("COMMIT");
  } catch (const Database::Error&) {
    ending->failed = std::current_exception();
  }
  if (ending->failed) {
    try {
      writer->Do("ROLLBACK");
    } catch (const Database::Error&) {}  // the transaction has already been rolled back
  } else {
    isCopyOld = true;
    if (unmerged >= mergeAfter) wake.notify_all();
  }
  ending->isOver = true;
  ending->over.notify_all();
}

void State::NotePayment(const std::string& payment, const std::string& product, int64_t account) const {
  // begins with a line break, since the previous line may be incomplete
  const std::string line = "\n" + engine::WriteJson(engine::Value::List{payment, product, account}) + "\n";
  const int file = ::open((folder + paymentsFile).c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (file < 0 || ::write(file, line.data(), line.size()) != ssize_t(line.size()) || ::fdatasync(file))
    engine::LogWarning("Game server: a payment is noted only in its state");
  if (file >= 0) ::close(file);
}

std::string State::LastDevice() {
  const Reader reader = Read();
  for (auto row = reader->Ask("SELECT devices.id FROM devices JOIN accounts ON accounts.id = account "
                              "ORDER BY document ->> '$.connected' DESC LIMIT 1");
       row.Next();)
    return std::string(row.Text(0));
  return "";
}

// Returns the server's key. It is created when other machines may call for the first time.
std::string State::Key() {
  if (const Reader reader = Read(); reader->Ask("SELECT 1 FROM sqlite_schema WHERE name = 'keys'").Next())
    for (auto row = reader->Ask("SELECT key FROM keys"); row.Next();) return std::string(row.Text(0));
  const std::string key = engine::ToHex(engine::SecureRandom(32));
  Write([&](Database& to) {
    to.DoAll("CREATE TABLE keys(key TEXT NOT NULL) STRICT");
    to.Do("INSERT INTO keys VALUES (?)", key);
  });
  return key;
}

// ---- maintenance

// Merges the log into the database file, and copies the file from time to time.
void State::Maintain() {
  using Clock = std::chrono::steady_clock;
  std::unique_ptr<Database> own;
  auto next = Clock::now() + std::chrono::seconds(copyInterval);
  std::unique_lock lock(maintenanceMutex);
  for (;;) {
    wake.wait_until(lock, next, [this] { return isEnding || unmerged >= mergeAfter; });
    if (isEnding) return;
    try {
      if (!own) {
        own = std::make_unique<Database>(path, false);
        own->DoAll("PRAGMA busy_timeout = 100");  // ms; otherwise all calls would wait for a program that reads the file for long
      }
      if (unmerged.exchange(0)) {
        own->DoAll("PRAGMA wal_checkpoint(PASSIVE)");  // doesn't block writers
        if (Files::Size(path + "-wal") > maxLogSize) {
          const auto turn = LockWriter();  // blocks writers while the rest is merged, so that the log restarts from its beginning
          if (group) EndGroup();
          own->DoAll("PRAGMA wal_checkpoint(RESTART)");
        }
      }
      if (Clock::now() < next) continue;
      const auto start = Clock::now();
      if (isCopyOld) UpdateCopy(*own);
      next = Clock::now() + std::max<Clock::duration>(std::chrono::seconds(copyInterval), 100 * (Clock::now() - start));
    } catch (const std::exception& e) {
      engine::LogError(std::string("Game server: ") + e.what());
      next = Clock::now() + std::chrono::seconds(copyInterval);
    }
  }
}

void State::UpdateCopy(Database& from) {
  const std::string copy = path + ".copy";
  try {
    isCopyOld = false;
    from.CopyTo(copy);
    Files::Place(copy, path + ".last");
  } catch (const std::exception& e) {
    isCopyOld = true;
    std::error_code none;
    fs::remove(copy, none);
    engine::LogWarning(std::string("Game server: no copy of its state: ") + e.what());
  }
}

}  // namespace server
