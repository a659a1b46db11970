#pragma once
#include <gtest/gtest.h>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"
#include "tests/Httplib.h"

// A client that calls a server over HTTP and remembers its session, like the game.
class Device {
 public:
  using Value = engine::Value;
  Device(const server::GameServer& server, std::string id, std::string host = "127.0.0.1")
      : Device([&server] { return server.Port(); }, std::move(id), std::move(host)) {}
  Device(std::function<int()> port, std::string id, std::string host = "127.0.0.1")
      : port(std::move(port)), id(std::move(id)), host(std::move(host)) {}

  static constexpr const char* partnersCar = "OVERRIDE CAR";  // stands for a car that is lent for one race

  // Sends a call, and returns the server's answer. `error` contains the error code.
  Value Call(const std::string& name, Value parameters = Value::Map{}) { return Send(name, Sealed(std::move(parameters))); }
  std::string Sealed(Value parameters) const {
    parameters.Set("c", id);  // each call names its device, see WireFormat.h
    return WireFormat::Seal(parameters, session);
  }
  static std::string PathOf(const std::string& call) {
    return WireFormat::folder + ("v" + std::to_string(WireFormat::version) + "/") + call;
  }
  Value Send(const std::string& name, const std::string& body) {
    httplib::Client client(host, port());
    client.set_tcp_nodelay(true);
    client.set_read_timeout(9);  // s; a busy machine may be slow, but no call may take as long as SQLite's timeout (10 s)
    const auto answer = client.Put(PathOf(name),
        {{WireFormat::sessionHeader, session.empty() ? WireFormat::noSession : session}, {"X-Forwarded-Proto", scheme},
            {"X-Forwarded-For", from}},
        body, WireFormat::contentType);
    if (!answer || answer->status != 200) {
      error = ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE;
      return nullptr;
    }
    const Value reply = engine::ReadJson(answer->body);
    error = reply.Has("error") ? reply["error"].AsInt() : ErrorCode::SUCCESS;
    extra = reply["result"]["extra"];
    message = reply["message"].AsText();
    if (reply["s"]["s"].IsText()) session = reply["s"]["s"].AsText();
    return reply.Has("p") ? WireFormat::Open(reply["p"].AsText(), session) : Value();
  }

  Value Begin(int age = 30, const char* language = "en") {  // creates a new player and returns the whole profile
    Call("sessionInit", Value::Map{{"l", language}});
    return Call("sessionGuest", Value::Map{{"age", age}, {"consentedToTerms", 1}, {"seenUnderageShopMessage", -1}});
  }
  // Returns how much the player owns: "c_Cash", "c_Gold", or "u_civic" for the cards of a car.
  int64_t AmountOf(const std::string& item) { return Call("profileGetInventory")["items"][item].AsLong(); }
  // Claims that the player has earned this amount. Only servers that trust their players believe every claim.
  void Give(const std::string& item, int64_t amount) {
    Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{item, amount}}}});
  }
  static constexpr int civicStrength = 325;  // performance index of a civic without upgrades
  // Returns the car's id. name: of the model
  std::string AddCar(const std::string& name, int strength = civicStrength) {
    return Call("carAdd",
        Value::Map{{"carName", name}, {"carDisplay", "Car=" + name}, {"carParts", Value::Map{{name, Value::List{"none"}}}},
            {"pi", strength}, {"preset", 1}})["carID"]
        .AsText();
  }
  static constexpr int highestLevel = 19;  // of a car's upgrades
  // Returns a level as the game sends it: in ten-thousandths of the highest one.
  static int UpgradeShare(int level) { return level * 10000 / highestLevel; }
  void UpgradeFully(const std::string& carID, const std::string& name) {
    constexpr int cash = 1'000'000, cards = 1000;  // more than any level costs
    Give("c_Cash", highestLevel * cash);
    Give("u_" + name, highestLevel * cards);
    for (int level = 1; level <= highestLevel; ++level) {
      Call("carUpgrade",
          Value::Map{{"carID", carID}, {"carUpgrade", UpgradeShare(level)}, {"carUpgradeLevel", level},
              {"items", Value::Map{{"c_Cash", -cash}, {"u_" + name, -cards}}}});
      EXPECT_EQ(error, ErrorCode::SUCCESS) << level;
    }
  }

  // Pays for a product of the store with real money. payment: its id
  Value Buy(const std::string& sku, const std::string& payment) { return Call("storePurchase", Purchase(sku, payment)); }
  static Value Purchase(const std::string& sku, const std::string& payment) {
    return Value::Map{{"sku", sku}, {"transactionId", payment}, {"receipt", "practice " + sku + " " + payment}};
  }

  // ---- of the last answer
  int error = ErrorCode::SUCCESS;
  std::string message;  // describes the error
  Value extra;          // details of the error

  std::string session;
  // ---- what a proxy in front of the server reports
  std::string scheme = "http";  // "https" if the device has called the proxy with encryption
  std::string from;             // the device's address

 private:
  const std::function<int()> port;
  const std::string id;
  const std::string host;
};

// Downloads a recording or a picture whose address the server has sent.
inline httplib::Result Download(const std::string& url) {
  const size_t pathStart = url.find('/', url.find("//") + 2);
  return httplib::Client(url.substr(0, pathStart)).Get(url.substr(pathStart));
}

// Returns the parameters of a call, with others added or replaced.
inline engine::Value With(engine::Value parameters, std::initializer_list<std::pair<const char*, engine::Value>> others) {
  for (auto& [key, value] : others) parameters.Set(key, value);
  return parameters;
}

// A test with a running server, and a device that hasn't called it yet.
struct ServerTest : testing::Test {
  using Value = engine::Value;
  static constexpr int64_t hour = 3600;  // s
  static constexpr int64_t day = 24 * hour;
  static constexpr int64_t startingGold = 100;      // gold of a new player
  static constexpr const char* anyLevel = "Level";  // the server doesn't interpret the levels of races
  server::GameServer server;
  Device device{server, "phone"};
  std::vector<std::string> log;
  engine::LogListener listener{[this](engine::LogLevel, const std::string& line) { log.push_back(line); }};

  ServerTest() {
    server.TrustPlayers();  // so that tests can give players what they need
    Restart();
  }
  void Restart() { server.Start(0, engine::Files::DataFolder()); }
  // Checks that the server still answers, and that the player has the gold of a beginner.
  void ExpectUnharmed() { EXPECT_EQ(device.AmountOf("c_Gold"), startingGold); }
};

// A test with a player who has just begun.
struct PlayerTest : ServerTest {
  PlayerTest() { device.Begin(); }

  Value StartRace(const std::string& car) {
    return device.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", car}, {"raceLevel", "Level"}, {"gridSize", 4}});
  }
  Value WinRace(const Value& race, int damage) {  // race: the answer to its start; damage: of the car, in percent
    return device.Call("raceEnd", Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", damage}, {"finishPosn", 1}});
  }
  // Claims a case that takes three hours to open. The answer lists the pending cases.
  Value ClaimWonCase(const std::string& league = "") {
    Value parameters = Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}};
    if (!league.empty()) parameters.Set("caseLeague", league);
    return device.Call("caseSetPending", parameters);
  }
  Value PutIntoSlot(const std::string& pendingCase) {
    return device.Call("caseSetSlot", Value::Map{{"pendingCaseID", pendingCase}});
  }
  static std::string PendingCase(const Value& answer) { return answer["pendingCases"].AsMap().begin()->first; }
};
