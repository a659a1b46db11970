/*
 * Restarts a server on files that an earlier version left, and checks which of them it uses, what
 * becomes of them, and what old and new players have afterwards. Tests first edit the players in
 * EarlierPlayers, then pass its text to StartWith, which replaces the folder's contents while the
 * server is stopped.
 */
#include <map>
#include "tests/server/EarlierPlayers.h"
#include "tests/server/ServerTest.h"

using engine::Files;

namespace {

// A server that finds the files of an earlier version: server.json with the players, server.json.last with its previous text, and
// recordings/ with their races.
struct ImportTest : ServerTest {
  EarlierPlayers earlier{/*count=*/1};
  const std::string folder = Files::DataFolder();

  // Starts the server in a folder with only these files. files: their texts, by name
  void StartWith(const std::map<std::string, std::string>& files) {
    // Stopped first, so that the server can't write into the folder while it is emptied. Its
    // database is deleted as well, and with it the accounts of devices that had begun.
    server.Stop();
    for (const std::string& file : Files::List(folder)) Files::Delete(file);
    for (auto& [name, text] : files) Files::WriteAllText(folder + "/" + name, text);
    Restart();
  }
  // Asks for the port at each use, since a restart can change it.
  Device ImportedPlayer() {
    return EarlierPlayers::DeviceOf(1, [this] { return server.Port(); });
  }
  // The cash shows that the account has arrived, the repeated call that its stored answers have
  // too.
  void ExpectPlayerIsImported() {
    Device player = ImportedPlayer();
    EXPECT_EQ(player.AmountOf("c_Cash"), 1);
    EXPECT_EQ(earlier.RepeatAnsweredCall(player, /*number=*/1), 1) << "the call was carried out again";
  }
};

// ---- from which files

TEST_F(ImportTest, PlayersAreImported) {
  StartWith({{"server.json", earlier.Text()}});
  ExpectPlayerIsImported();
  EXPECT_FALSE(Files::Exists(folder + "/server.json"));
  EXPECT_TRUE(Files::Exists(folder + "/server.db.last")) << "the new database has no backup yet";
  // The imported file is gone by now, so the player can only come from the new database.
  Restart();
  ExpectPlayerIsImported();
}

TEST_F(ImportTest, ThePreviousTextReplacesAMissingFile) {
  StartWith({{"server.json.last", earlier.Text()}});
  ExpectPlayerIsImported();
  EXPECT_FALSE(Files::Exists(folder + "/server.json.last"));
}

TEST_F(ImportTest, ThePreviousTextReplacesADamagedFile) {
  // Cut off in the middle, so that it is no longer valid JSON.
  const std::string damagedText = earlier.Text().substr(0, 500);
  StartWith({{"server.json", damagedText}, {"server.json.last", earlier.Text()}});
  ExpectPlayerIsImported();
  EXPECT_FALSE(Files::Exists(folder + "/server.json"));
  EXPECT_FALSE(Files::Exists(folder + "/server.json.last"));
}

// ---- what is imported

TEST_F(ImportTest, RecordedRacesAreKept) {
  earlier.EditAccount(1).Set("recordings", Value::Map{{"race", Value::List{Value::Map{{"id", "ab12"}, {"score", 1}}}}});
  StartWith({{"server.json", earlier.Text()}, {"recordings/ab12", "a run"}});
  EXPECT_EQ(httplib::Client("127.0.0.1", server.Port()).Get("/recordings/ab12")->body, "a run");
}

TEST_F(ImportTest, PlayersGetTheSectionsThatTheirVersionDidNotHave) {
  for (const char* section : {"challenges", "gifts", "raceSkips"}) earlier.EditAccount(1).EditMap().erase(section);
  StartWith({{"server.json", earlier.Text()}});
  const Value profile = ImportedPlayer().Call("sessionInit");
  EXPECT_EQ(profile["gifts"]["freeGiftSlot"].AsLong(), 1);
  EXPECT_EQ(profile["skipDetails"]["freeAvailable"].AsLong(), 1);
}

// ---- new players

TEST_F(ImportTest, NewPlayersGetNewIds) {
  // The next ID must come from this number; counting the one remaining account would give 2.
  earlier.file.Set("nextAccount", 5);  // players 2 to 4 were deleted
  StartWith({{"server.json", earlier.Text()}});
  EXPECT_EQ(device.Begin()["userID"].AsLong(), 5);
}

TEST_F(ImportTest, NewPlayersGetOtherNames) {
  const auto chooseName = [this] { return device.Call("profileSetName", {{"firstID", 1}, {"lastID", 1}})["displayName"]; };
  device.Begin();
  const Value name = chooseName();
  earlier.EditAccount(1).EditMap()["profile"].Set("displayName", name);
  StartWith({{"server.json", earlier.Text()}});
  // The first account of this device vanished with the old folder, so it begins again as a new
  // player and asks for the words of a name that is now taken.
  device.Begin();
  EXPECT_NE(chooseName(), name);
}

}  // namespace
