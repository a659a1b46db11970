#pragma once
#include <map>
#include "engine/core/Frame.h"
#include "engine/core/Routine.h"

// State of the running world that the core's source files share. Other layers don't include this.
namespace engine {

struct Lists {  // running components that override each callback, by update order
  using List = std::map<int, std::vector<Component*>>;
  List steps, frames, afters;
  std::vector<Ref<Component>> unstarted;  // waiting for their first frame
  bool hasStopped = false;

  void Add(Component* c) {
    if (std::exchange(c->listed, true)) return;
    if (c->kind->hasStep) steps[c->kind->stepOrder].push_back(c);
    if (c->kind->hasFrame) frames[c->kind->frameOrder].push_back(c);
    if (c->kind->hasAfter) afters[c->kind->frameOrder].push_back(c);
  }
  // Stopped components stay in the lists until the frame ends, so that the lists don't change while they are iterated.
  void Tidy() {
    if (!std::exchange(hasStopped, false)) return;
    for (List* list : {&steps, &frames, &afters})
      for (auto& [order, part] : *list) std::erase_if(part, [](Component* c) { return !c->running && !(c->listed = false); });
  }
  void Start() {
    for (size_t i = 0; i < unstarted.size(); ++i) {  // callbacks may enable further components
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
  std::vector<Component*> walk;                // see EachBelow
  std::vector<std::function<void()>> last;     // calls deferred to the end of the frame
  std::vector<Object*> pendingDeletion, kept;  // destroyed objects: to be freed; kept in memory for a callback
  struct Order {
    bool (*fits)(Component*);
    int frame, step;
  };
  std::vector<Order> orders;
  Lists lists;
  SceneObject* building = nullptr;  // object of the component that is being constructed
  int scene = 1, lastScene = 1;     // load that new root objects belong to: see SceneObject::scene
  bool frameEnding = false;
};
inline World& world = *new World;  // never destroyed, since static objects may release objects at exit

void UnwindRoutines();  // ends routines whose host or own object is destroyed or inactive
void RunRoutines(bool frameEnd);
void EndFrame();
std::vector<Object*> TakePendingDeletion();  // takes the content of World::pendingDeletion, to which other threads add

}  // namespace engine
