/*
 * Connects a timeline or an animation to the objects around it. At creation, an action subscribes
 * to the director event that its subclass picks through EventOf, so it needs a TimelineDirector on
 * its own object. The delegate works without a director: Invoke compares the string it gets with
 * the method of each entry and calls the matching ones on the targets of their entries.
 */
#include "game/race/cinematics/DirectorActions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"

using engine::TimelineDirector;

namespace KovraEngine::Timeline {

REGISTER(DirectorPlayAction);
REGISTER(DirectorStopAction);
REGISTER(DirectorActionDelegate);

// ---- actions at start and end

void DirectorAction::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Event);
}
void DirectorPlayAction::Declare(engine::Declaration& d) {
  DirectorAction::Declare(d);
  FIELD(setActiveOnPlay);
}
void DirectorStopAction::Declare(engine::Declaration& d) {
  DirectorAction::Declare(d);
  FIELD(disableOnStop);
}

void DirectorAction::AtCreation() {
  const engine::Ref<TimelineDirector> director = object->Get<TimelineDirector>();
  if (director) EventOf(*director).Add<&DirectorAction::OnEvent>(this);
  else engine::LogError("this object has no timeline", this);
}

// ---- actions on other objects

void DirectorActionDelegate::Action::Declare(engine::Declaration& d) {
  FIELD(method);
  FIELD(target);
  FIELD(isRequired);
}
void DirectorActionDelegate::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(actions);
  CALL(Invoke);
}

void DirectorActionDelegate::Invoke(const std::string& name) {
  const std::vector<Action> copy = actions;  // an action may change the original list
  for (const Action& action : copy) {
    // The whole string has to match, argument included: "Trigger(2)" doesn't run an entry for
    // "Trigger(1)". Entries without a target are passed over silently, even required ones.
    if (action.method != name || !action.target) continue;
    const bool isHandled = engine::CallByName(*action.target, name);
    if (!isHandled && action.isRequired) engine::LogError("no component handles \"" + name + "\"", action.target.Get());
  }
}

}  // namespace KovraEngine::Timeline
