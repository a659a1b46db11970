#include "server/State.h"
#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>
#include <filesystem>
#include <sstream>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "server/Call.h"
#include "server/Tables.h"

namespace server {

namespace fs = std::filesystem;
using engine::Files;
using engine::KeptFile;

static constexpr int layout = 1;                 // rises when the tables change; MakeLayout brings older ones there
static constexpr int merged = 250;               // calls in the log, some 10 MB, before they are taken into the file
static constexpr int copied = 600;               // seconds between two copies of the file
static constexpr int64_t longestLog = 16 << 20;  // bytes; then it begins anew
static constexpr const char* paymentsFile = "/payments.txt";

// Who writes while others do shares their way to the disk.
struct State::Group {
  std::condition_variable over;
  bool isOver = false;
  std::exception_ptr failed;
};

// ---- from the disk

State::State() = default;

void State::LoadEconomy(const std::string& file) {
  economy = Files::Exists(file) ? Files::ReadAllText(file) : "";
  try {
    Table::TakeEconomy(economy);
  } catch (const std::exception& e) {
    economy = "";
    Table::TakeEconomy("");
    engine::LogError("Game server: " + file + " is damaged (" + e.what() + "). All numbers are the usual ones.");
  }
}

void State::Load(const std::string& in) {
  folder = in;
  path = folder + "/server.db";
  before.emplace(folder + "/server.json");
  LoadEconomy(folder + "/economy.txt");
  try {
    Open();
  } catch (const Database::Error& e) {
    engine::LogWarning(std::string("Game server: ") + e.what());
    OpenAlone();
  }
  if (!notWritable) {  // the database holds all of that now
    if (isCopyOld) KeepCopy(*writer);
    std::error_code none;
    for (const char* file : {"/server.json", "/server.json.last"})
      if (Files::Exists(folder + file)) KeptFile::PutAside(folder + file, ".old");
    fs::remove_all(folder + "/recordings", none);
  }
  for (auto row = writer->Ask("SELECT seq FROM sqlite_sequence WHERE name = 'accounts'"); row.Next();) lastAccount = row.Number(0);
  if (!isAlone) tender = std::thread([this] { Tend(); });
}

static void MoveLog(const std::string& from, const std::string& to) {  // it would be taken for the next file's
  std::error_code none;
  fs::rename(from + "-wal", to + "-wal", none);
  fs::remove(from + "-shm", none);
}

static void MakePrivate(const std::string& path) {  // it holds the players' sessions
  const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
  if (file >= 0) ::close(file);
}

void State::Open() {
  const std::string last = path + ".last";
  bool isLost = Files::Size(path) <= 0;
  for (;;) {
    if (isLost && Files::Exists(last)) {
      MoveLog(path, path + ".lost");
      std::error_code failed;
      fs::rename(last, path, failed);
      if (failed) throw Database::Error(SQLITE_IOERR, path + ": " + failed.message());
      hasForgotten = true;
      engine::LogWarning(path + " is lost; its last copy stands in for it");
    }
    try {
      MakePrivate(path);
      writer = std::make_unique<Database>(path, isAlone);
      Check();
      MakeLayout();
      if (!hasForgotten) return;
      writer->Do("UPDATE accounts SET document = json_set(document, '$.forgotten', json('true'))");
      return RecallPayments();
    } catch (const Database::Error& e) {
      writer.reset();
      if (!e.IsDamage()) throw;
      const std::string aside = KeptFile::PutAside(path, ".damaged");
      if (Files::Exists(path)) throw;  // nothing can be written here
      MoveLog(path, aside);
      engine::LogError(path + " is damaged (" + e.what() + "); it is kept as " + aside);
      isLost = true;
    }
  }
}

// Players can still look at what they have when nothing can be written.
void State::OpenAlone() {
  isAlone = true;
  std::optional<Database::Error> why;
  try {
    return Open();
  } catch (const Database::Error& e) {
    why = e;
  }
  std::string copy = (Files::FolderExists("/dev/shm") ? "/dev/shm" : fs::temp_directory_path().string()) + "/vexa-road-XXXXXX";
  if (!::mkdtemp(copy.data())) throw std::runtime_error(folder + " can't be written");
  std::error_code none;
  for (const char* part : {"/server.db", "/server.db-wal", "/server.db.last"}) fs::copy_file(folder + part, copy + part, none);
  path = copy + "/server.db";
  Open();
  notWritable = why;
  fs::remove_all(copy, none);  // it is open
}

void State::Check() {
  const auto damaged = [](const std::string& why) { throw Database::Error(SQLITE_CORRUPT, why); };
  for (auto row = writer->Ask("PRAGMA quick_check(1)"); row.Next();)
    if (row.Text(0) != "ok") damaged(std::string(row.Text(0)));
  for (auto row = writer->Ask("SELECT 1 FROM sqlite_schema WHERE name = 'accounts'"); row.Next();) {
    for (auto account = writer->Ask("SELECT id FROM accounts WHERE NOT json_valid(document) LIMIT 1"); account.Next();)
      damaged("player " + std::to_string(account.Number(0)) + " makes no sense");
  }
}

void State::MakeLayout() {
  int64_t found = 0;
  for (auto row = writer->Ask("PRAGMA user_version"); row.Next();) found = row.Number(0);
  if (found > layout) throw std::runtime_error(path + " is of a later version of the game");
  writer->DoAll("PRAGMA journal_mode = WAL");
  writer->DoAll(("PRAGMA journal_size_limit = " + std::to_string(longestLog)).c_str());
  if (!isAlone) writer->DoAll("PRAGMA wal_autocheckpoint = 0");  // Tend does it, so that no call has to wait
  if (found < 1) {
    writer->DoAll(R"(BEGIN IMMEDIATE;
      CREATE TABLE accounts(
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        version INTEGER NOT NULL,  -- rises with each change
        document TEXT NOT NULL) STRICT;
      CREATE TABLE devices(
        id TEXT PRIMARY KEY,
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE) STRICT, WITHOUT ROWID;
      CREATE INDEX devicesOfAccount ON devices(account);
      CREATE TABLE sessions(
        id TEXT PRIMARY KEY,       -- a later one is greater
        device TEXT NOT NULL REFERENCES devices ON DELETE CASCADE) STRICT, WITHOUT ROWID;
      CREATE INDEX sessionsOfDevice ON sessions(device);
      CREATE TABLE answered(       -- calls that changed something, should the game send them again
        number INTEGER PRIMARY KEY,
        session TEXT NOT NULL REFERENCES sessions ON DELETE CASCADE,
        request TEXT NOT NULL,     -- its digest
        reply TEXT NOT NULL,
        UNIQUE(session, request)) STRICT;
      CREATE TABLE marks(          -- of which there is only one
        mark TEXT PRIMARY KEY,
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE) STRICT, WITHOUT ROWID;
      CREATE INDEX marksOfAccount ON marks(account);
      CREATE TABLE payments(       -- that were brought; they outlast their players
        id TEXT PRIMARY KEY,
        account INTEGER NOT NULL,
        product TEXT NOT NULL,
        isOwed INTEGER NOT NULL) STRICT, WITHOUT ROWID;
      CREATE TABLE standings(
        board TEXT NOT NULL,
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        score INTEGER NOT NULL,
        row TEXT NOT NULL,
        PRIMARY KEY(account, board)) STRICT, WITHOUT ROWID;
      CREATE INDEX standingsByScore ON standings(board, score DESC, account);
      CREATE TABLE recordings(
        id TEXT PRIMARY KEY,
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        recording TEXT NOT NULL) STRICT;
      CREATE INDEX recordingsOfAccount ON recordings(account))");
    TakeOver();
    writer->DoAll("PRAGMA user_version = 1; COMMIT");
  }
}

// What earlier versions of the game kept in server.json, and in files beside it.
void State::TakeOver() {
  Value file;
  const auto found = before->Read([&](const std::string& text) {
    file = engine::ReadJson(text);
    if (!file["accounts"].IsMap()) throw std::invalid_argument("it holds no accounts");
    for (auto& [id, account] : file["accounts"].AsMap())
      if (account["userID"].AsLong() < 1) throw std::invalid_argument("player " + id + " makes no sense");
  });
  if (found == KeptFile::Found::Nothing) return;
  hasForgotten |= found == KeptFile::Found::Earlier;
  isCopyOld = true;
  for (auto& [key, account] : file["accounts"].AsMap()) {
    const int64_t id = account["userID"].AsLong();
    writer->Do("INSERT INTO accounts VALUES (?, 1, ?)", id, engine::WriteJson(account));
    const Listing listing = Listing::Of(account);
    for (auto& mark : listing.marks) writer->Do("INSERT OR IGNORE INTO marks VALUES (?, ?)", mark, id);
    for (auto& [board, standing] : listing.standings)
      writer->Do("INSERT INTO standings VALUES (?, ?, ?, ?)", board, id, standing.score, standing.row);
    for (auto& [payment, product] : account["payments"].AsMap())
      writer->Do("INSERT OR IGNORE INTO payments VALUES (?, ?, ?, 0)", payment, id, product.AsText());
    for (auto& [race, runs] : account["recordings"].AsMap())
      for (auto& run : runs.AsList())
        if (const std::string at = folder + "/recordings/" + run["id"].AsText(); Files::Exists(at))
          writer->Do("INSERT OR IGNORE INTO recordings VALUES (?, ?, ?)", run["id"].AsText(), id, Files::ReadAllText(at));
  }
  for (auto& [device, account] : file["devices"].AsMap())
    writer->Do("INSERT INTO devices SELECT ?, id FROM accounts WHERE id = ?", device, account.AsLong());
  for (auto& [id, session] : file["sessions"].AsMap()) {
    if (!writer->Do("INSERT INTO sessions SELECT ?, id FROM devices WHERE id = ?", id, session["device"].AsText())) continue;
    for (auto& call : session["answered"].AsList())
      writer->Do(
          "INSERT OR IGNORE INTO answered(session, request, reply) VALUES (?, ?, ?)", id, call[0].AsText(), call[1].AsText());
  }
  // ids are never given twice
  writer->Do("DELETE FROM sqlite_sequence WHERE name = 'accounts'");
  writer->Do("INSERT INTO sqlite_sequence SELECT 'accounts', max(?, (SELECT ifnull(max(id), 0) FROM accounts))",
      file["nextAccount"].AsLong() - 1);
}

// Those that the copy of the state doesn't know. A line each; the last one may be cut off.
void State::RecallPayments() {
  if (!Files::Exists(folder + paymentsFile)) return;
  std::istringstream lines(Files::ReadAllText(folder + paymentsFile));
  for (std::string line; std::getline(lines, line);) {
    try {
      const Value paid = engine::ReadJson(line);
      writer->Do("INSERT OR IGNORE INTO payments SELECT ?, id, ?, 1 FROM accounts WHERE id = ?", paid[0].AsText(), paid[1].AsText(),
          paid[2].AsLong());
    } catch (const std::invalid_argument&) {}
  }
}

void State::NotePayment(const std::string& payment, const std::string& product, int64_t account) const {
  const std::string line = engine::WriteJson(Value::List{payment, product, account}) + "\n";
  const int file = ::open((folder + paymentsFile).c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (file < 0 || ::write(file, line.data(), line.size()) != ssize_t(line.size()) || ::fdatasync(file))
    engine::LogWarning("Game server: a payment is noted only in its state");
  if (file >= 0) ::close(file);
}

// ---- what is to be done beside the calls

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
  if (writer && !notWritable && isCopyOld) KeepCopy(*writer);
}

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
      if (!own) own = std::make_unique<Database>(path, false);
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

static void Flush(const std::string& path) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  const bool isFlushed = file >= 0 && ::fsync(file) == 0;
  ::close(file);
  if (!isFlushed) throw std::runtime_error(path + " can't be flushed");
}

void State::KeepCopy(Database& from) {
  const std::string copy = folder + "/.server.db.copy";
  std::error_code none;
  fs::remove(copy, none);  // of a server that was killed
  try {
    isCopyOld = false;
    MakePrivate(copy);
    from.Do("VACUUM INTO ?", copy);
    Flush(copy);
    Files::Place(copy, path + ".last");
  } catch (const std::exception& e) {
    isCopyOld = true;
    fs::remove(copy, none);
    engine::LogWarning(std::string("Game server: no copy of its state: ") + e.what());
  }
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
  if (notWritable) throw *notWritable;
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

std::string State::Recording(const std::string& id) {
  const Reader reader = Read();
  for (auto row = reader->Ask("SELECT recording FROM recordings WHERE id = ?", id); row.Next();) return std::string(row.Text(0));
  return "";
}

}  // namespace server
