#include <map>
#include "tests/server/EarlierPlayers.h"

using engine::Files;

namespace {

// A server that finds the files of an earlier version: server.json with the players, server.json.last with its previous text, and
// recordings/ with their races.
struct ImportTest : ServerTest {
  EarlierPlayers earlier{1};
  const std::string folder = Files::DataFolder();

  // Starts the server in a folder with only these files.
  void StartWith(const std::map<std::string, std::string>& files) {
    server.Stop();
    for (const std::string& file : Files::List(folder)) Files::Delete(file);
    for (auto& [name, text] : files) Files::WriteAllText(folder + "/" + name, text);
    Restart();
  }
  Device ImportedPlayer() {
    return EarlierPlayers::DeviceOf(1, [this] { return server.Port(); });
  }
};

TEST_F(ImportTest, PlayersAreReadFromTheIntactFile) {
  using FileTexts = std::map<std::string, std::string>;  // texts of files by their names
  const std::string intact = earlier.Text(), damaged = intact.substr(0, 500);
  const FileTexts onlyFile{{"server.json", intact}}, onlyBackup{{"server.json.last", intact}};
  const FileTexts damagedFile{{"server.json", damaged}, {"server.json.last", intact}};
  for (const FileTexts& files : {onlyFile, onlyBackup, damagedFile}) {
    SCOPED_TRACE(files.begin()->first + ", number of files: " + std::to_string(files.size()));
    StartWith(files);
    for (const char* start : {"the import", "the next start"}) {
      SCOPED_TRACE(start);
      Device player = ImportedPlayer();
      EXPECT_EQ(player.AmountOf("c_Cash"), 1);
      EXPECT_EQ(earlier.RepeatAnsweredCall(player, /*number=*/1), 1);
      EXPECT_FALSE(Files::Exists(folder + "/server.json"));
      EXPECT_FALSE(Files::Exists(folder + "/server.json.last"));
      EXPECT_TRUE(Files::Exists(folder + "/server.db.last")) << "the new database has a backup from the start";
      Restart();
    }
  }
}

TEST_F(ImportTest, RecordedRacesAreKept) {
  earlier.Account(1).Set("recordings", Value::Map{{"race", Value::List{Value::Map{{"id", "ab12"}, {"score", 1}}}}});
  StartWith({{"server.json", earlier.Text()}, {"recordings/ab12", "a run"}});
  EXPECT_EQ(httplib::Client("127.0.0.1", server.Port()).Get("/recordings/ab12")->body, "a run");
}

TEST_F(ImportTest, PlayersGetTheSectionsThatTheirVersionDidNotHave) {
  for (const char* section : {"challenges", "gifts", "raceSkips"}) earlier.Account(1).EditMap().erase(section);
  StartWith({{"server.json", earlier.Text()}});
  const Value profile = ImportedPlayer().Call("sessionInit");
  EXPECT_EQ(profile["gifts"]["freeGiftSlot"].AsLong(), 1);
  EXPECT_EQ(profile["skipDetails"]["freeAvailable"].AsLong(), 1);
}

TEST_F(ImportTest, NewPlayersGetOtherIdsAndNames) {
  const auto chooseName = [](Device& player) {
    return player.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  };
  device.Begin();
  const Value name = chooseName(device);
  earlier.Account(1).EditMap()["profile"].Set("displayName", name);
  earlier.file.Set("nextAccount", 5);  // players 2 to 4 were deleted
  StartWith({{"server.json", earlier.Text()}});
  Device tablet(server, "tablet");
  EXPECT_EQ(tablet.Begin()["userID"].AsLong(), 5);
  EXPECT_NE(chooseName(tablet), name);
}

}  // namespace
