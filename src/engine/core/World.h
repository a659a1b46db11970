#pragma once
#include <map>
#include "engine/core/Frame.h"
#include "engine/core/Routine.h"

// What the source files of the core share of the running world. Nobody else includes it.
namespace engine {

struct Lists {  // of running components, by order; only those with an override
  using List = std::map<int, std::vector<Component*>>;
  List steps, frames, afters;
  std::vector<Ref<Component>> unstarted;  // waiting for their first frame
  bool gaps = false;

  void Add(Component* c) {
    if (std::exchange(c->listed, true)) return;
    if (c->kind->hasStep) steps[c->kind->stepOrder].push_back(c);
    if (c->kind->hasFrame) frames[c->kind->frameOrder].push_back(c);
    if (c->kind->hasAfter) afters[c->kind->frameOrder].push_back(c);
  }
  // Those who left stay in the lists until the frame ends, so that nobody moves during a walk.
  void Tidy() {
    if (!std::exchange(gaps, false)) return;
    for (List* list : {&steps, &frames, &afters})
      for (auto& [order, part] : *list) std::erase_if(part, [](Component* c) { return !c->running && !(c->listed = false); });
  }
  void Start() {
    for (size_t i = 0; i < unstarted.size(); ++i) {  // they may enable others
      Component* c = unstarted[i].Get();
      if (!c || !c->running || std::exchange(c->started, true)) continue;
      Add(c);
      Tell<&Component::AtFirstFrame>(c);
    }
    unstarted.clear();
  }
  template <auto Callback> static void Call(List& list) {
    for (auto& [order, part] : list)
      for (size_t i = 0, count = part.size(); i < count; ++i)
        if (part[i]->running) Tell<Callback>(part[i]);
  }
};

struct World {
  std::vector<Owned<SceneObject>> roots;
  std::vector<Owned<RunningRoutine>> routines;
  std::vector<Component*> walk;             // see EachBelow
  std::vector<std::function<void()>> last;  // put off to the end of the frame
  std::vector<Object*> graves, kept;        // destroyed: only their memory is left; kept: for a callback
  struct Order {
    bool (*fits)(Component*);
    int frame, step;
  };
  std::vector<Order> orders;
  Lists lists;
  SceneObject* building = nullptr;  // the object that a component is being made for
  int scene = 1, lastScene = 1;     // whose the next root will be: SceneObject::scene
  bool frameEnding = false;
};
inline World& world = *new World;  // never destroyed: statics may still let go of objects at exit

void UnwindRoutines();  // ends those whose host or object is gone or inactive
void RunRoutines(bool frameEnd);
void EndFrame();
std::vector<Object*> TakeGraves();  // of World::graves, which other threads add to

}  // namespace engine
