#include "game/race/replays/GhostReplay.h"
#include <deque>
#include <filesystem>
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/FileAsync.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Files, engine::Routine, engine::Shared, engine::Task, engine::Value;

namespace KovraEngine::Replays {

struct SaveJob {
  std::string raceId;
  Shared<Replay> replay;
  ReplaySaveOptions options;
};
static engine::Static<std::deque<SaveJob>> saveQueue;
static engine::Static<bool> isSaving;
// Returns the object that runs the routines: Timers, since it exists longer than all races and screens.
static engine::Ref<Timers> RoutineHost() { return Timers::Instance(); }

// ---- encoding and decoding in worker threads

static engine::WorkerPool& WorkerPool() {
  static engine::WorkerPool workers("ReplayJobThread", 5);
  return workers;
}

static Shared<Task<std::string>> EncodeAsync(Shared<Replay> replay) {
  return engine::StartTask<std::string>(WorkerPool(), [replay] { return replay->SerializeToBase64(); });
}
using Decoding = Shared<Task<Shared<Replay>>>;
static Decoding DecodeAsync(std::string text) {
  return engine::StartTask<Shared<Replay>>(WorkerPool(), [text = std::move(text)] {
    auto replay = engine::MakeShared<Replay>();
    replay->Deserialize(text);
    return replay;
  });
}
static bool HasSucceeded(const engine::TaskBase& task, const char* error) {
  if (task.IsFailed()) engine::LogError(std::string(error) + "\n" + task.Exception());
  return !task.IsFailed();
}

// ---- recordings on the device

static std::string Folder() { return Files::DataFolder() + "/localGhosts"; }
static std::string FileName(const std::string& ghostID, bool persistent) {
  // The id comes from the server, so it is checked: a slash could lead to another folder.
  if (ghostID.find('/') != ghostID.npos) throw std::invalid_argument("invalid ghost id: " + ghostID);
  return (persistent ? GhostReplay::persistentPrefix : "") + ghostID;
}

// Deletes all recordings that aren't persistent, except for the one with this id. So the folder never grows large.
static void DeleteOldGhosts(const std::string& ghostID) {
  for (const std::string& path : Files::List(Folder())) {
    const std::string name = std::filesystem::path(path).filename();
    if (name != ghostID && !name.starts_with(GhostReplay::persistentPrefix)) Files::Delete(path);
  }
}

static Routine SaveGhostToDisk(std::string ghostID, std::string text, bool persistent) {
  const auto writing = engine::FileAsync::WriteAllText(Folder() + "/" + FileName(ghostID, persistent), text);
  co_await writing;  // waits, so that recordings are written one after the other
  if (writing->IsFailed()) throw std::runtime_error(writing->Exception());
  DeleteOldGhosts(ghostID);
}

static Routine ReadGhostFromDisk(std::string ghostID, bool persistent, GhostReplay::Read callback) {
  const auto file = engine::FileAsync::ReadAllText(Folder() + "/" + FileName(ghostID, persistent));
  co_await file;
  if (file->IsFailed() || file->Result().empty()) co_return;
  const auto decoding = DecodeAsync(file->Result());
  file->Dispose();  // frees the text, which can be long
  co_await decoding;
  Shared<DGhost> ghost;
  if (HasSucceeded(*decoding, "Replay deserialization error.")) {
    ghost = engine::MakeShared<DGhost>();
    ghost->SetReplay(decoding->Result());
  }
  callback(ghost);
}

engine::Ref<engine::RunningRoutine> GhostReplay::LoadAsyncFromDisk(
    const std::string& ghostID, const Read& callback, ReplayLoadOptions options) {
  return RoutineHost()->StartRoutine(ReadGhostFromDisk(ghostID, options.persistent, callback));
}

// ---- saving

static void OnSaveJobResult(int error, const SaveJob& job) {
  if (error == ErrorCode::NO_ERROR) QuonLog::Log("[GhostReplay] Replay saved successfully for race: " + job.raceId);
  else QuonLog::LogError("[GhostReplay] Replay save failed for race " + job.raceId + " with error " + std::to_string(error));
  job.options.callback(error, job.raceId);
}

static Routine SerializeAndSave(SaveJob job) {
  if (!job.replay || job.raceId.empty()) co_return;
  const auto encoding = EncodeAsync(job.replay);
  co_await encoding;
  if (!HasSucceeded(*encoding, "Replay serialization error.")) co_return;
  if (job.options.storeLocally) {
    co_await SaveGhostToDisk(job.raceId, encoding->Result(), job.options.persistent);
    co_return;
  }
  const delegateLoaded onAnswer(RoutineHost().Get(), [job](Row<DServerCall>, int error) { OnSaveJobResult(error, job); });
  Data_Common::ServerCalls().raceSaveGhost()->Call(Value::List{job.raceId, encoding->Result()}, onAnswer);
}

static Routine ProcessQueuedData() {
  while (isSaving) co_await engine::NextFrame();  // an earlier call saves its recordings first
  struct Saving {                                 // resets isSaving even if the routine is stopped
    Saving() { isSaving = true; }
    ~Saving() { isSaving = false; }
  } guard;
  while (!saveQueue.empty()) {
    SaveJob job = saveQueue.front();
    saveQueue.pop_front();
    try {
      co_await SerializeAndSave(job);
    } catch (const std::exception& e) {
      engine::LogError("[GhostReplay] " + job.raceId + " can't be saved: " + e.what());
    }
  }
}

void GhostReplay::EnqueueSaveJob(const std::string& raceId, Shared<Replay> replay, const ReplaySaveOptions& options) {
  // The replay is copied, since the car may still be recorded while another thread encodes the replay.
  saveQueue.push_back({raceId, replay ? engine::MakeShared<Replay>(*replay) : nullptr, options});
}
void GhostReplay::ExecuteSaveJobs() { RoutineHost()->StartRoutine(ProcessQueuedData()); }

// ---- loading from the server

// Returns a number of the header, which contains them as text. Throws if it is damaged, or if it is missing without a default.
template <class T> static T Number(const Value& header, const char* name, std::optional<T> defaultValue = {}) {
  const std::string text = header[name].ToText();
  if (const auto number = Norv::Extensions::ParseNumber<T>(text)) return *number;
  if (text.empty() && defaultValue) return *defaultValue;
  throw std::invalid_argument("The ghost's " + std::string(name) + " isn't a number: \"" + text + "\"");
}

static void ReadHeader(DGhost& ghost, const Value& header) {
  ghost.carData = header["carDisplay"].ToText();
  ghost.lapTime = float(Number<int>(header, "finishTime")) / 1000;
  ghost.distance = Number<float>(header, "distance", 0);
  ghost.gridPosition = Number<int>(header, "gridPosn") - 1;
  ghost.carID = header["carName"].ToText();
  ghost.carPI = Number<int>(header, "carPI");
  // The number of crashes isn't essential, so it may be missing or damaged, unlike the others.
  ghost.crashCount = Norv::Extensions::ParseNumber<int>(header["numCrash"].ToText()).value_or(0);
  ghost.level = header["level"].ToText();
  ghost.userID = Number<int64_t>(header, "userID");
  if (ghost.userID < 1) {
    ghost.userName = UICopy::General_InvalidUser()->copy();
    ghost.SetAvatar("", "", /*avatarIndex=*/-1);  // shows the first of the game's own pictures
  } else {
    const bool isPlayer = ghost.userID == Storage::User().UserID();
    ghost.userName = isPlayer ? DGhost::NameOfPlayer() : StringHelpers::FilterOutEmoji(header["userName"].ToText());
    ghost.SetAvatar(header["userImage"].ToText(), "", Number<int>(header, "avatarID", 0));
  }
  ghost.ValidateCarData();
}

// Reads a stored ghost: a JSON header, an empty line and the recording, or all of it in JSON. Returns the running task that decodes
// the recording, or null if there is none.
static Decoding ReadGhost(DGhost& ghost, const std::string& data) {
  const size_t end = data.find("\n\n");
  const Value header = engine::ReadJson(data.substr(0, end));  // all of the data if there is no empty line
  ReadHeader(ghost, header);
  const std::string recording = end == data.npos ? header["ghostData"].AsText() : data.substr(end + 2);
  return recording.empty() ? nullptr : DecodeAsync(recording);
}

static Routine LoadReplayData(std::string url, std::string replayId, GhostReplay::Loaded callback) {
  if (url.empty() || replayId.empty() || !callback) co_return;
  const auto request = engine::HttpRequest::Get(url);
  request->Send();
  co_await request;
  const std::string requestInfo = "url=" + url + ", responseCode=" + std::to_string(request->Status());
  if (!request->Error().empty() || request->Status() >= 400) {
    QuonLog::LogError("[GhostReplay] Failed to load ghost. " + requestInfo);
    callback(url, nullptr);
    co_return;
  }
  QuonLog::Log("[GhostReplay] Ghost loaded. " + requestInfo);
  auto ghost = engine::MakeShared<DGhost>();
  ghost->serverReplayID = replayId;
  Decoding decoding;

  try {
    decoding = ReadGhost(*ghost, request->Body());
  } catch (const std::exception& e) {  // the callback must be called in any case, since callers wait for every recording
    QuonLog::LogError("[GhostReplay] " + url + ": " + e.what());
    ghost = nullptr;
  }
  co_await decoding;  // continues at once if there is no recording
  const bool isDamaged = decoding && !HasSucceeded(*decoding, "Replay deserialization error.");
  if (isDamaged) ghost = nullptr;
  else if (decoding) ghost->SetReplay(decoding->Result());
  callback(url, ghost);
}

engine::Ref<engine::RunningRoutine> GhostReplay::LoadAsync(
    const std::string& url, const std::string& serverReplayID, const Loaded& callback) {
  return RoutineHost()->StartRoutine(LoadReplayData(url, serverReplayID, callback));
}

// ---- not called by the game yet

void GhostReplay::OnSaveGhostReturned(int error, const std::string& raceId) {
  if (error == ErrorCode::NO_ERROR) QuonLog::Log("Ghost saved successfully for race: " + raceId);
  else QuonLog::LogError("Ghost save failed for race: " + raceId + " with error: " + std::to_string(error));
}

}  // namespace KovraEngine::Replays
