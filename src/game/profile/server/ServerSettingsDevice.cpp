// The ids by which servers know this device. Each server on another machine gets a different id, derived from a secret that never
// leaves the device. So no server can learn the id for another server.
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

static std::string Secret() { return Storage::Get("deviceSecret", ""); }

// Gives a secret to devices that were set up by the first versions.
static void EnsureSecretExists() {
  if (!Secret().empty()) return;
  Storage::Set("deviceSecret", NewID());
  const bool isStored = engine::Settings::Save();
  if (!isStored) Storage::Delete("deviceSecret");  // a secret that is lost would give the device another id at each start
}

// server: its key or address
static std::string DeviceIDFor(const std::string& server) {
  return engine::ToHex(engine::Sha256(Secret() + server)).substr(0, idLength);
}

void ServerSettings::AddDeviceID(engine::Value& parameters) {
  const std::string id = DeviceID();
  if (IsServerLocal()) {
    parameters.Set(WireFormat::deviceID, id);
    return;
  }

  EnsureSecretExists();
  const bool wasSetUpByFirstVersions = Secret() != id;
  const std::string idWithoutKey = wasSetUpByFirstVersions ? id : DeviceIDFor(serverUrl);
  const bool canUseKey = !serverKey.empty() && !Secret().empty();
  if (!canUseKey) {
    parameters.Set(WireFormat::deviceID, idWithoutKey);
    return;
  }
  parameters.Set(WireFormat::deviceID, DeviceIDFor(serverKey));
  // A server that got its key later still knows the player by the previous id, and can now replace it.
  parameters.Set("was", idWithoutKey);
}
