#include "engine/core/Core.h"
#include <algorithm>
#include <cstdio>
#include <map>
#include <stdexcept>
#include <cxxabi.h>
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"

namespace engine {

// ---- references

uint32_t Identity::taken[1 << 20];
static uint32_t freeSlots[1 << 20], freeCount = 0, freshSlot = 1;      // a stack of slots to take again

Object::Object() {
  if (!freeCount && freshSlot == std::size(freeSlots)) throw std::length_error("too many objects");
  id.slot = freeCount ? freeSlots[--freeCount] : freshSlot++;
  id.take = ++Identity::taken[id.slot];
}

void Object::Forget() {
  if (!id.IsAlive()) return;
  ++Identity::taken[id.slot];
  freeSlots[freeCount++] = id.slot;
}

std::string ClassName(const std::type_info& type) {
  std::unique_ptr<char, void (*)(void*)> full(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  std::string name = full ? full.get() : type.name();
  return name.substr(name.rfind(':', name.find('<')) + 1);
}

void ThrowNone(const std::type_info& type, bool destroyed) {
  throw std::logic_error("a reference to " + ClassName(type) + " was used " + (destroyed ? "after its destruction" : "while none"));
}

// ---- the world

struct Lists {                                         // of running components, by order; only those with an override
  using List = std::map<int, std::vector<Component*>>;
  List steps, frames, afters;
  std::vector<Ref<Component>> unstarted;               // waiting for their first frame
  bool gaps = false;

  void Add(Component* c) {
    if (std::exchange(c->listed, true)) return;
    if (c->kind->hasStep) steps[c->kind->stepOrder].push_back(c);
    if (c->kind->hasFrame) frames[c->kind->frameOrder].push_back(c);
    if (c->kind->hasAfter) afters[c->kind->frameOrder].push_back(c);
  }
  // Those who left stay in the lists until the frame ends, so that nobody moves during a walk.
  void Tidy() {
    if (!std::exchange(gaps, false)) return;
    for (List* list : {&steps, &frames, &afters})
      for (auto& [order, part] : *list) std::erase_if(part, [](Component* c) { return !c->running && !(c->listed = false); });
  }
  void Start() {
    for (size_t i = 0; i < unstarted.size(); ++i) {    // they may enable others
      Component* c = unstarted[i].Get();
      if (!c || !c->running || std::exchange(c->started, true)) continue;
      Add(c);
      Tell<&Component::AtFirstFrame>(c);
    }
    unstarted.clear();
  }
  template <auto Callback> static void Call(List& list) {
    for (auto& [order, part] : list)
      for (size_t i = 0, count = part.size(); i < count; ++i) if (part[i]->running) Tell<Callback>(part[i]);
  }
};

struct World {
  std::vector<Owned<SceneObject>> roots;
  std::vector<Owned<RunningRoutine>> routines;
  std::vector<Component*> walk;                        // see EachBelow
  std::vector<std::function<void()>> last;             // put off to the end of the frame
  std::vector<Object*> graves, kept;                   // destroyed: only their memory is left; kept: for a callback
  struct Order { bool (*fits)(Component*); int frame, step; };
  std::vector<Order> orders;
  Lists lists;
  SceneObject* building = nullptr;                     // the object that a component is being made for
  bool frameEnding = false;
};
static World& world = *new World;                      // never destroyed: statics may still let go of objects at exit

void ReportException(const Object* where) noexcept {
  try { throw; }
  catch (const std::exception& e) { LogError(e.what(), where); }
  catch (...) { LogError("unknown exception", where); }
}

void Release::operator()(Object* object) const {
  object->Forget();
  world.graves.push_back(object);
}

static void UnwindRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i) world.routines[i]->Unwind();
}

static void EndFrame() {
  for (size_t i = 0; i < world.last.size(); ++i) std::exchange(world.last[i], nullptr)();
  world.last.clear();
  world.lists.Tidy();
  while (!world.graves.empty()) {                      // destructors may destroy more
    UnwindRoutines();
    world.lists.Tidy();
    for (Object* gone : std::exchange(world.graves, {}))
      if (gone->IsKept()) world.kept.push_back(gone); else delete gone;
  }
  std::swap(world.graves, world.kept);                 // asked again next frame
}

// ---- components

Component::Component() : object(world.building) {}
void Component::Declare(Declaration& d) { d.whole = true; }

// Brings a component in line with its flags and its object's. A callback may change them and come here again, so each
// state is set before its callback runs.
void Component::Refresh() {
  if (object->IsActive() && !ending && !std::exchange(created, true)) Tell<&Component::AtCreation>(this);
  bool now = enabled && created && !ending && object->IsActive();
  if (std::exchange(running, now) == now) return;
  if (!now) {
    world.lists.gaps = true;
    return Tell<&Component::AtDisable>(this);
  }
  if (started) world.lists.Add(this);
  else world.lists.unstarted.push_back(this);
  Tell<&Component::AtEnable>(this);
}

void Component::End() {
  if (std::exchange(ending, true)) return;
  Refresh();
  if (created) Tell<&Component::AtDestruction>(this);
}

void Component::Destroy() {
  End();
  std::erase_if(object->components, [this](auto& c) { return c.get() == this; });
  UnwindRoutines();
}

void Component::DestroyAtFrameEnd() { world.last.push_back([me = Ref(this)] { if (me) me->Destroy(); }); }

// ---- scene objects

SceneObject::SceneObject(std::string name) : name(std::move(name)) { AddOf(ClassOf<engine::Transform>()); }

Ref<engine::Transform> SceneObject::Transform() const { return transform; }

Owned<SceneObject> SceneObject::CreateTemplate(std::string name) { return Owned<SceneObject>(new SceneObject(std::move(name))); }
Ref<SceneObject> SceneObject::Create(std::string name, Ref<SceneObject> parent) { return Place(CreateTemplate(std::move(name)), parent); }

Ref<SceneObject> SceneObject::Place(Owned<SceneObject> tree, Ref<SceneObject> parent) {
  if (!tree) throw std::logic_error("a template belongs to its owner");
  Ref<SceneObject> placed = tree.get();
  placed->parent = parent.Get();
  placed->inScene = !parent;
  (parent ? parent->children : world.roots).push_back(std::move(tree));
  placed->transform->Changed();
  placed->Refresh();
  return placed;
}

Owned<SceneObject> SceneObject::Detach() {
  auto& siblings = parent ? parent->children : world.roots;
  auto at = std::find_if(siblings.begin(), siblings.end(), [this](auto& o) { return o.get() == this; });
  if (at == siblings.end()) return nullptr;            // a template
  Owned<SceneObject> me = std::move(*at);
  siblings.erase(at);
  return me;
}

void SceneObject::SetParent(Ref<SceneObject> to, bool keepWorldPose) {
  for (SceneObject* above = to.Get(); above; above = above->parent) {
    if (above == this) throw std::invalid_argument("an object can't stand below itself");
    if (above->ending) return Destroy();               // it would go with the others, but without its last callbacks
  }
  if (keepWorldPose && to.Get() != parent) transform->MoveBelow(to ? to->transform : nullptr);
  Place(Detach(), to);
}

bool SceneObject::IsActive() const {
  return switchedOn && !ending && (parent ? parent->IsActive() : inScene);
}

// Callbacks change the tree, so a walk covers what stood there when it began; the memory lasts until the frame ends.
// All walks share one list as a stack: nested ones add behind.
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
  if (std::exchange(ending, true)) return;             // inactive from here on
  Refresh();
  EachBelow([](Component* c) { c->End(); });
  Forget();
  Detach();                                            // and lets go of it
  UnwindRoutines();
}

void SceneObject::DestroyAtFrameEnd() { world.last.push_back([me = Ref(this)] { if (me) me->Destroy(); }); }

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
  if (auto* place = dynamic_cast<engine::Transform*>(c)) {             // a special one takes the place of the plain one
    if (transform) place->Take(*transform), components.erase(components.begin());
    transform = place;
    components.insert(components.begin(), std::move(made));
  } else components.push_back(std::move(made));
  if (!std::exchange(kind.ordered, true))
    for (auto& order : world.orders) if (order.fits(c)) kind.frameOrder = order.frame, kind.stepOrder = order.step;
  c->kind = &kind;
  c->Refresh();
  return c;
}

void SetOrder(bool (*fits)(Component*), int frame, int step) { world.orders.push_back({fits, frame, step}); }

bool SceneObject::Walk(Reach reach, bool inactiveToo, bool (*visit)(Component*, void*), void* to) {
  for (auto& c : components) if (visit(c.get(), to)) return true;
  if (reach == Reach::Above) return parent && (inactiveToo || parent->switchedOn) && parent->Walk(reach, inactiveToo, visit, to);
  if (reach == Reach::Below)
    for (auto& child : children) if ((inactiveToo || child->switchedOn) && child->Walk(reach, inactiveToo, visit, to)) return true;
  return false;
}

Ref<SceneObject> SceneObject::Child(std::string_view path) const {
  std::string_view first = path.substr(0, path.find('/'));
  for (auto& child : children)
    if (child->name == first) return first.size() == path.size() ? child.get() : child->Child(path.substr(first.size() + 1));
  return nullptr;
}

Ref<SceneObject> SceneObject::Nearest(std::string_view path) const {
  std::vector<const SceneObject*> level{this};
  for (size_t i = 0; i < level.size(); ++i) {          // level by level
    if (Ref<SceneObject> child = level[i]->Child(path)) return child;
    for (auto& child : level[i]->children) level.push_back(child.get());
  }
  return nullptr;
}

const std::vector<Owned<SceneObject>>& SceneObject::Roots() { return world.roots; }

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

// ---- copies

bool ReadNumbers(std::string_view text, std::span<float> numbers) {
  for (float& number : numbers) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return false;
    text.remove_prefix(end - text.data());
    const bool last = &number == &numbers.back();
    if (last ? !text.empty() : !text.starts_with(',')) return false;
    if (!last) text.remove_prefix(1);
  }
  return true;
}

Ref<SceneObject> SceneObject::Copy(Ref<SceneObject> to) {
  Copying copying;
  Owned<SceneObject> copy = CopyTree(copying);
  for (auto& [from, made] : copying.components) {
    Declaration a, b;
    from->Declare(a), made->Declare(b);
    if (!a.whole) throw std::logic_error(ClassName(typeid(*from)) + "::Declare leaves out its base");
    for (size_t i = 0; i < a.fields.size(); ++i) a.fields[i].type->copy(b.fields[i].field, a.fields[i].field, copying);
  }
  for (auto& [from, made] : copying.components) Tell<&Component::AtLoaded>(made);
  copy->name += "(Clone)";
  return Place(std::move(copy), to);
}

Owned<SceneObject> SceneObject::CopyTree(Copying& copying) {
  Owned<SceneObject> copy = CreateTemplate(name);      // in no scene yet: no callbacks before everything is in place
  copy->tag = tag, copy->layer = layer, copy->switchedOn = switchedOn;
  copying.twins[Id().slot] = copy.get();
  for (auto& c : components) {
    Component* made = c->kind == copy->transform->kind ? copy->transform : copy->AddOf(*c->kind);
    made->enabled = c->enabled;
    copying.twins[c->Id().slot] = made;
    copying.components.push_back({c.get(), made});
  }
  for (auto& child : children) copy->children.push_back(child->CopyTree(copying)), copy->children.back()->parent = copy.get();
  return copy;
}

// ---- routines

Wait Seconds(float time) { return {Wait::NextFrame, [end = Clock::time + time] { return Clock::time >= end; }}; }
Wait RealSeconds(float time) { return {Wait::NextFrame, [end = Clock::realTime + time] { return Clock::realTime >= end; }}; }

RunningRoutine::RunningRoutine(Routine routine, Component* host)
    : innermost(routine.Take()), host(host), hostId(host ? host->Id() : Identity{}) {
  if (innermost) innermost.promise().run = this;
}

void Routine::promise_type::Pause::await_suspend(Handle) {
  bool thisFrame = wait.when == Wait::FrameEnd && !world.frameEnding;  // its end is still to come
  run->since = Clock::frame - thisFrame;
  run->wait = std::move(wait);
  run->waiting = true;
}

bool RunningRoutine::IsReady(bool frameEnd) {
  if (!innermost || inside || frameEnd != (wait.when == Wait::FrameEnd)) return false;
  if (wait.when != Wait::AtOnce && since >= Clock::frame) return false;
  bool holds = true;
  inside = true;
  try { holds = wait.Holds(); } catch (...) { error = std::current_exception(); }      // raised again by Rethrow
  inside = false;
  Unwind();                                            // the test may have ended its own routine
  return holds && innermost;
}

void RunningRoutine::Step() {
  if (inside) return;
  waiting = false, wait = Wait::AtOnce;
  while (innermost && !waiting) {
    Routine::Handle now = innermost;
    inside = true;
    now.resume();
    inside = false;
    if (now.done()) Leave();
    Unwind();
  }
  if (innermost) return;
  if (error) try { Rethrow(); } catch (...) { ReportException(host); }
  Forget();
}

// Out of the innermost routine, whose scopes end here, to the one around it.
void RunningRoutine::Leave() {
  Routine::Handle left = std::exchange(innermost, innermost.promise().outer);
  inside = true;                                       // its scopes may come back here
  left.destroy();
  inside = false;
}

// Ends what was stopped, or has lost its host or the object whose operation it is. Inner scopes go first, and none
// under a routine that is running: Step comes here when it waits.
void RunningRoutine::Unwind() {
  if (inside) return;
  stopped = stopped || !hostId.IsAlive() || (host && !host->object->IsActive());
  int depth = 0, doomed = 0;
  for (auto r = innermost; r; r = r.promise().outer) if (++depth; stopped || !r.promise().self.IsAlive()) doomed = depth;
  if (doomed) waiting = false, wait = Wait::AtOnce;    // whoever awaited them goes on
  while (doomed-- > 0) Leave();
  if (!innermost) Forget();
}

Ref<RunningRoutine> Component::StartRoutine(Routine routine) {
  if (!object->IsActive()) return LogError("no routine starts on an inactive object", this), nullptr;
  RunningRoutine* run = world.routines.emplace_back(new RunningRoutine(std::move(routine), this)).get();
  run->Step();
  return run;
}

void Component::StopRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i) if (world.routines[i]->Host() == this) world.routines[i]->Stop();
}

static void RunRoutines(bool frameEnd) {
  world.frameEnding = frameEnd;
  for (bool again = true; std::exchange(again, false);)                // one that ends may be what another waits for
    for (size_t i = 0, count = world.routines.size(); i < count; ++i)
      if (RunningRoutine& r = *world.routines[i]; r.IsReady(frameEnd)) r.Step(), again |= r.IsDone();
  std::erase_if(world.routines, [](auto& r) { return r->IsDone(); });
  world.frameEnding = false;
}

// ---- the frame

static void Run(Stage stage) { if (auto* part = stages[int(stage)]) part(); }

void RunFrame(double elapsed) {
  Lists& lists = world.lists;
  ++Clock::frame;
  Clock::realDelta = float(elapsed);
  const float delta = Clock::delta = std::min(Clock::realDelta * Clock::scale, Clock::maxDelta);
  Clock::realTime += elapsed, Clock::time += delta;
  Run(Stage::Input);
  lists.Start();
  Clock::ahead += delta;
  if (Clock::ahead >= Clock::step) Run(Stage::BeforeSteps);            // only when there is one
  for (; Clock::ahead >= Clock::step; Clock::ahead -= Clock::delta) {
    Clock::delta = Clock::step;
    lists.Call<&Component::EachStep>(lists.steps);
    Run(Stage::Solve);
    Run(Stage::Contacts);
  }
  Clock::delta = delta;
  Run(Stage::AfterSteps);
  lists.Call<&Component::EachFrame>(lists.frames);
  RunRoutines(false);
  Run(Stage::Tweens);
  Run(Stage::Animation);
  lists.Call<&Component::AfterFrame>(lists.afters);
  Run(Stage::Layout);
  Run(Stage::Drawing);
  RunRoutines(true);
  EndFrame();
}

void ResetStatics() { for (auto* s = StaticBase::all; s; s = s->next) s->PutBack(); }

void Reset() {
  for (size_t count = world.roots.size(); count-- && !world.roots.empty();) world.roots.back()->Destroy();
  world.roots.clear();                                 // what came up meanwhile
  ResetStatics();
  EndFrame();
  Clock::frame = 0, Clock::ahead = 0, Clock::time = Clock::realTime = 0, Clock::scale = 1, Clock::step = 0.02f, Clock::maxDelta = 0.1f, Clock::tweenScale = 1;
}

}  // namespace engine
