#pragma once
#include <string>
#include "engine/device/Device.h"
#include "engine/net/Ciphers.h"

// Proof of identity that the simulated social networks pass to the game's own server. Only programs on this machine can create it,
// since it contains the machine's id. network: "Facebook", "GooglePlay".
inline std::string LocalAccountProof(const std::string& network) {
  return engine::ToHex(engine::Sha256("social " + network + " " + engine::Device::UniqueId()));
}
