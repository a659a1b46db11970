// Measures the steps of setting up a race and extending its track: generating and placing track pieces, and building cars.
#include <benchmark/benchmark.h>
#include "content/tracks/Piece.h"
#include "engine/core/Core.h"
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleMaterialCache.h"

using namespace engine;

static const LogListener quiet([](LogLevel, const std::string&) {});  // drops log messages, which would appear among the results

static void GeneratePiece(benchmark::State& state) {
  uint32_t seed = 0;
  for (auto _ : state) {
    ++seed;
    benchmark::DoNotOptimize(content::MakePiece(content::Area::Downtown, content::Shape::S, seed));
  }
}
BENCHMARK(GeneratePiece)->Unit(benchmark::kMillisecond);

// Only the first placement generates the piece; the others reuse it.
static void PlacePiece(benchmark::State& state) {
  constexpr size_t maxPieces = 12;  // about as many as in a race
  Ref<KovraEngine::TrackManager> track = SceneObject::Create("track")->Add<KovraEngine::TrackManager>();
  for (auto _ : state) {
    track->AddTrackPiece("trackPiece_LA_DTN_S_A");
    if (track->ActiveTrackPieces().size() < maxPieces) continue;
    state.PauseTiming();
    track->Clear();
    RunFrame(.01);  // frees the destroyed objects
    state.ResumeTiming();
  }
  Reset();
}
BENCHMARK(PlacePiece)->Unit(benchmark::kMillisecond);

static void BuildCar(benchmark::State& state) {
  const KovraEngine::Vehicles::VehicleBuildOptions options{
      .Purpose = DPurpose::ePurpose::opponent, .Environment = DLevel::eEnvironment::LosAngeles, .OptimizeVisuals = true};
  for (auto _ : state) {
    KovraEngine::Vehicles::VehicleBuilder::Build("Car=civic", options)->object->Destroy();
    state.PauseTiming();
    RunFrame(.01);  // frees the destroyed objects
    state.ResumeTiming();
  }
  Reset();
}
BENCHMARK(BuildCar)->Unit(benchmark::kMillisecond);
