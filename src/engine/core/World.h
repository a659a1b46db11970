#pragma once
#include <functional>
#include <map>
#include <vector>
#include "engine/core/Frame.h"
#include "engine/core/Routine.h"

namespace engine {

// The running components that override each callback, by update order
struct UpdateLists {
  using List = std::map<int, std::vector<Component*>>;
  List eachStep;
  List eachFrame;
  List afterFrame;
  std::vector<Ref<Component>> unstarted;  // waiting for their first frame
  bool hasStoppedComponents = false;

  void Add(Component* c);
  // Stopped components stay in the lists until the frame ends, so that the lists don't change while they are iterated.
  void RemoveStopped();
  void Start();  // calls AtFirstFrame of the unstarted components
  template <auto Callback> static void InvokeEach(List& list) {
    for (auto& [order, components] : list)
      for (size_t i = 0, count = components.size(); i < count; ++i)
        if (components[i]->running) Invoke<Callback>(components[i]);
  }
};

// State of the running world that the source files of engine/core share. Apart from tests, nothing else includes this.
struct World {
  // ---- objects
  std::vector<Owned<SceneObject>> roots;
  int currentScene = 1;  // number of the scene load that new root objects belong to (SceneObject::scene); 1: before the first one
  int lastScene = 1;     // number of the latest load
  SceneObject* newComponentOwner = nullptr;  // object of the component that is being constructed
  std::vector<Component*> visitStack;        // see ForEachComponent

  // ---- updates
  struct UpdateOrder {
    bool (*matches)(Component*);
    int frame;
    int step;
  };
  std::vector<UpdateOrder> updateOrders;  // see SetOrder
  UpdateLists lists;
  std::vector<Owned<RunningRoutine>> routines;

  // ---- the end of the frame
  bool isFrameEnding = false;                        // routines that wait for it are running
  std::vector<std::function<void()>> frameEndCalls;  // calls deferred to then
  std::vector<Object*> pendingDeletion;              // destroyed objects, which are freed then
  std::vector<Object*> retained;                     // those that a callback still needs; each later frame tries again to free them
};
inline World& world = *new World;  // never destroyed, since static objects may release objects at exit

void UnwindRoutines();                       // ends routines whose host or own object is destroyed or inactive
void RunRoutines();                          // continues those whose wait is over
void RunRoutinesAtFrameEnd();                // continues those that wait for the end of the frame
void EndFrame();                             // makes the deferred calls, then frees destroyed objects
std::vector<Object*> TakePendingDeletion();  // takes the content of World::pendingDeletion, to which other threads add

}  // namespace engine
