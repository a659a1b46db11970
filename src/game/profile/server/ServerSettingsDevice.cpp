// The ids by which servers know this device. Each server on another machine gets an id of its own, which is derived from a secret
// that never leaves the device. So no server can learn the id for another one.
//   the game's own server    "deviceID"
//   a server with a key      hash of the secret and the key
//   a server without a key   hash of the secret and the address; on devices that were set up by the first versions, still
//                            "deviceID", which these versions sent to all servers
#include "engine/core/Random.h"
#include "engine/core/Value.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Settings.h"
#include "game/profile/server/ServerSettings.h"

static constexpr size_t idLength = 32;  // hexadecimal digits
static std::string NewID() { return engine::ToHex(engine::SecureRandom(idLength / 2)); }

std::string ServerSettings::DeviceID() {
  const std::string id = Get("deviceID", "");
  if (id.size() == idLength && id.find_first_not_of("0123456789abcdef") == id.npos) return id;
  const std::string knownDevice = DeviceOfOwnServer();  // the settings may have been lost, but the server's state remains
  const std::string newID = knownDevice.empty() ? NewID() : knownDevice;
  Set("deviceID", newID);
  Set("deviceSecret", newID);  // new devices need no separate secret, since only the game's own server gets this id
  return newID;
}

std::string ServerSettings::DeviceIDFor(const std::string& server) {
  return engine::ToHex(engine::Sha256(Get("deviceSecret", "") + server)).substr(0, idLength);
}

// A server that got its key later still knows the player by the device's previous id. The game sends this id as "was", so that the
// server can replace it.
void ServerSettings::AddDeviceID(engine::Value& parameters) {
  const std::string id = DeviceID();
  if (IsServerLocal()) {
    parameters.Set(WireFormat::deviceID, id);
    return;
  }

  if (Get("deviceSecret", "").empty()) {  // the device was set up by the first versions, and gets a secret of its own
    Set("deviceSecret", NewID());
    const bool isStored = engine::Settings::Save();
    if (!isStored) Delete("deviceSecret");  // a secret that is lost would give the device another id at each start
  }

  const std::string secret = Get("deviceSecret", "");
  const bool wasSetUpByFirstVersions = secret != id;
  const std::string idWithoutKey = wasSetUpByFirstVersions ? id : DeviceIDFor(serverUrl);
  const bool canUseKey = !serverKey.empty() && !secret.empty();
  parameters.Set(WireFormat::deviceID, canUseKey ? DeviceIDFor(serverKey) : idWithoutKey);
  if (canUseKey) parameters.Set("was", idWithoutKey);
}
