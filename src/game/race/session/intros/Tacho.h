#pragma once
#include "engine/core/EnumNames.h"

namespace KovraEngine {
class ITachoDataProvider;
}

// How well the player's revs were chosen at the start: Perfect in the green zone, Good in a red zone beside it, else None.
ENUM(TachoResult, None, Perfect, Good)

namespace KovraEngine {

// The scale of the dial, in thousands of revolutions per minute.
struct Tacho {
  static constexpr float MinValue = 1;
  static constexpr float MaxValue = 9;
  static constexpr float Range = MaxValue - MinValue;
};

// Rates the start.
struct TachoExtensions {
  // normalizedTachoInput: position of the needle on the dial, 0 to 1. Returns None without a dial.
  static TachoResult GetTachoInputResult(const ITachoDataProvider* data, float normalizedTachoInput);
};

}  // namespace KovraEngine
