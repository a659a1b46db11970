#include <netinet/in.h>
#include <sys/resource.h>
#include <atomic>
#include <chrono>
#include <csignal>
#include <deque>
#include <functional>
#include <random>
#include <set>
#include <thread>
#include "server/Database.h"
#include "server/State.h"
#include "tests/server/PersistentPlayer.h"
#include "tests/server/ServerProgram.h"

// The server survives what happens while players change their data: it is killed at random moments, its clock jumps, another
// program reads its file, or callers open too many connections. Each change has to be carried out exactly once. The normal tests
// take seconds. After changing how players are stored, run the long tests, too:
//   build/test-server --gtest_also_run_disabled_tests --gtest_filter='Survives.*'
// ProgramStartTest.cpp has further tests of this group: the server is killed while it starts.
namespace {

using engine::Files, engine::Value;
using std::chrono::milliseconds;

// Players who change their data all the time, each on a thread of their own.
class BusyPlayers {
 public:
  BusyPlayers(const std::function<int()>& port, int count) {
    for (int i = 0; i < count; ++i) {
      PersistentPlayer& player = players.emplace_back(port, i);
      threads.emplace_back([this, &player] {
        player.Begin();
        while (!isOver && !testing::Test::HasFailure()) player.ChangeSomething();
      });
    }
  }
  ~BusyPlayers() { Stop(); }

  void Stop() {
    isOver = true;
    for (std::thread& thread : threads) thread.join();
    threads.clear();
  }
  // Checks that the server's data matches what each player should have. Call this after Stop().
  void CheckProfiles() {
    int changes = 0;
    int repeatedCalls = 0;
    std::set<std::string> names;
    for (PersistentPlayer& player : players) {
      player.CheckProfile();
      changes += player.changes;
      repeatedCalls += player.repeatedCalls;
      EXPECT_TRUE(player.name.empty() || names.insert(player.name).second) << "two players have the name " << player.name;
    }
    std::printf("%zu players made %d changes, and repeated %d calls\n", players.size(), changes, repeatedCalls);
  }

 private:
  std::atomic<bool> isOver = false;
  std::deque<PersistentPlayer> players;  // the threads refer to its elements, which a deque doesn't move
  std::vector<std::thread> threads;
};

// Waits until all players together have made this many more changes.
void AwaitChanges(int count) {
  const int end = PersistentPlayer::totalChanges + count;
  while (PersistentPlayer::totalChanges < end && !testing::Test::HasFailure()) std::this_thread::sleep_for(milliseconds(1));
}

void KillWhilePlayersAreBusy(int playerCount, int kills) {
  ServerProgram server(Files::DataFolder() + "/server");
  server.Start();
  const auto killAndRestart = [&] {
    server.End(SIGKILL);
    server.Start();
  };

  BusyPlayers players(server.PortSource(), playerCount);
  std::minstd_rand random(7);
  for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
    AwaitChanges(int(random() % 60));
    killAndRestart();
  }
  players.Stop();
  killAndRestart();
  players.CheckProfiles();
  const std::string log = Files::ReadAllText(server.Log());
  for (const char* trouble : {"damaged", "was lost", "failed"}) EXPECT_EQ(log.find(trouble), log.npos) << log;
}
TEST(Survives, BeingKilled) { KillWhilePlayersAreBusy(/*playerCount=*/10, /*kills=*/5); }
TEST(Survives, DISABLED_BeingKilledHundredsOfTimes) { KillWhilePlayersAreBusy(/*playerCount=*/50, /*kills=*/300); }

// Changes the time by hours, days and years, forwards and backwards.
void ChangeTheClockWhilePlayersAreBusy(int playerCount, int changes) {
  constexpr int64_t hour = 3600, day = 24 * hour;  // s
  constexpr int64_t maxOffsets[] = {hour, day, 5 * 365 * day};
  server::GameServer server;
  server.Start(/*port=*/0, Files::DataFolder());

  BusyPlayers players([&] { return server.Port(); }, playerCount);
  std::minstd_rand random(7);
  int64_t offset = 0;  // s by which the server's clock is ahead of the real time
  for (int i = 0; i < changes; ++i) {
    std::this_thread::sleep_for(milliseconds(30));
    const int64_t maxOffset = maxOffsets[size_t(i) % std::size(maxOffsets)];
    const int64_t newOffset = int64_t(random()) % (2 * maxOffset) - maxOffset;
    server.PassTime(newOffset - offset);
    offset = newOffset;
  }
  players.Stop();
  players.CheckProfiles();
}
TEST(Survives, JumpsOfTheClock) { ChangeTheClockWhilePlayersAreBusy(/*playerCount=*/10, /*changes=*/20); }
TEST(Survives, DISABLED_HundredsOfJumpsOfTheClock) { ChangeTheClockWhilePlayersAreBusy(/*playerCount=*/50, /*changes=*/500); }

// The other program could be SQLite's command-line program, or one that copies the file.
TEST(Survives, AnotherProgramReadingItsFile) {
  ServerProgram server(Files::DataFolder() + "/server");
  server.Start();
  PersistentPlayer player(server.PortSource(), /*number=*/1);
  player.Begin();
  {
    server::Database reader(server.folder + "/server.db");
    reader.ExecuteScript("BEGIN");
    EXPECT_TRUE(reader.Query("SELECT 1 FROM accounts").Next());

    // Makes so many calls that the server tries to merge its write-ahead log, which the reader prevents.
    constexpr int calls = server::State::checkpointThreshold + 10;
    for (int i = 0; i < calls; ++i) {
      const std::string notes(40'000, i % 2 ? 'a' : 'b');  // differ from the last notes, so the server has to store them
      player.Call(
          "profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", 0}}}, {"data", Value::Map{{"notes", notes}}}});
    }
    EXPECT_EQ(player.repeatedCalls, 0) << "calls fail while another program reads";
  }
  for (int i = 0; i < 20; ++i) player.ChangeSomething();
  server.End(SIGKILL);
  server.Start();
  player.CheckProfile();
}

// Each connection counts as an open file, of which most systems allow a thousand per program.
TEST(Survives, MoreConnectionsThanAllowedFiles) {
  constexpr rlim_t allowedFiles = 60;
  constexpr int connectionCount = 100;
  rlimit usualLimit;
  getrlimit(RLIMIT_NOFILE, &usualLimit);
  const rlimit lowLimit{allowedFiles, usualLimit.rlim_max};
  setrlimit(RLIMIT_NOFILE, &lowLimit);  // the server's program inherits the limit
  ServerProgram server(Files::DataFolder() + "/server");
  server.Start();
  setrlimit(RLIMIT_NOFILE, &usualLimit);

  const sockaddr_in address{
      .sin_family = AF_INET, .sin_port = htons(uint16_t(server.port)), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  std::vector<int> connections;  // these connections never send a request
  for (int i = 0; i < connectionCount; ++i) {
    connections.push_back(socket(AF_INET, SOCK_STREAM, 0));
    ASSERT_EQ(connect(connections.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
  }
  Device device(server.PortSource(), "phone");
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  for (const int connection : connections) close(connection);
}

}  // namespace
