#pragma once
#include <concepts>
#include "engine/core/Log.h"
#include "engine/core/Object.h"

namespace engine {

class Collider;
class Component;
class Declaration;
class Routine;
class RunningRoutine;
class SceneObject;
struct Contact;

// What the engine knows about a class of components: see ClassOf at the end.
struct ComponentClass {
  Owned<Component> (*create)();
  bool hasStep;        // the class overrides EachStep
  bool hasFrame;       // the class overrides EachFrame
  bool hasAfterFrame;  // the class overrides AfterFrame

  // ---- set when the first instance is created
  int number = 0;      // different for each class; 0 until then
  int frameOrder = 0;  // the update order that SetOrder has set, for EachFrame and AfterFrame
  int stepOrder = 0;   // the same for EachStep
};

// A part of a scene object, created with object->Add<T>(). Its constructor must leave it usable: other components may call it
// before any of its callbacks has run.
class Component : public Object {
 public:
  SceneObject* const object;  // already set in constructors
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on) {
    enabled = on;
    UpdateState();
  }
  void Destroy();
  void DestroyAtFrameEnd();

  // Runs the routine to its first wait before returning. It ends with the component, or when the object becomes inactive.
  Ref<RunningRoutine> StartRoutine(Routine routine);
  void StopRoutines();

  virtual void Declare(Declaration& d);         // see Declaration.h; every override calls its base
  void ChangeRetainCount(int change) override;  // also keeps the memory of `object`, which callbacks may read

  // ---- callbacks, which subclasses override
  // In the order of the calls
  virtual void AtLoaded() {}      // after a template or a copy has set the fields
  virtual void AtCreation() {}    // once, when its object is first active
  virtual void AtEnable() {}      // whenever it is switched on and its object is active
  virtual void AtFirstFrame() {}  // once, before its first EachFrame
  virtual void EachStep() {}      // in each physics step
  virtual void EachFrame() {}
  virtual void AfterFrame() {}     // in each frame, after EachFrame of all components
  virtual void AtDisable() {}      // whenever it is switched off, or its object becomes inactive
  virtual void AtDestruction() {}  // only if AtCreation was called
  // Contacts of its object's colliders: see Contact.h
  virtual void AtContactBegin(const Contact&) {}
  virtual void AtContactStay(const Contact&) {}
  virtual void AtContactEnd(const Contact&) {}
  virtual void AtTriggerEnter(Ref<Collider>) {}
  virtual void AtTriggerExit(Ref<Collider>) {}
  // Changes
  virtual void AtParentChanged() {}    // this object or an ancestor has got another parent
  virtual void AtChildrenChanged() {}  // direct children were added, removed or reordered
  virtual void AtResized() {}          // the size of its RectTransform has changed
  // The program
  virtual void AtFocus(bool) {}  // true: the window has got the focus; false: it has lost it
  virtual void AtPause(bool) {}  // true: the program goes to the background; false: it returns
  virtual void AtQuit() {}

 protected:
  Component();

 private:
  friend class InterfaceOffsets;
  friend class SceneObject;
  friend struct UpdateLists;
  void UpdateState();  // calls the callbacks that follow from a change of its own state or that of its object
  void RunLastCallbacks();

  ComponentClass* componentClass = nullptr;
  bool enabled = true;  // its own switch
  // A component becomes created, running and started in this order. `running` ends when the component is disabled or its object is
  // inactive; `created` and `started` stay true.
  bool created = false;  // AtCreation was called
  bool running = false;  // enabled and on an active object; AtEnable was called, and AtDisable not yet
  bool started = false;  // AtFirstFrame was called
  bool listed = false;   // the component is in the UpdateLists; if it stops, it stays there until the frame ends
  bool isBeingDestroyed = false;
};

// Calls a callback; exceptions are logged and go no further.
template <auto Callback> void Invoke(Component* c, const auto&... args) {
  try {
    (c->*Callback)(args...);
  } catch (...) {
    ReportException(c);
  }
}

// Returns what the engine knows about the class T, such as which callbacks it overrides. If T inherits EachFrame from Component,
// &T::EachFrame has the type of Component's own function. If EachFrame is private in T, that expression is invalid; then T
// overrides it, too.
template <class T> ComponentClass& ClassOf() {
#define OVERRIDES(callback) \
  !requires { requires std::same_as<decltype(&T::callback), void (Component::*)()>; }
  static ComponentClass componentClass{
      [] { return Owned<Component>(new T); }, OVERRIDES(EachStep), OVERRIDES(EachFrame), OVERRIDES(AfterFrame)};
#undef OVERRIDES
  return componentClass;
}

}  // namespace engine
