#pragma once
#include "engine/core/Scene.h"
#include "game/race/takedowns/TakedownEvent.h"

namespace KovraEngine {

class ScriptedSequence;

// What a rival is worth when it is taken down. Only cars that carry it have their takedowns told apart by style.
class TakedownOpponentData : public engine::Component {
 public:
  engine::Ref<ScriptedSequence> TakedownSequenceOverride;  // plays instead of any other
  TakedownTargetType TargetType = TakedownTargetType::None;
  float PointsMultiplier = 0;
  int PointsBonus = 0;

  void Reset() {
    TargetType = TakedownTargetType::Standard;
    PointsMultiplier = 0;
    PointsBonus = 0;
  }
  float GetRampageMultiplier() const;  // how much it fills the fury meter
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
