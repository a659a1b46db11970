#include <sqlite3.h>
#include <stdlib.h>
#include <filesystem>
#include <sstream>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "server/Call.h"
#include "server/State.h"
#include "server/Tables.h"

// Loads the state from its file or from the file's backup. Each step is atomic, so nothing is lost if the server is killed
// meanwhile.
namespace server {

namespace fs = std::filesystem;
using engine::DurableFile;
using engine::Files;

// Increase this when the tables or the players' listings change. UpgradeSchema upgrades older files.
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

-- Payments whose goods were granted. They are kept when their player is deleted, so that nobody can use them again.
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

void State::Load(const std::string& stateFolder) {
  folder = stateFolder;
  path = folder + "/server.db";
  legacyFile.emplace(folder + "/server.json");
  LoadEconomy(folder + "/economy.txt");
  // After a crash, the backup is renewed, otherwise a player whose game never ends properly would have none.
  const bool hasCrashed = Files::Size(path + "-wal") > 0;
  try {
    Open();
    if (hasCrashed) isBackupOutdated = true;
  } catch (const Database::Error& e) {
    engine::LogWarning(std::string("Game server: ") + e.what());
    OpenExclusively();
  }
  if (!isTemporaryCopy) ArchiveLegacyFiles();
  if (hasCrashed) callsSinceCheckpoint = checkpointThreshold;  // so that Maintain merges the log at once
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

// A file's log has to move with it, otherwise it would be taken for that of the next file.
static void MoveLog(const std::string& from, const std::string& to) {
  std::error_code ignored;
  fs::rename(from + "-wal", to + "-wal", ignored);
  fs::remove(from + "-shm", ignored);
}

void State::Open() {
  for (;;) {
    if (Files::Size(path) <= 0) RestoreBackup();
    try {
      writer = std::make_unique<Database>(path, isExclusive);
      CheckIntegrity(*writer);
      return UpgradeSchema();
    } catch (const Database::Error& e) {
      writer.reset();
      if (!e.IsCorruption()) throw;
      const std::string damagedFile = DurableFile::PutAside(path, ".damaged");
      if (Files::Exists(path)) throw;  // the folder isn't writable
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
    Database backupDatabase(backup, /*isExclusive=*/true);
    CheckIntegrity(backupDatabase);
    backupDatabase.CopyTo(restored);
    Database restoredDatabase(restored, /*isExclusive=*/true);
    RepairAfterLoss(restoredDatabase);
  } catch (const Database::Error& e) {
    if (!e.IsCorruption()) throw;
    engine::LogError(backup + " is damaged (" + e.what() + "); a copy is saved as " + DurableFile::PutAside(backup, ".damaged"));
    return;
  }
  Files::CommitTemporary(restored, path);
  engine::LogWarning(path + " was lost and has been restored from its backup");
}

// Repairs a state whose last changes are lost: games, which may know those changes, reload everything; rewards of races that are
// lost can still be reported; and payments since then are granted again. payments.txt has a line for each payment; the last line may
// be incomplete.
void State::RepairAfterLoss(Database& database) const {
  database.Execute("UPDATE accounts SET document = json_set(json_remove(document, '$.earned'), '$.forgotten', json('true'))");
  if (!Files::Exists(folder + paymentsFile)) return;
  std::istringstream lines(Files::ReadAllText(folder + paymentsFile));
  for (std::string line; std::getline(lines, line);) {
    try {
      const Value payment = engine::ReadJson(line);
      database.Execute("INSERT OR IGNORE INTO payments SELECT ?, id, ?, 1 FROM accounts WHERE id = ?", payment[0].AsText(),
          payment[1].AsText(), payment[2].AsLong());
    } catch (const std::invalid_argument&) {}
  }
}

// ---- without write access, players can still see what they have

void State::OpenExclusively() {
  isExclusive = true;
  try {
    return Open();
  } catch (const Database::Error&) {}  // the next call that changes something reports the error
  std::string copyFolder =
      (Files::FolderExists("/dev/shm") ? "/dev/shm" : fs::temp_directory_path().string()) + "/vexa-road-XXXXXX";
  if (!::mkdtemp(copyFolder.data())) throw std::runtime_error(folder + " isn't writable");
  std::error_code ignored;
  for (const char* part : {"/server.db", "/server.db-wal", "/server.db.last"})
    fs::copy_file(folder + part, copyFolder + part, ignored);
  path = copyFolder + "/server.db";
  Open();
  isTemporaryCopy = true;
  fs::remove_all(copyFolder, ignored);  // the database stays open
}

// Tries to open the actual state, which may be writable by now. No changes were accepted before, so none are lost.
void State::ReopenForWriting() {
  auto copyWriter = std::move(writer);
  const std::string copyPath = std::exchange(path, folder + "/server.db");
  try {
    Open();
  } catch (...) {
    writer = std::move(copyWriter);
    path = copyPath;
    throw;
  }
  isTemporaryCopy = false;
  ArchiveLegacyFiles();
}

// ---- layouts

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
  if (foundVersion < 1) {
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
    for (auto& mark : listing.marks) writer->Execute("INSERT OR IGNORE INTO marks VALUES (?, ?)", mark, id);
    for (auto& [board, standing] : listing.standings)
      writer->Execute("INSERT INTO standings VALUES (?, ?, ?, ?)", board, id, standing.score, standing.row);
  }
}

}  // namespace server
