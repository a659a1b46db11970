// The ids by which servers know this device. The game's own server gets "deviceID". For each other server, the id is derived from a
// secret that never leaves the device, so that no server can learn the id for another one.
#include "engine/core/Random.h"
#include "engine/core/Value.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Settings.h"
#include "game/profile/server/ServerSettings.h"

std::string ServerSettings::DeviceID() {
  const std::string id = Get("deviceID", "");
  if (id.size() == 32 && id.find_first_not_of("0123456789abcdef") == id.npos) return id;
  const std::string knownDevice = DeviceOfOwnServer();  // in case that the settings were lost
  const std::string newID = knownDevice.empty() ? engine::ToHex(engine::SecureRandom(16)) : knownDevice;
  Set("deviceID", newID);
  Set("deviceSecret", newID);  // no other server knows it yet
  return newID;
}

std::string ServerSettings::DeviceIDFor(const std::string& server) {
  return engine::ToHex(engine::Sha256(Get("deviceSecret", "") + server)).substr(0, 32);
}

// Adds the device's id as "c". If the server has a key, it may still know the player by the id from before it had one. This id is
// sent as "was", so that the server can replace it. The first versions of the game sent "deviceID" itself to all servers.
void ServerSettings::AddDeviceID(engine::Value& parameters) {
  const std::string id = DeviceID();
  if (IsServerLocal()) {
    parameters.Set("c", id);
    return;
  }
  if (Get("deviceSecret", "").empty()) {  // settings of those first versions
    Set("deviceSecret", engine::ToHex(engine::SecureRandom(16)));
    if (!engine::Settings::Save()) Delete("deviceSecret");  // otherwise, the secret would be lost at the next start
  }
  const std::string secret = Get("deviceSecret", "");
  const bool isIDSecret = secret == id;  // other servers have never got it
  const std::string idWithoutKey = isIDSecret ? DeviceIDFor(serverUrl) : id;
  const bool hasServerKey = !serverKey.empty() && !secret.empty();
  parameters.Set("c", hasServerKey ? DeviceIDFor(serverKey) : idWithoutKey);
  if (hasServerKey) parameters.Set("was", idWithoutKey);
}
