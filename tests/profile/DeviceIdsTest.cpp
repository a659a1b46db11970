#include "engine/device/Device.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/HttpServer.h"
#include "tests/ServerAnswers.h"
#include "tests/server/Device.h"

// A server recognises a player by the id of the device. These tests have two game servers, which the game takes for servers on
// other computers, since it reaches them at 127.0.0.2.
struct DeviceIds : testing::Test {
  server::GameServer servers[2];
  const std::string oldDeviceId = "00112233445566778899aabbccddeeff";  // as earlier versions created it

  DeviceIds() {
    for (int i = 0; i < 2; ++i) servers[i].Start(0, engine::Files::DataFolder() + "/server" + std::to_string(i), "0.0.0.0");
  }
  // Starts the game with one of the servers, and returns the player's id there.
  int64_t Play(int server, const std::string& address = "127.0.0.2") {
    engine::Reset();
    Storage::ServerSettings().SetServerURL("http://" + address + ":" + std::to_string(servers[server].Port()) + WireFormat::folder);
    AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); });
    if (Storage::User().IsLoggedIn()) return Storage::User().UserID();
    AwaitSuccess([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
    return Storage::User().UserID();
  }
  // Returns the player to whom a device belongs on that server; 0 if it doesn't know the device.
  int64_t PlayerOf(const std::string& deviceId, int server) {
    return Device(servers[server], deviceId).Call("sessionInit")["userID"].AsLong();
  }
};

// Anyone who knows a device's id can log in as its player. So each server gets a different id, and can't use it on the others.
TEST_F(DeviceIds, DifferForEachServer) {
  const int64_t player = Play(0);
  Play(1);
  const std::string sentToOtherServer = servers[1].LastDevice(), storedOnDevice = Storage::ServerSettings().DeviceID();
  EXPECT_EQ(PlayerOf(sentToOtherServer, 0), 0) << "the other server could log in as the player";
  EXPECT_EQ(PlayerOf(storedOnDevice, 0), 0);
  EXPECT_EQ(Play(0), player) << "the first server no longer recognises the player";
}

TEST_F(DeviceIds, DifferEvenForServersAtTheSameAddress) {
  Play(0);
  const int port = servers[0].Port();
  servers[0].Stop();
  servers[1].Start(port, engine::Files::DataFolder() + "/server1", "0.0.0.0");  // restarts it at the first server's port
  const int64_t player = Play(1);                                               // at the address that the first server had
  EXPECT_GT(player, 0);
  EXPECT_EQ(PlayerOf(servers[1].LastDevice(), 1), player);
}

TEST_F(DeviceIds, OtherComputersAreCalledWithEncryption) {
  Play(0);
  EXPECT_TRUE(Storage::ServerSettings().ServerCallURL().starts_with("https://"));
}

TEST_F(DeviceIds, AllAddressesOfTheOwnComputerAreTheSameServer) {
  const int64_t player = Play(0, "localhost");
  for (auto& address : engine::Device::Addresses()) EXPECT_EQ(Play(0, address), player) << address;
}

// Earlier versions sent the same device id to all servers.
TEST_F(DeviceIds, PlayersOfEarlierVersionsAreRecognised) {
  Device before(servers[0], oldDeviceId);
  const int64_t player = before.Begin()["userID"].AsLong();
  Storage::Set("deviceID", oldDeviceId);
  Storage::Delete("deviceSecret");  // earlier versions of the game had no device secret
  for (const char* session : {"the new id replaces the old one", "the server only knows the new id"}) {
    SCOPED_TRACE(session);
    EXPECT_EQ(Play(0), player);
    EXPECT_EQ(PlayerOf(oldDeviceId, 0), 0) << "the old id, which other servers know, still logs in";
  }
}

// If the new id were used but not stored, the server would treat the player as a new player at the next start.
TEST_F(DeviceIds, TheOldIdIsUsedWhileANewOneCannotBeStored) {
  Play(0);
  Storage::Set("deviceID", oldDeviceId);
  Storage::Delete("deviceSecret");
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  engine::Settings::Save();            // afterwards, no write is pending
  for (auto suffix : {"", ".last"}) {  // a folder of the same name prevents a file from being written
    engine::Files::Delete(settings + suffix);
    engine::Files::WriteAllText(settings + suffix + "/in the way", "");
  }
  engine::Value parameters = engine::Value::Map{};  // "c": the device's id; "was": the previous one
  Storage::ServerSettings().AddDeviceID(parameters);
  EXPECT_EQ(parameters["c"].AsText(), oldDeviceId) << engine::WriteJson(parameters);
  EXPECT_FALSE(parameters.Has("was")) << engine::WriteJson(parameters);
  for (auto suffix : {"", ".last"}) engine::Files::Delete(settings + suffix);
  Storage::ServerSettings().AddDeviceID(parameters);
  EXPECT_NE(parameters["c"].AsText(), oldDeviceId);
  EXPECT_EQ(parameters["was"].AsText(), oldDeviceId);
}
