#include <benchmark/benchmark.h>
#include <httplib.h>
#include <thread>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"

using engine::Value;

// Measures the game server under load, over HTTP: the time for a change and for a query, with few and with many players, from one
// device and from fifty at once. When the answer arrives, the change is on the disk.
namespace {

// A player's device, with its session.
struct Phone {
  const server::GameServer& server;
  std::string id, session = WireFormat::noSession;

  Value Call(const std::string& name, Value sent = Value::Map{}) {
    sent.Set("c", id);
    httplib::Client client("127.0.0.1", server.Port());
    client.set_tcp_nodelay(true);
    const auto answer = client.Put(
        "/call/v6/" + name, {{WireFormat::sessionHeader, session}}, WireFormat::Seal(sent, session), WireFormat::contentType);
    if (!answer) throw std::runtime_error(name + " has no answer: " + httplib::to_string(answer.error()));
    const Value reply = engine::ReadJson(answer->body);
    if (reply.Has("error")) throw std::runtime_error(name + ": " + reply["message"].AsText());
    if (reply["s"]["s"].IsText()) session = reply["s"]["s"].AsText();
    return WireFormat::Open(reply["p"].AsText(), session);
  }
  void Begin() {
    Call("sessionInit", Value::Map{{"l", "en"}});
    Call("sessionGuest", Value::Map{{"age", 30}, {"consentedToTerms", 1}, {"seenUnderageShopMessage", -1}});
    Call("carAdd",
        Value::Map{{"carName", "civic"}, {"carDisplay", "Car=civic"}, {"carParts", Value::Map{{"civic", Value::List{"none"}}}},
            {"pi", 325}, {"preset", 1}});
  }
};

// A server with its players.
struct World {
  static constexpr int devices = 50;
  engine::LogListener quiet{[](engine::LogLevel, const std::string&) {}};
  std::string folder = "/tmp/vexa-road-bench-XXXXXX";
  server::GameServer server;
  std::vector<Phone> phones;  // of all players

  World() { server.Start(0, mkdtemp(folder.data())); }
  ~World() {
    server.Stop();
    engine::Files::Delete(folder);
  }
  static void AtOnce(int count, const std::function<void(int)>& does) {
    std::vector<std::thread> threads;
    for (int i = 0; i < count; ++i) threads.emplace_back(does, i);
    for (auto& thread : threads) thread.join();
  }
  void Fill(int players) {
    const int before = int(phones.size());
    for (int i = before; i < players; ++i) phones.push_back({server, "phone" + std::to_string(i)});
    AtOnce(devices, [&](int first) {
      for (int i = before + first; i < players; i += devices) phones[size_t(i)].Begin();
    });
  }
};

void Run(benchmark::State& state, const std::string& name, const Value& sent) {
  static World world;
  world.Fill(int(state.range(0)));
  std::mutex mutex;
  std::vector<double> taken;  // ms
  for (auto _ : state)
    World::AtOnce(int(state.range(1)), [&](int number) {
      for (int i = 0; i < 20; ++i) {
        const auto start = std::chrono::steady_clock::now();
        world.phones[size_t(number)].Call(name, sent);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        std::lock_guard lock(mutex);
        taken.push_back(time.count());
      }
    });
  std::ranges::sort(taken);
  state.counters["median_ms"] = taken[taken.size() / 2];
  state.counters["slow_ms"] = taken[taken.size() * 99 / 100];  // 99th percentile
  state.counters["calls"] = benchmark::Counter(double(taken.size()), benchmark::Counter::kIsRate);
}

const bool registered = [] {
  const std::tuple<const char*, const char*, Value> calls[] = {
      {"Change", "profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", 1}}}}},
      {"Question", "profileGetInventory", Value::Map{}}, {"WholeProfile", "sessionWhoAmI", Value::Map{}}};
  for (auto [players, devices] : {std::pair(10, 1), {50, 50}, {1000, 1}, {1000, 50}, {10000, 1}, {10000, 50}})
    for (auto& [title, name, sent] : calls)
      benchmark::RegisterBenchmark(title, [=](benchmark::State& state) { Run(state, name, sent); })
          ->ArgNames({"players", "devices"})
          ->Args({players, devices})
          ->Unit(benchmark::kMillisecond)
          ->UseRealTime();
  return true;
}();

}  // namespace
