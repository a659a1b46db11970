#include <sqlite3.h>
#include <stdlib.h>
#include <filesystem>
#include <sstream>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "server/Call.h"
#include "server/Listing.h"
#include "server/State.h"
#include "server/Tables.h"

// Loads the state from its file or from the file's backup. Each step is atomic, so nothing is lost if the server is killed
// meanwhile.
namespace server {

namespace fs = std::filesystem;
using engine::Files;

// Raise this when the contents of a Listing change (names and scores that players see of each other): the next start then lists all
// players again. If a table changes, UpgradeSchema also has to change that table in older files.
static constexpr int schemaVersion = 2;
static constexpr const char* schema = R"(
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

-- Responses to calls that changed something. If one got lost, the game repeats the call.
CREATE TABLE answered(
  number INTEGER PRIMARY KEY,
  session TEXT NOT NULL REFERENCES sessions ON DELETE CASCADE,
  request TEXT NOT NULL,     -- digest of the call
  reply TEXT NOT NULL,
  UNIQUE(session, request)) STRICT;

-- Names and accounts of social networks, each of which only one player can have.
CREATE TABLE marks(
  mark TEXT PRIMARY KEY,
  account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE) STRICT, WITHOUT ROWID;
CREATE INDEX marksOfAccount ON marks(account);

-- Payments whose goods were granted. They are kept when their player is deleted, so that no player can use them again.
CREATE TABLE payments(
  id TEXT PRIMARY KEY,
  account INTEGER NOT NULL,
  product TEXT NOT NULL,
  isOwed INTEGER NOT NULL  -- 1 if the goods were lost with the state's last changes
) STRICT, WITHOUT ROWID;

-- Places on leaderboards.
CREATE TABLE standings(
  board TEXT NOT NULL,
  account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  score INTEGER NOT NULL,
  row TEXT NOT NULL,         -- JSON, as other players see it
  PRIMARY KEY(account, board)) STRICT, WITHOUT ROWID;
CREATE INDEX standingsByScore ON standings(board, score DESC, account);

CREATE TABLE recordings(
  id TEXT PRIMARY KEY,
  account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  recording TEXT NOT NULL) STRICT;
CREATE INDEX recordingsOfAccount ON recordings(account);)";

// Opens the database in one of three ways:
//   - usually, with a connection for each thread,
//   - in a folder without write access, with a single connection (isExclusive),
//   - if the file can't be written either, as a temporary copy that refuses changes (isExclusive and isTemporaryCopy).
void State::Load(const std::string& stateFolder) {
  folder = stateFolder;
  path = folder + "/server.db";
  legacyFile.emplace(folder + "/server.json");
  LoadEconomy(folder + "/economy.txt");
  const bool hasCrashed = Files::Size(path + "-wal") > 0;
  try {
    Open();
  } catch (const Database::Error& e) {
    engine::LogWarning(std::string("Game server: ") + e.what());
    OpenExclusively();
  }
  if (hasCrashed && !isExclusive) {
    callsSinceCheckpoint = checkpointThreshold;  // so that Maintain merges the write-ahead log into the database file at once
    isBackupOutdated = true;  // so that UpdateBackup runs below: a game that always crashes would otherwise never get a backup
  }
  if (!isTemporaryCopy) {
    if (isBackupOutdated) UpdateBackup(*writer);
    ArchiveLegacyFiles();
  }
  if (auto row = writer->Query("SELECT seq FROM sqlite_sequence WHERE name = 'accounts'"); row.Next())
    lastAccountId = row.Number(0);
  if (!isExclusive) maintainer = std::thread([this] { Maintain(); });
}

void State::LoadEconomy(const std::string& file) {
  economy = Files::Exists(file) ? Files::ReadAllText(file) : "";
  try {
    Table::ApplyEconomy(economy);
  } catch (const std::exception& e) {
    economy = "";
    Table::ApplyEconomy("");
    engine::LogError("Game server: " + file + " is damaged (" + e.what() + "); the built-in numbers are used instead");
  }
}

// ---- the database

static void CheckIntegrity(Database& database) {
  const auto reportCorruption = [](const std::string& reason) { throw Database::Error(SQLITE_CORRUPT, reason); };
  for (auto row = database.Query("PRAGMA quick_check(1)"); row.Next();)
    if (row.Text(0) != "ok") reportCorruption(std::string(row.Text(0)));
  if (!database.Query("SELECT 1 FROM sqlite_schema WHERE name = 'accounts'").Next()) return;
  auto account = database.Query("SELECT id FROM accounts WHERE NOT json_valid(document) LIMIT 1");
  if (account.Next()) reportCorruption("player " + std::to_string(account.Number(0)) + " has invalid data");
}

// Moves a database file's write-ahead log along with the file. Otherwise, SQLite would apply the log to the next file of that name.
static void MoveLog(const std::string& from, const std::string& to) {
  std::error_code ignored;
  fs::rename(from + "-wal", to + "-wal", ignored);
  fs::remove(from + "-shm", ignored);
}

// Opens the file. If it is damaged, puts it aside and begins again with the backup, and if that is damaged, too, with a new file.
void State::Open() {
  for (;;) {
    if (Files::Size(path) <= 0) RestoreBackup();
    try {
      writer = std::make_unique<Database>(path, isExclusive ? Database::Access::Exclusive : Database::Access::Shared);
      CheckIntegrity(*writer);
      UpgradeSchema();
      return;
    } catch (const Database::Error& e) {
      writer.reset();
      if (!e.IsCorruption()) throw;
      const std::string damagedFile = Files::PutAside(path, ".damaged");
      const bool wasMoved = !Files::Exists(path);  // false in a folder without write access
      if (!wasMoved) throw;
      MoveLog(path, damagedFile);
      engine::LogError(path + " is damaged (" + e.what() + "); a copy is saved as " + damagedFile);
    }
  }
}

// Replaces a lost state by its backup, if there is one.
void State::RestoreBackup() {
  MoveLog(path, path + ".lost");
  const std::string backup = path + ".last", restored = path + ".next";
  if (Files::Size(backup) <= 0) return;
  try {
    Database backupDatabase(backup, Database::Access::Exclusive);
    CheckIntegrity(backupDatabase);
    backupDatabase.CopyTo(restored);
    Database restoredDatabase(restored, Database::Access::Exclusive);
    RepairAfterLoss(restoredDatabase);
  } catch (const Database::Error& e) {
    if (!e.IsCorruption()) throw;
    engine::LogError(backup + " is damaged (" + e.what() + "); a copy is saved as " + Files::PutAside(backup, ".damaged"));
    return;
  }
  Files::CommitTemporary(restored, path);
  engine::LogWarning(path + " was lost and has been restored from its backup");
}

// Repairs a state whose last changes are lost: some players have rewards and goods that it doesn't know.
void State::RepairAfterLoss(Database& database) const {
  // If "earned" is missing, the server accepts as many rewards as the last race can have brought (Earnings.cpp). "forgotten" makes
  // the game load everything at its next start (Session.cpp).
  database.Execute("UPDATE accounts SET document = json_set(json_remove(document, '$.earned'), '$.forgotten', json('true'))");
  RestorePayments(database);
}

// Adds payments that only payments.txt knows. Their goods are granted again when the player returns.
void State::RestorePayments(Database& database) const {
  if (!Files::Exists(folder + paymentsFile)) return;
  std::istringstream lines(Files::ReadAllText(folder + paymentsFile));
  for (std::string line; std::getline(lines, line);) {
    try {
      const Value payment = engine::ReadJson(line);
      // The SELECT adds nothing if the player doesn't exist any more.
      database.Execute("INSERT OR IGNORE INTO payments(id, account, product, isOwed) SELECT ?, id, ?, 1 FROM accounts WHERE id = ?",
          payment[0].AsText(), payment[1].AsText(), payment[2].AsLong());
    } catch (const std::invalid_argument&) {}  // the last line may be incomplete
  }
}

// ---- without write access, players can still see what they have

// Opens the database with a single connection, since SQLite then needs no further files beside it. If that also fails, opens a
// temporary copy.
void State::OpenExclusively() {
  isExclusive = true;
  try {
    Open();
  } catch (const Database::Error&) {  // the next call that changes something is refused, and so reports the error
    OpenTemporaryCopy();
  }
}

void State::OpenTemporaryCopy() {
  const std::string memory = "/dev/shm";  // preferred, since the disk may be full
  const std::string parentFolder = Files::FolderExists(memory) ? memory : fs::temp_directory_path().string();
  std::string copyFolder = parentFolder + "/vexa-road-XXXXXX";  // mkdtemp replaces the X
  if (!::mkdtemp(copyFolder.data())) throw std::runtime_error(folder + " isn't writable");
  std::error_code ignored;
  for (const char* file : {"/server.db", "/server.db-wal", "/server.db.last"})
    fs::copy_file(folder + file, copyFolder + file, ignored);
  path = copyFolder + "/server.db";
  try {
    Open();
  } catch (...) {
    fs::remove_all(copyFolder, ignored);
    throw;
  }
  isTemporaryCopy = true;
  fs::remove_all(copyFolder, ignored);  // the open database remains usable without its files
}

// Tries to open the state's own file instead of the temporary copy, since it may be writable by now. No changes were accepted
// before, so none are lost.
void State::ReopenForWriting() {
  auto copyWriter = std::move(writer);
  const std::string copyPath = std::exchange(path, folder + "/server.db");
  try {
    Open();
  } catch (...) {  // continues with the copy
    writer = std::move(copyWriter);
    path = copyPath;
    throw;
  }
  isTemporaryCopy = false;
  if (isBackupOutdated) UpdateBackup(*writer);
  ArchiveLegacyFiles();
}

// ---- schema

void State::UpgradeSchema() {
  int64_t foundVersion = 0;
  if (auto row = writer->Query("PRAGMA user_version"); row.Next()) foundVersion = row.Number(0);
  if (foundVersion > schemaVersion)
    throw Refusal(ErrorCode::SERVER_APP_NEEDS_UPDATING, path + " was created by a later version of the game");
  writer->ExecuteScript("PRAGMA journal_mode = WAL");
  writer->ExecuteScript(("PRAGMA journal_size_limit = " + std::to_string(maxLogSize)).c_str());
  if (!isExclusive) writer->ExecuteScript("PRAGMA wal_autocheckpoint = 0");  // Maintain does it, so that no call has to wait
  if (foundVersion == schemaVersion) return;
  writer->ExecuteScript("BEGIN IMMEDIATE");
  if (foundVersion < 1) {  // a new file
    writer->ExecuteScript(schema);
    ImportLegacyState();
  }
  UpdateListings();
  writer->ExecuteScript(("PRAGMA user_version = " + std::to_string(schemaVersion) + "; COMMIT").c_str());
}

void State::UpdateListings() {
  writer->ExecuteScript("DELETE FROM marks; DELETE FROM standings");
  for (auto row = writer->Query("SELECT id, document FROM accounts"); row.Next();) {
    const int64_t id = row.Number(0);
    const Listing listing = Listing::Of(engine::ReadJson(row.Text(1)));
    for (auto& mark : listing.marks) writer->Execute("INSERT OR IGNORE INTO marks(mark, account) VALUES (?, ?)", mark, id);
    for (auto& [board, standing] : listing.standings)
      writer->Execute(
          "INSERT INTO standings(board, account, score, row) VALUES (?, ?, ?, ?)", board, id, standing.score, standing.row);
  }
}

}  // namespace server
