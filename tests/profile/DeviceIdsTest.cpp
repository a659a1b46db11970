// The ids by which game servers recognise a device, and so its player.
#include "engine/device/Device.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/server/Device.h"

// Two game servers. They run on this computer, but the game takes them for servers on other computers.
struct DeviceIds : testing::Test {
  static constexpr const char* remoteAddress = "127.0.0.2";  // leads to this computer, but the game doesn't know that
  const std::string oldDeviceId = "00112233445566778899aabbccddeeff";
  server::GameServer server, otherServer;

  DeviceIds() {
    StartServer(server, "server", 0);
    StartServer(otherServer, "otherServer", 0);
  }
  // port: 0 for any free one
  static void StartServer(server::GameServer& started, const std::string& folder, int port) {
    started.Start(port, engine::Files::DataFolder() + "/" + folder, "0.0.0.0");
  }

  // Starts the game with one of the servers, and returns the player's id there.
  static int64_t Play(const server::GameServer& chosen, const std::string& address = remoteAddress) {
    engine::Reset();
    Storage::ServerSettings().SetServerURL("http://" + address + ":" + std::to_string(chosen.Port()) + WireFormat::folder);
    AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); });
    if (Storage::User().IsLoggedIn()) return Storage::User().UserID();
    AwaitSuccess([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
    return Storage::User().UserID();
  }
  // Returns the id of the player whom the server logs in on a device with this id; 0 if the server doesn't know the device.
  static int64_t PlayerOf(const std::string& deviceId, const server::GameServer& asked) {
    return Device(asked, deviceId).Call("sessionInit")["userID"].AsLong();
  }
  // Earlier versions sent the same id to all servers, and had no secret from which to derive others.
  void StoreIdOfEarlierVersion() const {
    Storage::Set("deviceID", oldDeviceId);
    Storage::Delete("deviceSecret");
  }
};

// Anyone who knows a device's id can log in as its player. So each server gets a different id, and can't use it on the others.
TEST_F(DeviceIds, DifferForEachServer) {
  const int64_t player = Play(server);
  Play(otherServer);
  EXPECT_EQ(PlayerOf(otherServer.LastDevice(), server), 0) << "the other server could log in as the player";
  EXPECT_EQ(PlayerOf(Storage::ServerSettings().DeviceID(), server), 0) << "the game has sent its id for the own server";
  EXPECT_EQ(Play(server), player) << "the first server no longer recognises the player";
}

TEST_F(DeviceIds, DifferEvenForServersAtTheSameAddress) {
  Play(server);
  const int port = server.Port();
  server.Stop();
  StartServer(otherServer, "otherServer", port);
  const int64_t player = Play(otherServer);
  EXPECT_GT(player, 0);
  EXPECT_EQ(PlayerOf(otherServer.LastDevice(), otherServer), player);
}

TEST_F(DeviceIds, OtherComputersAreCalledWithEncryption) {
  Play(server);
  EXPECT_TRUE(Storage::ServerSettings().ServerCallURL().starts_with("https://"));
}

TEST_F(DeviceIds, AllAddressesOfTheOwnComputerAreTheSameServer) {
  const int64_t player = Play(server, "localhost");
  for (auto& address : engine::Device::Addresses()) EXPECT_EQ(Play(server, address), player) << address;
}

// ---- devices that were set up by earlier versions of the game

TEST_F(DeviceIds, PlayersOfEarlierVersionsGetANewId) {
  const int64_t player = Device(server, oldDeviceId).Begin()["userID"].AsLong();
  StoreIdOfEarlierVersion();
  EXPECT_EQ(Play(server), player) << "the server doesn't recognise the player";
  EXPECT_EQ(PlayerOf(oldDeviceId, server), 0) << "the old id, which other servers know, still logs in";
  EXPECT_EQ(Play(server), player) << "the server doesn't recognise the new id";
}

// Prevents the game from storing its settings, or allows it again.
static void SetSettingsBlocked(bool isBlocked) {
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  for (const std::string& file : {settings, settings + ".last"}) {
    engine::Files::Delete(file);
    if (isBlocked) engine::Files::WriteAllText(file + "/in the way", "");  // a folder with the file's name prevents writing
  }
}

// If the new id were used but not stored, the server would treat the player as a new player at the next start.
TEST_F(DeviceIds, TheOldIdIsUsedWhileANewOneCannotBeStored) {
  const auto sentIds = [] {  // "c": the device's id; "was": the previous one
    engine::Value parameters = engine::Value::Map{};
    Storage::ServerSettings().AddDeviceID(parameters);
    return parameters;
  };
  Play(server);
  StoreIdOfEarlierVersion();
  engine::Settings::Save();  // afterwards, no write is pending

  SetSettingsBlocked(true);
  const engine::Value idsWhileBlocked = sentIds();
  EXPECT_EQ(idsWhileBlocked["c"].AsText(), oldDeviceId);
  EXPECT_FALSE(idsWhileBlocked.Has("was"));

  SetSettingsBlocked(false);
  const engine::Value newIds = sentIds();
  EXPECT_NE(newIds["c"].AsText(), oldDeviceId);
  EXPECT_EQ(newIds["was"].AsText(), oldDeviceId);
}
