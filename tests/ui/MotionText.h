#pragma once
#include <cstddef>
#include <string>

// Compares what MotionRecorder has recorded with a stored text, with tolerance for rounding differences between computers.
struct MotionText {
  static constexpr size_t nameWidth = 32;  // characters; width of the column with the parts' names, which the opacities follow

  // name: of the file in tests/ui/motion/. record: the new text. With VEXA_ROAD_PLACES=keep, the new text is stored instead.
  static void Compare(const std::string& name, const std::string& record);
};
