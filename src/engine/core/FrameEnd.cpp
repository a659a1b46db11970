// The end of each frame: deferred calls, then the release of destroyed objects.
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

template <class T> static void DestroyLater(Ref<T> target) {
  world.frameEndCalls.push_back([target] {
    if (target) target->Destroy();
  });
}
void Component::DestroyAtFrameEnd() { DestroyLater(Ref(this)); }
void SceneObject::DestroyAtFrameEnd() { DestroyLater(Ref(this)); }

static void MakeDeferredCalls() {
  for (size_t i = 0; i < world.frameEndCalls.size(); ++i) {  // a call may add further calls
    const std::function<void()> call = std::move(world.frameEndCalls[i]);
    try {
      call();
    } catch (...) {
      ReportException(nullptr);
    }
  }
  world.frameEndCalls.clear();
}

// Destroys the children and components of a destroyed object whose memory a pending callback keeps. This breaks reference cycles: a
// widget's click handler keeps the widget's screen, which would otherwise keep the widget.
static void DestroyContents(SceneObject& object) {
  while (!object.Children().empty()) object.Children().back()->Destroy();

  std::vector<Component*> unused;
  for (auto& c : object.Components()) {
    const bool isTransform = dynamic_cast<Transform*>(c.get());  // stays as long as the object, since Transform() needs it
    if (!isTransform && !c->IsRetained()) unused.push_back(c.get());
  }
  for (Component* c : unused) c->Destroy();
}

// Frees the destroyed objects, except those that a callback still needs: see Callback.h. These are kept in world.retained, and
// checked again in each frame.
static void FreeDestroyedObjects() {
  std::vector<Object*> destroyed = TakePendingDeletion();
  destroyed.insert(destroyed.end(), world.retained.begin(), world.retained.end());
  world.retained.clear();
  while (!destroyed.empty()) {
    // Neither routines nor lists may refer to objects that are freed.
    UnwindRoutines();
    world.lists.RemoveStopped();

    for (Object* object : destroyed) {
      if (!object->IsRetained()) {
        delete object;
        continue;
      }
      world.retained.push_back(object);
      if (auto* sceneObject = dynamic_cast<SceneObject*>(object)) DestroyContents(*sceneObject);
    }
    destroyed = TakePendingDeletion();  // destructors may have destroyed further objects
  }
}

void EndFrame() {
  MakeDeferredCalls();
  world.lists.RemoveStopped();
  FreeDestroyedObjects();
}

}  // namespace engine
