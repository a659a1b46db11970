#include "engine/core/Scene.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

SceneObject::~SceneObject() {
  for (auto& child : children) child->parent = nullptr;  // a callback may keep a child's memory
}

int& Offsets::In(const Component& c) {
  const size_t number = size_t(c.kind->number);
  if (number >= byClass.size()) byClass.resize(number + 1, Unknown);
  return byClass[number];
}

Component::Component() : object(world.building) {}
void Component::Declare(Declaration& d) { d.whole = true; }

// Calls the callbacks that follow from the flags of the component and its object. Callbacks may change these flags and call this
// again, so each state is set before its callback runs.
void Component::Refresh() {
  if (object->IsActive() && !isEnding && !std::exchange(created, true)) Tell<&Component::AtCreation>(this);
  bool now = enabled && created && !isEnding && object->IsActive();
  if (std::exchange(running, now) == now) return;
  if (!now) {
    world.lists.hasStopped = true;
    return Tell<&Component::AtDisable>(this);
  }
  if (started) world.lists.Add(this);
  else world.lists.unstarted.push_back(this);
  Tell<&Component::AtEnable>(this);
}

void Component::End() {
  if (std::exchange(isEnding, true)) return;
  Refresh();
  if (created) Tell<&Component::AtDestruction>(this);
}

void Component::Destroy() {
  End();
  std::erase_if(object->components, [this](auto& c) { return c.get() == this; });
  UnwindRoutines();
}

void Component::DestroyAtFrameEnd() {
  world.last.push_back([me = Ref(this)] {
    if (me) me->Destroy();
  });
}

// ---- scene objects

SceneObject::SceneObject(std::string name) : name(std::move(name)) { AddOf(ClassOf<engine::Transform>()); }

Owned<SceneObject> SceneObject::CreateTemplate(std::string name) { return Owned<SceneObject>(new SceneObject(std::move(name))); }
Ref<SceneObject> SceneObject::Create(std::string name, Ref<SceneObject> parent) {
  return Place(CreateTemplate(std::move(name)), parent);
}

Ref<SceneObject> SceneObject::Place(Owned<SceneObject> tree, Ref<SceneObject> parent) {
  if (!tree) throw std::logic_error("a template belongs to its owner");
  Ref<SceneObject> placed = tree.get();
  placed->parent = parent.Get();
  placed->inScene = !parent;
  placed->scene = world.scene;
  placed->Siblings().push_back(std::move(tree));
  placed->transform->Placed();
  placed->Refresh();
  if (parent) parent->TellParts<&Component::AtChildrenChanged>();
  return placed;
}

// Calls a callback of the running components of this object only.
template <auto Callback> void SceneObject::TellParts() {
  for (size_t i = 0; i < components.size(); ++i)
    if (components[i]->running) Tell<Callback>(components[i].get());
}

void SceneObject::TellResized() { TellParts<&Component::AtResized>(); }

std::vector<Owned<SceneObject>>& SceneObject::Siblings() const { return parent ? parent->children : world.roots; }

int SceneObject::SiblingIndex() const {
  auto& siblings = Siblings();
  return int(std::ranges::find(siblings, this, &Owned<SceneObject>::get) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  auto& siblings = Siblings();
  const int from = SiblingIndex(), to = Clamp(index, 0, int(siblings.size()) - 1);
  if (from == to || from == int(siblings.size())) return;
  auto at = siblings.begin() + from;
  if (from < to) std::rotate(at, at + 1, siblings.begin() + to + 1);
  else std::rotate(siblings.begin() + to, at, at + 1);
  if (parent) parent->TellParts<&Component::AtChildrenChanged>();
}

SceneObject& SceneObject::Top() { return parent ? parent->Top() : *this; }
bool SceneObject::IsInScene() const { return const_cast<SceneObject*>(this)->Top().inScene; }
void SceneObject::KeepAcrossScenes() { Top().scene = 0; }

Owned<SceneObject> SceneObject::Detach() {
  auto& siblings = Siblings();
  auto at = std::ranges::find(siblings, this, &Owned<SceneObject>::get);
  if (at == siblings.end()) return nullptr;  // a template
  Owned<SceneObject> me = std::move(*at);
  siblings.erase(at);
  return me;
}

void SceneObject::SetParent(Ref<SceneObject> to, bool keepWorldPose) {
  for (SceneObject* ancestor = to.Get(); ancestor; ancestor = ancestor->parent) {
    if (ancestor == this) throw std::invalid_argument("an object can't stand below itself");
    if (ancestor->isEnding) return Destroy();  // it would be destroyed with its new parent, but without its last callbacks
  }
  if (to.Get() == parent) return;
  if (keepWorldPose) transform->MoveBelow(to ? to->transform : nullptr);
  Ref<SceneObject> from = parent;
  const int cameWith = Top().scene;
  Place(Detach(), to);
  if (!parent) scene = cameWith;
  if (from) from->TellParts<&Component::AtChildrenChanged>();
  EachBelow([](Component* c) {
    if (c->running) Tell<&Component::AtParentChanged>(c);
  });
}

bool SceneObject::IsActive() const { return switchedOn && !isEnding && (parent ? parent->IsActive() : inScene); }

// Callbacks may change the tree, so the loop visits the components that existed when it began; their memory lasts until the frame
// ends. All loops share one list as a stack: nested loops append to it.
template <class F> void SceneObject::EachBelow(F call) {
  size_t begin = world.walk.size();
  Collect(world.walk);
  for (size_t i = begin, end = world.walk.size(); i < end; ++i)
    if (Component* c = world.walk[i]; c->Id().IsAlive()) call(c);
  world.walk.resize(begin);
}

void SceneObject::Collect(std::vector<Component*>& list) const {
  for (auto& c : components) list.push_back(c.get());
  for (auto& child : children) child->Collect(list);
}

void SceneObject::Refresh() {
  EachBelow([](Component* c) { c->Refresh(); });
  if (!IsActive()) UnwindRoutines();
}

void SceneObject::SetActive(bool on) {
  if (std::exchange(switchedOn, on) != on) Refresh();
}

void SceneObject::Destroy() {
  if (std::exchange(isEnding, true)) return;  // IsActive() is false from here on
  Refresh();
  EachBelow([](Component* c) { c->End(); });
  Forget();
  Detach();  // releases the returned ownership
  UnwindRoutines();
  if (parent && !parent->isEnding) parent->TellParts<&Component::AtChildrenChanged>();
  parent = nullptr;  // the parent's memory may be freed first
}

void SceneObject::DestroyAtFrameEnd() {
  world.last.push_back([me = Ref(this)] {
    if (me) me->Destroy();
  });
}

void SceneObject::Forget() {
  Object::Forget();
  for (auto& c : components) c->Forget();
  for (auto& child : children) child->Forget();
}

Component* SceneObject::AddOf(ComponentClass& kind) {
  SceneObject* outer = std::exchange(world.building, this);
  Owned<Component> made = kind.make();
  world.building = outer;
  Component* c = made.get();
  c->kind = &kind;
  if (!std::exchange(kind.ordered, true)) {
    static int classes = 0;
    kind.number = ++classes;
    for (auto& order : world.orders)
      if (order.fits(c)) {
        kind.frameOrder = order.frame;
        kind.stepOrder = order.step;
      }
  }
  if (auto* place = dynamic_cast<engine::Transform*>(c)) {  // a subclass replaces the default Transform
    const bool instead = transform;
    if (instead) {
      place->Take(*transform);
      components.erase(components.begin());
    }
    transform = place;
    components.insert(components.begin(), std::move(made));
    if (instead) place->Placed();
  } else components.push_back(std::move(made));
  c->Refresh();
  return c;
}

void SetOrder(bool (*fits)(Component*), int frame, int step) { world.orders.push_back({fits, frame, step}); }

bool SceneObject::Walk(Reach reach, bool inactiveToo, bool (*visit)(Component*, void*), void* to) {
  for (auto& c : components)
    if (visit(c.get(), to)) return true;
  if (reach == Reach::Above) return parent && (inactiveToo || parent->switchedOn) && parent->Walk(reach, inactiveToo, visit, to);
  if (reach == Reach::Below)
    for (auto& child : children)
      if ((inactiveToo || child->switchedOn) && child->Walk(reach, inactiveToo, visit, to)) return true;
  return false;
}

Ref<SceneObject> SceneObject::Child(std::string_view path) const {
  std::string_view first = path.substr(0, path.find('/'));
  for (auto& child : children)
    if (child->name == first) return first.size() == path.size() ? child.get() : child->Child(path.substr(first.size() + 1));
  return nullptr;
}

Ref<SceneObject> SceneObject::Nearest(std::string_view path) const {
  if (path == ".") return const_cast<SceneObject*>(this);  // templates refer to an object itself as "."
  std::vector<const SceneObject*> level{this};
  for (size_t i = 0; i < level.size(); ++i) {  // breadth-first
    if (Ref<SceneObject> child = level[i]->Child(path)) return child;
    for (auto& child : level[i]->children) level.push_back(child.get());
  }
  return nullptr;
}

const std::vector<Owned<SceneObject>>& SceneObject::Roots() { return world.roots; }

template <class F> static SceneObject* FirstActive(const std::vector<Owned<SceneObject>>& among, const F& fits) {
  for (auto& object : among) {
    if (!object->IsSwitchedOn()) continue;
    if (fits(*object)) return object.get();
    if (SceneObject* below = FirstActive(object->Children(), fits)) return below;
  }
  return nullptr;
}
Ref<SceneObject> SceneObject::Find(std::string_view path) {
  const size_t slash = path.find('/');
  const std::string_view first = path.substr(0, slash);
  SceneObject* top = FirstActive(
      world.roots, [&](SceneObject& o) { return o.name == first && (slash == path.npos || o.Child(path.substr(slash + 1))); });
  return top && slash != path.npos ? top->Child(path.substr(slash + 1)) : top;
}
Ref<SceneObject> SceneObject::FindWithTag(std::string_view tag) {
  return FirstActive(world.roots, [&](SceneObject& o) { return o.tag == tag; });
}

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

}  // namespace engine
