#pragma once
#include <climits>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/CastComponent.h"

namespace engine {

class Transform;
struct CopyContext;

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
  // "." is this object.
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
  static constexpr int keptAcrossScenes = 0;  // see `scene`

  explicit SceneObject(std::string name);
  ~SceneObject() override;
  void InvalidateRefs() override;
  Owned<SceneObject> CopyTree(CopyContext& context);

  // ---- search for components
  // Calls `visit` for the components in the scope until it returns true. Returns whether it did. The visitor is a function pointer,
  // so that the search itself is compiled only once.
  bool VisitComponents(Scope scope, Inactive inactive, bool (*visit)(Component*, void* result), void* result);
  template <class T> static bool StoreFirst(Component* c, void* result) {
    T* found = CastComponent<T>(c);
    *static_cast<T**>(result) = found;
    return found != nullptr;
  }
  template <class T> static bool Collect(Component* c, void* result) {
    if (T* found = CastComponent<T>(c)) static_cast<std::vector<Ref<T>>*>(result)->push_back(found);
    return false;
  }

  // ---- changes of its components
  Component* AddComponent(ComponentClass& componentClass);
  void InsertTransform(Owned<Component> newTransform);
  template <class F> void ForEachComponent(F function);  // including those of its descendants
  void CollectComponents(std::vector<Component*>& list) const;
  template <auto Callback> void InvokeOnComponents();  // only on this object's own components that are running
  void UpdateComponents();                             // calls the callbacks that follow from a change of this object's state

  // ---- its place in the tree
  static Ref<SceneObject> Attach(Owned<SceneObject> tree, Ref<SceneObject> parent, int scene);
  Owned<SceneObject> Detach();  // removes it from its siblings
  SceneObject& Root();
  std::vector<Owned<SceneObject>>& Siblings() const;  // including itself

  SceneObject* parent = nullptr;
  std::vector<Owned<SceneObject>> children;
  std::vector<Owned<Component>> components;
  engine::Transform* transform = nullptr;  // the first of the components

  // Only used in topmost objects, and valid for all their descendants
  bool inScene = false;          // false within a template
  int scene = keptAcrossScenes;  // number of the load of a scene to which the object belongs, or keptAcrossScenes

  bool switchedOn = true;
  bool isBeingDestroyed = false;
};

// Calls AtFocus, AtPause or AtQuit of every component on active objects, in hierarchy order.
template <auto Callback> void InvokeAll(auto... args) {
  for (auto& c : SceneObject::AllInScenes<Component>())
    if (c) Invoke<Callback>(c.Get(), args...);
}

}  // namespace engine
