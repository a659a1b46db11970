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
struct Copying;

// Properties of a component class.
struct ComponentClass {
  Owned<Component> (*make)();
  bool hasStep, hasFrame, hasAfter;   // true if the class overrides EachStep, EachFrame, AfterFrame
  int frameOrder = 0, stepOrder = 0;  // lower runs first
  bool ordered = false;
  int number = 0;  // from 1 on, assigned with the first instance
};
template <class T> ComponentClass& ClassOf();

// Offsets of a base class or interface within the components of each class. Cached, since components are looked up all the time and
// a dynamic_cast compares names.
class Offsets {
 public:
  static constexpr int Unknown = INT_MIN, None = INT_MAX;
  int& In(const Component& c);

 private:
  std::vector<int> byClass;
};

enum class Reach { Here, Below, Above };  // this object; including its descendants; including its ancestors

class SceneObject final : public Object {
 public:
  static Ref<SceneObject> Create(std::string name, Ref<SceneObject> parent = nullptr);
  static Owned<SceneObject> CreateTemplate(std::string name);  // not in a scene: its components receive no callbacks
  static Ref<SceneObject> Place(Owned<SceneObject> tree, Ref<SceneObject> parent = nullptr);
  Ref<SceneObject> Copy(Ref<SceneObject> parent = nullptr);  // with all descendants; named "...(Clone)"
  void Destroy();                                            // runs the last callbacks, then every Ref is null
  void DestroyAtFrameEnd();                                  // stays active until then

  template <class T> Ref<T> Add() { return static_cast<T*>(AddOf(ClassOf<T>())); }
  // Finds components by class, base class or interface; in hierarchy order, or nearest first. An object counts as inactive if it,
  // or an object between it and this one, is switched off; the ancestors of this object don't matter.
  template <class T> Ref<T> Get(Reach reach = Reach::Here, bool inactiveToo = false) {
    T* found = nullptr;
    Walk(
        reach, inactiveToo, [](Component* c, void* to) { return (*static_cast<T**>(to) = Cast<T>(c)) != nullptr; }, &found);
    return found;
  }
  template <class T> std::vector<Ref<T>> All(Reach reach = Reach::Here, bool inactiveToo = false) {
    std::vector<Ref<T>> found;
    Walk(reach, inactiveToo, &Collect<T>, &found);
    return found;
  }
  template <class T> static std::vector<Ref<T>> AllInScenes(bool inactiveToo = false) {
    std::vector<Ref<T>> found;
    for (auto& root : Roots())
      if (inactiveToo || root->switchedOn) root->Walk(Reach::Below, inactiveToo, &Collect<T>, &found);
    return found;
  }
  template <class T> static Ref<T> FindInScenes() {  // the first on an active object
    for (auto& root : Roots())
      if (Ref<T> found = root->switchedOn ? root->Get<T>(Reach::Below) : nullptr) return found;
    return nullptr;
  }
  static const std::vector<Owned<SceneObject>>& Roots();
  static Ref<SceneObject> Find(std::string_view path);        // first active object with that name or path ("a/b"), in any scene
  static Ref<SceneObject> FindWithTag(std::string_view tag);  // first active object with that tag
  Ref<SceneObject> Child(std::string_view path) const;        // "wheel" or "body/wheel"
  Ref<SceneObject> Nearest(std::string_view path) const;  // the same path, relative to this object or any descendant; breadth-first
  Ref<SceneObject> Parent() const { return parent; }
  void SetParent(Ref<SceneObject> to, bool keepWorldPose = true);  // false keeps its local position, rotation and scale
  const std::vector<Owned<SceneObject>>& Children() const { return children; }
  const std::vector<Owned<Component>>& Components() const { return components; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped to the last
  void SetAsFirstSibling() { SetSiblingIndex(0); }
  void SetAsLastSibling() { SetSiblingIndex(INT_MAX); }
  void TellResized();       // calls AtResized of its own components
  void KeepAcrossScenes();  // it and its topmost ancestor survive when their scene is unloaded

  Ref<engine::Transform> Transform() const;  // never null; see Transform.h

  bool IsSwitchedOn() const { return switchedOn; }  // its own flag, whatever its ancestors' are
  bool IsInScene() const;                           // false within a template
  bool IsActive() const;                            // in a scene, and switched on like all its ancestors
  void SetActive(bool on);
  std::string Path() const;

  std::string name, tag;
  int layer = 0;

 private:
  friend class Component;
  friend class Scenes;
  friend class engine::Transform;
  template <class T> static T* Cast(Component* c) {
    static Offsets& offsets = *new Offsets;
    int& offset = offsets.In(*c);
    if (offset == Offsets::Unknown) {
      T* part = dynamic_cast<T*>(c);
      offset = part ? int(reinterpret_cast<char*>(part) - reinterpret_cast<char*>(c)) : Offsets::None;
    }
    return offset == Offsets::None ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(c) + offset);
  }
  template <class T> static bool Collect(Component* c, void* to) {
    if (auto* t = Cast<T>(c)) static_cast<std::vector<Ref<T>>*>(to)->push_back(t);
    return false;
  }
  explicit SceneObject(std::string name);
  ~SceneObject() override;
  Component* AddOf(ComponentClass& kind);
  bool Walk(Reach reach, bool inactiveToo, bool (*visit)(Component*, void*), void* to);
  template <class F> void EachBelow(F call);
  void Collect(std::vector<Component*>& list) const;
  void Refresh();
  void Forget() override;
  Owned<SceneObject> Detach();
  template <auto Callback> void TellParts();
  std::vector<Owned<SceneObject>>& Siblings() const;
  SceneObject& Top();
  Owned<SceneObject> CopyTree(Copying& copying);

  SceneObject* parent = nullptr;
  engine::Transform* transform = nullptr;  // the first of the components
  std::vector<Owned<SceneObject>> children;
  std::vector<Owned<Component>> components;
  int scene = 0;  // of a topmost object: number of the load that created it; 0 survives all loads
  bool switchedOn = true, inScene = false, isEnding = false;  // inScene: only valid for topmost objects
};

// A part of a scene object, created with object->Add<T>(). Its constructor must leave it usable: other components may call it
// before any of its callbacks has run.
class Component : public Object {
 public:
  SceneObject* const object;  // already set in constructors
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on) {
    enabled = on;
    Refresh();
  }
  void Destroy();
  void DestroyAtFrameEnd();

  // Runs the routine to its first wait before returning. It ends with the component, or when the object becomes inactive.
  Ref<RunningRoutine> StartRoutine(Routine routine);
  void StopRoutines();

  virtual void Declare(Declaration& d);  // see Declaration.h; every override calls its base
  void Keep(int by) override {
    Object::Keep(by);
    object->Keep(by);
  }

  virtual void AtLoaded() {}    // after a template or a copy has set the fields; before AtCreation
  virtual void AtCreation() {}  // once, when its object is first active
  virtual void AtEnable() {}
  virtual void AtFirstFrame() {}
  virtual void EachStep() {}
  virtual void EachFrame() {}
  virtual void AfterFrame() {}
  virtual void AtContactBegin(const Contact&) {}
  virtual void AtContactStay(const Contact&) {}
  virtual void AtContactEnd(const Contact&) {}
  virtual void AtTriggerEnter(Ref<Collider>) {}
  virtual void AtTriggerExit(Ref<Collider>) {}
  virtual void AtParentChanged() {}    // this object or an ancestor has another parent
  virtual void AtChildrenChanged() {}  // direct children were added, removed or reordered
  virtual void AtResized() {}          // the size of its RectTransform has changed
  virtual void AtFocus(bool) {}
  virtual void AtPause(bool) {}  // true: the program goes to the background; false: it returns
  virtual void AtDisable() {}
  virtual void AtDestruction() {}  // only if AtCreation was called
  virtual void AtQuit() {}

 protected:
  Component();

 private:
  friend class SceneObject;
  friend class Offsets;
  friend struct Lists;
  void Refresh();
  void End();

  ComponentClass* kind = nullptr;
  bool enabled = true, created = false, running = false, started = false, listed = false, isEnding = false;
};

// Calls a callback; exceptions are logged and go no further.
template <auto Callback> void Tell(Component* c, auto&&... args) {
  try {
    (c->*Callback)(args...);
  } catch (...) {
    ReportException(c);
  }
}

// Calls AtFocus, AtPause or AtQuit of every component on active objects, in hierarchy order.
template <auto Callback> void TellAll(auto... args) {
  for (auto& c : SceneObject::AllInScenes<Component>())
    if (c) Tell<Callback>(c.Get(), args...);
}

template <class T> ComponentClass& ClassOf() {  // a callback that is inaccessible from here counts as overridden
#define OVERRIDES(callback) \
  !requires { requires std::same_as<decltype(&T::callback), void (Component::*)()>; }
  static ComponentClass it{
      [] { return Owned<Component>(new T); }, OVERRIDES(EachStep), OVERRIDES(EachFrame), OVERRIDES(AfterFrame)};
#undef OVERRIDES
  return it;
}

}  // namespace engine
