#pragma once
#include <climits>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Event.h"

namespace engine {

class Collider;
class Component;
class Declaration;
class Routine;
class RunningRoutine;
class Transform;
struct Contact;
struct CopyContext;

// Properties of a component class, which the engine determines: see ClassOf at the end.
struct ComponentClass {
  Owned<Component> (*create)();
  bool hasStep;        // the class overrides EachStep
  bool hasFrame;       // the class overrides EachFrame
  bool hasAfterFrame;  // the class overrides AfterFrame
  int number = 0;      // from 1 on; 0 until the first instance exists, which also determines the following members
  int frameOrder = 0;  // classes with a lower number run first
  int stepOrder = 0;   // the same for physics steps
};
template <class T> ComponentClass& ClassOf();

// Where to search for components. Descendants and Ancestors include the object itself.
enum class Scope { Self, Descendants, Ancestors };
enum class Inactive { Skip, Include };

// Which position, rotation and scale an object keeps when its parent changes.
enum class KeptPose { World, Local };

// A node in the tree of objects, with a Transform and other components. It is part of a scene or of a template.
class SceneObject final : public Object {
 public:
  std::string name;
  std::string tag;
  int layer = 0;

  // ---- creation and destruction
  static Ref<SceneObject> Create(std::string name, Ref<SceneObject> parent = nullptr);
  static Owned<SceneObject> CreateTemplate(std::string name);  // not in a scene: its components receive no callbacks
  // Puts a template into the scene, or below a parent.
  static Ref<SceneObject> AddToScene(Owned<SceneObject> tree, Ref<SceneObject> parent = nullptr);
  // Copies the object with all descendants; the copy's name ends with "(Clone)".
  Ref<SceneObject> Copy(Ref<SceneObject> parent = nullptr);
  void Destroy();            // runs the last callbacks, then every Ref is null
  void DestroyAtFrameEnd();  // stays active until then

  // ---- components
  template <class T> Ref<T> Add() { return static_cast<T*>(AddComponent(ClassOf<T>())); }
  // Finds components by class, base class or interface, in hierarchy order; with Scope::Ancestors, the nearest first.
  // Inactive::Skip leaves out objects that are switched off, with everything below them; with Scope::Ancestors, it ends the search
  // at the first object that is switched off. Whether this object itself is active doesn't matter.
  template <class T> Ref<T> Get(Scope scope = Scope::Self, Inactive inactive = Inactive::Skip) {
    T* found = nullptr;
    VisitComponents(scope, inactive, &StoreFirst<T>, &found);
    return found;
  }
  template <class T> std::vector<Ref<T>> All(Scope scope = Scope::Self, Inactive inactive = Inactive::Skip) {
    std::vector<Ref<T>> found;
    VisitComponents(scope, inactive, &Collect<T>, &found);
    return found;
  }
  // The same for all objects in the scenes
  template <class T> static std::vector<Ref<T>> AllInScenes(Inactive inactive = Inactive::Skip) {
    std::vector<Ref<T>> found;
    for (auto& root : Roots())
      if (inactive == Inactive::Include || root->switchedOn)
        root->VisitComponents(Scope::Descendants, inactive, &Collect<T>, &found);
    return found;
  }
  template <class T> static Ref<T> FindInScenes() {  // the first on an active object
    for (auto& root : Roots()) {
      if (!root->switchedOn) continue;
      if (Ref<T> found = root->Get<T>(Scope::Descendants)) return found;
    }
    return nullptr;
  }
  const std::vector<Owned<Component>>& Components() const { return components; }
  Ref<engine::Transform> Transform() const;  // never null; see Transform.h
  void NotifyResized();                      // calls AtResized of its own components

  // ---- finding objects
  static const std::vector<Owned<SceneObject>>& Roots();
  static Ref<SceneObject> Find(std::string_view path);        // first active object with that name or path ("a/b"), in any scene
  static Ref<SceneObject> FindWithTag(std::string_view tag);  // first active object with that tag
  Ref<SceneObject> Child(std::string_view path) const;        // "wheel" or "body/wheel"
  // Like Child, but if this object has no such child, the path may also begin below one of its descendants, the nearest first.
  Ref<SceneObject> FindDescendant(std::string_view path) const;
  std::string Path() const;  // "car/body/wheel"

  // ---- the tree
  Ref<SceneObject> Parent() const { return parent; }
  void SetParent(Ref<SceneObject> to, KeptPose keptPose = KeptPose::World);
  const std::vector<Owned<SceneObject>>& Children() const { return children; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped to the range of existing indices
  void SetAsFirstSibling() { SetSiblingIndex(0); }
  void SetAsLastSibling() { SetSiblingIndex(INT_MAX); }
  void KeepAcrossScenes();  // the whole tree that the object belongs to survives when its scene is unloaded

  // ---- activity
  bool IsSwitchedOn() const { return switchedOn; }  // its own flag, whatever its ancestors' are
  bool IsInScene() const;                           // false within a template
  bool IsActive() const;                            // true if the object is in a scene, and switched on like all its ancestors
  void SetActive(bool on);

 private:
  friend class Component;
  friend class Scenes;
  friend class engine::Transform;

  // For one base class or interface: its offset in bytes within the components of each class. These are cached, since components
  // are looked up all the time, and a dynamic_cast is slow.
  class InterfaceOffsets {
   public:
    static constexpr int Unknown = INT_MIN;
    static constexpr int None = INT_MAX;
    int& For(const Component& c);  // the offset for the component's class

   private:
    std::vector<int> byClass;
  };
  // Like dynamic_cast, but remembers its result for each class. Not for virtual base classes, whose place depends on the object.
  template <class T> static T* Cast(Component* c) {
    // Never destroyed, since static objects may still search for components at exit.
    static InterfaceOffsets& offsets = *new InterfaceOffsets;
    int& offset = offsets.For(*c);
    if (offset == InterfaceOffsets::Unknown) {
      T* target = dynamic_cast<T*>(c);
      offset = target ? int(reinterpret_cast<char*>(target) - reinterpret_cast<char*>(c)) : InterfaceOffsets::None;
    }
    return offset == InterfaceOffsets::None ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(c) + offset);
  }
  // Visitors for VisitComponents. They return true to end the search. They are passed as function pointers, so that the search
  // itself is only compiled once.
  template <class T> static bool StoreFirst(Component* c, void* result) {
    T* found = Cast<T>(c);
    *static_cast<T**>(result) = found;
    return found != nullptr;
  }
  template <class T> static bool Collect(Component* c, void* result) {
    if (auto* t = Cast<T>(c)) static_cast<std::vector<Ref<T>>*>(result)->push_back(t);
    return false;
  }
  static constexpr int keptAcrossScenes = 0;

  explicit SceneObject(std::string name);
  ~SceneObject() override;

  // Its place in the tree
  SceneObject& Root();
  std::vector<Owned<SceneObject>>& Siblings() const;  // including itself
  Owned<SceneObject> Detach();                        // removes it from its siblings
  Owned<SceneObject> CopyTree(CopyContext& context);

  // Its components
  Component* AddComponent(ComponentClass& kind);
  void ReplaceTransform(Owned<Component> newTransform);
  bool VisitComponents(
      Scope scope, Inactive inactive, bool (*visit)(Component*, void*), void* result);  // until `visit` returns true
  // Calls a function for each component of the object and its descendants.
  template <class F> void ForEachComponent(F function);
  void CollectComponents(std::vector<Component*>& list) const;
  template <auto Callback> void InvokeOnComponents();

  void UpdateComponents();  // calls UpdateState of all components, after this object's state has changed
  void InvalidateRefs() override;

  SceneObject* parent = nullptr;
  engine::Transform* transform = nullptr;  // the first of the components
  std::vector<Owned<SceneObject>> children;
  std::vector<Owned<Component>> components;
  // `inScene` and `scene` are only used in topmost objects, and apply to all their descendants.
  bool inScene = false;
  int scene = keptAcrossScenes;  // number of the load of a scene to which the object belongs, or keptAcrossScenes

  bool switchedOn = true;
  bool isBeingDestroyed = false;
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

  virtual void Declare(Declaration& d);  // see Declaration.h; every override calls its base
  // Called when a Callback begins or ceases to need this component's memory. `object` must stay readable as long, so its memory is
  // kept, too.
  void ChangeRetainCount(int change) override {
    Object::ChangeRetainCount(change);
    object->ChangeRetainCount(change);
  }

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
  friend class SceneObject;
  friend struct UpdateLists;
  void UpdateState();  // calls the callbacks that follow from a change of its own state or that of its object
  void RunLastCallbacks();

  ComponentClass* kind = nullptr;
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

// Calls AtFocus, AtPause or AtQuit of every component on active objects, in hierarchy order.
template <auto Callback> void InvokeAll(auto... args) {
  for (auto& c : SceneObject::AllInScenes<Component>())
    if (c) Invoke<Callback>(c.Get(), args...);
}

// Finds out which callbacks a class overrides: unless it does, &T::EachFrame has the type of Component's own function. If a
// callback is private in T, that expression is invalid, and the callback counts as overridden, too.
template <class T> ComponentClass& ClassOf() {
#define OVERRIDES(callback) \
  !requires { requires std::same_as<decltype(&T::callback), void (Component::*)()>; }
  static ComponentClass componentClass{
      [] { return Owned<Component>(new T); }, OVERRIDES(EachStep), OVERRIDES(EachFrame), OVERRIDES(AfterFrame)};
#undef OVERRIDES
  return componentClass;
}

}  // namespace engine
