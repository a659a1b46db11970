#include <benchmark/benchmark.h>
#include "engine/core/Frame.h"
#include "game/data/Document.h"
#include "game/data/sheets/cars/hood.h"

// These benchmarks measure how long it takes to create the data sheets. Reset() deletes them before each run.
static void CarDocument(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    engine::Reset();
    state.ResumeTiming();
    benchmark::DoNotOptimize(Data_Cars::document.AllSheets().data());
  }
}
BENCHMARK(CarDocument)->Unit(benchmark::kMillisecond);

static void AllDocuments(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    engine::Reset();
    state.ResumeTiming();
    for (auto name : {"Common", "Cars", "Upgrades", "Gameplay", "Events", "Missions", "Series", "UI", "Audio"})
      benchmark::DoNotOptimize(Document::Find(std::string("Data_") + name).AllSheets().data());
  }
}
BENCHMARK(AllDocuments)->Unit(benchmark::kMillisecond);

// Looks up the last row of the longest sheet of cars.
static void FindLastHoodById(benchmark::State& state) {
  std::string id = Data_Cars::hood().Item(Data_Cars::hood().Length() - 1)->id;
  for (auto _ : state) benchmark::DoNotOptimize(Data_Cars::hood().Item(id));
}
BENCHMARK(FindLastHoodById);
