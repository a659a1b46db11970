#pragma once
#include <string>
#include <vector>
#include "engine/net/Ciphers.h"
#include "server/Database.h"
#include "tests/server/Device.h"

// Players in the format of earlier versions, which had no database but a file server.json (StateImport.cpp shows an example).
// Each player has as much cash as their number, and a stored answer to an earlier call.
class EarlierPlayers {
 public:
  using Value = engine::Value;

  explicit EarlierPlayers(int count) {
    Value account = NewAccount();
    Value::Map accounts, devices, sessions;
    for (int i = 1; i <= count; ++i) {
      account.Set("userID", i);
      account.Set("device", DeviceId(i));
      account.EditMap()["items"].Set("c_Cash", i);
      accounts[std::to_string(i)] = account;
      devices[DeviceId(i)] = i;
      answeredRequests.push_back(WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", i}}}}, Session(i)));
      // As in CallProcessor::ProcessOnce
      const std::string digest = engine::ToHex(engine::Md5("profileUpdateInventory/" + answeredRequests.back()));
      sessions[Session(i)] = Value::Map{{"device", DeviceId(i)}, {"answered", Value::List{Value(Value::List{digest, Answer(i)})}}};
    }
    file = Value::Map{{"nextAccount", count + 1}, {"nextSession", 1}, {"accounts", std::move(accounts)},
        {"devices", std::move(devices)}, {"sessions", std::move(sessions)}};
  }

  std::string Text() const { return engine::WriteJson(file); }  // contents of the file server.json
  Value& Account(int number) { return file.EditMap()["accounts"].EditMap()[std::to_string(number)]; }

  // Returns a device that continues the player's last session.
  static Device DeviceOf(int number, std::function<int()> port) {
    Device device(std::move(port), DeviceId(number));
    device.session = Session(number);
    return device;
  }
  // Repeats a call that the earlier version has already answered. Returns the player's number if that answer was stored; 0 if the
  // call was carried out again.
  int RepeatAnsweredCall(Device& device, int number) const {
    return device.Send("profileUpdateInventory", answeredRequests[size_t(number)])["earlier"].AsInt();
  }

  Value file;  // contents of server.json, which tests may change

 private:
  static std::string DeviceId(int number) { return "phone " + std::to_string(number); }
  static std::string Session(int number) { return "5a" + std::to_string(1000000 + number); }  // hexadecimal; later ids are greater
  static std::string Answer(int number) {
    return engine::WriteJson(Value::Map{{"p", WireFormat::Seal(Value::Map{{"earlier", number}}, Session(number))}});
  }
  // Returns the stored account of a player who has just begun.
  static Value NewAccount() {
    const std::string folder = engine::Files::DataFolder() + "/template";
    server::GameServer server;
    server.Start(0, folder);
    Device(server, "phone").Begin();
    server.Stop();
    server::Database database(folder + "/server.db");
    auto row = database.Query("SELECT document FROM accounts");
    return row.Next() ? engine::ReadJson(row.Text(0)) : Value();
  }

  std::vector<std::string> answeredRequests{""};  // requests that the server has already answered, by the player's number
};
