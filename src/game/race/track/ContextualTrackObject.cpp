/*
 * Decides from the kinds of the current race whether its object stays active. EachFrame waits
 * until a race is set, gathers the race's kinds as bits, compares them with disableInModes to
 * switch the object on or off, and then disables the component.
 */
#include "game/race/track/ContextualTrackObject.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

REGISTER(ContextualTrackObject);

void ContextualTrackObject::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(disableInModes);
}

int ContextualTrackObject::GetGameModeMaskFromRace(Row<DRace> race) {
  using enum GameMode;
  const std::pair<GameMode, bool> modes[] = {
      {Takedown, race->IsModeTakedown()},
      {Destruction, race->IsModeDestruction()},
      {AirTime, race->IsModeAirtime()},
      {Collection, race->IsModeCollection()},
      {TimeTrial, race->IsModeTimeTrial()},
      {Catchup, race->IsModeCatchup()},
      {EndlessTakedown, race->IsModeEndlessTakedown()},
      {EndlessDistance, race->IsModeEndlessDistance()},
      {TutorialRace, race->IsTutorialRace()},
      {Survival, race->IsModeSurvival()},
      {AIRace, race->IsModeAIRace()},
      {GhostRace, race->IsModeGhostRace()},
      {Endless, race->IsModeEndless()},
      {WildcardRace, race->IsModeWildCard()},
  };
  int mask = 0;
  for (const auto& [mode, isActive] : modes)
    if (isActive) mask |= int(mode);
  return mask;
}

// One shared bit is enough: a race that is both TimeTrial and GhostRace has the mask 16 | 2048 =
// 2064, so disableInModes = 16 deactivates the object. With 0, it is active in every race.
bool ContextualTrackObject::GetActiveByRace(Row<DRace> race) const { return !(GetGameModeMaskFromRace(race) & disableInModes); }

void ContextualTrackObject::EachFrame() {
  if (!GameEngine::currentRace.Get()) return;
  object->SetActive(GetActiveByRace(GameEngine::currentRace));
  SetEnabled(false);  // decides only once, since a race's modes don't change
}

}  // namespace KovraEngine
