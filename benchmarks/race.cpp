// Measures a frame of a race without drawing. With eight cars, it should take at most 0.2 ms.
#include <benchmark/benchmark.h>
#include "benchmarks/LoadRace.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/UpdateOrder.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;
using namespace KovraEngine;

static const LogListener quiet([](LogLevel, const std::string&) {});

static void Race(benchmark::State& state) {
  const int carCount = int(state.range(0));
  const bool hasTraffic = state.range(1);
  Reset();
  SetUpdateOrder();
  auto profile = MakeShared<EngineTestProfile>(EngineTestProfile::Load("rivals"));
  profile->rivals.count = carCount - 1;
  profile->civilians.maxTraffic = 8;
  profile->civilians.spawnFrequency = 2;
  profile->civilians.enabled = hasTraffic;
  profile->gameplay.introOverride = "none";  // the default intro waits for the player
  LoadRace(profile);
  while (GameEngine::Instance()->EngineState() != ENGINESTATE::running) RunFrame(1 / 60.);
  GameEngine::PlayerCar()->SwitchToAiControlled();
  for (int i = 0; i < 300; ++i) RunFrame(1 / 60.);  // until all cars are moving
  for (auto _ : state) RunFrame(1 / 60.);
  Reset();
}
BENCHMARK(Race)
    ->Name("frame of a race")
    ->ArgNames({"cars", "traffic"})
    ->Args({1, 0})
    ->Args({4, 0})
    ->Args({8, 0})
    ->Args({8, 1})
    ->Iterations(1200)
    ->Unit(benchmark::kMicrosecond);
