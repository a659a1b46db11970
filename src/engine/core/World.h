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
  bool hasStoppedComponents = false;      // the lists contain components that RemoveStopped has to remove

  void Add(Component* c);
  // Stopped components stay in the lists until the frame ends, so that the lists don't change while they are iterated.
  void RemoveStopped();
  void Start();  // calls AtFirstFrame of the unstarted components
  template <auto Callback> static void InvokeEach(List& list) {
    // A component that is added meanwhile waits for the next frame, unless its order is still to come.
    for (auto& [order, components] : list)
      for (size_t i = 0, count = components.size(); i < count; ++i)
        if (components[i]->running) Invoke<Callback>(components[i]);
  }
};

// State of the running world that the source files of engine/core share. Apart from tests, nothing else includes this.
struct World {
  // ---- objects
  std::vector<Owned<SceneObject>> roots;
  // Each load of a scene gets a number, beginning with 2; 1 stands for the time before the first load.
  int currentScene = 1;                      // the load to which new topmost objects belong: see SceneObject::scene
  int lastScene = 1;                         // the latest load
  SceneObject* newComponentOwner = nullptr;  // object of the component that is being constructed
  std::vector<Component*> visitStack;  // components that are being visited, of all nested visits: see ForEachComponent in Scene.cpp

  // ---- updates
  struct UpdateOrder {
    bool (*matches)(Component*);  // true for components of the class that this order is for
    int frame;
    int step;
  };
  std::vector<UpdateOrder> updateOrders;  // what SetOrder has set
  UpdateLists lists;
  std::vector<Owned<RunningRoutine>> routines;

  // ---- the end of the frame
  bool isFrameEnding = false;                        // true while RunRoutinesAtFrameEnd runs
  std::vector<std::function<void()>> frameEndCalls;  // calls deferred to the end of the frame
  // destroyed objects, which are freed at the end of the frame; guarded by objectMutex in Object.cpp
  std::vector<Object*> pendingDeletion;
  std::vector<Object*> retained;  // destroyed objects whose memory a callback still needs; each frame tries again to free them
};
inline World& world = *new World;  // never destroyed, since static objects may release objects at exit

void UnwindRoutines();                       // ends routines whose host is destroyed or inactive, or whose own object is destroyed
void RunRoutines();                          // continues the routines whose wait is over
void RunRoutinesAtFrameEnd();                // continues the routines that wait for the end of the frame
void EndFrame();                             // makes the deferred calls, then frees destroyed objects
std::vector<Object*> TakePendingDeletion();  // takes the content of World::pendingDeletion, to which other threads add

}  // namespace engine
