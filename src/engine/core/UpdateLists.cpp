#include "engine/core/World.h"

namespace engine {

void UpdateLists::Add(Component* c) {
  if (c->listed) return;
  c->listed = true;
  const ComponentClass& componentClass = *c->componentClass;
  if (componentClass.hasStep) eachStep[componentClass.stepOrder].push_back(c);
  if (componentClass.hasFrame) eachFrame[componentClass.frameOrder].push_back(c);
  if (componentClass.hasAfterFrame) afterFrame[componentClass.frameOrder].push_back(c);
}

void UpdateLists::RemoveStopped() {
  if (!hasStoppedComponents) return;
  hasStoppedComponents = false;
  const auto removeIfStopped = [](Component* c) {
    if (!c->running) c->listed = false;
    return !c->running;
  };
  for (List* list : {&eachStep, &eachFrame, &afterFrame})
    for (auto& [order, components] : *list) std::erase_if(components, removeIfStopped);
}

void UpdateLists::Start() {
  for (size_t i = 0; i < unstarted.size(); ++i) {  // callbacks may enable further components
    Component* c = unstarted[i].Get();
    if (!c || !c->running || c->started) continue;
    c->started = true;
    Add(c);
    Invoke<&Component::AtFirstFrame>(c);
  }
  unstarted.clear();
}

}  // namespace engine
