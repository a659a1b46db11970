// Measures drawing a race in each weather, compared with a dry day and with low quality. The times are sums over all cores, since
// software rendering uses all of them.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <ctime>
#include "benchmarks/LoadRace.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/window/Screen.h"
#include "game/boot/DQuality.h"
#include "game/data/sheets/common/Quality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/UpdateOrder.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;
using namespace KovraEngine;
using enum COLORGRADE_ENVIRONMENT;

static const LogListener quiet([](LogLevel, const std::string&) {});  // drops log messages, which would appear among the results

// The game's colour schemes stand for the weather and the time of day: LAOvercast is rain, SIOvercast snow.

// Begins a race with traffic, and waits until all cars have spread over the road.
static void BeginRace(COLORGRADE_ENVIRONMENT weather) {
  constexpr int secondsToSpread = 8;
  auto profile = MakeShared<EngineTestProfile>(EngineTestProfile::Load("rivals"));
  // The profile's track is in the city, but these two kinds of weather belong to the mountains.
  if (weather == cgScheme_SIDay || weather == cgScheme_SIOvercast) profile->level.levelTemplate = "track_SI_MTN_wolfPass";
  profile->level.colorGradeOverride = EnumNames<COLORGRADE_ENVIRONMENT>::Of(weather);
  profile->civilians.enabled = true;
  profile->civilians.maxTraffic = 8;
  profile->civilians.spawnFrequency = 2;  // cars per second
  Display::SetUnwatched(true);            // doesn't draw, to save time
  LoadRace(profile);
  GameEngine::PlayerCar()->SwitchToAiControlled();
  for (int i = 0; i < 60 * secondsToSpread; ++i) RunFrame(1 / 60.);
  Display::SetUnwatched(false);
  for (int i = 0; i < 5; ++i) RunFrame(1 / 60.);  // the first drawn frames are slow, since they compile the shaders
}

// Arguments: the weather's colour scheme, and whether the quality is high
static void Weather(benchmark::State& state) {
  const auto weather = COLORGRADE_ENVIRONMENT(state.range(0));
  const bool isHighQuality = state.range(1);
  Reset();
  Screen::SetDeviceSize(1280, 720);
  if (!Display::IsOpen()) Display::Open(Display::Kind::OffScreen);
  SetUpdateOrder();
  ColorGradeManager::EnableGrading();
  UserSettingsData::SetQualityLevel(isHighQuality ? Data_Common::Quality().High() : Data_Common::Quality().Low());
  BeginRace(weather);

  const std::clock_t start = std::clock();
  for (auto _ : state) {
    RunFrame(1 / 60.);
    glFinish();
  }
  state.counters["all cores, ms"] = double(std::clock() - start) / CLOCKS_PER_SEC * 1000 / double(state.iterations());
  state.SetLabel(std::string(EnumNames<COLORGRADE_ENVIRONMENT>::Of(weather)));
  Reset();
}
BENCHMARK(Weather)
    ->Name("frame in a weather")
    ->ArgNames({"scheme", "high"})
    ->ArgsProduct({{int(cgScheme_LA), int(cgScheme_LADusk), int(cgScheme_LAOvercast), int(cgScheme_tokyo), int(cgScheme_SIDay),
                       int(cgScheme_SIOvercast)},
        {0, 1}})
    ->Iterations(40)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
