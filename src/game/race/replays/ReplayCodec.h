#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace KovraEngine::Replays {

class Replay;

// A replay as bytes, in one of three versions; the first byte tells which. Only the newest is written; ghosts of all three
// are around. What can't be read is an exception. Several threads may use it at once.
struct ReplayCodec {
  static std::vector<uint8_t> Serialize(const Replay& replay);
  static void Deserialize(std::span<const uint8_t> data, Replay& replay);  // into a new one
};

}  // namespace KovraEngine::Replays
