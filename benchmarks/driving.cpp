// Measures the components of one car in a physics step and in a frame, in the middle of a race of four. The physics engine itself
// isn't included.
#include <benchmark/benchmark.h>
#include <chrono>
#include "benchmarks/LoadRace.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/UpdateOrder.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarStabiliser.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using namespace engine;
using namespace KovraEngine;

static const LogListener quiet([](LogLevel, const std::string&) {});  // drops log messages, which would appear among the results

constexpr double frameTime = .02;  // s; each frame runs one physics step

static void BeginRace() {
  Reset();
  SetUpdateOrder();
  LoadRace(MakeShared<EngineTestProfile>(EngineTestProfile::Load("rivals")), frameTime);
  GameEngine::PlayerCar()->SwitchToAiControlled();
  for (int i = 0; i < 200; ++i) RunFrame(frameTime);  // 4 s, until all cars drive at full speed
}

static Ref<DriftCar> PlayerCar() { return GameEngine::PlayerCar(); }
static Ref<DriftCar> RivalCar() { return GameEngine::Instance()->CarManager()->GetRivalCarNonAlloc(0); }

static std::vector<Component*> DrivingComponents(DriftCar& car) {
  std::vector<Component*> components{
      car.CInput().Get(), &car, car.stabiliser.Get(), car.Handling().Get(), car.collisionResolver.Get()};
  const bool hasNavigator = car.Navigator() != car.CInput();  // computer drivers have a separate navigator component
  if (hasNavigator) components.push_back(car.Navigator().Get());
  return components;
}

using StepOrFrame = void (Component::*)();  // &Component::EachStep or &Component::EachFrame

static void Run(StepOrFrame function, const std::vector<Component*>& components) {
  for (Component* component : components) (component->*function)();
}

// Measures one of the two functions of the car's components. The other one also runs, since the car needs both to drive.
static void Drive(benchmark::State& state, Ref<DriftCar> (*findCar)(), StepOrFrame measured, StepOrFrame other) {
  BeginRace();
  const std::vector<Component*> components = DrivingComponents(*findCar());
  for (Component* component : components) component->SetEnabled(false);  // only the loop below runs the components
  for (auto _ : state) {
    const auto start = std::chrono::steady_clock::now();
    Run(measured, components);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    Run(other, components);
    RunFrame(frameTime);
  }
  Reset();
}

static void DriveSteps(benchmark::State& state, Ref<DriftCar> (*findCar)()) {
  Drive(state, findCar, /*measured=*/&Component::EachStep, /*other=*/&Component::EachFrame);
}
static void DriveFrames(benchmark::State& state, Ref<DriftCar> (*findCar)()) {
  Drive(state, findCar, /*measured=*/&Component::EachFrame, /*other=*/&Component::EachStep);
}

static void Configure(benchmark::internal::Benchmark* drive) {
  drive->UseManualTime()->Iterations(1000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK_CAPTURE(DriveSteps, player, &PlayerCar)->Name("player's car, step")->Apply(Configure);
BENCHMARK_CAPTURE(DriveSteps, rival, &RivalCar)->Name("rival's car, step")->Apply(Configure);
BENCHMARK_CAPTURE(DriveFrames, player, &PlayerCar)->Name("player's car, frame")->Apply(Configure);
BENCHMARK_CAPTURE(DriveFrames, rival, &RivalCar)->Name("rival's car, frame")->Apply(Configure);
