#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// A camera and time-scale sequence that plays over the race.
class ScriptedSequence : public engine::Component {
 public:
  bool multiplyPlayerControlByTimeScale = false;
  float lowTimeScaleSteeringBoost = 0;                 // makes up for what steering loses while time is slow
  float overallMagnitude = 1;
  float TimeScaleCurrent() const { return 1; }
};

}  // namespace KovraEngine
