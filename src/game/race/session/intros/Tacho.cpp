#include "game/race/session/intros/Tacho.h"
#include "game/race/session/ITachoDataProvider.h"

namespace KovraEngine {

// Compares on the dial's own scale, with a small tolerance in the player's favour at the outer ends.
TachoResult TachoExtensions::GetTachoInputResult(const ITachoDataProvider* data, float normalizedTachoInput) {
  if (!data) return TachoResult::None;
  constexpr float tolerance = .01f, range = Tacho::Range;
  const float needle = range * normalizedTachoInput, low = std::max(range * data->TachoGreenStart(), 0.f) - tolerance;
  const float high = std::min(low + range * data->TachoGreenSize(), range) + tolerance;
  if (needle >= low && needle <= high) return TachoResult::Perfect;
  const float left = std::max(low - range * data->TachoRedLeftSize(), 0.f) - tolerance;
  const float right = std::min(high + range * data->TachoRedRightSize(), range) + tolerance;
  return needle >= left && needle <= right ? TachoResult::Good : TachoResult::None;
}

}  // namespace KovraEngine
