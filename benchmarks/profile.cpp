// Measures how long the player waits for the server: from the start of a session to a complete profile, and for one call.
#include <benchmark/benchmark.h>
#include "engine/core/Core.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"

using namespace engine;

static const LogListener quiet([](LogLevel, const std::string&) {});  // drops log messages, which would appear among the results

// Starts a request and runs frames until the answer arrives.
template <class F> static void AwaitAnswer(F request) {
  bool isAnswered = false;
  request(delegateLoaded(Then([&isAnswered](Row<DServerCall>, int error) {
    isAnswered = true;
    if (error == ErrorCode::SUCCESS) return;
    std::fprintf(stderr, "The server has answered with the error %d\n", error);
    std::abort();
  })));
  while (!isAnswered) RunFrame(.016);
}

static void NewPlayer() {
  std::string folder = "/tmp/vexa-road-bench-XXXXXX";
  Files::SetDataFolder(mkdtemp(folder.data()));
  AwaitAnswer([](auto callback) { Storage::User().InitUserAndServer(callback); });
  AwaitAnswer([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
}

static void CleanUp() {
  Reset();
  Files::Delete(Files::DataFolder());
}

// Measures the start of a session, including a restart of the data sheets and the server.
static void ColdStart(benchmark::State& state) {
  NewPlayer();
  for (auto _ : state) {
    state.PauseTiming();
    Reset();
    state.ResumeTiming();
    AwaitAnswer([](auto callback) { Storage::User().InitUserAndServer(callback); });
  }
  if (!Storage::User().IsLoggedIn()) state.SkipWithError("nobody is logged in");
  CleanUp();
}
BENCHMARK(ColdStart)->Unit(benchmark::kMillisecond)->UseRealTime();

// Measures a small call on a running session.
static void KeepAliveCall(benchmark::State& state) {
  NewPlayer();
  for (auto _ : state)
    AwaitAnswer([](auto callback) { Data_Common::ServerCalls().sessionKeepAlive()->Call(Value::List(), callback); });
  CleanUp();
}
// The game holds back further calls after 40 calls of the same kind without a pause (ServerCallFiltering).
BENCHMARK(KeepAliveCall)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(35);
