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

// What the layer knows of a class of components.
struct ComponentClass {
  Owned<Component> (*make)();
  bool hasStep, hasFrame, hasAfter;   // overrides of the callbacks that cost time every frame
  int frameOrder = 0, stepOrder = 0;  // lower runs first
  bool ordered = false;
  int number = 0;  // from 1 on, once there was one
};
template <class T> ComponentClass& ClassOf();

// Where a base or an interface lies within the components of each class: found out once, since objects are asked for their
// parts all the time, and a dynamic_cast compares names.
class Offsets {
 public:
  static constexpr int Unknown = INT_MIN, None = INT_MAX;
  int& In(const Component& c);

 private:
  std::vector<int> byClass;
};

enum class Reach { Here, Below, Above };  // this object; with all below it; with all above it

class SceneObject final : public Object {
 public:
  static Ref<SceneObject> Create(std::string name, Ref<SceneObject> parent = nullptr);
  static Owned<SceneObject> CreateTemplate(std::string name);  // stands in no scene: nothing in it is called
  static Ref<SceneObject> Place(Owned<SceneObject> tree, Ref<SceneObject> parent = nullptr);
  Ref<SceneObject> Copy(Ref<SceneObject> parent = nullptr);  // with all below it; named "...(Clone)"
  void Destroy();                                            // last callbacks, then every Ref reads none
  void DestroyAtFrameEnd();                                  // until then it goes on as it was

  template <class T> Ref<T> Add() { return static_cast<T*>(AddOf(ClassOf<T>())); }
  // By class, base class or interface; in hierarchy order, or nearest first. An object counts as inactive when it,
  // or one between it and this one, is switched off; what stands above this one doesn't matter.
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
  static Ref<SceneObject> Find(std::string_view path);        // the first active one of that name, or "a/b", in any scene
  static Ref<SceneObject> FindWithTag(std::string_view tag);  // the first active one
  Ref<SceneObject> Child(std::string_view path) const;        // "wheel" or "body/wheel"
  Ref<SceneObject> Nearest(std::string_view path) const;      // the same, below any object below
  Ref<SceneObject> Parent() const { return parent; }
  void SetParent(Ref<SceneObject> to, bool keepWorldPose = true);  // false: it keeps its place relative to the one above
  const std::vector<Owned<SceneObject>>& Children() const { return children; }
  const std::vector<Owned<Component>>& Components() const { return components; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // beyond the last: the last
  void SetAsFirstSibling() { SetSiblingIndex(0); }
  void SetAsLastSibling() { SetSiblingIndex(INT_MAX); }
  void TellResized();       // AtResized, to its own components
  void KeepAcrossScenes();  // it, or what it stands below, stays when its scene goes

  Ref<engine::Transform> Transform() const;  // never none; see Transform.h

  bool IsSwitchedOn() const { return switchedOn; }  // its own flag
  bool IsInScene() const;                           // not in a template
  bool IsActive() const;                            // in a scene, and switched on like all above it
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
  engine::Transform* transform = nullptr;  // one of the components, the first
  std::vector<Owned<SceneObject>> children;
  std::vector<Owned<Component>> components;
  int scene = 0;                                            // of a topmost object: which load it came with; 0 stays
  bool switchedOn = true, inScene = false, ending = false;  // inScene: only the topmost object's counts
};

// A part of a scene object, made with object->Add<T>(). Its constructor must leave it usable: others may call a
// component before any of its callbacks has run.
class Component : public Object {
 public:
  SceneObject* const object;  // known in constructors too
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on) {
    enabled = on;
    Refresh();
  }
  void Destroy();
  void DestroyAtFrameEnd();

  // Runs to the first wait before it returns. Ends with the component, and when its object becomes inactive.
  Ref<RunningRoutine> StartRoutine(Routine routine);
  void StopRoutines();

  virtual void Declare(Declaration& d);  // see Declaration.h; every override calls its base's
  void Keep(int by) override {
    Object::Keep(by);
    object->Keep(by);
  }

  virtual void AtLoaded() {}    // a template or a copy has set its fields; before AtCreation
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
  virtual void AtParentChanged() {}    // it, or an object above it, stands below another one now
  virtual void AtChildrenChanged() {}  // its object's own children: added, gone, or in another order
  virtual void AtResized() {}          // its rectangle, in the interface
  virtual void AtFocus(bool) {}
  virtual void AtPause(bool) {}  // the program goes to the background, or comes back
  virtual void AtDisable() {}
  virtual void AtDestruction() {}  // only after AtCreation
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
  bool enabled = true, created = false, running = false, started = false, listed = false, ending = false;
};

// Calls a callback behind the barrier: what it throws is logged and goes no further.
template <auto Callback> void Tell(Component* c, auto&&... args) {
  try {
    (c->*Callback)(args...);
  } catch (...) {
    ReportException(c);
  }
}

// AtFocus, AtPause, AtQuit: every component on an active object, in hierarchy order.
template <auto Callback> void TellAll(auto... args) {
  for (auto& c : SceneObject::AllInScenes<Component>())
    if (c) Tell<Callback>(c.Get(), args...);
}

template <class T> ComponentClass& ClassOf() {  // an override that can't be seen from here counts as one
#define OVERRIDES(callback) \
  !requires { requires std::same_as<decltype(&T::callback), void (Component::*)()>; }
  static ComponentClass it{
      [] { return Owned<Component>(new T); }, OVERRIDES(EachStep), OVERRIDES(EachFrame), OVERRIDES(AfterFrame)};
#undef OVERRIDES
  return it;
}

}  // namespace engine
