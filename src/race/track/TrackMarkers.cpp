/*
 * Small track components that react to triggers or settle what is shown when a level starts. Two
 * answer to the layer of whatever enters them, one picks a random child, and one switches its
 * object by the modes of the current race.
 */
#include "race/track/TrackMarkers.h"
#include "core/DzTools.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "race/session/GameEngine.h"
#include "vehicle/physics/DriftCar.h"

using engine::Ref;

REGISTER(DeathCollider);
REGISTER(Waypoint);
REGISTER(EndZoneTrigger);
REGISTER(InvisWall);
REGISTER(RandomObjectSelector);

void DeathCollider::AtTriggerEnter(Ref<engine::Collider> other) {
  // The layer of the collider decides, and the crash goes to the current player's car; nothing
  // happens while there is none.
  if (other->object->layer == Layers::EngineDeath && GameEngine::PlayerCar()) GameEngine::PlayerCar()->Crash();
}
void Waypoint::AtTriggerEnter(Ref<engine::Collider> other) { if (other->object->layer == Layers::EnginePlayer) object->SetActive(false); }

void RandomObjectSelector::AtFirstFrame() {
  std::vector<Ref<engine::SceneObject>> possibleObjects;
  for (const auto& child : object->Children()) possibleObjects.push_back(child.get());
  // All children go off first, so that exactly one is on afterwards, however they were set in the
  // scene. An object without children is left as it is.
  for (const auto& each : possibleObjects) each->SetActive(false);
  if (!possibleObjects.empty()) DzTools::getRandomElementFromList(possibleObjects)->SetActive(true);
}

namespace KovraEngine {

REGISTER(ContextualTrackObject);

void ContextualTrackObject::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(disableInModes);
}

// Several modes can hold for one race, so their values are joined with a bitwise or; a race that
// fits none gives 0. The race must not be null, as each test reads it.
int ContextualTrackObject::GetGameModeMaskFromRace(Row<DRace> race) {
  using enum GameMode;
  const std::pair<GameMode, bool> modes[] = {
      {Takedown, race->IsModeTakedown()}, {Destruction, race->IsModeDestruction()}, {AirTime, race->IsModeAirtime()}, {Collection, race->IsModeCollection()},
      {TimeTrial, race->IsModeTimeTrial()}, {Catchup, race->IsModeCatchup()}, {EndlessTakedown, race->IsModeEndlessTakedown()},
      {EndlessDistance, race->IsModeEndlessDistance()}, {TutorialRace, race->IsTutorialRace()}, {Survival, race->IsModeSurvival()},
      {AIRace, race->IsModeAIRace()}, {GhostRace, race->IsModeGhostRace()}, {Endless, race->IsModeEndless()}, {WildcardRace, race->IsModeWildCard()}};
  int mask = 0;
  for (const auto& [mode, holds] : modes) if (holds) mask |= int(mode);
  return mask;
}

void ContextualTrackObject::EachFrame() {
  // Until a race is set the component stays enabled and asks again in the next frame.
  if (!GameEngine::currentRace.Get()) return;
  object->SetActive(GetActiveByRace(GameEngine::currentRace));
  // The choice is made once: switching itself off ends the polling, so a later change of race
  // isn't noticed unless the component is enabled again.
  SetEnabled(false);
}

}  // namespace KovraEngine
