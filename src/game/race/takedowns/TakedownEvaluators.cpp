#include "game/race/takedowns/TakedownEvaluators.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Row, KovraEngine::DriftCar, KovraEngine::Impacts;

static constexpr float PlayerAttributionDuration = .25f;  // s after a hit during which the type of hit counts

Row<DTakedown> SelectorTakedown(const TakedownEvent& soFar) {
  const DriftCar &source = *soFar.SourceCar, &target = *soFar.TargetCar;
  if (target.TimeSinceLastHitByPlayer() > PlayerAttributionDuration) return nullptr;
  auto& styles = Data_Gameplay::Takedowns();
  const std::pair<Row<DTakedown>, bool (*)(const DriftCar&, const DriftCar&)> tests[] = {{styles.dfa(), Impacts::Above},
      {styles.midair(), Impacts::MidAir}, {styles.tbone(), Impacts::TBone}, {styles.side(), Impacts::Side}};
  for (const auto& [style, fits] : tests)
    if (style->enabled && fits(source, target)) return style;
  return nullptr;
}

static Row<DTakedown> IfNoOtherStyle(const TakedownEvent& soFar, Row<DTakedown> style) {
  return soFar.TakedownStyles.empty() && style->enabled ? style : nullptr;
}
Row<DTakedown> RearTakedown(const TakedownEvent& soFar) { return IfNoOtherStyle(soFar, Data_Gameplay::Takedowns().rear()); }
Row<DTakedown> StandardTakedown(const TakedownEvent& soFar) { return IfNoOtherStyle(soFar, Data_Gameplay::Takedowns().standard()); }
