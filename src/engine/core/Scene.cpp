#include "engine/core/Scene.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

// ---- components

// Returns the entry for the component's class, which is Unknown until SceneObject::Cast has set it.
int& SceneObject::InterfaceOffsets::For(const Component& c) {
  const size_t number = size_t(c.kind->number);
  if (number >= byClass.size()) byClass.resize(number + 1, Unknown);
  return byClass[number];
}

Component::Component() : object(world.newComponentOwner) {}
void Component::Declare(Declaration& d) { d.isComplete = true; }  // overrides have to call this: see Declaration::isComplete

// Calls the callbacks that follow from the flags of the component and its object. Callbacks may change these flags and call this
// again, so each state is set before its callback runs.
void Component::UpdateState() {
  if (!created && !isBeingDestroyed && object->IsActive()) {
    created = true;
    Invoke<&Component::AtCreation>(this);
  }
  const bool shouldRun = enabled && created && !isBeingDestroyed && object->IsActive();
  if (running == shouldRun) return;
  running = shouldRun;
  if (!shouldRun) {
    world.lists.hasStoppedComponents = true;
    return Invoke<&Component::AtDisable>(this);
  }
  if (started) world.lists.Add(this);
  else world.lists.unstarted.push_back(this);
  Invoke<&Component::AtEnable>(this);
}

void Component::RunLastCallbacks() {
  if (isBeingDestroyed) return;
  isBeingDestroyed = true;
  UpdateState();
  if (created) Invoke<&Component::AtDestruction>(this);
}

void Component::Destroy() {
  RunLastCallbacks();
  std::erase_if(object->components, [this](auto& c) { return c.get() == this; });
  UnwindRoutines();
}

template <class T> static void DestroyLater(Ref<T> target) {
  world.frameEndCalls.push_back([target] {
    if (target) target->Destroy();
  });
}
void Component::DestroyAtFrameEnd() { DestroyLater(Ref(this)); }

// ---- scene objects

SceneObject::SceneObject(std::string name) : name(std::move(name)) { AddComponent(ClassOf<engine::Transform>()); }
SceneObject::~SceneObject() {
  for (auto& child : children) child->parent = nullptr;  // a callback may keep a child's memory
}

Owned<SceneObject> SceneObject::CreateTemplate(std::string name) { return Owned<SceneObject>(new SceneObject(std::move(name))); }
Ref<SceneObject> SceneObject::Create(std::string name, Ref<SceneObject> parent) {
  return AddToScene(CreateTemplate(std::move(name)), parent);
}

Ref<SceneObject> SceneObject::AddToScene(Owned<SceneObject> tree, Ref<SceneObject> parent) {
  Ref<SceneObject> object = tree.get();
  object->parent = parent.Get();
  object->inScene = !parent;
  object->scene = world.currentScene;
  object->Siblings().push_back(std::move(tree));
  object->transform->AtNewParent();
  object->UpdateComponents();
  if (parent) parent->InvokeOnComponents<&Component::AtChildrenChanged>();
  return object;
}

// Calls a function for the components on world.visitStack from `begin` on, and removes them from it. Components that were destroyed
// meanwhile are skipped; their memory lasts until the frame ends.
// The stack is needed since callbacks may create and destroy components: loops visit a copy of the list. All loops put their copies
// on this stack, and nested loops append to it.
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

// Calls a callback of the running components of this object only.
template <auto Callback> void SceneObject::InvokeOnComponents() {
  const size_t begin = world.visitStack.size();
  for (auto& c : components) world.visitStack.push_back(c.get());
  VisitStackFrom(begin, [](Component* c) {
    if (c->running) Invoke<Callback>(c);
  });
}

void SceneObject::NotifyResized() { InvokeOnComponents<&Component::AtResized>(); }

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
  auto position = siblings.begin() + from;
  if (from < to) std::rotate(position, position + 1, siblings.begin() + to + 1);
  else std::rotate(siblings.begin() + to, position, position + 1);
  if (parent) parent->InvokeOnComponents<&Component::AtChildrenChanged>();
}

SceneObject& SceneObject::Root() { return parent ? parent->Root() : *this; }
bool SceneObject::IsInScene() const { return const_cast<SceneObject*>(this)->Root().inScene; }
void SceneObject::KeepAcrossScenes() { Root().scene = keptAcrossScenes; }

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
  const int oldScene = Root().scene;
  AddToScene(Detach(), to);       // also calls AtEnable or AtDisable if the object is active only in one of the two places
  if (!parent) scene = oldScene;  // restores the object's own scene, since AddToScene has set the current one

  if (from) from->InvokeOnComponents<&Component::AtChildrenChanged>();
  ForEachComponent([](Component* c) {
    if (c->running) Invoke<&Component::AtParentChanged>(c);
  });
}

bool SceneObject::IsActive() const { return switchedOn && !isBeingDestroyed && (parent ? parent->IsActive() : inScene); }

void SceneObject::UpdateComponents() {
  ForEachComponent([](Component* c) { c->UpdateState(); });
  if (!IsActive()) UnwindRoutines();
}

void SceneObject::SetActive(bool on) {
  if (switchedOn == on) return;
  switchedOn = on;
  UpdateComponents();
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

void SceneObject::DestroyAtFrameEnd() { DestroyLater(Ref(this)); }

void SceneObject::InvalidateRefs() {
  Object::InvalidateRefs();
  for (auto& c : components) c->InvalidateRefs();
  for (auto& child : children) child->InvalidateRefs();
}

// Called for the first instance of a class. Gives the class its number, and the update order that was set with SetOrder.
static void AssignNumberAndOrder(ComponentClass& kind, Component* firstInstance) {
  static int classCount = 0;
  kind.number = ++classCount;
  for (auto& order : world.updateOrders)
    if (order.matches(firstInstance)) {
      kind.frameOrder = order.frame;
      kind.stepOrder = order.step;
    }
}

Component* SceneObject::AddComponent(ComponentClass& kind) {
  SceneObject* outer = std::exchange(world.newComponentOwner, this);  // a constructor may create further components
  Owned<Component> owned = kind.create();
  world.newComponentOwner = outer;
  Component* c = owned.get();
  c->kind = &kind;
  if (kind.number == 0) AssignNumberAndOrder(kind, c);
  if (dynamic_cast<engine::Transform*>(c)) ReplaceTransform(std::move(owned));
  else components.push_back(std::move(owned));
  c->UpdateState();
  return c;
}

// The Transform is always the first component. A subclass that is added later takes the place of the default one.
void SceneObject::ReplaceTransform(Owned<Component> owned) {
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

void SetOrder(bool (*matches)(Component*), int frame, int step) { world.updateOrders.push_back({matches, frame, step}); }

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

Ref<SceneObject> SceneObject::Child(std::string_view path) const {
  const size_t slash = path.find('/');
  const auto found =
      std::ranges::find(children, path.substr(0, slash), [](auto& child) -> std::string_view { return child->name; });
  if (found == children.end()) return nullptr;
  return slash == path.npos ? found->get() : (*found)->Child(path.substr(slash + 1));
}

Ref<SceneObject> SceneObject::FindDescendant(std::string_view path) const {
  if (path == ".") return const_cast<SceneObject*>(this);  // templates refer to an object itself as "."
  std::vector<const SceneObject*> level{this};
  for (size_t i = 0; i < level.size(); ++i) {  // breadth-first
    if (Ref<SceneObject> child = level[i]->Child(path)) return child;
    for (auto& child : level[i]->children) level.push_back(child.get());
  }
  return nullptr;
}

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

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

}  // namespace engine
