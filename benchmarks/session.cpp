/*
 * Times a start of the game with an existing guest account: the first start and the login run
 * once, untimed, and each iteration then resets the engine and starts again.
 */
#include <benchmark/benchmark.h>
#include "engine/core/Core.h"
#include "engine/storage/Files.h"
#include "game/profile/UserData.h"

// Measures the time from the start to a profile that the game's own server has filled.
static void SessionStart(benchmark::State& state) {
  engine::LogListener quiet([](engine::LogLevel, const std::string&) {});
  std::string folder = "/tmp/vexa-road-bench-XXXXXX";
  engine::Files::SetDataFolder(folder = mkdtemp(folder.data()));
  const auto ask = [](auto request) {
    bool answered = false;
    struct {
    } owner;
    // Any answer ends the wait, even a failure, since the callback ignores its arguments. Captures
    // by reference are fine because this call outlives the loop.
    request(delegateLoaded(&owner, [&](Row<DServerCall>, int) { answered = true; }));
    while (!answered) engine::RunFrame(.001);
  };
  const auto start = [&] { ask([](auto callback) { Storage::User().InitUserAndServer(callback); }); };
  start();
  ask([](auto callback) { Storage::User().LoginGuest(callback, 30, true); });
  for (auto _ : state) {
    state.PauseTiming();
    engine::Reset();
    state.ResumeTiming();
    start();
  }
  engine::Reset();
  engine::Files::Delete(folder);
}
BENCHMARK(SessionStart)->Unit(benchmark::kMillisecond);
