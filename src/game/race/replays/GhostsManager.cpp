/*
 * Keeps a list of ghosts in memory and mirrors it in a text file with one JSON object per line.
 * Writing and reading go through the same list of fields, so their names can't drift apart. Both
 * directions handle the complete list; there is no update of a single line.
 */
#include "game/race/replays/GhostsManager.h"
#include "core/QuonLog.h"
#include "engine/core/Value.h"
#include "engine/storage/Files.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Files, engine::Shared, engine::Value;

engine::Static<std::vector<Shared<DGhost>>> GhostsManager::ghostList;

std::string GhostsManager::FilePath() {
  const std::string fileName = ResourceDirectory::engineGhostReplay + "AllGhostReplays.txt";
  return Files::DataFolder() + "/ghosts/" + fileName;
}

// ---- one ghost as a line of JSON

// Calls visit(name, field) for each field that the file contains.
static void ForEachField(auto& ghost, auto&& visit) {
  // These names are the file format: after renaming one, ReadLine no longer finds the value in
  // existing files. The recording itself isn't stored, only its URL and server id.
  visit("id", ghost.id);
  visit("userID", ghost.userID);
  visit("level", ghost.level);
  visit("userName", ghost.userName);
  visit("carID", ghost.carID);
  visit("carData", ghost.carData);
  visit("carPI", ghost.carPI);
  visit("imageURL", ghost.imageURL);
  visit("aiAvatar", ghost.aiAvatar);
  visit("avatarID", ghost.avatarID);
  visit("gridPosition", ghost.gridPosition);
  visit("lapTime", ghost.lapTime);
  visit("distance", ghost.distance);
  visit("crashCount", ghost.crashCount);
  visit("ghostURL", ghost.ghostURL);
  visit("initalDamage", ghost.initalDamage);
  visit("serverReplayID", ghost.serverReplayID);
}

static std::string WriteLine(const DGhost& ghost) {
  Value record = Value::Map{};
  ForEachField(ghost, [&](const char* name, const auto& field) { record.Set(name, field); });
  return engine::WriteJson(record);
}

// The field's type selects the overload, so a field of another type in ForEachField needs its own.
static void ReadField(const Value& value, std::string& field) { field = value.AsText(); }
static void ReadField(const Value& value, int64_t& field) { field = value.AsLong(); }
static void ReadField(const Value& value, int& field) { field = value.AsInt(); }
static void ReadField(const Value& value, float& field) { field = value.AsFloat(); }

static Shared<DGhost> ReadLine(const std::string& line) {
  const Value record = engine::ReadJson(line);
  const auto ghost = engine::MakeShared<DGhost>();
  ForEachField(*ghost, [&](const char* name, auto& field) {
    // A field that the line lacks keeps its default from DGhost, for example 0 for avatarID.
    if (record.Has(name)) ReadField(record[name], field);
  });
  return ghost;
}

// ---- the file

void GhostsManager::CreateNewGhost(Shared<DGhost> ghost) {
  // The ghost must not be null, since saving dereferences it. It stays in the list even if writing
  // the file throws.
  ghostList.push_back(ghost);
  SaveGhostsToFile();
}

void GhostsManager::SaveGhostsToFile() {
  std::string text;
  for (const Shared<DGhost>& ghost : ghostList) {
    // No delimiter follows the last ghost: two ghosts give two lines with one line break between
    // them.
    if (!text.empty()) text += delimiter;
    text += WriteLine(*ghost);
  }
  Files::WriteAllText(FilePath(), text);
  QuonLog::Log("Ghosts: Ghosts SAVED: " + std::to_string(ghostList.size()), QuonLog::Importance::Development);
}

void GhostsManager::Load() {
  std::vector<Shared<DGhost>> ghosts;
  // A missing file counts as an empty one, so the list ends up empty without an exception.
  const std::vector<std::string> lines = Files::Exists(FilePath()) ? Files::ReadAllLines(FilePath()) : std::vector<std::string>();
  for (const std::string& line : lines)
    if (!line.empty()) ghosts.push_back(ReadLine(line));  // an empty file has one empty line
  ghostList = std::move(ghosts);
  QuonLog::Log("Ghosts: Ghosts Loaded: " + std::to_string(ghostList.size()), QuonLog::Importance::Development);
}
