// Measures the sound of a race in a frame, without output and with output to a file, and how long it takes to generate a sound.
#include <benchmark/benchmark.h>
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
using namespace engine;

static void SoundFrame(benchmark::State& state) {
  const bool hasOutput = state.range(0);  // true: also mixes the sound, and writes it to a file
  Reset();
  AudioOutput::outputFile = hasOutput ? "/dev/null" : "";
  Program::isHeadless = true;  // uses no sound device, so that only the file counts as output
  KovraAudio::AudioManager::Initialize();
  KovraAudio::AudioManager::StartRaceIntro("PF_GroupV8");  // a car with a V8 engine
  Ref<SceneObject> car = SceneObject::Create("car");
  auto& sounds = Data_Audio::sounds();
  for (Row<DAudio> sound : std::initializer_list<Row<DAudio>>{sounds.EngineAcceleration(), sounds.CarTravelWind(),
           sounds.CarSurfaceSkid(), sounds.CarSurfaceRoll(), sounds.CarCollisionGrind()})
    sound->Play(car);
  for (auto _ : state) {
    sounds.EngineAcceleration()->SetParameter("Speed", .5f, car);
    RunFrame(1 / 60.);
  }
  AudioOutput::outputFile = "";
}
BENCHMARK(SoundFrame)->ArgName("output")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// path: the part after "@" names the variation of the sound
static void MakeSound(benchmark::State& state, const char* path) {
  for (auto _ : state) Resources::Unload(Resources::Load<Sound>(path));
}
BENCHMARK_CAPTURE(MakeSound, engine, "Sounds/Eng/Accel@PF_GroupV8")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakeSound, collision, "Sounds/collision/car@0")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakeSound, click, "Sounds/ui/clickSmall@0")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakeSound, song, "Sounds/Music/Racing@0")->Unit(benchmark::kMillisecond);
