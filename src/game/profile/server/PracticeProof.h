#pragma once
#include <string>
#include "engine/device/Device.h"
#include "engine/net/Ciphers.h"

// What the stand-in for social networks shows the game's own server to prove who plays: only programs on this machine can make it.
// network: "Facebook", "GooglePlay".
inline std::string PracticeProof(const std::string& network) {
  return engine::ToHex(engine::Sha256("social " + network + " " + engine::Device::UniqueId()));
}
