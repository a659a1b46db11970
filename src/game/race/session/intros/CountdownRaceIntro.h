#pragma once
#include "engine/core/Routine.h"
#include "game/race/cameras/CameraAnimation.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/session/intros/StartCountdown.h"

namespace KovraEngine {

// From a standstill: a countdown, and a camera that looks at the cars meanwhile.
class CountdownRaceIntro : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> m_Sequence;  // frames the start
  engine::Ref<CameraAnimation> m_Animation;
  engine::Ref<engine::SceneObject> m_StartingNumbersParent;  // on the road; gone once the race has run for a while

  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Reset(); }

 protected:
  void OnPlay() override;
  void OnCompleted() override { StartRoutine(HideNumbers()); }

 private:
  void Count();
  engine::Routine HideNumbers();
  StartCountdown countdown;
};

}  // namespace KovraEngine
