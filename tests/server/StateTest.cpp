// What the server stores: restarts, damaged and lost files, full disks, and files of earlier versions.
#include <sys/resource.h>
#include <csignal>
#include <functional>
#include <map>
#include "server/Database.h"
#include "tests/server/Device.h"

namespace {

TEST_F(ServerTest, RepeatedCallsAreCarriedOutOnceEvenAfterARestart) {
  device.Begin();
  const std::string body = WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", 70}}}}, device.session);
  device.Send("profileUpdateInventory", body);
  Restart();  // the answer got lost, so the game repeats the call
  EXPECT_EQ(device.Send("profileUpdateInventory", body)["items"]["c_Cash"].AsLong(), 70);
  EXPECT_EQ(device.Has("c_Cash"), 70);
  device.Give("c_Cash", 70);  // the same parameters, but a new call
  EXPECT_EQ(device.Has("c_Cash"), 140);
}

// Versions without a database had the files server.json, server.json.last with its previous text, and recordings/.
TEST_F(ServerTest, PlayersOfEarlierVersionsAreImported) {
  using engine::Files;
  const std::string folder = Files::DataFolder(), file = folder + "/server.json";
  device.Begin();
  const std::string session = device.session;
  device.Give("c_Cash", 70);
  const std::string request = WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", 5}}}}, device.session);
  const Value reply = device.Send("profileUpdateInventory", request);
  const Value mark = device.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  server.Stop();
  Value account, answered = Value::List{};
  {
    server::Database now(folder + "/server.db", false);
    for (auto row = now.Query("SELECT document FROM accounts"); row.Next();) account = engine::ReadJson(row.Text(0));
    for (auto row = now.Query("SELECT request, reply FROM answered"); row.Next();)
      answered.Add(Value::List{row.Text(0), row.Text(1)});
  }
  for (auto section : {"challenges", "gifts", "raceSkips"}) account.EditMap().erase(section);
  account.Set("recordings", Value::Map{{"race", Value::List{Value::Map{{"id", "ab12"}, {"score", 1}}}}});
  const std::string whole = engine::WriteJson(Value::Map{{"nextAccount", 5}, {"nextSession", 2},
      {"accounts", Value::Map{{"1", account}}}, {"devices", Value::Map{{"phone", 1}}},
      {"sessions", Value::Map{{session, Value::Map{{"device", "phone"}, {"answered", answered}}}}}});
  const struct {
    const char* description;
    std::string text;  // of server.json; "": there is no such file
    std::string last;  // of server.json.last
  } files[] = {{"whole", whole, ""}, {"lost", "", whole}, {"damaged", whole.substr(0, 500), whole}};
  for (auto& [description, text, last] : files) {
    SCOPED_TRACE(description);
    server.Stop();
    for (const std::string& old : Files::List(folder)) Files::Delete(old);
    if (!text.empty()) Files::WriteAllText(file, text);
    if (!last.empty()) Files::WriteAllText(file + ".last", last);
    Files::WriteAllText(folder + "/recordings/ab12", "a run");
    device.session = session;
    for (int starts = 0; starts < 2; ++starts) {
      Restart();
      EXPECT_EQ(device.Send("profileUpdateInventory", request), reply) << "the server had answered this call before";
      EXPECT_EQ(device.Has("c_Cash"), 75);
      EXPECT_FALSE(Files::Exists(file));
      EXPECT_FALSE(Files::Exists(file + ".last"));
      EXPECT_TRUE(Files::Exists(folder + "/server.db.last")) << "the new state has a backup from the start";
      EXPECT_EQ(httplib::Client("127.0.0.1", server.Port()).Get("/recordings/ab12")->body, "a run");
    }
    const Value profile = device.Call("sessionInit");
    EXPECT_EQ(profile["gifts"]["freeGiftSlot"].AsLong(), 1);
    EXPECT_EQ(profile["skipDetails"]["freeAvailable"].AsLong(), 1);
    Device tablet(server, "tablet");
    EXPECT_EQ(tablet.Begin()["userID"].AsLong(), 5) << "ids aren't reused";
    EXPECT_NE(tablet.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"], mark) << "the name is taken";
  }
}

TEST_F(ServerTest, DamagedStatesAreRestoredFromTheCopy) {
  using engine::Files;
  const std::string file = Files::DataFolder() + "/server.db";
  device.Begin();
  const auto sendsCases = [&] { return device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"); };
  EXPECT_FALSE(sendsCases()) << "the game has the cases already";
  const auto restart = [&](const std::function<void(std::vector<uint8_t>&)>& damage) {
    server.Stop();
    auto bytes = Files::ReadAllBytes(file);
    damage(bytes);
    Files::WriteAllBytes(file, bytes);
    log.clear();
    Restart();
    return std::ranges::any_of(log, [](auto& line) { return line.find("has been restored from its backup") != line.npos; });
  };
  int64_t cash = 0;
  for (auto& [description, damage] : std::map<std::string, std::function<void(std::vector<uint8_t>&)>>{
           {"cut off", [](auto& bytes) { bytes.resize(bytes.size() / 2); }}, {"no database", [](auto& bytes) { bytes[3] ^= 1; }},
           {"empty", [](auto& bytes) { bytes.clear(); }}, {"a document", [](auto& bytes) {
                                                             const std::string_view found = "\"c_Cash\":";
                                                             *std::ranges::search(bytes, found).begin() = '\n';
                                                           }}}) {
    SCOPED_TRACE(description);
    device.Give("c_Cash", 70);
    EXPECT_TRUE(restart(damage));
    cash += 70;
    EXPECT_EQ(device.Has("c_Cash"), cash);
    EXPECT_TRUE(sendsCases()) << "the game may have cases that the server has lost";
  }
  Files::Delete(file + ".last");
  restart([](auto& bytes) { bytes.resize(5000); });
  EXPECT_EQ(device.Begin()["newUser"].AsLong(), 1);
}

// The player always switches the computer off without ending the game, and then the state is lost.
TEST_F(ServerTest, ACopyIsMadeEvenAfterCrashes) {
  using engine::Files;
  const std::string first = Files::DataFolder(), second = first + "/second", third = first + "/third";
  device.Begin();
  device.Give("c_Cash", 70);
  for (const std::string part : {"/server.db", "/server.db-wal"})
    Files::WriteAllBytes(second + part, Files::ReadAllBytes(first + part));
  server.Start(0, second);
  ASSERT_TRUE(Files::Exists(second + "/server.db.last"));
  Files::WriteAllBytes(third + "/server.db.last", Files::ReadAllBytes(second + "/server.db.last"));
  server.Start(0, third);
  EXPECT_EQ(device.Has("c_Cash"), 70);
}

TEST_F(ServerTest, LocksItsState) {
  server::GameServer other;
  EXPECT_THROW(other.Start(0, engine::Files::DataFolder()), std::runtime_error);
}

// Prevents files from growing, as on a full disk.
struct FullDisk {
  rlimit before;
  FullDisk() {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
};

TEST_F(ServerTest, FailedWritesChangeNothing) {
  Device(server, "tablet").Begin();  // otherwise the state would be empty, and fit on the disk
  const Value player = device.Begin()["userID"];
  device.Give("c_Cash", 70);
  {
    const FullDisk full;
    for (auto call : {"profileDelete", "sessionLogout"}) {
      device.Call(call);
      EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY) << call;
      server.PassTime(5);
      EXPECT_EQ(device.Call("sessionInit")["userID"], player) << "reading is still possible";
    }
    device.Give("c_Cash", 5);
    EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
    EXPECT_EQ(device.Has("c_Cash"), 70);
  }
  device.Give("c_Cash", 5);
  EXPECT_EQ(device.Has("c_Cash"), 75);
}

TEST_F(ServerTest, NewPlayersCanBeginOnceTheFolderIsWritable) {
  using engine::Files;
  server.Stop();
  const std::string file = Files::DataFolder() + "/server.db";
  Files::Delete(file);
  Files::MakeFolder(file);
  Restart();
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
  Files::Delete(file);
  EXPECT_EQ(device.Begin()["newUser"].AsLong(), 1);
  device.Give("c_Cash", 70);
  Restart();
  EXPECT_EQ(device.Has("c_Cash"), 70);
}

// A later version derives other listings from the players' documents.
TEST_F(ServerTest, NewVersionsUpdateAllListings) {
  device.Begin();
  const auto choose = [](Device& by) {
    return by.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  };
  const Value name = choose(device);
  server.Stop();
  server::Database(engine::Files::DataFolder() + "/server.db", false).ExecuteScript("DELETE FROM marks; PRAGMA user_version = 1");
  Restart();
  Device tablet(server, "tablet");
  tablet.Begin();
  EXPECT_NE(choose(tablet), name);
}

}  // namespace
