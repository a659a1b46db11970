// The server's stored data after restarts, with damaged or lost files, and on full disks.
// ImportTest.cpp tests the files of earlier versions.
#include <sys/resource.h>
#include <csignal>
#include "server/Database.h"
#include "tests/server/ServerTest.h"

using engine::Files;

namespace {

TEST_F(ServerTest, ARepeatedCallIsCarriedOutOnceEvenAfterARestart) {
  device.Begin();
  const std::string body = device.Sealed(Value::Map{{"items", Value::Map{{"c_Cash", 70}}}});
  device.Send("profileUpdateInventory", body);
  Restart();
  // The answer got lost, so the game repeats the call.
  EXPECT_EQ(device.Send("profileUpdateInventory", body)["items"]["c_Cash"].AsLong(), 70);
  EXPECT_EQ(device.AmountOf("c_Cash"), 70);

  device.Give("c_Cash", 70);
  EXPECT_EQ(device.AmountOf("c_Cash"), 140) << "a new call with the same parameters counts as a repetition";
}

// ---- damaged and lost databases

using Bytes = std::vector<uint8_t>;

void CutInHalf(Bytes& file) { file.resize(file.size() / 2); }
void Clear(Bytes& file) { file.clear(); }
void DamageHeader(Bytes& file) { file[3] ^= 1; }
void DamagePlayer(Bytes& file) {  // the file is still a database, but the player's document isn't valid JSON
  const std::string_view key = "\"c_Cash\":";
  *std::ranges::search(file, key).begin() = '\n';  // replaces the key's opening quotation mark
}

struct DamagedStateTest : ServerTest {
  const std::string database = Files::DataFolder() + "/server.db";
  const std::string backup = database + ".last";  // updated when the server stops

  DamagedStateTest() { device.Begin(); }

  void RestartWith(void (*damage)(Bytes&)) {
    server.Stop();
    Bytes bytes = Files::ReadAllBytes(database);
    damage(bytes);
    Files::WriteAllBytes(database, bytes);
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
  const struct {
    const char* description;
    void (*damage)(Bytes&);
  } cases[] = {
      {"cut in half", CutInHalf},
      {"empty", Clear},
      {"damaged header", DamageHeader},
      {"damaged player", DamagePlayer},
  };
  EXPECT_FALSE(SendsCasesAgain()) << "an intact database sends cases that the game has";
  int64_t cash = 0;
  for (auto& [description, damage] : cases) {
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
  Files::Delete(backup);
  RestartWith(CutInHalf);
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Cash"), 0);
}

// Some players always switch the computer off without ending the game, so the server never stops properly.
TEST_F(ServerTest, TheStartAfterACrashMakesABackup) {
  const std::string folder = Files::DataFolder();
  device.Begin();
  device.Give("c_Cash", 70);

  // The computer is switched off: only what is on the disk remains.
  const std::string crashedFolder = folder + "/crashed";
  for (const char* file : {"/server.db", "/server.db-wal"})
    Files::WriteAllBytes(crashedFolder + file, Files::ReadAllBytes(folder + file));
  server.Start(/*port=*/0, crashedFolder);
  ASSERT_TRUE(Files::Exists(crashedFolder + "/server.db.last"));

  // Then the database is lost: only its backup remains.
  const std::string lostFolder = folder + "/lost";
  Files::WriteAllBytes(lostFolder + "/server.db.last", Files::ReadAllBytes(crashedFolder + "/server.db.last"));
  server.Start(/*port=*/0, lostFolder);
  EXPECT_EQ(device.AmountOf("c_Cash"), 70);
}

// ---- files that can't be used

TEST_F(ServerTest, LocksItsState) {
  server::GameServer other;
  EXPECT_THROW(other.Start(/*port=*/0, Files::DataFolder()), std::runtime_error);
}

// Prevents files from growing, as on a full disk. Writing beyond the limit then fails, but doesn't end the process.
struct FullDisk {
  rlimit usualLimit;

  FullDisk() {
    constexpr rlim_t maxSize = 1000;  // bytes; the database's files are longer already
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &usualLimit);
    const rlimit limit{maxSize, usualLimit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usualLimit); }
};

TEST_F(ServerTest, FailedWritesChangeNothing) {
  device.Begin();
  device.Give("c_Cash", 70);
  {
    const FullDisk fullDisk;
    device.Give("c_Cash", 5);
    EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
    EXPECT_EQ(device.AmountOf("c_Cash"), 70);
  }
  device.Give("c_Cash", 5);
  EXPECT_EQ(device.AmountOf("c_Cash"), 75);
}

TEST_F(ServerTest, PlayersCanStartSessionsOnAFullDisk) {
  const Value player = device.Begin()["userID"];
  const FullDisk fullDisk;
  for (const char* refusedCall : {"profileDelete", "sessionLogout"}) {
    device.Call(refusedCall);
    EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY) << refusedCall;
    server.PassTime(5);  // after a pause, the server has to store the time of the new session
    EXPECT_EQ(device.Call("sessionInit")["userID"], player) << "the player is gone after " << refusedCall;
  }
}

TEST_F(ServerTest, NewPlayersCanBeginOnceTheFolderIsWritable) {
  server.Stop();
  const std::string database = Files::DataFolder() + "/server.db";
  Files::Delete(database);
  Files::MakeFolder(database);  // a folder of this name prevents the server from creating the file
  Restart();
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);

  Files::Delete(database);
  EXPECT_EQ(device.Begin()["newUser"].AsLong(), 1);
  device.Give("c_Cash", 70);
  Restart();
  EXPECT_EQ(device.AmountOf("c_Cash"), 70);
}

// ---- new versions of the server

// The table "marks" lists the names that are in use. A new version may list other names, so its first start fills the table again.
// Here, version 1 has left an empty table.
TEST_F(ServerTest, ANewVersionListsTheNamesInUseAgain) {
  const auto chooseName = [](Device& player) {
    return player.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  };
  device.Begin();
  const Value name = chooseName(device);
  server.Stop();
  server::Database(Files::DataFolder() + "/server.db").ExecuteScript("DELETE FROM marks; PRAGMA user_version = 1");
  Restart();

  Device tablet(server, "tablet");
  tablet.Begin();
  EXPECT_NE(chooseName(tablet), name);
}

}  // namespace
