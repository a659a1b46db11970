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

static constexpr int copied = 600;  // seconds between two copies of the file

// Whoever writes while others do shares their way to the disk.
struct State::Group {
  std::condition_variable over;
  bool isOver = false;
  std::exception_ptr failed;
};

State::State() = default;
State::~State() {
  if (tender.joinable()) {
    {
      std::lock_guard lock(tending);
      isEnding = true;
    }
    wake.notify_all();
    tender.join();
  }
  readers.clear();
  if (writer && !isOnlyShown && isCopyOld) KeepCopy(*writer);
}

// ---- reading and writing

State::Reader State::Read() {
  const auto end = [](Database* database) noexcept {
    try {
      database->Do("ROLLBACK");
    } catch (const Database::Error&) {}  // it ends with a failure of its own
  };
  Reader reader;
  if (isAlone) {
    writing.lock();
    reader = Reader(writer.get(), [this, end](Database* database) {
      end(database);
      writing.unlock();
    });
  } else {
    std::unique_ptr<Database> free;
    {
      std::lock_guard lock(resting);
      if (!readers.empty()) {
        free = std::move(readers.back());
        readers.pop_back();
      }
    }
    if (!free) free = std::make_unique<Database>(path, false);
    reader = Reader(free.release(), [this, end](Database* database) {
      end(database);
      std::lock_guard lock(resting);
      readers.emplace_back(database);
    });
  }
  reader->Do("BEGIN");
  return reader;
}

std::unique_lock<std::mutex> State::Turn() {
  ++waiting;
  std::unique_lock lock(writing);
  --waiting;
  return lock;
}

// Whoever finds nobody behind them brings to the disk what all have written since the last time.
void State::Write(const Changes& changes) {
  auto lock = Turn();
  if (isOnlyShown) OpenAgain();
  if (!group) {
    writer->Do("BEGIN IMMEDIATE");
    group = std::make_shared<Group>();
  }
  const auto own = group;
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
  } catch (const Database::Error&) {  // the disk: nobody's changes can be kept
    own->failed = std::current_exception();
  }
  if (own->failed || !waiting || isAlone) EndGroup();
  else if (!refused) own->over.wait(lock, [&] { return own->isOver; });
  if (refused) std::rethrow_exception(refused);
  if (own->failed) std::rethrow_exception(own->failed);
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
    } catch (const Database::Error&) {}  // it has ended by itself
  } else {
    isCopyOld = true;
    if (unmerged >= merged) wake.notify_all();
  }
  ending->isOver = true;
  ending->over.notify_all();
}

void State::NotePayment(const std::string& payment, const std::string& product, int64_t account) const {
  // a line of its own also where the one before was cut off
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

// Made when somebody on another machine may call for the first time.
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

// ---- what is to be done beside the calls

// Takes what was written from the log into the file, and copies the file now and then.
void State::Tend() {
  using Clock = std::chrono::steady_clock;
  std::unique_ptr<Database> own;
  auto next = Clock::now() + std::chrono::seconds(copied);
  std::unique_lock lock(tending);
  for (;;) {
    wake.wait_until(lock, next, [this] { return isEnding || unmerged >= merged; });
    if (isEnding) return;
    try {
      if (!own) {
        own = std::make_unique<Database>(path, false);
        own->DoAll("PRAGMA busy_timeout = 100");  // ms; or all would wait for somebody who looks at the file for long
      }
      if (unmerged.exchange(0)) {
        own->DoAll("PRAGMA wal_checkpoint(PASSIVE)");  // while others write on
        if (Files::Size(path + "-wal") > longestLog) {
          const auto turn = Turn();  // for the little that came meanwhile: then the log begins anew
          if (group) EndGroup();
          own->DoAll("PRAGMA wal_checkpoint(RESTART)");
        }
      }
      if (Clock::now() < next) continue;
      const auto start = Clock::now();
      if (isCopyOld) KeepCopy(*own);
      next = Clock::now() + std::max<Clock::duration>(std::chrono::seconds(copied), 100 * (Clock::now() - start));
    } catch (const std::exception& e) {
      engine::LogError(std::string("Game server: ") + e.what());
      next = Clock::now() + std::chrono::seconds(copied);
    }
  }
}

void State::KeepCopy(Database& from) {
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
