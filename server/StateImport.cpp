#include <filesystem>
#include "engine/storage/Files.h"
#include "server/Call.h"
#include "server/State.h"

// Imports the files of earlier versions, which had no database: server.json with the players, its previous text in
// server.json.last, and recorded races in recordings/. An example of server.json, without the players' other data:
//   {"accounts": {"1": {"userID": 1, "payments": {"<receipt>": "<product>"}}}, "devices": {"<device>": 1}, "nextAccount": 2,
//    "sessions": {"<session>": {"device": "<device>", "answered": [["<digest of a call>", "<reply>"]]}}}
namespace server {

using engine::DurableFile;
using engine::Files;

static void CheckLegacyFile(const Value& file) {
  if (!file["accounts"].IsMap()) throw std::invalid_argument("it holds no accounts");
  for (auto& [id, account] : file["accounts"].AsMap())
    if (account["userID"].AsLong() < 1) throw std::invalid_argument("player " + id + " has invalid data");
}

static void ImportAccount(Database& database, const Value& account, const std::string& recordingsFolder) {
  const int64_t id = account["userID"].AsLong();
  database.Execute("INSERT INTO accounts(id, version, document) VALUES (?, 1, ?)", id, engine::WriteJson(account));
  for (auto& [payment, product] : account["payments"].AsMap())
    database.Execute(
        "INSERT OR IGNORE INTO payments(id, account, product, isOwed) VALUES (?, ?, ?, 0)", payment, id, product.AsText());
  for (auto& [race, runs] : account["recordings"].AsMap()) {
    for (auto& run : runs.AsList()) {
      const std::string& recording = run["id"].AsText();
      const std::string file = recordingsFolder + recording;
      if (!Files::Exists(file)) continue;
      database.Execute(
          "INSERT OR IGNORE INTO recordings(id, account, recording) VALUES (?, ?, ?)", recording, id, Files::ReadAllText(file));
    }
  }
}

static void ImportSession(Database& database, const std::string& id, const Value& session) {
  const auto addedRows =
      database.Execute("INSERT INTO sessions SELECT ?, id FROM devices WHERE id = ?", id, session["device"].AsText());
  if (!addedRows) return;  // the device is unknown
  for (auto& answeredCall : session["answered"].AsList()) {
    const std::string &digest = answeredCall[0].AsText(), &reply = answeredCall[1].AsText();
    database.Execute("INSERT OR IGNORE INTO answered(session, request, reply) VALUES (?, ?, ?)", id, digest, reply);
  }
}

void State::ImportLegacyState() {
  Value file;
  const auto source = legacyFile->Read([&](const std::string& text) {
    file = engine::ReadJson(text);
    CheckLegacyFile(file);
  });
  if (source == DurableFile::Version::None) return;  // there are no such files

  for (auto& [key, account] : file["accounts"].AsMap()) ImportAccount(*writer, account, folder + "/recordings/");
  for (auto& [device, account] : file["devices"].AsMap())
    writer->Execute("INSERT INTO devices SELECT ?, id FROM accounts WHERE id = ?", device, account.AsLong());
  for (auto& [id, session] : file["sessions"].AsMap()) ImportSession(*writer, id, session);

  // Account ids are never reused, so their numbering continues from the file's. SQLite keeps the highest id in sqlite_sequence.
  writer->Execute("DELETE FROM sqlite_sequence WHERE name = 'accounts'");
  writer->Execute("INSERT INTO sqlite_sequence SELECT 'accounts', max(?, (SELECT ifnull(max(id), 0) FROM accounts))",
      file["nextAccount"].AsLong() - 1);
  // If server.json was lost or damaged, its previous text lacks the latest changes.
  if (source == DurableFile::Version::Previous) RepairAfterLoss(*writer);
  isBackupOutdated = true;
}

// Puts the imported files aside. Called when the database has been backed up.
void State::ArchiveLegacyFiles() {
  for (const char* file : {"/server.json", "/server.json.last"})
    if (Files::Exists(folder + file)) Files::PutAside(folder + file, ".old");
  std::error_code ignored;
  std::filesystem::remove_all(folder + "/recordings", ignored);
}

}  // namespace server
