/*
 * Picks one of two versions of the opponent reveal, by the level's override or else by the
 * selector's default. The base class calls Select when the selector plays, then starts the intro
 * it returns.
 */
#include "game/race/session/intros/OpponentRevealSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"

using engine::Ref;

namespace KovraEngine::Cinematics::OpponentReveal {

REGISTER(OpponentRevealOverride);
REGISTER(OpponentRevealSelector);

void OpponentRevealOverride::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_IntroType);
}

void OpponentRevealSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_DefaultIntro);
  FIELD(m_WideIntro);
  FIELD(m_FrontIntro);
}

// With the default Wide and an override Front, the result is m_FrontIntro. If the chosen reference
// is null, the selector completes at once.
Ref<RaceIntro> OpponentRevealSelector::Select() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a race there is no level to ask; m_DefaultIntro isn't consulted either.
  if (!race) return m_WideIntro;
  const Ref<OpponentRevealOverride> levelOverride = race->Level() ? race->Level()->object->Get<OpponentRevealOverride>() : nullptr;
  const IntroType type = levelOverride ? levelOverride->m_IntroType : m_DefaultIntro;
  return type == IntroType::Front ? m_FrontIntro : m_WideIntro;
}

}  // namespace KovraEngine::Cinematics::OpponentReveal
