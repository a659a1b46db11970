#pragma once
#include <functional>
#include <map>
#include <vector>
#include "engine/core/Frame.h"
#include "engine/core/Routine.h"

// State of the running world that the source files of engine/core share. Apart from tests, nothing else includes this.
namespace engine {

struct UpdateLists {  // running components that override each callback, by update order
  using List = std::map<int, std::vector<Component*>>;
  List eachStep;
  List eachFrame;
  List afterFrame;
  std::vector<Ref<Component>> unstarted;  // waiting for their first frame
  bool hasStoppedComponents = false;

  void Add(Component* c) {
    if (c->listed) return;
    c->listed = true;
    if (c->kind->hasStep) eachStep[c->kind->stepOrder].push_back(c);
    if (c->kind->hasFrame) eachFrame[c->kind->frameOrder].push_back(c);
    if (c->kind->hasAfter) afterFrame[c->kind->frameOrder].push_back(c);
  }
  // Stopped components stay in the lists until the frame ends, so that the lists don't change while they are iterated.
  void RemoveStopped() {
    if (!hasStoppedComponents) return;
    hasStoppedComponents = false;
    for (List* list : {&eachStep, &eachFrame, &afterFrame}) {
      for (auto& [order, components] : *list) {
        std::erase_if(components, [](Component* c) {
          if (!c->running) c->listed = false;
          return !c->running;
        });
      }
    }
  }
  // Calls AtFirstFrame of the unstarted components.
  void Start() {
    for (size_t i = 0; i < unstarted.size(); ++i) {  // callbacks may enable further components
      Component* c = unstarted[i].Get();
      if (!c || !c->running || c->started) continue;
      c->started = true;
      Add(c);
      Invoke<&Component::AtFirstFrame>(c);
    }
    unstarted.clear();
  }
  template <auto Callback> static void InvokeEach(List& list) {
    for (auto& [order, components] : list)
      for (size_t i = 0, count = components.size(); i < count; ++i)
        if (components[i]->running) Invoke<Callback>(components[i]);
  }
};

struct World {
  std::vector<Owned<SceneObject>> roots;
  std::vector<Owned<RunningRoutine>> routines;
  std::vector<Component*> visitStack;                // see ForEachComponent
  std::vector<std::function<void()>> frameEndCalls;  // calls deferred to the end of the frame
  std::vector<Object*> pendingDeletion;              // destroyed objects, which are freed when the frame ends
  std::vector<Object*> retained;                     // those that a callback still needs; each later frame tries again to free them
  struct UpdateOrder {
    bool (*matches)(Component*);
    int frame;
    int step;
  };
  std::vector<UpdateOrder> updateOrders;
  UpdateLists lists;
  SceneObject* newComponentOwner = nullptr;  // object of the component that is being constructed
  int currentScene = 1;  // number of the scene load that new root objects belong to (SceneObject::scene); 1: before the first one
  int lastScene = 1;     // number of the latest load
  bool isFrameEnding = false;
};
inline World& world = *new World;  // never destroyed, since static objects may release objects at exit

void UnwindRoutines();                       // ends routines whose host or own object is destroyed or inactive
void RunRoutines();                          // continues those whose wait is over
void RunRoutinesAtFrameEnd();                // continues those that wait for the end of the frame
void EndFrame();                             // makes the deferred calls, then frees destroyed objects
std::vector<Object*> TakePendingDeletion();  // takes the content of World::pendingDeletion, to which other threads add

}  // namespace engine
