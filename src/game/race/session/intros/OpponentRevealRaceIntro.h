#pragma once
#include "engine/core/EnumNames.h"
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

// The cars of the player's row roll on to the grid one after the other, while a timeline films them. A tap ends it.
class OpponentRevealRaceIntro : public RaceIntro {
 public:
  using Proxy = engine::Ref<Cinematics::OpponentReveal::OpponentRevealCarProxy>;
  // ---- set in the scene
  engine::Ref<engine::TimelineDirector> m_Director;
  engine::Ref<engine::SceneObject> m_Root;  // the stage, with the cameras; comes to the middle of the row
  Proxy m_AnimatedCarProxy;                 // a template below it

  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  std::vector<engine::Ref<DriftCar>> PlayersRow() const;
  void AddProxies();
  void AllowBypass();
  engine::Routine Playback();
  engine::Routine RollIn();
  engine::Ref<engine::RunningRoutine> playback, rollIn;
  std::vector<engine::Ref<DriftCar>> mFramedCars;  // the player's row
  std::vector<Proxy> mAnimatedCars;                // one for each car
  bool mCanBypass = false;
  float mBypassTimeout = 0;  // s
};

namespace Cinematics::OpponentReveal {

ENUM(IntroType, Wide, Front)

// On a level's root, whose cars start side by side: the reveal that comes before the race's own intro.
class OpponentRevealOverride : public engine::Component {
 public:
  OpponentReveal::IntroType m_IntroType = OpponentReveal::IntroType::Wide;
  void Declare(engine::Declaration& d) override;
};

class OpponentRevealSelector : public RaceIntroSelector {
 public:
  IntroType m_DefaultIntro = IntroType::Wide;
  engine::Ref<OpponentRevealRaceIntro> m_WideIntro, m_FrontIntro;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<RaceIntro> Select() override;
};

}  // namespace Cinematics::OpponentReveal
}  // namespace KovraEngine
