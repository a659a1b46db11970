#include "game/race/session/intros/Tacho.h"
#include <algorithm>
#include "game/race/session/ITachoDataProvider.h"

namespace KovraEngine {

// Rates the needle's position on the dial's own scale, on which the tolerance is defined. The tolerance favours players who are a
// little off: the green zone is extended at its lower end, and the red zones at their outer ends.
TachoResult TachoExtensions::GetTachoInputResult(const ITachoDataProvider* data, float normalizedTachoInput) {
  if (!data) return TachoResult::None;
  constexpr float tolerance = .01f, range = Tacho::Range;  // in the units of the dial
  const float needle = range * normalizedTachoInput;
  const float greenStart = std::max(range * data->TachoGreenStart(), 0.f) - tolerance;
  // Adding the tolerance cancels its subtraction in greenStart, so the upper end of the green range stays where it is drawn.
  const float greenEnd = std::min(greenStart + range * data->TachoGreenSize(), range) + tolerance;
  if (needle >= greenStart && needle <= greenEnd) return TachoResult::Perfect;
  const float redStart = std::max(greenStart - range * data->TachoRedLeftSize(), 0.f) - tolerance;
  const float redEnd = std::min(greenEnd + range * data->TachoRedRightSize(), range) + tolerance;
  return needle >= redStart && needle <= redEnd ? TachoResult::Good : TachoResult::None;
}

}  // namespace KovraEngine
