#include "server/calls/Recordings.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/Tables.h"
#include "server/Transaction.h"

namespace server {
namespace {

constexpr size_t maxAwaited = 4, maxPerRace = 3, maxRaces = 40;
constexpr size_t maxSize = 512 << 10;           // bytes; four minutes take some 80,000
constexpr int64_t firstDriver = 2'000'000'000;  // above the ids of players and of drivers on leaderboards

// Returns the recording's header, which the game reads first.
Value HeaderOf(const Call& call, const Value& race) {
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  const auto number = engine::SecureRandom(2);
  const size_t driver = size_t(number[0]) % drivers.size();
  const Value& car = call.account["cars"][race["car"].AsText()];
  const auto& sent = call.sent;
  return Value::Map{{"userID", firstDriver + int64_t(driver)}, {"userName", drivers[driver]["@languages"]},
      {"avatarID", 1 + number[1] % 11}, {"carName", car["name"]}, {"carDisplay", car["display"]},
      {"carPI", std::max<int64_t>(car["pi"].AsLong(), 1)}, {"finishTime", call.Amount("finishTime")},
      {"distance", call.Amount("distance")}, {"gridPosn", std::max<int64_t>(sent["gridPosn"].AsLong(), 1)},
      {"numCrash", call.Amount("numCrashes")}, {"level", race["level"]}, {"seed", race["seed"]}};
}

std::string CountryOf(int64_t driver) {
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  const size_t number = size_t(driver - firstDriver);
  return number < drivers.size() ? drivers[number]["countryCode"] : "";
}

void Keep(Call& call, const Value& run, const std::string& id) {
  Value::Map& races = call.Of("recordings").EditMap();
  Value::List& runs = races[run["race"].AsText()].EditList();
  // The server may have removed some recordings to make space for others.
  std::erase_if(runs, [&](const Value& one) { return !call.state.HasRecording(one["id"].AsText()); });
  runs.push_back(Value::Map{{"id", id}, {"score", run["score"]}, {"header", run["header"]}, {"time", call.now}});
  std::ranges::stable_sort(runs, std::greater(), [](const Value& one) { return one["score"].AsLong(); });
  const auto drop = [&](const Value& one) { call.state.DropRecording(one["id"].AsText()); };
  for (; runs.size() > maxPerRace; runs.pop_back()) drop(runs.back());
  if (races.size() <= maxRaces) return;
  const auto latest = [](const auto& race) {
    return std::ranges::max(race.second.AsList(), {}, [](const Value& one) { return one["time"].AsLong(); })["time"].AsLong();
  };
  const auto oldest = std::ranges::min_element(races, {}, latest);
  for (auto& one : oldest->second.AsList()) drop(one);
  races.erase(oldest);
}

void Save(Call& call) {
  const std::string &race = call.Text("raceID"), &recording = call.Text("ghostData");
  Value::List& awaited = call.Of("awaitedRecordings").EditList();
  const auto run = std::ranges::find(awaited, race, [](const Value& one) { return one["id"].AsText(); });
  if (run == awaited.end()) throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "nobody asked for a recording of race " + race);
  const auto isBase64 = [](char c) { return std::isalnum(uint8_t(c)) || c == '+' || c == '/' || c == '='; };
  if (recording.empty() || recording.size() > maxSize || !std::ranges::all_of(recording, isBase64))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "that is no recording");
  const std::string id = engine::ToHex(engine::SecureRandom(12));
  call.state.KeepRecording(id, call.account["userID"].AsLong(), engine::WriteJson((*run)["header"]) + "\n\n" + recording);
  Keep(call, *run, id);
  awaited.erase(run);
}

void Begin(Call& call) {
  call.Of("recordings") = Value::Map{};
  call.Of("awaitedRecordings") = Value::List{};
}

const Family recordings({.calls = {{"raceSaveGhost", Save}}, .begin = Begin});

}  // namespace

void AskForRecording(Call& call, const std::string& race, int64_t score) {
  const Value& now = call.account["race"];
  if (!call.account["cars"].Has(now["car"].AsText())) return;  // a car that was lent for the race, which can't be replayed
  const Value header = HeaderOf(call, now);
  Value::List& awaited = call.Of("awaitedRecordings").EditList();
  if (awaited.size() >= maxAwaited) awaited.erase(awaited.begin());
  awaited.push_back(Value::Map{{"id", now["id"]}, {"race", race}, {"score", score}, {"header", header}});
  call.answer.Set("keepGhostData", 1);
}

void DropRecordings(Call& call, const std::string& race) {
  for (auto& one : call.account["recordings"][race].AsList()) call.state.DropRecording(one["id"].AsText());
  call.Of("recordings").EditMap().erase(race);
}

std::vector<Recording> RecordingsOf(const Call& call, int64_t player, const std::string& race) {
  const bool isOwn = player == call.account["userID"].AsLong();
  const Value& account = isOwn ? call.account : call.state.Account(player);
  std::vector<Recording> found;
  for (auto& one : account["recordings"][race].AsList()) {
    const Value& header = one["header"];
    const std::string id = one["id"].AsText();
    if (!call.state.HasRecording(id)) continue;
    found.push_back({id, call.address + "recordings/" + id + (isOwn ? "" : "/player"), header["level"].AsText(),
        header["carDisplay"].AsText(), isOwn ? CountryOf(header["userID"].AsLong()) : account["profile"]["country"].AsText(),
        isOwn ? header["userID"].AsLong() : player, header["seed"].AsLong(), one["score"].AsLong(), int(header["carPI"].AsLong()),
        isOwn});
  }
  return found;
}

std::string RecordingFor(Transaction& state, const std::string& id, bool asPlayer) {
  const auto [player, recording] = state.Recording(id);
  if (!asPlayer || !player) return recording;
  const size_t end = recording.find("\n\n");
  Value header = engine::ReadJson(recording.substr(0, end));
  const Value& person = state.Account(player)["profile"];
  header.Set("userID", player);
  header.Set("userName", person["displayName"]);
  header.Set("avatarID", person["avatar"]);
  return engine::WriteJson(header) + recording.substr(end);
}

}  // namespace server
