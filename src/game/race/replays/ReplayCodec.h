#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace KovraEngine::Replays {

class Replay;

// A replay as bytes, in one of three versions; the first byte tells which. The game writes the newest; ghosts of all three
// are around. What can't be read is an exception. Several threads may use it at once.
struct ReplayCodec {
  static std::vector<uint8_t> Serialize(const Replay& replay, int version = 2);  // 1 or 2; 0 can only be read
  static void Deserialize(std::span<const uint8_t> data, Replay& replay);        // into a new one
};

}  // namespace KovraEngine::Replays
