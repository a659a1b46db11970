// Measures the engine's core in a frame. After warming up, no frame should allocate memory: the counter "allocations" reports the
// allocations of 100 frames.
#include "engine/core/Core.h"
#include <benchmark/benchmark.h>
#include <atomic>
#include <cstdlib>
#include <new>

using namespace engine;

// Counts all allocations.
static std::atomic<long> allocations = 0;
void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}

void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {
struct Busy : Component {
  void EachFrame() override {}
};

struct Idle : Component {};

struct Waiter : Component {
  Routine Frames() {
    for (;;) co_await NextFrame();
  }
  Routine Times() {
    for (;;) co_await Seconds(.01f);
  }
};

// An interface that a component implements.
struct ExampleInterface {
  virtual ~ExampleInterface() = default;
};

struct ExampleComponent : Component, ExampleInterface {};

// Measures frames with the objects that exist now, and removes them.
void MeasureFrames(benchmark::State& state) {
  for (int i = 0; i < 10; ++i) RunFrame(.01);
  const long previousAllocations = allocations;
  for (int i = 0; i < 100; ++i) RunFrame(.01);
  const long newAllocations = allocations - previousAllocations;
  for (auto _ : state) RunFrame(.01);
  state.counters["allocations"] = double(newAllocations);
  Reset();
}

template <class T> void Components(benchmark::State& state) {
  for (int i = 0; i < 10000; ++i) SceneObject::Create("object")->Add<T>();
  MeasureFrames(state);
}

template <Routine (Waiter::*Run)()> void Routines(benchmark::State& state) {
  Ref<Waiter> waiter = SceneObject::Create("waiter")->Add<Waiter>();
  for (int i = 0; i < 1000; ++i) waiter->StartRoutine((waiter.Get()->*Run)());
  MeasureFrames(state);
}

template <class T> void LookUp(benchmark::State& state) {
  Ref<SceneObject> object = SceneObject::Create("object");
  for (int i = 0; i < 5; ++i) object->Add<Busy>();
  object->Add<ExampleComponent>();
  for (auto _ : state) benchmark::DoNotOptimize(object->Get<T>());
  Reset();
}

void CopyTree(benchmark::State& state) {
  Ref<SceneObject> tree = SceneObject::Create("tree");
  for (int i = 0; i < 99; ++i) SceneObject::Create("child", tree)->Add<Busy>();
  for (auto _ : state) {
    tree->Copy()->Destroy();
    RunFrame(.01);
  }
  Reset();
}
}  // namespace

BENCHMARK(Components<Busy>)->Name("frame with 10,000 components")->Unit(benchmark::kMicrosecond);
BENCHMARK(Components<Idle>)->Name("frame with 10,000 components without EachFrame")->Unit(benchmark::kMicrosecond);
BENCHMARK(Routines<&Waiter::Frames>)->Name("frame with 1,000 routines that wait for the next frame")->Unit(benchmark::kMicrosecond);
BENCHMARK(Routines<&Waiter::Times>)->Name("frame with 1,000 routines that wait for 0.01 s")->Unit(benchmark::kMicrosecond);
BENCHMARK(LookUp<ExampleComponent>)->Name("Get of the sixth component")->Unit(benchmark::kNanosecond);
BENCHMARK(LookUp<ExampleInterface>)->Name("Get by interface")->Unit(benchmark::kNanosecond);
BENCHMARK(CopyTree)->Name("copy of 100 objects")->Unit(benchmark::kMicrosecond);
