#pragma once
#include <functional>
#include <map>
#include <string>
#include <utility>
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"
#include "server/Database.h"
#include "tests/server/Device.h"

// Players in the format of earlier versions, which had no database but a file server.json (StateImport.cpp shows an example). They
// are numbered from 1. Each has as much cash as their number, and a stored answer to an earlier call.
class EarlierPlayers {
 public:
  using Value = engine::Value;

  explicit EarlierPlayers(int count) {
    const Value beginner = AccountOfBeginner();
    Value::Map accounts, devices, sessions;
    for (int number = 1; number <= count; ++number) {
      accounts[std::to_string(number)] = AccountOf(number, beginner);
      devices[DeviceId(number)] = number;
      answeredCalls[number] = WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", number}}}}, SessionId(number));
      sessions[SessionId(number)] = SessionWithAnswer(number, answeredCalls[number]);
    }
    file = Value::Map{{"nextAccount", count + 1}, {"nextSession", 1}, {"accounts", std::move(accounts)},
        {"devices", std::move(devices)}, {"sessions", std::move(sessions)}};
  }

  // ---- the file
  Value file;                                                   // contents of server.json, which tests may change
  std::string Text() const { return engine::WriteJson(file); }  // the contents as text
  Value& EditAccount(int number) { return file.EditMap()["accounts"].EditMap()[std::to_string(number)]; }

  // ---- the players' devices

  // Returns a device that continues the player's last session.
  static Device DeviceOf(int number, std::function<int()> port) {
    Device device(std::move(port), DeviceId(number));
    device.session = SessionId(number);
    return device;
  }
  // Repeats the call that the earlier version has answered. The stored answer contains the player's number. Returns this number, or
  // 0 if the server has carried out the call again.
  int RepeatAnsweredCall(Device& device, int number) const {
    return device.Send(answeredCall, answeredCalls.at(number))["earlier"].AsInt();
  }

 private:
  static constexpr const char* answeredCall = "profileUpdateInventory";

  static std::string DeviceId(int number) { return "phone " + std::to_string(number); }
  static std::string SessionId(int number) { return "5a" + std::to_string(1'000'000 + number); }  // hexadecimal

  // Returns the stored account of a new player.
  static Value AccountOfBeginner() {
    const std::string folder = engine::Files::DataFolder() + "/template";
    server::GameServer server;
    server.Start(/*port=*/0, folder);
    Device(server, "phone").Begin();
    server.Stop();
    server::Database database(folder + "/server.db");
    auto row = database.Query("SELECT document FROM accounts");
    return row.Next() ? engine::ReadJson(row.Text(0)) : Value();
  }
  static Value AccountOf(int number, Value beginner) {
    beginner.Set("userID", number);
    beginner.Set("device", DeviceId(number));
    beginner.EditMap()["items"].Set("c_Cash", number);
    return beginner;
  }
  // Returns the stored session of a player whose call was answered. body: of the call
  static Value SessionWithAnswer(int number, const std::string& body) {
    const std::string digest = engine::ToHex(engine::Md5(answeredCall + ("/" + body)));  // as in CallProcessor::ProcessOnce
    const Value answer = Value::Map{{"p", WireFormat::Seal(Value::Map{{"earlier", number}}, SessionId(number))}};
    const Value answeredOnce = Value::List{digest, engine::WriteJson(answer)};
    return Value::Map{{"device", DeviceId(number)}, {"answered", Value::List{answeredOnce}}};
  }

  std::map<int, std::string> answeredCalls;  // the bodies of the calls, by the player's number
};
