// Saving recordings on the device or on the server, and loading those on the device. Timers runs the routines, since it exists
// longer than all races and screens.
#include "game/race/replays/GhostReplay.h"
#include <deque>
#include <filesystem>
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "engine/storage/FileAsync.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/replays/ReplayWorkers.h"

using engine::Files, engine::Routine, engine::Shared, engine::Value;

namespace KovraEngine::Replays {

// ---- recordings on the device

static std::string Folder() { return Files::DataFolder() + "/localGhosts"; }

// Throws if the id contains a slash: ids can come from the server, and could lead to another folder.
static std::string PathOf(const std::string& ghostID, bool persistent) {
  if (ghostID.find('/') != ghostID.npos) throw std::invalid_argument("invalid ghost id: " + ghostID);
  return Folder() + "/" + (persistent ? GhostReplay::persistentPrefix : "") + ghostID;
}

// Deletes all recordings that aren't persistent, except for the one with this id. So the folder never grows large.
static void DeleteOldGhosts(const std::string& ghostID) {
  for (const std::string& path : Files::List(Folder())) {
    const std::string name = std::filesystem::path(path).filename();
    if (name != ghostID && !name.starts_with(GhostReplay::persistentPrefix)) Files::Delete(path);
  }
}

static Routine SaveGhostToDisk(std::string ghostID, std::string text, bool persistent) {
  const auto writing = engine::FileAsync::WriteAllText(PathOf(ghostID, persistent), text);
  co_await writing;
  if (writing->IsFailed()) throw std::runtime_error(writing->Exception());
  DeleteOldGhosts(ghostID);
}

static Routine ReadGhostFromDisk(std::string ghostID, bool persistent, GhostReplay::LoadedFromDisk callback) {
  const auto file = engine::FileAsync::ReadAllText(PathOf(ghostID, persistent));
  co_await file;
  if (file->IsFailed() || file->Result().empty()) co_return;

  const auto decoding = ReplayWorkers::Decode(file->Result());
  co_await decoding;
  if (decoding->IsFailed()) {
    engine::LogError("Replay deserialization error.\n" + decoding->Exception());
    callback(nullptr);
    co_return;
  }
  const auto ghost = engine::MakeShared<DGhost>();
  ghost->SetReplay(decoding->Result());
  callback(ghost);
}

engine::Ref<engine::RunningRoutine> GhostReplay::LoadAsyncFromDisk(
    const std::string& ghostID, const LoadedFromDisk& callback, ReplayLoadOptions options) {
  return Timers::Instance()->StartRoutine(ReadGhostFromDisk(ghostID, options.persistent, callback));
}

// ---- saving

namespace {
struct SaveJob {
  std::string id;
  Shared<Replay> replay;
  ReplaySaveOptions options;
};
}  // namespace

static engine::Static<std::deque<SaveJob>> saveQueue;
static engine::Static<bool> isSaving;  // a routine is working on the queue

void GhostReplay::EnqueueSaveJob(const std::string& id, Shared<Replay> replay, const ReplaySaveOptions& options) {
  if (!replay || id.empty()) return;
  // The replay is copied, since the car may still be recorded while another thread encodes the replay.
  saveQueue.push_back({id, engine::MakeShared<Replay>(*replay), options});
}

static void SendToServer(const SaveJob& job, const std::string& text) {
  const auto onAnswer = [job](Row<DServerCall>, int error) {
    if (error == ErrorCode::NO_ERROR) QuonLog::Log("[GhostReplay] Replay saved successfully for race: " + job.id);
    else QuonLog::LogError("[GhostReplay] Replay save failed for race " + job.id + " with error " + std::to_string(error));
    job.options.callback(error, job.id);
  };
  Data_Common::ServerCalls().raceSaveGhost()->Call(Value::List{job.id, text}, engine::Then(onAnswer));
}

static Routine SerializeAndSave(SaveJob job) {
  const auto encoding = ReplayWorkers::Encode(job.replay);
  co_await encoding;
  if (encoding->IsFailed()) {
    engine::LogError("Replay serialization error.\n" + encoding->Exception());
    co_return;
  }
  if (!job.options.storeLocally) {
    SendToServer(job, encoding->Result());
    co_return;
  }
  co_await SaveGhostToDisk(job.id, encoding->Result(), job.options.persistent);
}

static Routine ProcessQueuedData() {
  struct Saving {  // resets isSaving even if the routine is stopped
    Saving() { isSaving = true; }
    ~Saving() { isSaving = false; }
  } guard;
  while (!saveQueue.empty()) {
    SaveJob job = saveQueue.front();
    saveQueue.pop_front();
    try {
      co_await SerializeAndSave(job);
    } catch (const std::exception& e) {
      engine::LogError("[GhostReplay] " + job.id + " can't be saved: " + e.what());
    }
  }
}

void GhostReplay::ExecuteSaveJobs() {
  if (!isSaving) Timers::Instance()->StartRoutine(ProcessQueuedData());
}

// ---- not called by the game yet

void GhostReplay::OnSaveGhostReturned(int error, const std::string& raceId) {
  if (error == ErrorCode::NO_ERROR) QuonLog::Log("Ghost saved successfully for race: " + raceId);
  else QuonLog::LogError("Ghost save failed for race: " + raceId + " with error: " + std::to_string(error));
}

}  // namespace KovraEngine::Replays
