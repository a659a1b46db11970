/*
 * Runs the game server as a child process, kills it while threads play against it, and compares
 * what the restarted server knows with what the players counted. Program owns the process and its
 * current port; Player keeps the expected cash, gold, cases and name beside its Device. PlayWhile
 * lets players change things in threads until a disturbance is over, joins them, and then checks
 * their books. Other disturbances are a reader that holds the database open, a low limit on open
 * files, a jumping clock, and kills while the server imports or repairs its state.
 */
#include <fcntl.h>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <random>
#include <thread>
#include "engine/net/Ciphers.h"
#include "server/Database.h"
#include "tests/server/Device.h"

// Kills the server, as a separate program, at random moments while many devices change their data. Each change has to be carried
// out exactly once. The normal tests take seconds; run the long ones, too, after changing how players are stored:
//   build/test-server --gtest_also_run_disabled_tests --gtest_filter='*Holds*'
namespace {

using engine::Files, engine::Value;
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

// The game server as a program of its own.
struct Program {
  // The folder has to exist before Launch, because opening the log there creates the file but not
  // its folder.
  explicit Program(std::string folder, bool isNamed = true) : folder(std::move(folder)), isNamed(isNamed) {
    Files::MakeFolder(this->folder);
  }
  ~Program() { End(SIGTERM); }

  void Launch() {  // doesn't wait until the server accepts calls
    int out[2];
    // Both ends close when the child executes its program. Just the duplicate made at descriptor 1
    // stays open there, as the server's standard output.
    ASSERT_EQ(::pipe2(out, O_CLOEXEC), 0);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, out[1], 1);
    // Appending keeps the messages of earlier launches, which KillWhileTheyPlay searches at its
    // end.
    posix_spawn_file_actions_addopen(&files, 2, Log().c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    // The server is expected beside the test program, whatever the current folder is.
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vexa-road-server";
    const char* arguments[] = {path.c_str(), "0", isNamed ? folder.c_str() : "", nullptr};
    const int failed = ::posix_spawn(&process, path.c_str(), &files, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&files);
    ::close(out[1]);
    // Since this process has closed its writing end, a server that dies without printing makes the
    // read in Start return 0 instead of blocking.
    answers = out[0];
    ASSERT_EQ(failed, 0) << path;
  }
  // Blocks until the server prints its address, and takes the port from it, which can be another
  // one after each launch.
  void Start() {
    Launch();
    char address[100] = "";  // "http://127.0.0.1:8147/call/"
    ASSERT_GT(::read(answers, address, sizeof address - 1), 0) << "it doesn't start: " << Files::ReadAllText(Log());
    // The last colon comes right before the port, and atoi stops at the slash behind it:
    // ":8147/call/" gives 8147.
    port = std::atoi(std::strrchr(address, ':') + 1);
  }
  // SIGKILL leaves the server no chance to finish its writing. Waiting for the process ensures
  // that it is gone before another one opens the same database. With process at 0, a second End,
  // such as the destructor's, does nothing.
  void End(int signal) {
    if (process) ::kill(process, signal);
    if (process) ::waitpid(process, nullptr, 0);
    if (process) ::close(answers);
    process = 0;
  }
  std::string Log() const { return folder + "/log"; }
  // Gives a function rather than a number, so that devices find the new port after a restart. It
  // refers to this object, which therefore has to outlive the players.
  auto Address() {
    return [this] { return port.load(); };
  }

  const std::string folder;
  const bool isNamed;         // otherwise it uses its default folder, inside the game's
  // Atomic because Start changes it while the players' threads read it.
  std::atomic<int> port = 1;  // initially a port without a server
  pid_t process = 0;
  int answers = -1;
};

// A player who continues whatever happens to the server, and knows the expected result of each call.
class Player {
 public:
  // The number is also the seed, so a player draws the same sequence in each run. std::minstd_rand
  // turns seed 0 into 1, which gives players 0 and 1 the same sequence.
  Player(std::function<int()> port, int number)
      : device(std::move(port), "phone " + std::to_string(number)), number(number), random(unsigned(number)) {}

  // Repeats a call until there is an answer, and starts a new session if the server has lost the old one, like the game.
  Value Call(const std::string& name, const Value& sent = Value::Map{}) {
    for (;;) {
      // Sealed once and sent again unchanged, because the server recognizes a repeated call by a
      // digest of its name and body. A new session needs a newly sealed body, hence the outer
      // loop.
      const std::string body = device.Sealed(sent);
      Value answer = device.Send(name, body);
      // There is no limit to the attempts: a server that stays away would keep this thread, and
      // the join in PlayWhile, waiting.
      while (device.error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) {
        ++repeated;
        std::this_thread::sleep_for(milliseconds(5));
        answer = device.Send(name, body);
      }
      // A refused sessionInit is reported as a failure here; otherwise it would call itself
      // without end. Callers count a change once, so a call refused for its lost session must not
      // have changed anything.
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
    // Counted before the call, so that a kill that waits for a certain count can hit the call
    // while it runs. Rounds that find too little gold or no case count too.
    ++changes;
    ++changesOfAll;
    // The numbers 5 and 6 both reach the default, so two of seven rounds exchange gold for cash.
    switch (random() % 7) {
      case 0: {
        // The player's number and count make the ID unique, as in "3 pays 12", while repetitions
        // of the call keep the same ID. A purchase carried out twice would show as 1000 more gold
        // instead of 500.
        const std::string pack = "1ra32_kovrarun_goldpack_tier05", id = std::to_string(number) + " pays " + std::to_string(changes);
        const Value bought =
            Call("storePurchase", Value::Map{{"sku", pack}, {"transactionId", id}, {"receipt", "practice " + pack + " " + id}});
        gold += 500;
        EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
        break;
      }
      case 1: {
        // Call expects success, so a case that the player can't pay must not be requested. The
        // first 100 gold aren't enough; one purchase makes them 600, which pays for three cases.
        if (gold < 200) break;
        const Value bought = Call("caseSetPending",
            Value::Map{{"caseID", "Store_Rare"}, {"caseType", "StoreCase"}, {"caseCategory", "instant"},
                {"items", Value::Map{{"c_Gold", -200}}}});
        gold -= 200;
        ++cases;
        EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
        EXPECT_EQ(int(bought["pendingCases"].Count()), cases);
        break;
      }
      case 2: {
        // Without a pending case there would be no first entry to take the ID from.
        if (!cases) break;
        const std::string first = Call("caseGetAll")["pendingCases"].AsMap().begin()->first;
        const Value opened = Call("caseClaimInstant", Value::Map{{"pendingCaseID", first}, {"items", Value::Map{{"c_Cash", 9}}}});
        cash += 9;
        --cases;
        EXPECT_EQ(opened["items"]["c_Cash"].AsLong(), cash);
        EXPECT_EQ(int(opened["pendingCases"].Count()), cases);
        break;
      }
      case 3:  // players compete for the same names
        // The second word is number 1, 2 or 3, so players 1, 4 and 7 all ask for the same pair.
        // The server may answer with a different name, and that one is remembered.
        name = Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1 + number % 3}})["displayName"].AsText();
        break;
      case 4: Call("sessionInit", Value::Map{{"l", "en"}}); break;
      default: {
        // Never more than the player has, so gold can't fall below 0. Spending 3 gold brings 51
        // cash; with no gold the call is made all the same and changes nothing.
        const int64_t spent = std::min(gold, 1 + int64_t(random() % 5));
        const Value now =
            Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -spent}, {"c_Cash", 17 * spent}}}});
        cash += 17 * spent;
        gold -= spent;
        EXPECT_EQ(now["items"]["c_Cash"].AsLong(), cash);
      }
    }
  }
  // Compares the totals, which reveals changes that were lost as well as those carried out twice.
  // A player who never chose a name doesn't compare it.
  void LookAround() {
    const Value all = Call("sessionWhoAmI");
    EXPECT_EQ(all["items"]["c_Cash"].AsLong(), cash) << number;
    EXPECT_EQ(all["items"]["c_Gold"].AsLong(), gold) << number;
    EXPECT_EQ(int(all["pendingCases"].Count()), cases) << number;
    EXPECT_TRUE(name.empty() || all["displayName"].AsText() == name) << name;
  }

  Device device;
  int changes = 0, repeated = 0, cases = 0;
  // The books start with the gold that a new account has, and have to follow if that amount
  // changes.
  int64_t cash = 0, gold = 100;
  std::string name;
  // Counts for all players together and is never reset, so it has to be compared with an earlier
  // value of itself.
  static inline std::atomic<int> changesOfAll = 0;

 private:
  const int number;
  std::minstd_rand random;
};

// All players play at once until `happens` returns. Then the server's data has to match what each of them knows.
void PlayWhile(
    const std::function<int()>& port, int players, const std::function<void()>& happens,
    const std::function<void()>& restarts = [] {}) {
  std::atomic<bool> isOver = false;
  // A deque, because adding players must not move the earlier ones, which their threads are
  // already using.
  std::deque<Player> all;
  std::vector<std::thread> threads;
  // The player is created by the capture, in this thread and before the new one starts, so the
  // deque is never changed by two threads.
  for (int i = 0; i < players; ++i)
    threads.emplace_back([&isOver, &player = all.emplace_back(port, i)] {
      player.Begin();
      while (!isOver && !testing::Test::HasFailure()) player.ChangeSomething();
    });
  // Has to leave a running server behind, since players repeat their last call until it is
  // answered.
  happens();
  isOver = true;
  for (auto& thread : threads) thread.join();
  // After the last change, so that a restarted server answers the checks from its files and not
  // from memory.
  restarts();
  int changes = 0, repeated = 0;
  std::set<std::string> names;
  for (Player& player : all) {
    player.LookAround();
    changes += player.changes;
    repeated += player.repeated;
    // Players who asked for the same words must have received different names.
    EXPECT_TRUE(player.name.empty() || names.insert(player.name).second) << player.name << " is two players' name";
  }
  std::printf("%d players made %d changes, and called %d times in vain\n", players, changes, repeated);
}

void KillWhileTheyPlay(int players, int kills) {
  Program server(Files::DataFolder() + "/server");
  server.Start();
  std::minstd_rand random(7);
  const auto again = [&] {
    server.End(SIGKILL);
    server.Start();
  };
  PlayWhile(
      server.Address(), players,
      [&] {
        for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
          // Waits for 0 to 59 further changes: at a count of 120, a draw of 25 kills the server
          // once change 145 has begun.
          const int until = Player::changesOfAll + int(random() % 60);
          while (Player::changesOfAll < until && !testing::Test::HasFailure()) std::this_thread::sleep_for(milliseconds(1));
          // Players stop at the first failure and the count stops with them, which is why both
          // loops also end on a failure.
          again();
        }
      },
      again);
  // Holds the error output of all launches, so a complaint at one restart fails the test even if
  // the players' data matches.
  const std::string log = Files::ReadAllText(server.Log());
  for (auto trouble : {"damaged", "was lost", "failed"}) EXPECT_EQ(log.find(trouble), log.npos) << log;
}
TEST(Holds, WhenItIsKilled) { KillWhileTheyPlay(10, 5); }
TEST(Holds, DISABLED_WhenItIsKilledHundredsOfTimes) { KillWhileTheyPlay(50, 300); }

// For example SQLite's command-line program, or one that copies the file.
TEST(Holds, WhenAnotherProgramReadsItsFile) {
  Program server(Files::DataFolder() + "/server");
  server.Start();
  Player player(server.Address(), 1);
  player.Begin();
  {
    server::Database look(server.folder + "/server.db", false);
    // In SQLite, a plain BEGIN doesn't start reading yet. The query below does, and from then on
    // the open transaction holds on to its state of the database.
    look.ExecuteScript("BEGIN");
    EXPECT_TRUE(look.Query("SELECT 1 FROM accounts").Next());
    for (int i = 0; i < 260; ++i) {  // until SQLite's write-ahead log is long enough to be restarted
      // Alternating letters make each text differ from the stored one. Together the calls write
      // more than 10 million characters, while the cash stays as the player knows it.
      const std::string much(40'000, char('a' + i % 2));
      player.Call(
          "profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", 0}}}, {"data", Value::Map{{"notes", much}}}});
    }
    EXPECT_EQ(player.repeated, 0) << "calls wait for the reader instead of failing";
  }
  // The reader is gone now. These changes have to survive the kill, although the log grew long
  // before them.
  for (int i = 0; i < 20; ++i) player.ChangeSomething();
  server.End(SIGKILL);
  server.Start();
  player.LookAround();
}

// Each connection counts as an open file, of which most systems allow a thousand per program.
TEST(Holds, WhenThereAreMoreConnectionsThanAllowedFiles) {
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  const rlimit few{60, usual.rlim_max};
  // The server inherits the limit when it is started. Only the soft limit is lowered, because an
  // ordinary process can't raise its hard limit again.
  setrlimit(RLIMIT_NOFILE, &few);
  Program server(Files::DataFolder() + "/server");
  server.Start();
  // This process needs more than 60 files itself, for the 100 connections below.
  setrlimit(RLIMIT_NOFILE, &usual);
  sockaddr_in at{
      .sin_family = AF_INET, .sin_port = htons(uint16_t(server.port)), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  // Connections that never send a call. They stay open until the device has been served.
  std::vector<int> lazy;
  for (int i = 0; i < 100; ++i) {
    lazy.push_back(socket(AF_INET, SOCK_STREAM, 0));
    ASSERT_EQ(connect(lazy.back(), reinterpret_cast<const sockaddr*>(&at), sizeof at), 0);
  }
  Device device(server.Address(), "phone");
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  for (const int one : lazy) close(one);
}

// Changes the time by hours, days and years, forwards and backwards.
void TurnTheClockWhileTheyPlay(int players, int turns) {
  // Runs inside the test's process, because the clock is moved by calling PassTime directly.
  server::GameServer server;
  server.Start(0, Files::DataFolder());
  std::minstd_rand random(7);
  PlayWhile([&] { return server.Port(); }, players,
      [&] {
        int64_t ahead = 0;
        for (int i = 0; i < turns; ++i) {
          std::this_thread::sleep_for(milliseconds(30));
          const int64_t longest[] = {3600, 24 * 3600, 5 * 365 * 24 * 3600};
          // An offset from the real time, at most an hour, a day or five years either way. For the
          // hour, a draw of 5000 gives 5000 % 7200 - 3600 = 1400 seconds.
          const int64_t now = int64_t(random()) % (2 * longest[i % 3]) - longest[i % 3];
          // PassTime takes a difference: going from 1400 seconds ahead to 600 behind passes -2000.
          server.PassTime(now - ahead);
          ahead = now;
        }
      });
}
TEST(Holds, WhenTheClockJumps) { TurnTheClockWhileTheyPlay(10, 20); }
TEST(Holds, DISABLED_WhenTheClockJumpsHundredsOfTimes) { TurnTheClockWhileTheyPlay(50, 500); }

// ---- killed during its start, while it imports or repairs the state

// What the server's folder contains when the server starts.
struct World {
  std::map<std::string, std::string> files;  // names and contents
  bool isBehind;                             // the latest changes are lost, so the games have to reload everything
};

// Players in the format of earlier versions. Player number 7 has 7 cash, and a stored answer to an earlier call.
struct EarlierPlayers {
  // Lets a real server create one account, then copies its document for each player and changes
  // the ID, device and cash.
  explicit EarlierPlayers(int count) : count(count) {
    const std::string folder = Files::DataFolder() + "/one";
    Program server(folder);
    server.Start();
    Player(server.Address(), 1).Begin();
    // The server has to be gone before its database is opened here.
    server.End(SIGTERM);
    Value account;
    server::Database now(folder + "/server.db", false);
    for (auto row = now.Query("SELECT document FROM accounts"); row.Next();) account = engine::ReadJson(row.Text(0));
    Value::Map accounts, devices, sessions;
    for (int i = 1; i <= count; ++i) {
      account.Set("userID", i);
      account.Set("device", Device(i));
      account.EditMap()["items"].Set("c_Cash", i);
      accounts[std::to_string(i)] = account;
      devices[Device(i)] = i;
      // The list starts with an empty entry, so the request of player 7 is at index 7.
      requests.push_back(WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", i}}}}, Session(i)));
      // Has to be formed as the server does it, from the call's name, a slash and the sealed body;
      // otherwise it wouldn't find the stored answer and would carry out the call again.
      const std::string digest = engine::ToHex(engine::Md5("profileUpdateInventory/" + requests.back()));
      sessions[Session(i)] = Value::Map{{"device", Device(i)}, {"answered", Value::List{Value(Value::List{digest, Reply(i)})}}};
    }
    text = engine::WriteJson(Value::Map{{"nextAccount", count + 1}, {"nextSession", 1}, {"accounts", std::move(accounts)},
        {"devices", std::move(devices)}, {"sessions", std::move(sessions)}});
  }
  static std::string Device(int number) { return "phone " + std::to_string(number); }
  // Player 7 has session "5a1000007". Requests and replies are sealed with it, so a test has to
  // give its device the same one.
  static std::string Session(int number) { return "5a" + std::to_string(1000000 + number); }
  static std::string Reply(int number) {
    return engine::WriteJson(Value::Map{{"p", WireFormat::Seal(Value::Map{{"earlier", number}}, Session(number))}});
  }
  const int count;
  std::vector<std::string> requests{""};  // by the player's number; each was answered before
  std::string text;
};

void KillWhileItStarts(int players, int kills) {
  const EarlierPlayers earlier(players);
  const std::string folder = Files::DataFolder() + "/server";
  const auto fill = [&](const std::map<std::string, std::string>& files) {
    // Removes what the previous round left, so that the server sees nothing but the given files.
    Files::Delete(folder);
    Files::MakeFolder(folder);
    for (auto& [name, text] : files) Files::WriteAllText(folder + "/" + name, text);
  };
  fill({{"server.json", earlier.text}});
  const auto begin = Clock::now();
  // The temporary object ends the server in the same statement, so the measured time includes its
  // shutdown, and the database is read after the process has ended.
  Program(folder).Start();
  const int wholeStart = int(std::chrono::duration_cast<milliseconds>(Clock::now() - begin).count());
  const std::string database = Files::ReadAllText(folder + "/server.db");
  ASSERT_EQ(database, Files::ReadAllText(folder + "/server.db")) << "the server has written everything";

  // A complete file to import, then a text and a database that are each cut in half beside a
  // complete backup. Falling back to the backup is what makes a server behind.
  const World worlds[] = {{{{"server.json", earlier.text}}, false},
      {{{"server.json", earlier.text.substr(0, earlier.text.size() / 2)}, {"server.json.last", earlier.text}}, true},
      {{{"server.db", database.substr(0, database.size() / 2)}, {"server.db.last", database}}, true}};
  std::minstd_rand random(7);
  for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
    const auto& [files, isBehind] = worlds[i % 3];
    SCOPED_TRACE(files.begin()->first + std::to_string(files.size()) + ", number " + std::to_string(i));
    fill(files);
    Program server(folder);
    server.Launch();
    // If a whole start takes 180 ms, the kill comes after 0 to 199 ms, so it can also hit just
    // after the start.
    std::this_thread::sleep_for(milliseconds(int(random()) % (wholeStart + 20)));
    server.End(SIGKILL);
    // Has to cope with whatever the killed start left in the folder.
    server.Start();
    for (int number : {1, players / 2, players}) {
      Device device(server.Address(), earlier.Device(number));
      device.session = earlier.Session(number);
      // Sends a request that was answered before the import. The stored reply contains the
      // player's number; if the call were carried out again, player 7 would have 14 cash instead
      // of 7.
      EXPECT_EQ(device.Send("profileUpdateInventory", earlier.requests[size_t(number)])["earlier"].AsInt(), number);
      EXPECT_EQ(device.Has("c_Cash"), number);
      // The cases come back, despite hideCases, exactly when the server had to use its backup.
      EXPECT_EQ(device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"), isBehind);
    }
  }
}
TEST(Holds, WhenItIsKilledAsItStarts) { KillWhileItStarts(100, 3); }
TEST(Holds, DISABLED_WhenItIsKilledAsItStartsHundredsOfTimes) { KillWhileItStarts(300, 200); }

// Earlier versions stored these players in the game's folder. The game keeps its copy.
TEST(Holds, PlayersFromTheGamesFolder) {
  const EarlierPlayers earlier(2);
  const std::string game = Files::DataFolder() + "/game";
  Program server(game, false);
  Files::WriteAllText(game + "/server.json", earlier.text);
  // The child gets a copy of this process's environment when it starts, so the variable is needed
  // just around Start.
  setenv("VEXA_ROAD_DATA", game.c_str(), true);
  server.Start();
  unsetenv("VEXA_ROAD_DATA");
  Device device(server.Address(), earlier.Device(2));
  device.session = earlier.Session(2);
  EXPECT_EQ(device.Has("c_Cash"), 2);
  EXPECT_TRUE(Files::Exists(game + "/server.db"));
  EXPECT_TRUE(Files::Exists(game + "/server/server.db"));
}

}  // namespace
