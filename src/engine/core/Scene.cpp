#include "engine/core/Scene.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

// ---- callbacks

// Calls a function for the components on world.visitStack from `begin` on, and removes them from it. Components that were destroyed
// meanwhile are skipped; their memory lasts until the frame ends.
// Callbacks may create and destroy components, so each loop visits a copy of its list. All copies are on this one stack, which
// saves
// allocations: nested loops append theirs.
template <class F> static void VisitStackFrom(size_t begin, F function) {
  for (size_t i = begin, end = world.visitStack.size(); i < end; ++i)
    if (Component* c = world.visitStack[i]; c->Id().IsAlive()) function(c);
  world.visitStack.resize(begin);
}

template <class F> void SceneObject::ForEachComponent(F function) {
  const size_t begin = world.visitStack.size();
  CollectComponents(world.visitStack);
  VisitStackFrom(begin, function);
}

void SceneObject::CollectComponents(std::vector<Component*>& list) const {
  for (auto& c : components) list.push_back(c.get());
  for (auto& child : children) child->CollectComponents(list);
}

template <auto Callback> void SceneObject::InvokeOnComponents() {
  const size_t begin = world.visitStack.size();
  for (auto& c : components) world.visitStack.push_back(c.get());
  VisitStackFrom(begin, [](Component* c) {
    if (c->running) Invoke<Callback>(c);
  });
}

void SceneObject::NotifyResized() { InvokeOnComponents<&Component::AtResized>(); }

void SceneObject::UpdateComponents() {
  ForEachComponent([](Component* c) { c->UpdateState(); });
  if (!IsActive()) UnwindRoutines();
}

// ---- creation and destruction

SceneObject::SceneObject(std::string name) : name(std::move(name)) { AddComponent(ClassOf<engine::Transform>()); }
SceneObject::~SceneObject() {
  for (auto& child : children) child->parent = nullptr;  // a callback may keep a child's memory
}

Owned<SceneObject> SceneObject::CreateTemplate(std::string name) { return Owned<SceneObject>(new SceneObject(std::move(name))); }
Ref<SceneObject> SceneObject::Create(std::string name, Ref<SceneObject> parent) {
  return AddToScene(CreateTemplate(std::move(name)), parent);
}
Ref<SceneObject> SceneObject::AddToScene(Owned<SceneObject> tree, Ref<SceneObject> parent) {
  return Attach(std::move(tree), parent, world.currentScene);
}

void SceneObject::Destroy() {
  if (isBeingDestroyed) return;
  isBeingDestroyed = true;  // IsActive() is false from here on
  UpdateComponents();
  ForEachComponent([](Component* c) { c->RunLastCallbacks(); });
  InvalidateRefs();
  const Owned<SceneObject> self = Detach();  // its memory is freed later
  UnwindRoutines();
  if (parent && !parent->isBeingDestroyed) parent->InvokeOnComponents<&Component::AtChildrenChanged>();
  parent = nullptr;  // the parent's memory may be freed first
}

void SceneObject::InvalidateRefs() {
  Object::InvalidateRefs();
  for (auto& c : components) c->InvalidateRefs();
  for (auto& child : children) child->InvalidateRefs();
}

// ---- components

// Gives a class its number, and the update order that was set with SetOrder.
static void AssignNumberAndOrder(ComponentClass& componentClass, Component* firstInstance) {
  static int classCount = 0;
  componentClass.number = ++classCount;
  for (auto& order : world.updateOrders)
    if (order.matches(firstInstance)) {
      componentClass.frameOrder = order.frame;
      componentClass.stepOrder = order.step;
    }
}

Component* SceneObject::AddComponent(ComponentClass& componentClass) {
  SceneObject* outer = std::exchange(world.newComponentOwner, this);  // a constructor may create further components
  Owned<Component> owned = componentClass.create();
  world.newComponentOwner = outer;

  Component* c = owned.get();
  c->componentClass = &componentClass;
  const bool isFirstInstance = componentClass.number == 0;
  if (isFirstInstance) AssignNumberAndOrder(componentClass, c);

  if (dynamic_cast<engine::Transform*>(c)) InsertTransform(std::move(owned));
  else components.push_back(std::move(owned));
  c->UpdateState();
  return c;
}

// The Transform is always the first component. A subclass that is added later takes the place of the default one.
void SceneObject::InsertTransform(Owned<Component> owned) {
  auto* newTransform = static_cast<engine::Transform*>(owned.get());
  const bool isReplacement = transform;
  if (isReplacement) {
    newTransform->TakeOver(*transform);
    components.erase(components.begin());
  }
  transform = newTransform;
  components.insert(components.begin(), std::move(owned));
  if (isReplacement) newTransform->AtNewParent();
}

bool SceneObject::VisitComponents(Scope scope, Inactive inactive, bool (*visit)(Component*, void*), void* result) {
  for (auto& c : components)
    if (visit(c.get(), result)) return true;

  const auto isIncluded = [&](const SceneObject& object) { return inactive == Inactive::Include || object.switchedOn; };
  if (scope == Scope::Ancestors) return parent && isIncluded(*parent) && parent->VisitComponents(scope, inactive, visit, result);
  if (scope == Scope::Descendants)
    for (auto& child : children)
      if (isIncluded(*child) && child->VisitComponents(scope, inactive, visit, result)) return true;
  return false;
}

// ---- finding objects

const std::vector<Owned<SceneObject>>& SceneObject::Roots() { return world.roots; }

template <class F> static SceneObject* FirstActive(const std::vector<Owned<SceneObject>>& objects, const F& matches) {
  for (auto& object : objects) {
    if (!object->IsSwitchedOn()) continue;
    if (matches(*object)) return object.get();
    if (SceneObject* found = FirstActive(object->Children(), matches)) return found;
  }
  return nullptr;
}

Ref<SceneObject> SceneObject::Find(std::string_view path) {
  const size_t slash = path.find('/');
  if (slash == path.npos) return FirstActive(world.roots, [&](SceneObject& o) { return o.name == path; });

  const std::string_view first = path.substr(0, slash);
  const std::string_view rest = path.substr(slash + 1);
  SceneObject* start = FirstActive(world.roots, [&](SceneObject& o) { return o.name == first && o.Child(rest); });
  return start ? start->Child(rest) : nullptr;
}

Ref<SceneObject> SceneObject::FindWithTag(std::string_view tag) {
  return FirstActive(world.roots, [&](SceneObject& o) { return o.tag == tag; });
}

Ref<SceneObject> SceneObject::Child(std::string_view path) const {
  const size_t slash = path.find('/');
  const std::string_view childName = path.substr(0, slash);
  for (auto& child : children)
    if (child->name == childName) return slash == path.npos ? child.get() : child->Child(path.substr(slash + 1));
  return nullptr;
}

Ref<SceneObject> SceneObject::FindDescendant(std::string_view path) const {
  if (path == ".") return const_cast<SceneObject*>(this);
  std::vector<const SceneObject*> queue{this};  // breadth-first search
  for (size_t i = 0; i < queue.size(); ++i) {
    if (Ref<SceneObject> found = queue[i]->Child(path)) return found;
    for (auto& child : queue[i]->children) queue.push_back(child.get());
  }
  return nullptr;
}

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

// ---- the tree

// Puts a template, or an object that was detached, into the scene or below a parent.
Ref<SceneObject> SceneObject::Attach(Owned<SceneObject> tree, Ref<SceneObject> parent, int scene) {
  Ref<SceneObject> object = tree.get();
  object->parent = parent.Get();
  object->inScene = !parent;
  object->scene = scene;
  object->Siblings().push_back(std::move(tree));
  object->transform->AtNewParent();
  object->UpdateComponents();
  if (parent) parent->InvokeOnComponents<&Component::AtChildrenChanged>();
  return object;
}

Owned<SceneObject> SceneObject::Detach() {
  auto& siblings = Siblings();
  auto position = std::ranges::find(siblings, this, &Owned<SceneObject>::get);
  if (position == siblings.end()) return nullptr;  // a template has no siblings
  Owned<SceneObject> self = std::move(*position);
  siblings.erase(position);
  return self;
}

void SceneObject::SetParent(Ref<SceneObject> to, KeptPose keptPose) {
  for (SceneObject* ancestor = to.Get(); ancestor; ancestor = ancestor->parent) {
    if (ancestor == this) throw std::invalid_argument("an object can't be its own descendant");
    // If the new parent is being destroyed, this object is destroyed now. Otherwise it would miss its last callbacks.
    if (ancestor->isBeingDestroyed) return Destroy();
  }
  if (to.Get() == parent) return;
  const bool isTemplate = !parent && !inScene;
  if (isTemplate) throw std::logic_error("a template can't be placed in a scene; place a copy of it");

  if (keptPose == KeptPose::World) transform->PreserveWorldPose(to ? to->transform : nullptr);
  Ref<SceneObject> from = parent;
  const int ownScene = Root().scene;
  Attach(Detach(), to, ownScene);  // also calls AtEnable or AtDisable if the object is active only in one of the two places

  if (from) from->InvokeOnComponents<&Component::AtChildrenChanged>();
  ForEachComponent([](Component* c) {
    if (c->running) Invoke<&Component::AtParentChanged>(c);
  });
}

SceneObject& SceneObject::Root() { return parent ? parent->Root() : *this; }
void SceneObject::KeepAcrossScenes() { Root().scene = keptAcrossScenes; }

std::vector<Owned<SceneObject>>& SceneObject::Siblings() const { return parent ? parent->children : world.roots; }

int SceneObject::SiblingIndex() const {
  auto& siblings = Siblings();
  return int(std::ranges::find(siblings, this, &Owned<SceneObject>::get) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  auto& siblings = Siblings();
  const int from = SiblingIndex();
  const int to = Clamp(index, 0, int(siblings.size()) - 1);
  const bool isTemplate = from == int(siblings.size());  // templates aren't in any list of siblings
  if (from == to || isTemplate) return;

  // Moves the object to its new index, and shifts the siblings in between by one.
  const auto begin = siblings.begin();
  if (from < to) std::rotate(begin + from, begin + from + 1, begin + to + 1);
  else std::rotate(begin + to, begin + from, begin + from + 1);
  if (parent) parent->InvokeOnComponents<&Component::AtChildrenChanged>();
}

// ---- activity

bool SceneObject::IsInScene() const { return const_cast<SceneObject*>(this)->Root().inScene; }
bool SceneObject::IsActive() const { return switchedOn && !isBeingDestroyed && (parent ? parent->IsActive() : inScene); }

void SceneObject::SetActive(bool on) {
  if (switchedOn == on) return;
  switchedOn = on;
  UpdateComponents();
}

}  // namespace engine
