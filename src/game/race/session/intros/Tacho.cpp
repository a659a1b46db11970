#include "game/race/session/intros/Tacho.h"
#include "game/race/session/ITachoDataProvider.h"

namespace KovraEngine {

// On the dial's own scale, with a hair's breadth for the player at the outer ends.
TachoResult TachoExtensions::GetTachoInputResult(const ITachoDataProvider* data, float normalizedTachoInput) {
  if (!data) return TachoResult::None;
  constexpr float hair = .01f, range = Tacho::Range;
  const float at = range * normalizedTachoInput, low = std::max(range * data->TachoGreenStart(), 0.f) - hair;
  const float high = std::min(low + range * data->TachoGreenSize(), range) + hair;
  if (at >= low && at <= high) return TachoResult::Perfect;
  const float left = std::max(low - range * data->TachoRedLeftSize(), 0.f) - hair;
  const float right = std::min(high + range * data->TachoRedRightSize(), range) + hair;
  return at >= left && at <= right ? TachoResult::Good : TachoResult::None;
}

}  // namespace KovraEngine
