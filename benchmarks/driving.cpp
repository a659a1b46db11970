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

constexpr double frame = .02;  // s

static void BeginRace() {
  Reset();
  SetUpdateOrder();
  LoadRace(MakeShared<EngineTestProfile>(EngineTestProfile::Load("rivals")), frame);
  GameEngine::PlayerCar()->SwitchToAiControlled();
  for (int i = 0; i < 200; ++i) RunFrame(frame);  // 4 s, until all cars drive at full speed
}

enum class Role { Player, Rival };

// Measures the car's components in one stage of a frame: Component::EachStep or Component::EachFrame.
template <auto Stage, Role role> static void Drive(benchmark::State& state) {
  BeginRace();
  Ref<DriftCar> car = role == Role::Rival ? GameEngine::Instance()->CarManager()->GetRivalCarNonAlloc(0) : GameEngine::PlayerCar();
  // The components that drive the car. A computer driver's navigator is a component of its own.
  std::vector<Component*> components{
      car->CInput().Get(), car.Get(), car->stabiliser.Get(), car->Handling().Get(), car->collisionResolver.Get()};
  if (car->Navigator() != car->CInput()) components.push_back(car->Navigator().Get());
  for (Component* component : components) component->SetEnabled(false);  // only the loop below runs the components
  for (auto _ : state) {
    const auto start = std::chrono::steady_clock::now();
    for (Component* component : components) (component->*Stage)();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());

    // The other stage isn't measured, but the car needs both to drive.
    constexpr auto other = Stage == &Component::EachFrame ? &Component::EachStep : &Component::EachFrame;
    for (Component* component : components) (component->*other)();
    RunFrame(frame);
  }
  Reset();
}

static void Configure(benchmark::internal::Benchmark* drive) {
  drive->UseManualTime()->Iterations(1000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK(Drive<&Component::EachStep, Role::Player>)->Name("player's car, step")->Apply(Configure);
BENCHMARK(Drive<&Component::EachStep, Role::Rival>)->Name("rival's car, step")->Apply(Configure);
BENCHMARK(Drive<&Component::EachFrame, Role::Player>)->Name("player's car, frame")->Apply(Configure);
BENCHMARK(Drive<&Component::EachFrame, Role::Rival>)->Name("rival's car, frame")->Apply(Configure);
