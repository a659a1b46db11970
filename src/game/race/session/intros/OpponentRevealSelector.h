#pragma once
#include "engine/core/EnumNames.h"
#include "game/race/session/intros/OpponentRevealRaceIntro.h"

namespace KovraEngine::Cinematics::OpponentReveal {

// The camera animation: Wide ends behind the cars, Front in front of them.
ENUM(IntroType, Wide, Front)

// Placed on the root of levels whose cars start side by side. Adds the opponent reveal before the race's own intro. In other
// levels, only races that name the reveal as their intro show it.
class OpponentRevealOverride : public engine::Component {
 public:
  IntroType m_IntroType = IntroType::Wide;
  void Declare(engine::Declaration& d) override;
};

// Plays the reveal that the level's override names, else the default.
class OpponentRevealSelector : public RaceIntroSelector {
 public:
  IntroType m_DefaultIntro = IntroType::Wide;  // for levels without an override
  engine::Ref<OpponentRevealRaceIntro> m_WideIntro;
  engine::Ref<OpponentRevealRaceIntro> m_FrontIntro;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<RaceIntro> Select() override;
};

}  // namespace KovraEngine::Cinematics::OpponentReveal
