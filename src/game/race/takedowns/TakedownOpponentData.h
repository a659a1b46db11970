#pragma once
#include "engine/core/Scene.h"
#include "game/race/takedowns/TakedownEvent.h"

namespace KovraEngine {

class ScriptedSequence;

// The value of an opponent as a takedown target. Only takedowns of cars with this component have a style, and earn points for it.
class TakedownOpponentData : public engine::Component {
 public:
  engine::Ref<ScriptedSequence> TakedownSequenceOverride;    // film of this car's takedown; null: one of the usual films
  TakedownTargetType TargetType = TakedownTargetType::None;  // None: not a target yet

  void Reset() {  // prepares a reused car, which may have been another type of target before
    TakedownSequenceOverride = nullptr;
    TargetType = TakedownTargetType::Standard;
    PointsMultiplier = 0;
    PointsBonus = 0;
  }
  float GetRampageMultiplier() const;  // factor for filling the fury meter; "rampage" is another name of fury mode
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  float PointsMultiplier = 0;  // has no effect: the multiplier of the takedown's style is used instead
  int PointsBonus = 0;         // added to the points of the takedown
};

}  // namespace KovraEngine
