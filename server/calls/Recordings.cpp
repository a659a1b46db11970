#include "server/calls/Recordings.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Drivers.h"

namespace server {
namespace {

// Limits for each player.
constexpr size_t maxAwaited = 4;  // recordings that the game still has to send
constexpr size_t maxPerRace = 3;  // the best recordings of a race
constexpr size_t maxRaces = 40;   // races with recordings

constexpr size_t maxSize = 512 << 10;  // bytes of a recording; four minutes take some 80,000

// A stored recording consists of a header in JSON, this separator, and the data as Base64.
constexpr std::string_view headerEnd = "\n\n";

// Returns the recording's header, which the game reads first. As the driver, it names one of the game's own drivers at random:
// under this name, players meet their own recordings.
Value RecordingHeader(const Call& call, const Value& race, int64_t distance) {
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  const auto random = engine::SecureRandom(2);
  const size_t driverIndex = size_t(random[0]) % drivers.size();
  const int avatar = 1 + random[1] % avatarCount;
  Value header = Value::Map{{"userID", firstRecordedDriver + int64_t(driverIndex)},
      {"userName", drivers[driverIndex]["@languages"]}, {"avatarID", avatar}};  // "@languages": the column of the translated names

  const Value& car = call.account["cars"][race["car"].AsText()];
  header.Set("carName", car["name"]);
  header.Set("carDisplay", car["display"]);
  header.Set("carPI", std::max<int64_t>(car["pi"].AsLong(), 1));

  header.Set("level", race["level"]);
  header.Set("seed", race["seed"]);
  header.Set("distance", distance);
  header.Set("finishTime", call.Amount("finishTime"));
  header.Set("numCrash", call.Amount("numCrashes"));
  header.Set("gridPosn", std::max<int64_t>(call.parameters["gridPosn"].AsLong(), 1));
  return header;
}

std::string CountryOf(int64_t driver) {
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  const size_t index = size_t(driver - firstRecordedDriver);
  return index < drivers.size() ? drivers[index]["countryCode"] : "";
}

void DeleteRecording(Call& call, const Value& recording) { call.transaction.DeleteRecording(recording["id"].AsText()); }

// Deletes the recordings of the race that was recorded longest ago.
void DeleteOldestRace(Call& call, Value::Map& races) {
  const auto latestTime = [](const auto& race) {
    int64_t latest = 0;
    for (auto& recording : race.second.AsList()) latest = std::max(latest, recording["time"].AsLong());
    return latest;
  };
  const auto oldest = std::ranges::min_element(races, {}, latestTime);
  for (auto& recording : oldest->second.AsList()) DeleteRecording(call, recording);
  races.erase(oldest);
}

// Adds a recording that has arrived to the list of its race. awaited: its entry in "awaitedRecordings", in which "id" is the race's
// id and "race" the name of this list
void AddToRace(Call& call, const Value& awaited, const std::string& id) {
  Value::Map& races = call.Section("recordings").EditMap();
  Value::List& recordings = races[awaited["race"].AsText()].EditList();
  // The server may have removed some recordings to make space for others.
  std::erase_if(recordings, [&](const Value& recording) { return !call.transaction.HasRecording(recording["id"].AsText()); });
  recordings.push_back(Value::Map{{"id", id}, {"score", awaited["score"]}, {"header", awaited["header"]}, {"time", call.now}});
  std::ranges::stable_sort(recordings, std::greater(), [](const Value& recording) { return recording["score"].AsLong(); });
  for (; recordings.size() > maxPerRace; recordings.pop_back()) DeleteRecording(call, recordings.back());
  if (races.size() > maxRaces) DeleteOldestRace(call, races);
}

// Stores a recording that the server has requested. Refuses others.
void SaveRecording(Call& call) {
  const std::string &raceId = call.Text("raceID"), &data = call.Text("ghostData");
  Value::List& awaited = call.Section("awaitedRecordings").EditList();
  const auto entry = std::ranges::find(awaited, raceId, [](const Value& other) { return other["id"].AsText(); });
  if (entry == awaited.end()) throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "unexpected recording of race " + raceId);
  const auto isBase64 = [](char c) { return std::isalnum(uint8_t(c)) || c == '+' || c == '/' || c == '='; };
  if (data.empty() || data.size() > maxSize || !std::ranges::all_of(data, isBase64))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "invalid recording");
  const std::string id = engine::ToHex(engine::SecureRandom(12));
  const std::string header = engine::WriteJson((*entry)["header"]);
  call.transaction.AddRecording(id, call.PlayerId(), header + std::string(headerEnd) + data);
  AddToRace(call, *entry, id);
  awaited.erase(entry);
}

void InitAccount(Call& call) {
  call.Section("recordings") = Value::Map{};
  call.Section("awaitedRecordings") = Value::List{};
}

const CallGroup recordings({.calls = {{"raceSaveGhost", SaveRecording}}, .initAccount = InitAccount});

}  // namespace

void RequestRecording(Call& call, const RecordedResult& result) {
  const Value& currentRace = call.account["race"];
  const bool isPlayersCar = call.account["cars"].Has(currentRace["car"].AsText());
  if (!isPlayersCar) return;  // the account doesn't have the look of a lent car, which the recording needs
  const Value header = RecordingHeader(call, currentRace, result.distance);
  Value::List& awaited = call.Section("awaitedRecordings").EditList();
  if (awaited.size() >= maxAwaited) awaited.erase(awaited.begin());
  awaited.push_back(Value::Map{{"id", currentRace["id"]}, {"race", result.raceName}, {"score", result.score}, {"header", header}});
  call.response.Set("keepGhostData", 1);
}

void DeleteRecordings(Call& call, const std::string& raceName) {
  for (auto& recording : call.account["recordings"][raceName].AsList()) DeleteRecording(call, recording);
  call.Section("recordings").EditMap().erase(raceName);
}

std::vector<Recording> RecordingsOf(const Call& call, int64_t player, const std::string& raceName) {
  const bool isOwn = player == call.PlayerId();
  const Value& account = isOwn ? call.account : call.transaction.Account(player);
  std::vector<Recording> found;
  for (auto& recording : account["recordings"][raceName].AsList()) {
    const Value& header = recording["header"];
    const std::string id = recording["id"].AsText();
    if (!call.transaction.HasRecording(id)) continue;
    const int64_t driver = isOwn ? header["userID"].AsLong() : player;
    found.push_back({.id = id,
        .address = call.address + "recordings/" + id + (isOwn ? "" : "/player"),
        .level = header["level"].AsText(),
        .look = header["carDisplay"].AsText(),
        .country = isOwn ? CountryOf(driver) : account["profile"]["country"].AsText(),
        .driverID = driver,
        .seed = header["seed"].AsLong(),
        .score = recording["score"].AsLong(),
        .performanceIndex = int(header["carPI"].AsLong()),
        .isOwn = isOwn});
  }
  return found;
}

std::string FindRecording(Transaction& transaction, const std::string& id, RecordedDriver driver) {
  const auto [player, recording] = transaction.Recording(id);
  if (driver == RecordedDriver::Substitute || !player) return recording;  // the stored header names the substitute
  const size_t end = recording.find(headerEnd);
  Value header = engine::ReadJson(recording.substr(0, end));
  const Value& profile = transaction.Account(player)["profile"];
  header.Set("userID", player);
  header.Set("userName", profile["displayName"]);
  header.Set("avatarID", profile["avatar"]);
  return engine::WriteJson(header) + recording.substr(end);
}

}  // namespace server
