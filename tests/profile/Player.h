#pragma once
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include "game/profile/UserData.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"

// A player whose server answers calls as the test specifies with Answer and Refuse, and with "ok" otherwise.
struct Player : testing::Test {
  using Value = engine::Value;
  static constexpr int64_t sessionStart = 1'800'000'000;  // Unix time. Answers in JSON have times close to it, such as 1800003600
  static constexpr int someError = GameServerDouble::someError;

  Player() {
    engine::Clock::SetUtcTicks(engine::Clock::UnixEpoch + sessionStart * engine::Clock::TicksPerSecond);
    Storage::ServerSettings().SetServerURL(server.Address());
    UseSpecifiedAnswers();
  }
  // Makes the server give the answers of Answer and Refuse. A test that has replaced them with server.SetAnswer can restore them
  // so.
  void UseSpecifiedAnswers() {
    server.SetAnswer([this](const GameServerDouble::Request& request) {
      std::lock_guard lock(mutex);
      if (const auto found = refusals.find(request.call); found != refusals.end()) return GameServerDouble::Error(found->second);
      Value::Map answer = answers[request.call];
      if (request.parameters.Has("data"))
        answer["data"] = request.parameters["data"];  // confirms the texts that the game synchronises
      answer["status"] = "ok";
      return GameServerDouble::Ok(request, std::move(answer), request.call == "sessionInit" ? "session-1" : "");
    });
  }
  // Specifies the server's answer to each further call of this name: a map, or its JSON.
  void Answer(const std::string& call, const Value& answer) {
    std::lock_guard lock(mutex);
    answers[call] = AsMap(answer);
  }
  void Refuse(const std::string& call, int error) {
    std::lock_guard lock(mutex);
    refusals[call] = error;
  }
  void Allow(const std::string& call) {  // undoes Refuse for this call
    std::lock_guard lock(mutex);
    refusals.erase(call);
  }

  // Restarts the game, which keeps the stored data. Start begins the next session.
  void RestartGame() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
  }
  // Starts a session, in which the server sends this profile: a map, or its JSON. Returns the error code.
  int Start(const Value& profile) {
    Answer("sessionInit", profile);
    return AwaitAnswer([&](auto callback) { User().InitUserAndServer(callback); });
  }
  // Starts a session of the same player, in which the server sends only these sections of the profile, besides the player's id.
  int StartWith(const Value& sections) {
    Value profile = Value::Map{{"userID", 7}, {"time", sessionStart}};
    for (auto& [name, section] : AsMap(sections)) profile.Set(name, section);
    return Start(profile);
  }
  Value Sent(const std::string& call) { return server.Sent(call); }  // parameters of the last such call
  static UserData& User() { return Storage::User(); }

  world::CapturedLog logged;

 private:
  static Value::Map AsMap(const Value& mapOrJson) {
    return mapOrJson.IsText() ? engine::ReadJson(mapOrJson.AsText()).AsMap() : mapOrJson.AsMap();
  }

  std::mutex mutex;
  std::map<std::string, Value::Map> answers;
  std::map<std::string, int> refusals;

 public:
  GameServerDouble server;  // last member: its thread uses the members above until it has stopped
};

// The server's answer at the start of a session, for a player with money and two cars, one of them damaged. "upgrade" is 10000 at a
// car's last level; "next" is the time of the next step of its repair. Items are currencies ("c_Cash") and cards of cars
// ("u_civic").
inline constexpr const char* existingPlayer = R"({"userID": 7, "time": 1800000000, "displayName": "Ann", "age": 30, "country": "FR",
  "cars": {"g1": {"name": "civic", "display": "Car=civic", "upgrade": 0, "damage": 0, "slots": 5, "preset": 1},
           "g2": {"name": "escort", "display": "Car=escort", "upgrade": 5000, "damage": 60, "next": 1800000100, "changeInterval": 300}},
  "items": {"c_Cash": 500, "c_Gold": 20, "c_Level": 3, "u_civic": 4}, "totalStars": 12})";
