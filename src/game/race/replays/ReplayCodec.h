#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace KovraEngine::Replays {

class Replay;

// Converts a replay to bytes and back. There are three versions of the format, distinguished by the first byte. The game writes the
// newest one, but ghosts of all three exist. Invalid data throws an exception. Thread-safe.
struct ReplayCodec {
  static std::vector<uint8_t> Serialize(const Replay& replay, int version = 2);  // version 1 or 2; version 0 can only be read
  static void Deserialize(std::span<const uint8_t> data, Replay& replay);        // replay must be new
};

}  // namespace KovraEngine::Replays
