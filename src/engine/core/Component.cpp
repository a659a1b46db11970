#include "engine/core/Component.h"
#include "engine/core/Declaration.h"
#include "engine/core/World.h"

namespace engine {

Component::Component() : object(world.newComponentOwner) {}
void Component::Declare(Declaration& d) { d.isComplete = true; }  // overrides have to call this: see Declaration::isComplete

void Component::ChangeRetainCount(int change) {
  Object::ChangeRetainCount(change);
  object->ChangeRetainCount(change);
}

// Callbacks may change the state and call this function again, so each flag is set before its callback runs.
void Component::UpdateState() {
  if (!created && !isBeingDestroyed && object->IsActive()) {
    created = true;
    Invoke<&Component::AtCreation>(this);
  }

  const bool shouldRun = enabled && created && !isBeingDestroyed && object->IsActive();
  if (running == shouldRun) return;
  running = shouldRun;
  if (shouldRun) {
    if (started) world.lists.Add(this);
    else world.lists.unstarted.push_back(this);
    Invoke<&Component::AtEnable>(this);
  } else {
    world.lists.hasStoppedComponents = true;
    Invoke<&Component::AtDisable>(this);
  }
}

void Component::RunLastCallbacks() {
  if (isBeingDestroyed) return;
  isBeingDestroyed = true;
  UpdateState();
  if (created) Invoke<&Component::AtDestruction>(this);
}

void Component::Destroy() {
  RunLastCallbacks();
  std::erase_if(object->components, [this](auto& c) { return c.get() == this; });
  UnwindRoutines();
}

}  // namespace engine
