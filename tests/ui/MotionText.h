#pragma once
#include <cstddef>
#include <string>

// Compares the texts of MotionRecorder, with tolerance for rounding differences between computers.
struct MotionText {
  static constexpr size_t nameWidth = 32;  // characters, before the digits

  // Compares the record with the one in tests/ui/motion/. With VEXA_ROAD_PLACES=keep, the new one is stored instead.
  static void Compare(const std::string& name, const std::string& record);
};
