#include "game/race/takedowns/TakedownEvaluators.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Row, KovraEngine::DriftCar, KovraEngine::Impacts;

// s after the player's last hit; later, the cars' positions no longer tell how the target was hit.
static constexpr float maxTimeSinceHit = .25f;

Row<DTakedown> PositionTakedown(const TakedownEvent& event) {
  const DriftCar& source = *event.SourceCar;
  const DriftCar& target = *event.TargetCar;
  if (target.TimeSinceLastHitByPlayer() > maxTimeSinceHit) return nullptr;

  // From the most spectacular style to the plainest.
  auto& styles = Data_Gameplay::Takedowns();
  const struct {
    Row<DTakedown> style;
    bool (*matches)(const DriftCar& source, const DriftCar& target);
  } styleTests[] = {
      {styles.dfa(), Impacts::Above},  // "death from above"
      {styles.midair(), Impacts::MidAir},
      {styles.tbone(), Impacts::TBone},
      {styles.side(), Impacts::Side},
  };
  for (const auto& [style, matches] : styleTests)
    if (style->enabled && matches(source, target)) return style;
  return nullptr;
}

static Row<DTakedown> IfNoOtherStyle(const TakedownEvent& event, Row<DTakedown> style) {
  return event.TakedownStyles.empty() && style->enabled ? style : nullptr;
}

Row<DTakedown> RearTakedown(const TakedownEvent& event) { return IfNoOtherStyle(event, Data_Gameplay::Takedowns().rear()); }

// ---- not used by the game yet

Row<DTakedown> StandardTakedown(const TakedownEvent& event) { return IfNoOtherStyle(event, Data_Gameplay::Takedowns().standard()); }
