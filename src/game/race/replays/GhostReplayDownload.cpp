// Loading recordings from the server. Each file consists of a header in JSON, an empty line, and the recording as Base64 text. The
// text can also be a member of the header.
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "engine/net/HttpRequest.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/ReplayWorkers.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Shared, engine::Value;

namespace KovraEngine::Replays {

// ---- header

// Returns a number of the header, which contains numbers as text. Throws if it is damaged, or if it is missing without a default.
template <class T> static T ReadNumber(const Value& header, const char* name, std::optional<T> defaultValue = {}) {
  const std::string text = header[name].ToText();
  if (const auto number = Norv::Extensions::ParseNumber<T>(text)) return *number;
  if (text.empty() && defaultValue) return *defaultValue;
  throw std::invalid_argument("The ghost's " + std::string(name) + " isn't a number: \"" + text + "\"");
}

static void ReadDriver(DGhost& ghost, const Value& header) {
  ghost.userID = ReadNumber<int64_t>(header, "userID");
  if (ghost.userID < 1) {
    ghost.userName = UICopy::General_InvalidUser()->copy();
    ghost.SetAvatar("", "", /*avatarIndex=*/-1);  // shows the first of the game's own pictures
    return;
  }
  const bool isPlayer = ghost.userID == Storage::User().UserID();
  ghost.userName = isPlayer ? DGhost::NameOfPlayer() : StringHelpers::FilterOutEmoji(header["userName"].ToText());
  ghost.SetAvatar(header["userImage"].ToText(), "", ReadNumber<int>(header, "avatarID", 0));
}

static void ReadCar(DGhost& ghost, const Value& header) {
  ghost.carID = header["carName"].ToText();
  ghost.carData = header["carDisplay"].ToText();
  ghost.carPI = ReadNumber<int>(header, "carPI");
  ghost.ValidateCarData();
}

static void ReadResult(DGhost& ghost, const Value& header) {
  ghost.level = header["level"].ToText();
  ghost.gridPosition = ReadNumber<int>(header, "gridPosn") - 1;
  ghost.lapTime = float(ReadNumber<int>(header, "finishTime")) / 1000;
  ghost.distance = ReadNumber<float>(header, "distance", 0);
  // The number of crashes isn't essential, so it may be missing or damaged, unlike the others.
  ghost.crashCount = Norv::Extensions::ParseNumber<int>(header["numCrash"].ToText()).value_or(0);
}

// ---- download

namespace {
struct StoredGhost {
  Shared<DGhost> ghost = engine::MakeShared<DGhost>();
  std::string recording;  // "" if there is none
};
}  // namespace

static StoredGhost ReadGhost(const std::string& data) {
  const size_t headerEnd = data.find("\n\n");
  const bool isInHeader = headerEnd == data.npos;
  const Value header = engine::ReadJson(data.substr(0, headerEnd));
  StoredGhost stored;
  ReadDriver(*stored.ghost, header);
  ReadResult(*stored.ghost, header);
  ReadCar(*stored.ghost, header);
  stored.recording = isInHeader ? header["ghostData"].AsText() : data.substr(headerEnd + 2);
  return stored;
}

static bool HasArrived(const engine::HttpRequest& request) { return request.Error().empty() && request.Status() < 400; }

static engine::Routine LoadReplayData(std::string url, std::string replayId, GhostReplay::Downloaded callback) {
  if (url.empty() || replayId.empty() || !callback) co_return;
  const auto request = engine::HttpRequest::Get(url);
  request->Send();
  co_await request;
  const std::string requestInfo = "url=" + url + ", responseCode=" + std::to_string(request->Status());
  if (!HasArrived(*request)) {
    QuonLog::LogError("[GhostReplay] Failed to load ghost. " + requestInfo);
    callback(url, nullptr);
    co_return;
  }
  QuonLog::Log("[GhostReplay] Ghost loaded. " + requestInfo);

  Shared<DGhost> ghost;
  try {
    const StoredGhost stored = ReadGhost(request->Body());
    if (!stored.recording.empty()) {
      const auto decoding = ReplayWorkers::Decode(stored.recording);
      co_await decoding;
      if (!decoding->IsFailed()) stored.ghost->SetReplay(decoding->Result());
      else engine::LogError("Replay deserialization error.\n" + decoding->Exception());  // the AI drives the car instead
    }
    stored.ghost->serverReplayID = replayId;
    ghost = stored.ghost;
  } catch (const std::exception& e) {  // the callback must be called in any case, since callers wait for every recording
    QuonLog::LogError("[GhostReplay] " + url + ": " + e.what());
  }
  callback(url, ghost);
}

engine::Ref<engine::RunningRoutine> GhostReplay::LoadAsync(
    const std::string& url, const std::string& serverReplayID, const Downloaded& callback) {
  return Timers::Instance()->StartRoutine(LoadReplayData(url, serverReplayID, callback));
}

}  // namespace KovraEngine::Replays
