#include <netinet/in.h>
#include <sys/resource.h>
#include <atomic>
#include <chrono>
#include <csignal>
#include <deque>
#include <functional>
#include <map>
#include <random>
#include <set>
#include <thread>
#include "server/Database.h"
#include "server/State.h"
#include "tests/server/EarlierPlayers.h"
#include "tests/server/PersistentPlayer.h"
#include "tests/server/ServerProgram.h"

// The server survives what happens while many devices change their data: it is killed at random moments, its clock jumps, another
// program reads its file, or callers open too many connections. Each change has to be carried out exactly once. The normal tests
// take seconds; run the long ones, too, after changing how players are stored:
//   build/test-server --gtest_also_run_disabled_tests --gtest_filter='Survives.*'
namespace {

using engine::Files, engine::Value;
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

// What a test does to the server while players change their data.
struct Disturbance {
  std::function<void()> whileTheyPlay;
  std::function<void()> beforeTheCheck = [] {};  // called after all players have stopped
};

// Lets several players change their data at once. Afterwards, the server's data has to match what each of them should have.
void PlayDuring(const std::function<int()>& port, int playerCount, const Disturbance& disturbance) {
  std::atomic<bool> isOver = false;
  std::deque<PersistentPlayer> players;
  std::vector<std::thread> threads;
  for (int i = 0; i < playerCount; ++i) {
    PersistentPlayer& player = players.emplace_back(port, i);
    threads.emplace_back([&isOver, &player] {
      player.Begin();
      while (!isOver && !testing::Test::HasFailure()) player.ChangeSomething();
    });
  }
  disturbance.whileTheyPlay();
  isOver = true;
  for (auto& thread : threads) thread.join();
  disturbance.beforeTheCheck();

  int changes = 0, repeatedCalls = 0;
  std::set<std::string> names;
  for (PersistentPlayer& player : players) {
    player.CheckProfile();
    changes += player.changes;
    repeatedCalls += player.repeatedCalls;
    EXPECT_TRUE(player.name.empty() || names.insert(player.name).second) << "two players have the name " << player.name;
  }
  std::printf("%d players made %d changes, and repeated %d calls\n", playerCount, changes, repeatedCalls);
}

void AwaitChanges(int count) {
  const int end = PersistentPlayer::totalChanges + count;
  while (PersistentPlayer::totalChanges < end && !testing::Test::HasFailure()) std::this_thread::sleep_for(milliseconds(1));
}

void KillWhileTheyPlay(int players, int kills) {
  ServerProgram server(Files::DataFolder() + "/server");
  server.Start();
  std::minstd_rand random(7);
  const auto killAndRestart = [&] {
    server.End(SIGKILL);
    server.Start();
  };
  const auto killOften = [&] {
    for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
      AwaitChanges(int(random() % 60));
      killAndRestart();
    }
  };
  PlayDuring(server.PortSource(), players, {.whileTheyPlay = killOften, .beforeTheCheck = killAndRestart});
  const std::string log = Files::ReadAllText(server.Log());
  for (auto trouble : {"damaged", "was lost", "failed"}) EXPECT_EQ(log.find(trouble), log.npos) << log;
}
TEST(Survives, BeingKilled) { KillWhileTheyPlay(10, 5); }
TEST(Survives, DISABLED_BeingKilledHundredsOfTimes) { KillWhileTheyPlay(50, 300); }

// The other program could be SQLite's command-line program, or one that copies the file.
TEST(Survives, AnotherProgramReadingItsFile) {
  ServerProgram server(Files::DataFolder() + "/server");
  server.Start();
  PersistentPlayer player(server.PortSource(), 1);
  player.Begin();
  {
    server::Database reader(server.folder + "/server.db");
    reader.ExecuteScript("BEGIN");
    EXPECT_TRUE(reader.Query("SELECT 1 FROM accounts").Next());
    constexpr int enoughCalls = server::State::checkpointThreshold + 10;  // the server now tries to merge its write-ahead log
    for (int i = 0; i < enoughCalls; ++i) {
      const std::string notes(40'000, char('a' + i % 2));
      player.Call(
          "profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", 0}}}, {"data", Value::Map{{"notes", notes}}}});
    }
    EXPECT_EQ(player.repeatedCalls, 0) << "calls must not fail while another program reads";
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
  setrlimit(RLIMIT_NOFILE, &lowLimit);
  ServerProgram server(Files::DataFolder() + "/server");
  server.Start();
  setrlimit(RLIMIT_NOFILE, &usualLimit);
  sockaddr_in address{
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

// Changes the time by hours, days and years, forwards and backwards.
void ChangeTheClockWhileTheyPlay(int players, int changes) {
  server::GameServer server;
  server.Start(0, Files::DataFolder());
  std::minstd_rand random(7);
  const auto changeTheClock = [&] {
    constexpr int64_t hour = 3600, day = 24 * hour, maxOffsets[] = {hour, day, 5 * 365 * day};
    int64_t offset = 0;  // s by which the server's clock is ahead of the real time
    for (int i = 0; i < changes; ++i) {
      std::this_thread::sleep_for(milliseconds(30));
      const int64_t maxOffset = maxOffsets[i % 3], newOffset = int64_t(random()) % (2 * maxOffset) - maxOffset;
      server.PassTime(newOffset - offset);
      offset = newOffset;
    }
  };
  PlayDuring([&] { return server.Port(); }, players, {.whileTheyPlay = changeTheClock});
}
TEST(Survives, JumpsOfTheClock) { ChangeTheClockWhileTheyPlay(10, 20); }
TEST(Survives, DISABLED_HundredsOfJumpsOfTheClock) { ChangeTheClockWhileTheyPlay(50, 500); }

// ---- killed during its start, while it imports or repairs the state

using FileTexts = std::map<std::string, std::string>;  // contents of files, by name

// The contents of the server's folder when the server starts.
struct InitialState {
  const char* description;
  FileTexts files;
  bool isOutdated = false;  // the latest changes are lost, so the games have to reload everything
};

void FillFolder(const std::string& folder, const FileTexts& files) {
  Files::Delete(folder);
  Files::MakeFolder(folder);
  for (auto& [name, text] : files) Files::WriteAllText(folder + "/" + name, text);
}

void CheckPlayers(const EarlierPlayers& earlier, int playerCount, ServerProgram& server, bool isOutdated) {
  for (const int number : {1, playerCount / 2, playerCount}) {
    Device device = EarlierPlayers::DeviceOf(number, server.PortSource());
    EXPECT_EQ(earlier.RepeatAnsweredCall(device, number), number);
    EXPECT_EQ(device.AmountOf("c_Cash"), number);
    // The device says that it has its cases, so it only gets them if it has to reload everything.
    EXPECT_EQ(device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"), isOutdated);
  }
}

void KillWhileItStarts(int players, int kills) {
  const EarlierPlayers earlier(players);
  const std::string earlierText = earlier.Text();
  const std::string folder = Files::DataFolder() + "/server";
  FillFolder(folder, {{"server.json", earlierText}});
  int wholeStart = 0;  // ms
  {
    ServerProgram server(folder);
    const auto begin = Clock::now();
    server.Start();
    wholeStart = int(std::chrono::duration_cast<milliseconds>(Clock::now() - begin).count());
  }
  const std::string database = Files::ReadAllText(folder + "/server.db");
  ASSERT_FALSE(database.empty());

  const std::string halfText = earlierText.substr(0, earlierText.size() / 2);
  const std::string halfDatabase = database.substr(0, database.size() / 2);
  const InitialState states[] = {{.description = "the file of an earlier version", .files = {{"server.json", earlierText}}},
      {.description = "half of this file, and its previous version",
          .files = {{"server.json", halfText}, {"server.json.last", earlierText}},
          .isOutdated = true},
      {.description = "half a database, and its backup",
          .files = {{"server.db", halfDatabase}, {"server.db.last", database}},
          .isOutdated = true}};
  std::minstd_rand random(7);
  for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
    const InitialState& state = states[i % 3];
    SCOPED_TRACE(state.description);
    FillFolder(folder, state.files);
    ServerProgram server(folder);
    server.Launch();
    constexpr int afterStart = 20;  // ms; some servers are killed shortly after their start
    std::this_thread::sleep_for(milliseconds(int(random()) % (wholeStart + afterStart)));
    server.End(SIGKILL);
    server.Start();
    CheckPlayers(earlier, players, server, state.isOutdated);
  }
}
TEST(Survives, BeingKilledAtItsStart) { KillWhileItStarts(100, 3); }
TEST(Survives, DISABLED_BeingKilledAtItsStartHundredsOfTimes) { KillWhileItStarts(300, 200); }

// Earlier versions stored the players of this program in the game's folder. It copies them to its own folder at the first start,
// and leaves the originals there.
TEST(Survives, MovingFromTheGamesFolder) {
  const std::string game = Files::DataFolder() + "/game";
  ServerProgram server(game, ServerProgram::FolderFrom::Default);
  Files::WriteAllText(game + "/server.json", EarlierPlayers(2).Text());
  setenv("VEXA_ROAD_DATA", game.c_str(), true);
  server.Start();
  unsetenv("VEXA_ROAD_DATA");
  EXPECT_EQ(EarlierPlayers::DeviceOf(2, server.PortSource()).AmountOf("c_Cash"), 2);
  EXPECT_TRUE(Files::Exists(game + "/server.db"));
  EXPECT_TRUE(Files::Exists(game + "/server/server.db"));
}

}  // namespace
