#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "game/race/session/intros/RaceIntro.h"

namespace engine {
class TimelineDirector;
}
namespace KovraEngine::Cinematics::OpponentReveal {
class OpponentRevealCarProxy;
}

namespace KovraEngine {

class DriftCar;

// The cars roll to their places on the grid one after the other, the player's row first, filmed by a timeline. A tap skips the
// intro. Completes at once if the cars don't start side by side, or if some have a head start.
class OpponentRevealRaceIntro : public RaceIntro {
 public:
  using Proxy = engine::Ref<Cinematics::OpponentReveal::OpponentRevealCarProxy>;
  // ---- set in the scene
  engine::Ref<engine::TimelineDirector> m_Director;
  engine::Ref<engine::SceneObject> m_Root;  // the stage with its cameras; moved to the middle of the player's row
  Proxy m_AnimatedCarProxy;                 // template of the objects that animate one car each; a child of m_Root

  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  std::vector<engine::Ref<DriftCar>> PlayersRow() const;
  void AddProxies();
  void AllowSkipping();
  engine::Routine Playback();
  engine::Routine RollIn();
  void StopRoutines();
  engine::Ref<engine::RunningRoutine> playbackRoutine;
  engine::Ref<engine::RunningRoutine> rollInRoutine;
  std::vector<engine::Ref<DriftCar>> mFramedCars;  // the cars in the player's row
  std::vector<Proxy> mAnimatedCars;                // one proxy for each car
  bool mCanSkip = false;
  float mSkipTimeout = 0;  // time in s until a tap can skip the intro
};

}  // namespace KovraEngine
