// What one car costs in a physics step and in a frame, without the solver: it is driven through a bend on flat ground.
#include <benchmark/benchmark.h>
#include "race/opponents/AISteering.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

Ref<DriftCar> AddRival(RaceBench& bench) {
  Ref<DriftCar> rival = bench.race->aiCar->object->Copy()->Get<DriftCar>();
  rival->object->Transform()->SetPosition({0, 0, 30});
  rival->Setup(DriftCar::DRIVERTYPE::AI, 0, "Car=skylineR34", RaceBench::Record(middling), 1, 0, 0, nullptr);
  return rival;
}

// The frame leaves the car's parts alone, so that their work can be measured apart.
template <auto Callback, bool isRival> void Drive(benchmark::State& state) {
  Reset();
  {
    RaceBench bench;
    bench.AddPlayer("gtx");
    Ref<DriftCar> car = isRival ? AddRival(bench) : bench.player;
    bench.Run(3);
    bench.Hands().Steer(.3f);
    const std::vector<Component*> parts{car->CInput().Get(), car.Get(), car->stabiliser.Get(), car->Handling().Get(), car->collisionResolver.Get()};
    for (Component* part : parts) part->SetEnabled(false);
    for (auto _ : state) {
      const auto start = std::chrono::steady_clock::now();
      for (Component* part : parts) (part->*Callback)();
      state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
      bench.Run(.02f, .02f);
    }
  }
  Reset();
}

}  // namespace

BENCHMARK(Drive<&Component::EachStep, false>)->Name("player's car, step")->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(Drive<&Component::EachStep, true>)->Name("rival's car, step")->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(Drive<&Component::EachFrame, false>)->Name("player's car, frame")->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(Drive<&Component::EachFrame, true>)->Name("rival's car, frame")->UseManualTime()->Unit(benchmark::kMicrosecond);
