#include "engine/interface/CanvasGroup.h"
#include "engine/core/Register.h"
#include "engine/interface/Button.h"

namespace engine {

REGISTER(CanvasGroup);

void CanvasGroup::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(alpha);
  FIELD(interactable);
  FIELD(blocksTouches);
}

void CanvasGroup::SetInteractable(bool to) {
  if (interactable == to) return;
  interactable = to;
  for (auto& control : object->All<Selectable>(Scope::Descendants, Inactive::Include)) control->UpdateColors();
}

// Returns the group on an object; null if there is none or it is disabled.
static const CanvasGroup* GroupOn(const SceneObject& object) {
  const auto* rect = dynamic_cast<const RectTransform*>(object.Transform().Get());
  const CanvasGroup* group = rect ? rect->parts.group : nullptr;
  return group && group->IsEnabled() ? group : nullptr;
}

bool AreGroupsInteractable(const SceneObject& object) {
  for (const SceneObject* o = &object; o; o = o->Parent().Get())
    if (const CanvasGroup* group = GroupOn(*o); group && !group->IsInteractable()) return false;
  return true;
}

float InheritedAlpha(Ref<SceneObject> object) {
  float alpha = 1;
  for (; object; object = object->Parent())
    if (const CanvasGroup* group = GroupOn(*object)) alpha *= group->Alpha();
  return alpha;
}

}  // namespace engine
