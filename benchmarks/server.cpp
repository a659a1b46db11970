// Measures the game server under load, over HTTP: the time for a change and for a query, with few and with many players, from one
// device and from fifty at once. When the answer arrives, the change is on the disk.
#include <benchmark/benchmark.h>
#include <httplib.h>
#include <thread>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"

using engine::Value;

namespace {

// A player's device with its session.
struct Phone {
  const server::GameServer& server;
  std::string id, session = WireFormat::noSession;

  // Calls the server as the game does; see WireFormat.h for the keys of requests and answers.
  Value Call(const std::string& name, Value parameters = Value::Map{}) {
    parameters.Set("c", id);
    httplib::Client client("127.0.0.1", server.Port());
    client.set_tcp_nodelay(true);
    const std::string path = WireFormat::folder + ("v" + std::to_string(WireFormat::version) + "/") + name;
    const auto answer =
        client.Put(path, {{WireFormat::sessionHeader, session}}, WireFormat::Seal(parameters, session), WireFormat::contentType);
    if (!answer) throw std::runtime_error(name + " has no answer: " + httplib::to_string(answer.error()));
    const Value reply = engine::ReadJson(answer->body);
    if (reply.Has("error")) throw std::runtime_error(name + ": " + reply["message"].AsText());
    if (reply["s"]["s"].IsText()) session = reply["s"]["s"].AsText();
    return WireFormat::Open(reply["p"].AsText(), session);
  }

  void Begin() {  // registers the player, who gets a car
    Call("sessionInit", Value::Map{{"l", "en"}});
    Call("sessionGuest", Value::Map{{"age", 30}, {"consentedToTerms", 1}, {"seenUnderageShopMessage", -1}});
    Call("carAdd",
        Value::Map{{"carName", "civic"}, {"carDisplay", "Car=civic"}, {"carParts", Value::Map{{"civic", Value::List{"none"}}}},
            {"pi", 325}, {"preset", 1}});
  }
};

// A server with its players.
struct World {
  static constexpr int registrationThreads = 50;
  engine::LogListener quiet{[](engine::LogLevel, const std::string&) {}};
  std::string folder = "/tmp/vexa-road-bench-XXXXXX";
  server::GameServer server;
  std::vector<Phone> phones;  // one for each player

  World() { server.Start(0, mkdtemp(folder.data())); }
  ~World() {
    server.Stop();
    engine::Files::Delete(folder);
  }

  // Runs the action on `count` threads at once, and passes each thread's index to it.
  static void RunInParallel(int count, const std::function<void(int)>& action) {
    std::vector<std::thread> threads;
    for (int i = 0; i < count; ++i) threads.emplace_back(action, i);
    for (auto& thread : threads) thread.join();
  }

  // Registers new players until there are `players` of them. Each thread registers its share of the new players.
  void GrowTo(int players) {
    const int previousCount = int(phones.size());
    for (int i = previousCount; i < players; ++i) phones.push_back({server, "phone" + std::to_string(i)});
    RunInParallel(registrationThreads, [&](int offset) {
      for (int i = previousCount + offset; i < players; i += registrationThreads) phones[size_t(i)].Begin();
    });
  }
};

// Measures calls that several devices make at once, each of them one after the other.
void Run(benchmark::State& state, const std::string& name, const Value& parameters) {
  static World world;
  const int players = int(state.range(0)), devices = int(state.range(1));
  world.GrowTo(players);
  std::mutex mutex;
  std::vector<double> durations;  // ms
  constexpr int callsPerDevice = 20;
  for (auto _ : state)
    World::RunInParallel(devices, [&](int index) {
      for (int i = 0; i < callsPerDevice; ++i) {
        const auto start = std::chrono::steady_clock::now();
        world.phones[size_t(index)].Call(name, parameters);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        std::lock_guard lock(mutex);
        durations.push_back(time.count());
      }
    });
  std::ranges::sort(durations);
  state.counters["median_ms"] = durations[durations.size() / 2];
  state.counters["slow_ms"] = durations[durations.size() * 99 / 100];  // 99th percentile
  state.counters["calls"] = benchmark::Counter(double(durations.size()), benchmark::Counter::kIsRate);
}

struct Situation {
  int players, devices;
};

// Registers a benchmark for each of three calls in each of six situations, before main begins. The number of players rises, since
// the server's players are never removed.
const bool areRegistered = [] {
  const std::tuple<const char*, const char*, Value> calls[] = {
      {"Change", "profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", 1}}}}},
      {"Query", "profileGetInventory", Value::Map{}}, {"WholeProfile", "sessionWhoAmI", Value::Map{}}};
  for (const Situation& situation : {Situation{10, 1}, {50, 50}, {1000, 1}, {1000, 50}, {10000, 1}, {10000, 50}})
    for (auto& [title, name, parameters] : calls)
      benchmark::RegisterBenchmark(title, [=](benchmark::State& state) { Run(state, name, parameters); })
          ->ArgNames({"players", "devices"})
          ->Args({situation.players, situation.devices})
          ->Unit(benchmark::kMillisecond)
          ->UseRealTime();
  return true;
}();

}  // namespace
