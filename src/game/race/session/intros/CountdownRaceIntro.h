#pragma once
#include "engine/core/Routine.h"
#include "game/race/cameras/CameraAnimation.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/session/intros/StartCountdown.h"

namespace KovraEngine {

// A standing start: a countdown, while the camera looks at the cars.
class CountdownRaceIntro : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> m_Sequence;                  // camera sequence of the start
  engine::Ref<CameraAnimation> m_Animation;                  // moves the camera during the countdown
  engine::Ref<engine::SceneObject> m_StartingNumbersParent;  // numbers on the road; hidden after the first seconds of the race

  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Reset(); }

 protected:
  void OnPlay() override;
  void OnCompleted() override { StartRoutine(HideNumbers()); }

 private:
  void UpdateCountdown();
  engine::Routine HideNumbers();
  StartCountdown countdown;
};

}  // namespace KovraEngine
