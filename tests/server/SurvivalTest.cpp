#include <fcntl.h>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <atomic>
#include <chrono>
#include <csignal>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <random>
#include <set>
#include <thread>
#include "server/Database.h"
#include "tests/server/EarlierPlayers.h"

// Kills the server, as a separate program, at random moments while many devices change their data. Each change has to be carried
// out exactly once. The normal tests take seconds; run the long ones, too, after changing how players are stored:
//   build/test-server --gtest_also_run_disabled_tests --gtest_filter='Survives.*'
namespace {

using engine::Files, engine::Value;
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

// The game server as a program of its own.
struct Program {
  explicit Program(std::string folder, bool isNamed = true) : folder(std::move(folder)), isNamed(isNamed) {
    Files::MakeFolder(this->folder);
  }
  ~Program() { End(SIGTERM); }

  void Launch() {  // doesn't wait until the server accepts calls
    int out[2];
    ASSERT_EQ(::pipe2(out, O_CLOEXEC), 0);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, out[1], 1);
    posix_spawn_file_actions_addopen(&files, 2, Log().c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vexa-road-server";
    const char* arguments[] = {path.c_str(), "0", isNamed ? folder.c_str() : "", nullptr};
    const int failed = ::posix_spawn(&process, path.c_str(), &files, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&files);
    ::close(out[1]);
    output = out[0];
    ASSERT_EQ(failed, 0) << path;
  }
  void Start() {
    Launch();
    char address[100] = "";  // "http://127.0.0.1:8147/call/"
    ASSERT_GT(::read(output, address, sizeof address - 1), 0) << "the server doesn't start: " << Files::ReadAllText(Log());
    port = std::atoi(std::strrchr(address, ':') + 1);
  }
  void End(int signal) {
    if (!process) return;
    ::kill(process, signal);
    ::waitpid(process, nullptr, 0);
    ::close(output);
    process = 0;
  }
  std::string Log() const { return folder + "/log"; }
  auto Address() {
    return [this] { return port.load(); };
  }

  const std::string folder;
  const bool isNamed;         // the folder is given as an argument; otherwise the server uses its default one
  std::atomic<int> port = 1;  // initially a port without a server
  pid_t process = 0;
  int output = -1;  // reading end of its standard output
};

// A player who continues whatever happens to the server, and knows the expected result of each call.
class Player {
 public:
  Player(std::function<int()> port, int number)
      : device(std::move(port), "phone " + std::to_string(number)), number(number), random(unsigned(number)) {}

  // Repeats a call until there is an answer, and starts a new session if the server has lost the old one, like the game.
  Value Call(const std::string& name, const Value& parameters = Value::Map{}) {
    for (;;) {
      const std::string body = device.Sealed(parameters);
      Value answer = device.Send(name, body);
      while (device.error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) {
        ++repeatedCalls;
        std::this_thread::sleep_for(milliseconds(5));
        answer = device.Send(name, body);
      }
      if (device.error != ErrorCode::SERVER_REQUIRES_INIT || name == "sessionInit") {
        EXPECT_EQ(device.error, ErrorCode::SUCCESS) << name << ": " << device.message;
        return answer;
      }
      Call("sessionInit");
    }
  }
  void Begin() {
    Call("sessionInit", Value::Map{{"l", "en"}});
    Call("sessionGuest", Value::Map{{"age", 30}, {"consentedToTerms", 1}, {"seenUnderageShopMessage", -1}});
  }
  void ChangeSomething() {
    ++changes;
    ++totalChanges;
    switch (random() % 7) {
      case 0: return BuyGold();
      case 1: return BuyCase();
      case 2: return OpenCase();
      case 3: return ChooseName();
      case 4: Call("sessionInit", Value::Map{{"l", "en"}}); return;
      default: return ExchangeGold();
    }
  }
  void CheckProfile() {  // compares what the server has stored with what it should have
    const Value profile = Call("sessionWhoAmI");
    EXPECT_EQ(profile["items"]["c_Cash"].AsLong(), cash) << number;
    EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), gold) << number;
    EXPECT_EQ(int(profile["pendingCases"].Count()), cases) << number;
    if (!name.empty()) {
      EXPECT_EQ(profile["displayName"].AsText(), name) << number;
    }
  }

  Device device;
  int changes = 0;
  int repeatedCalls = 0;

  // What the player should have.
  int cases = 0;
  int64_t cash = 0;
  int64_t gold = 100;
  std::string name;
  static inline std::atomic<int> totalChanges = 0;  // of all players

 private:
  void BuyGold() {
    const std::string pack = "1ra32_kovrarun_goldpack_tier05", id = std::to_string(number) + " pays " + std::to_string(changes);
    const Value bought =
        Call("storePurchase", Value::Map{{"sku", pack}, {"transactionId", id}, {"receipt", "practice " + pack + " " + id}});
    gold += 500;
    EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
  }
  void BuyCase() {
    if (gold < 200) return;
    const Value bought = Call("caseSetPending",
        Value::Map{{"caseID", "Store_Rare"}, {"caseType", "StoreCase"}, {"caseCategory", "instant"},
            {"items", Value::Map{{"c_Gold", -200}}}});
    gold -= 200;
    ++cases;
    EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
    EXPECT_EQ(int(bought["pendingCases"].Count()), cases);
  }
  void OpenCase() {
    if (!cases) return;
    const std::string first = Call("caseGetAll")["pendingCases"].AsMap().begin()->first;
    const Value opened = Call("caseClaimInstant", Value::Map{{"pendingCaseID", first}, {"items", Value::Map{{"c_Cash", 9}}}});
    cash += 9;
    --cases;
    EXPECT_EQ(opened["items"]["c_Cash"].AsLong(), cash);
    EXPECT_EQ(int(opened["pendingCases"].Count()), cases);
  }
  void ChooseName() {  // players compete for the same names
    name = Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1 + number % 3}})["displayName"].AsText();
  }
  void ExchangeGold() {
    const int64_t spent = std::min(gold, 1 + int64_t(random() % 5));
    const Value exchanged =
        Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -spent}, {"c_Cash", 17 * spent}}}});
    cash += 17 * spent;
    gold -= spent;
    EXPECT_EQ(exchanged["items"]["c_Cash"].AsLong(), cash);
  }

  const int number;
  std::minstd_rand random;
};

// Lets several players change their data at once while `disturb` runs. Afterwards, the server's data has to match what each of them
// should have. restart: called before that
void PlayWhile(
    const std::function<int()>& port, int playerCount, const std::function<void()>& disturb,
    const std::function<void()>& restart = [] {}) {
  std::atomic<bool> isOver = false;
  std::deque<Player> players;
  std::vector<std::thread> threads;
  for (int i = 0; i < playerCount; ++i)
    threads.emplace_back([&isOver, &player = players.emplace_back(port, i)] {
      player.Begin();
      while (!isOver && !testing::Test::HasFailure()) player.ChangeSomething();
    });
  disturb();
  isOver = true;
  for (auto& thread : threads) thread.join();
  restart();
  int changes = 0, repeatedCalls = 0;
  std::set<std::string> names;
  for (Player& player : players) {
    player.CheckProfile();
    changes += player.changes;
    repeatedCalls += player.repeatedCalls;
    EXPECT_TRUE(player.name.empty() || names.insert(player.name).second) << "two players have the name " << player.name;
  }
  std::printf("%d players made %d changes, and repeated %d calls\n", playerCount, changes, repeatedCalls);
}

void KillWhileTheyPlay(int players, int kills) {
  Program server(Files::DataFolder() + "/server");
  server.Start();
  std::minstd_rand random(7);
  const auto killAndRestart = [&] {
    server.End(SIGKILL);
    server.Start();
  };
  PlayWhile(
      server.Address(), players,
      [&] {
        for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
          const int until = Player::totalChanges + int(random() % 60);
          while (Player::totalChanges < until && !testing::Test::HasFailure()) std::this_thread::sleep_for(milliseconds(1));
          killAndRestart();
        }
      },
      killAndRestart);
  const std::string log = Files::ReadAllText(server.Log());
  for (auto trouble : {"damaged", "was lost", "failed"}) EXPECT_EQ(log.find(trouble), log.npos) << log;
}
TEST(Survives, BeingKilled) { KillWhileTheyPlay(10, 5); }
TEST(Survives, DISABLED_BeingKilledHundredsOfTimes) { KillWhileTheyPlay(50, 300); }

// For example SQLite's command-line program, or one that copies the file.
TEST(Survives, AnotherProgramReadingItsFile) {
  Program server(Files::DataFolder() + "/server");
  server.Start();
  Player player(server.Address(), 1);
  player.Begin();
  {
    server::Database reader(server.folder + "/server.db", false);
    reader.ExecuteScript("BEGIN");
    EXPECT_TRUE(reader.Query("SELECT 1 FROM accounts").Next());
    for (int i = 0; i < 260; ++i) {  // until SQLite's write-ahead log is long enough to be restarted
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
  rlimit usualLimit;
  getrlimit(RLIMIT_NOFILE, &usualLimit);
  const rlimit lowLimit{60, usualLimit.rlim_max};
  setrlimit(RLIMIT_NOFILE, &lowLimit);
  Program server(Files::DataFolder() + "/server");
  server.Start();
  setrlimit(RLIMIT_NOFILE, &usualLimit);
  sockaddr_in address{
      .sin_family = AF_INET, .sin_port = htons(uint16_t(server.port)), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  std::vector<int> connections;
  for (int i = 0; i < 100; ++i) {
    connections.push_back(socket(AF_INET, SOCK_STREAM, 0));
    ASSERT_EQ(connect(connections.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
  }
  Device device(server.Address(), "phone");
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  for (const int connection : connections) close(connection);
}

// Changes the time by hours, days and years, forwards and backwards.
void ChangeTheClockWhileTheyPlay(int players, int changes) {
  server::GameServer server;
  server.Start(0, Files::DataFolder());
  std::minstd_rand random(7);
  PlayWhile([&] { return server.Port(); }, players,
      [&] {
        int64_t offset = 0;  // of the server's clock, in s
        for (int i = 0; i < changes; ++i) {
          std::this_thread::sleep_for(milliseconds(30));
          constexpr int64_t maxOffsets[] = {3600, 24 * 3600, 5 * 365 * 24 * 3600};
          const int64_t maxOffset = maxOffsets[i % 3], newOffset = int64_t(random()) % (2 * maxOffset) - maxOffset;
          server.PassTime(newOffset - offset);
          offset = newOffset;
        }
      });
}
TEST(Survives, JumpsOfTheClock) { ChangeTheClockWhileTheyPlay(10, 20); }
TEST(Survives, DISABLED_HundredsOfJumpsOfTheClock) { ChangeTheClockWhileTheyPlay(50, 500); }

// ---- killed during its start, while it imports or repairs the state

// What the server's folder contains when the server starts.
struct InitialState {
  std::map<std::string, std::string> files;  // names and contents
  bool isOutdated;                           // the latest changes are lost, so the games have to reload everything
};

void KillWhileItStarts(int players, int kills) {
  const EarlierPlayers earlier(players);
  const std::string earlierText = earlier.Text();
  const std::string folder = Files::DataFolder() + "/server";
  const auto fill = [&](const std::map<std::string, std::string>& files) {
    Files::Delete(folder);
    Files::MakeFolder(folder);
    for (auto& [name, text] : files) Files::WriteAllText(folder + "/" + name, text);
  };
  fill({{"server.json", earlierText}});
  const auto begin = Clock::now();
  Program(folder).Start();
  const int wholeStart = int(std::chrono::duration_cast<milliseconds>(Clock::now() - begin).count());
  const std::string database = Files::ReadAllText(folder + "/server.db");
  ASSERT_FALSE(database.empty());

  const InitialState states[] = {{{{"server.json", earlierText}}, false},
      {{{"server.json", earlierText.substr(0, earlierText.size() / 2)}, {"server.json.last", earlierText}}, true},
      {{{"server.db", database.substr(0, database.size() / 2)}, {"server.db.last", database}}, true}};
  std::minstd_rand random(7);
  for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
    const auto& [files, isOutdated] = states[i % 3];
    SCOPED_TRACE(files.begin()->first + std::to_string(files.size()) + ", number " + std::to_string(i));
    fill(files);
    Program server(folder);
    server.Launch();
    std::this_thread::sleep_for(milliseconds(int(random()) % (wholeStart + 20)));
    server.End(SIGKILL);
    server.Start();
    for (int number : {1, players / 2, players}) {
      Device device = EarlierPlayers::DeviceOf(number, server.Address());
      EXPECT_EQ(earlier.RepeatAnsweredCall(device, number), number);
      EXPECT_EQ(device.Has("c_Cash"), number);
      EXPECT_EQ(device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"), isOutdated);
    }
  }
}
TEST(Survives, BeingKilledAtItsStart) { KillWhileItStarts(100, 3); }
TEST(Survives, DISABLED_BeingKilledAtItsStartHundredsOfTimes) { KillWhileItStarts(300, 200); }

// Earlier versions stored these players in the game's folder. The game keeps its copy.
TEST(Survives, MovingFromTheGamesFolder) {
  const std::string game = Files::DataFolder() + "/game";
  Program server(game, false);
  Files::WriteAllText(game + "/server.json", EarlierPlayers(2).Text());
  setenv("VEXA_ROAD_DATA", game.c_str(), true);
  server.Start();
  unsetenv("VEXA_ROAD_DATA");
  EXPECT_EQ(EarlierPlayers::DeviceOf(2, server.Address()).Has("c_Cash"), 2);
  EXPECT_TRUE(Files::Exists(game + "/server.db"));
  EXPECT_TRUE(Files::Exists(game + "/server/server.db"));
}

}  // namespace
