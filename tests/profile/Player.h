#pragma once
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"

// A player whose game server is a GameServerDouble. It answers each call with "ok", and with what the test has specified.
struct Player : testing::Test {
  using Value = engine::Value;
  static constexpr int64_t sessionStart = 1'800'000'000;  // Unix time. Answers in JSON have times close to it, such as 1800003600
  static constexpr int lastLevel = 10'000;                // "upgrade" of a car with all upgrades
  static constexpr int someError = GameServerDouble::someError;

  Player() {
    engine::Clock::SetUtcTicks(engine::Clock::UnixEpoch + sessionStart * engine::Clock::TicksPerSecond);
    Storage::ServerSettings().SetServerURL(server.Address());
    UseSpecifiedAnswers();
  }

  // ---- the server
  // Specifies the answer to all further calls of this name: a map, or its JSON.
  void Answer(const std::string& call, const Value& answer) {
    std::lock_guard lock(mutex);
    answers[call] = AsMap(answer);
  }
  // Makes the server answer all further calls of this name with an error, until the test calls Allow.
  void Refuse(const std::string& call, int error) {
    std::lock_guard lock(mutex);
    refusals[call] = error;
  }
  void Allow(const std::string& call) {
    std::lock_guard lock(mutex);
    refusals.erase(call);
  }
  // Call this function after a test has used server.SetAnswer, to get the specified answers again.
  void UseSpecifiedAnswers() {
    server.SetAnswer([this](const GameServerDouble::Request& request) { return Respond(request); });
  }
  Value Sent(const std::string& call) { return server.Sent(call); }  // parameters of the last call of this name

  // ---- the game
  static UserData& User() { return Storage::User(); }
  // Starts a session, in which the server sends this profile: a map, or its JSON. Returns the error code.
  int Start(const Value& profile) {
    Answer("sessionInit", profile);
    return AwaitAnswer([](auto callback) { User().InitUserAndServer(callback); });
  }
  // Starts a session of the same player, in which the server sends only these sections of the profile.
  int StartWith(const Value& sections) {
    constexpr int player = 7;  // as in existingPlayer
    Value profile = Value::Map{{"userID", player}, {"time", sessionStart}};
    for (auto& [name, section] : AsMap(sections)) profile.Set(name, section);
    return Start(profile);
  }
  // Ends the game and starts it again, with the stored data. The next session begins with Start.
  void RestartGame() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
  }

  world::CapturedLog logged;

 private:
  static Value::Map AsMap(const Value& mapOrJson) {
    return mapOrJson.IsText() ? engine::ReadJson(mapOrJson.AsText()).AsMap() : mapOrJson.AsMap();
  }
  GameServerDouble::Reply Respond(const GameServerDouble::Request& request) {
    std::lock_guard lock(mutex);
    if (const auto refusal = refusals.find(request.call); refusal != refusals.end())
      return GameServerDouble::Error(refusal->second);
    Value::Map answer = answers[request.call];
    // The game sends changed texts of the profile as "data", until the server confirms them by sending them back.
    if (request.parameters.Has("data")) answer["data"] = request.parameters["data"];
    answer["status"] = "ok";
    return GameServerDouble::Ok(request, std::move(answer), request.call == "sessionInit" ? "session-1" : "");
  }

  std::mutex mutex;  // protects the next two members
  std::map<std::string, Value::Map> answers;
  std::map<std::string, int> refusals;

 public:
  GameServerDouble server;  // last member: until it has stopped, its thread uses the others
};

// The profile of a player with money and two cars, one of them damaged, as the server sends it at the start of a session.
//   display          the car's look
//   upgrade          its level in ten-thousandths of the highest one, see Player::lastLevel
//   damage           in percent; decreases by 1 at the time "next", and then every "changeInterval" seconds
//   slots, preset    the number of looks that the player may save; the look that the car came with, counted from 1
//   items            currencies ("c_Cash") and upgrade cards for cars ("u_civic")
inline constexpr const char* existingPlayer = R"({
  "userID": 7, "time": 1800000000, "displayName": "Ann", "age": 30, "country": "FR",
  "cars": {
    "g1": {"name": "civic", "display": "Car=civic", "upgrade": 0, "damage": 0, "slots": 5, "preset": 1},
    "g2": {"name": "escort", "display": "Car=escort", "upgrade": 5000, "damage": 60, "next": 1800000100, "changeInterval": 300}
  },
  "items": {"c_Cash": 500, "c_Gold": 20, "c_Level": 3, "u_civic": 4}, "totalStars": 12
})";
