#include "game/race/replays/GhostsManager.h"
#include "core/QuonLog.h"
#include "engine/core/Value.h"
#include "engine/storage/Files.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Files, engine::Shared, engine::Value;

engine::Static<std::vector<Shared<DGhost>>> GhostsManager::ghostList;

std::string GhostsManager::FilePath() {
  return Files::DataFolder() + "/ghosts/" + (ResourceDirectory::engineGhostReplay + "AllGhostReplays.txt");
}

// ---- one ghost as a line of JSON

// Visits all stored fields of a ghost.
static void ForEachField(auto& ghost, auto&& visit) {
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

static std::string Write(const DGhost& ghost) {
  Value record = Value::Map{};
  ForEachField(ghost, [&](const char* name, const auto& field) { record.Set(name, field); });
  return engine::WriteJson(record);
}

static void Read(const Value& from, std::string& to) { to = from.AsText(); }
static void Read(const Value& from, int64_t& to) { to = from.AsLong(); }
static void Read(const Value& from, int& to) { to = from.AsInt(); }
static void Read(const Value& from, float& to) { to = from.AsFloat(); }

static Shared<DGhost> ReadGhost(const std::string& line) {
  const Value record = engine::ReadJson(line);
  const auto ghost = engine::MakeShared<DGhost>();
  ForEachField(*ghost, [&](const char* name, auto& field) {
    if (record.Has(name)) Read(record[name], field);
  });
  return ghost;
}

// ---- the file

void GhostsManager::CreateNewGhost(Shared<DGhost> ghost) {
  ghostList.push_back(ghost);
  SaveGhostsToFile();
}

void GhostsManager::SaveGhostsToFile() {
  std::string text;
  for (const Shared<DGhost>& ghost : ghostList) {
    if (!text.empty()) text += delimiter;
    text += Write(*ghost);
  }
  Files::WriteAllText(FilePath(), text);
  QuonLog::Log("Ghosts: Ghosts SAVED: " + std::to_string(ghostList.size()), QuonLog::Importance::Development);
}

void GhostsManager::Load() {
  std::vector<Shared<DGhost>> ghosts;
  if (Files::Exists(FilePath()))
    for (const std::string& line : Files::ReadAllLines(FilePath()))
      if (!line.empty()) ghosts.push_back(ReadGhost(line));  // an empty file has one empty line
  ghostList = std::move(ghosts);
  QuonLog::Log("Ghosts: Ghosts Loaded: " + std::to_string(ghostList.size()), QuonLog::Importance::Development);
}
