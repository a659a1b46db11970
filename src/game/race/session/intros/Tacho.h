#pragma once
#include "engine/core/EnumNames.h"

namespace KovraEngine {
class ITachoDataProvider;
}

// How well the revs stood as the race began: in the green zone, in a red one beside it, elsewhere.
ENUM(TachoResult, None, Perfect, Good)

namespace KovraEngine {

// What the dial reads, from one end to the other.
struct Tacho {
  static constexpr float MinValue = 1, MaxValue = 9, Range = MaxValue - MinValue;
};

struct TachoExtensions {
  // 0 to 1; without a dial None
  static TachoResult GetTachoInputResult(const ITachoDataProvider* data, float normalizedTachoInput);
};

}  // namespace KovraEngine
