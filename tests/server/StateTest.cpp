// The server's stored data after restarts, with damaged or lost files, and on full disks.
// ImportTest.cpp tests the files of earlier versions.
#include <sys/resource.h>
#include <csignal>
#include "server/Database.h"
#include "tests/server/Device.h"

using engine::Files;

namespace {

TEST_F(ServerTest, RepeatedCallsAreCarriedOutOnceEvenAfterARestart) {
  device.Begin();
  const std::string body = WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", 70}}}}, device.session);
  device.Send("profileUpdateInventory", body);
  Restart();
  // The answer got lost, so the game repeats the call.
  EXPECT_EQ(device.Send("profileUpdateInventory", body)["items"]["c_Cash"].AsLong(), 70);
  EXPECT_EQ(device.AmountOf("c_Cash"), 70);
  device.Give("c_Cash", 70);  // the same parameters, but a new call
  EXPECT_EQ(device.AmountOf("c_Cash"), 140);
}

using Bytes = std::vector<uint8_t>;

// Ways in which the database's file can be damaged.
void CutInHalf(Bytes& file) { file.resize(file.size() / 2); }
void Clear(Bytes& file) { file.clear(); }
void DamageHeader(Bytes& file) { file[3] ^= 1; }
void DamagePlayer(Bytes& file) {  // the file is still a database, but the player's document isn't valid JSON
  const std::string_view key = "\"c_Cash\":";
  *std::ranges::search(file, key).begin() = '\n';  // replaces the key's opening quotation mark
}

struct DamagedStateTest : ServerTest {
  const std::string file = Files::DataFolder() + "/server.db";

  DamagedStateTest() { device.Begin(); }
  void RestartWith(void (*damage)(Bytes&)) {
    server.Stop();
    Bytes bytes = Files::ReadAllBytes(file);
    damage(bytes);
    Files::WriteAllBytes(file, bytes);
    log.clear();
    Restart();
  }
  bool HasRestoredBackup() const {  // whether the server restored its backup at the last start
    return std::ranges::any_of(log, [](auto& line) { return line.find("has been restored from its backup") != line.npos; });
  }
  // Starts a session in which the game reports that it already has the player's cases. Returns whether the server still sends them.
  bool SendsCasesAgain() { return device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"); }
};

TEST_F(DamagedStateTest, TheBackupReplacesADamagedDatabase) {
  EXPECT_FALSE(SendsCasesAgain());
  int64_t cash = 0;
  for (auto& [description, damage] :
      {std::pair{"cut in half", &CutInHalf}, {"empty", &Clear}, {"header", &DamageHeader}, {"player", &DamagePlayer}}) {
    SCOPED_TRACE(description);
    device.Give("c_Cash", 70);
    cash += 70;
    RestartWith(damage);
    EXPECT_TRUE(HasRestoredBackup());
    EXPECT_EQ(device.AmountOf("c_Cash"), cash);
    EXPECT_TRUE(SendsCasesAgain()) << "the game may have cases that the server has lost";
  }
}

TEST_F(DamagedStateTest, WithoutABackupPlayersStartAgain) {
  device.Give("c_Cash", 70);
  server.Stop();
  Files::Delete(file + ".last");  // the backup, which the server has just written
  RestartWith(&CutInHalf);
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Cash"), 0);
}

// Some players always switch the computer off without ending the game.
TEST_F(ServerTest, ABackupIsMadeEvenAfterCrashes) {
  const std::string runningFolder = Files::DataFolder();
  const std::string crashedFolder = runningFolder + "/crashed", lostFolder = runningFolder + "/lost";
  device.Begin();
  device.Give("c_Cash", 70);
  // The computer is switched off: only what is on the disk remains.
  for (const std::string part : {"/server.db", "/server.db-wal"})
    Files::WriteAllBytes(crashedFolder + part, Files::ReadAllBytes(runningFolder + part));
  server.Start(0, crashedFolder);
  ASSERT_TRUE(Files::Exists(crashedFolder + "/server.db.last"));
  // Then the database is lost, and only its backup remains.
  Files::WriteAllBytes(lostFolder + "/server.db.last", Files::ReadAllBytes(crashedFolder + "/server.db.last"));
  server.Start(0, lostFolder);
  EXPECT_EQ(device.AmountOf("c_Cash"), 70);
}

TEST_F(ServerTest, LocksItsState) {
  server::GameServer other;
  EXPECT_THROW(other.Start(0, Files::DataFolder()), std::runtime_error);
}

// Prevents files from growing, as on a full disk. Writing beyond the limit then fails, but doesn't end the process.
struct FullDisk {
  rlimit before;
  FullDisk() {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &before);
    constexpr rlim_t maxSize = 1000;  // bytes; the database's files are longer already
    const rlimit full{maxSize, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
};

TEST_F(ServerTest, FailedWritesChangeNothing) {
  const Value player = device.Begin()["userID"];
  device.Give("c_Cash", 70);
  {
    const FullDisk full;
    for (auto call : {"profileDelete", "sessionLogout"}) {
      device.Call(call);
      EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY) << call;
      server.PassTime(5);  // so that the session start has a new time to store, which fails
      EXPECT_EQ(device.Call("sessionInit")["userID"], player) << "the player can't be read";
    }
    device.Give("c_Cash", 5);
    EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
    EXPECT_EQ(device.AmountOf("c_Cash"), 70);
  }
  device.Give("c_Cash", 5);
  EXPECT_EQ(device.AmountOf("c_Cash"), 75);
}

TEST_F(ServerTest, NewPlayersCanBeginOnceTheFolderIsWritable) {
  server.Stop();
  const std::string file = Files::DataFolder() + "/server.db";
  Files::Delete(file);
  Files::MakeFolder(file);  // a folder with the file's name prevents the server from creating the file
  Restart();
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
  Files::Delete(file);
  EXPECT_EQ(device.Begin()["newUser"].AsLong(), 1);
  device.Give("c_Cash", 70);
  Restart();
  EXPECT_EQ(device.AmountOf("c_Cash"), 70);
}

// A new version may list players differently, so the first start with it lists all of them again. Here, version 1 has left an empty
// list of the names in use ("marks").
TEST_F(ServerTest, NewVersionsUpdateAllListings) {
  device.Begin();
  const auto choose = [](Device& by) {
    return by.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  };
  const Value name = choose(device);
  server.Stop();
  server::Database(Files::DataFolder() + "/server.db").ExecuteScript("DELETE FROM marks; PRAGMA user_version = 1");
  Restart();
  Device tablet(server, "tablet");
  tablet.Begin();
  EXPECT_NE(choose(tablet), name);
}

}  // namespace
