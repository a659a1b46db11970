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

  Player() {
    // The same time as in existingPlayer.
    engine::Clock::SetUtcTicks(engine::Clock::UnixEpoch + 1'800'000'000 * engine::Clock::TicksPerSecond);
    Storage::ServerSettings().SetServerURL(server.Address());
    UseSpecifiedAnswers();
  }
  void UseSpecifiedAnswers() {
    server.SetAnswer([this](const GameServerDouble::Request& request) {
      std::lock_guard lock(mutex);
      if (const auto found = refusals.find(request.call); found != refusals.end()) return GameServerDouble::Error(found->second);
      Value::Map answer = answers[request.call];
      if (request.parameters.Has("data")) answer["data"] = request.parameters["data"];
      answer["status"] = "ok";
      return GameServerDouble::Ok(request, std::move(answer), request.call == "sessionInit" ? "session-1" : "");
    });
  }
  // Specifies the server's answer to each further call of this name.
  void Answer(const std::string& call, const char* json) {
    std::lock_guard lock(mutex);
    answers[call] = engine::ReadJson(json).AsMap();
  }
  void Refuse(const std::string& call, int error) {
    std::lock_guard lock(mutex);
    refusals[call] = error;
  }
  void Allow(const std::string& call) {
    std::lock_guard lock(mutex);
    refusals.erase(call);
  }

  // Restarts the game, which keeps the stored data. Start begins the next session.
  void RestartGame() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
  }
  // Starts a session, in which the server sends this profile. Returns the error code.
  int Start(const char* json) {
    Answer("sessionInit", json);
    return AwaitAnswer([&](auto callback) { user().InitUserAndServer(callback); });
  }
  Value Sent(const std::string& call) { return server.Sent(call); }  // parameters of the last such call
  static UserData& user() { return Storage::User(); }

  world::CapturedLog logged;

 private:
  std::mutex mutex;
  std::map<std::string, Value::Map> answers;
  std::map<std::string, int> refusals;

 public:
  GameServerDouble server;  // last member: its thread uses the members above until it has stopped
};

// The server's answer at the start of a session, for a player with money and two cars, one of them damaged.
inline constexpr const char* existingPlayer = R"({"userID": 7, "time": 1800000000, "displayName": "Ann", "age": 30, "country": "FR",
  "cars": {"g1": {"name": "civic", "display": "Car=civic", "upgrade": 0, "damage": 0, "slots": 5, "preset": 1},
           "g2": {"name": "escort", "display": "Car=escort", "upgrade": 5000, "damage": 60, "next": 1800000100, "changeInterval": 300}},
  "items": {"c_Cash": 500, "c_Gold": 20, "c_Level": 3, "u_civic": 4}, "totalStars": 12})";
