// Measures the engine's core in a frame. After warming up, no frame should allocate memory: the counter "allocations" reports the
// allocations of 100 frames.
#include "engine/core/Core.h"
#include <benchmark/benchmark.h>
#include <atomic>
#include <cstdlib>
#include <new>

using namespace engine;

// ---- replaces the global allocation functions, to count all allocations

static std::atomic<long> allocations = 0;

void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

void RunFrames(int count) {
  for (int i = 0; i < count; ++i) RunFrame(.01);
}

// Measures frames with the objects that exist now, and removes the objects.
void MeasureFrames(benchmark::State& state) {
  RunFrames(10);  // the first frames allocate memory that later frames reuse
  const long previousAllocations = allocations;
  RunFrames(100);
  const long newAllocations = allocations - previousAllocations;
  for (auto _ : state) RunFrames(1);
  state.counters["allocations"] = double(newAllocations);
  Reset();
}

// ---- components

struct Busy : Component {
  void EachFrame() override {}
};
struct Idle : Component {};

template <class T> void RunComponents(benchmark::State& state) {
  for (int i = 0; i < 10'000; ++i) SceneObject::Create("object")->Add<T>();
  MeasureFrames(state);
}
BENCHMARK(RunComponents<Busy>)->Name("frame with 10,000 components")->Unit(benchmark::kMicrosecond);
BENCHMARK(RunComponents<Idle>)->Name("frame with 10,000 components without EachFrame")->Unit(benchmark::kMicrosecond);

// ---- routines

struct Waiter : Component {
  Routine WaitForFrames() {
    for (;;) co_await NextFrame();
  }
  Routine WaitForTimes() {
    for (;;) co_await Seconds(.01f);
  }
};

template <Routine (Waiter::*Wait)()> void RunRoutines(benchmark::State& state) {
  const Ref<Waiter> waiter = SceneObject::Create("waiter")->Add<Waiter>();
  for (int i = 0; i < 1000; ++i) waiter->StartRoutine((waiter.Get()->*Wait)());
  MeasureFrames(state);
}
BENCHMARK(RunRoutines<&Waiter::WaitForFrames>)
    ->Name("frame with 1,000 routines that wait for the next frame")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(RunRoutines<&Waiter::WaitForTimes>)
    ->Name("frame with 1,000 routines that wait for 0.01 s")
    ->Unit(benchmark::kMicrosecond);

// ---- looking up a component

// An interface that a component implements.
struct ExampleInterface {
  virtual ~ExampleInterface() = default;
};
struct ExampleComponent : Component, ExampleInterface {};

template <class T> void LookUp(benchmark::State& state) {
  const Ref<SceneObject> object = SceneObject::Create("object");
  for (int i = 0; i < 5; ++i) object->Add<Busy>();
  object->Add<ExampleComponent>();
  for (auto _ : state) benchmark::DoNotOptimize(object->Get<T>());
  Reset();
}
BENCHMARK(LookUp<ExampleComponent>)->Name("Get of the sixth component")->Unit(benchmark::kNanosecond);
BENCHMARK(LookUp<ExampleInterface>)->Name("Get by interface")->Unit(benchmark::kNanosecond);

// ---- copying objects

void CopyTree(benchmark::State& state) {
  const Ref<SceneObject> tree = SceneObject::Create("tree");
  for (int i = 0; i < 99; ++i) SceneObject::Create("child", tree)->Add<Busy>();
  for (auto _ : state) {
    tree->Copy()->Destroy();
    RunFrames(1);  // frees the copy
  }
  Reset();
}
BENCHMARK(CopyTree)->Name("copy of 100 objects")->Unit(benchmark::kMicrosecond);

}  // namespace
