/*
 * Starts and stops the timeline of a level, and passes its events on to waiting objects. Play
 * checks the game mode, then hands over to the director on the same object. An event keeps a queue
 * of listeners, and Dispatch serves one of them per call. A group owns its events; others hold a
 * Ref to them.
 */
#include "game/race/track/LevelTimeline.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/track/LevelController.h"

using engine::Ref;

REGISTER(LevelTimeline);

// ---- the timeline

bool LevelTimeline::CanPlay() { return Storage::User().ProgressData().eGameMode == eGameMode::Versus; }

Ref<engine::TimelineDirector> LevelTimeline::Director() const { return object->Get<engine::TimelineDirector>(); }

// Leaves the start to Play, which checks the game mode first.
void LevelTimeline::AtCreation() {
  if (auto director = Director()) director->SetPlayOnEnable(false);
}

void LevelTimeline::Play() {
  if (!CanPlay()) return;
  if (auto director = Director()) director->Play();
  started = true;
}

// Leaves `started` as it is, so a paused timeline still counts as started; Stop resets it.
void LevelTimeline::Pause() {
  if (auto director = Director()) director->Pause();
}

void LevelTimeline::Stop() {
  if (auto director = Director()) director->Stop();
  started = false;
}

// ---- its events

void LevelTimelineId::RemoveListener(const LevelTimeline::TimeEvent& event) {
  // Removes one entry, the oldest that is equal; a listener added twice stays in the queue once.
  // Finding none is normal, since Dispatch may already have removed it.
  if (const auto it = std::ranges::find(listeners, event); it != listeners.end()) listeners.erase(it);
}

void LevelTimelineId::Dispatch(float time) {
  // Drops listeners whose owner is gone before choosing one, so that the event is not spent on
  // them.
  std::erase_if(listeners, [](const auto& listener) { return listener.IsOwnerDestroyed(); });
  if (listeners.empty()) return;
  // A copy, because the erase below would leave a reference pointing at another listener. With A
  // and B waiting, the first call notifies A and the next one B; if A adds itself again meanwhile,
  // it comes after B.
  const LevelTimeline::TimeEvent oldest = listeners.front();
  listeners.erase(listeners.begin());  // removed before the call, in which the listener may add itself again
  oldest(time);
}

Ref<LevelTimelineId> LevelTimelineGroup::CreateId(const std::string& name) {
  // The object is allocated on its own, so the pointer stays valid when the vector grows.
  LevelTimelineId* id = ids.emplace_back(new LevelTimelineId).get();
  id->name = name;
  return id;
}

void LevelTimelineSignal::Declare(engine::Declaration& d) {
  OPTIONAL(group);
  OPTIONAL(id);
}

// ---- not called by the game yet

Ref<LevelController> LevelTimeline::Level() const {
  // Prefers the level above this object, even an inactive one, and searches the scenes only if
  // there is none.
  const Ref<LevelController> parentLevel = object->Get<LevelController>(engine::Scope::Ancestors, engine::Inactive::Include);
  return parentLevel ? parentLevel : engine::SceneObject::FindInScenes<LevelController>();
}

std::string LevelTimelineGroup::GetUniqueId(const std::string& name, Ref<LevelTimelineId> ignore) const {
  const auto isTaken = [&](const std::string& candidate) {
    return std::ranges::any_of(ids, [&](const auto& id) { return id->name == candidate && id.get() != ignore.Get(); });
  };
  std::string uniqueName = name;
  // Appends the number to the original name: if "salute" and "salute_1" are taken, the result is
  // "salute_2", not "salute_1_2".
  for (int i = 1; isTaken(uniqueName); ++i) uniqueName = name + "_" + std::to_string(i);
  return uniqueName;
}

void LevelTimelineGroup::DestroyId(Ref<LevelTimelineId> id) {
  std::erase_if(ids, [&](const auto& candidate) { return candidate.get() == id.Get(); });
}

LevelTimeline::TimeEvent LevelTimelineId::GetListener(int index) const {
  if (index < 0 || index >= ListenerCount()) return nullptr;
  // With 3 listeners, index 0 gives element 2, the newest, and index 2 gives element 0.
  return listeners[listeners.size() - 1 - size_t(index)];  // the list begins with the oldest
}
