#include <set>
#include "server/Database.h"
#include "tests/server/VersusRaces.h"

namespace {

// The opponents in versus races: recorded races of the player and of others. The server requests the recording of each finished
// race.
struct VersusRecordingTest : VersusRaces {
  static inline const std::string recording = std::string(400'000, 'U');  // any Base64 text; the server accepts up to 512 KB

  // Sends the recording of a race, and returns the error code.
  static int Save(Device& player, const Answers& race, const std::string& data) {
    player.Call("raceSaveGhost", Value::Map{{"raceID", race.start["raceID"]}, {"ghostData", data}});
    return player.error;
  }
  // Wins a race, and sends its recording. finishTime: ms
  static Answers RecordRace(Device& player, const std::string& carID, int finishTime) {
    const Answers race = Race(player, carID, {.finishTime = finishTime});
    Save(player, race, recording);
    return race;
  }
  // Wins three races, and records the last one, which takes 60 s. Three victories give 300 points: players with fewer points only
  // race against the game's own drivers.
  static Answers RecordFirstRace(Device& player, const std::string& carID) {
    for (int i = 0; i < 2; ++i) Race(player, carID, {.position = 1});
    return RecordRace(player, carID, 60'000);
  }

  static Value HeaderOf(const std::string& file) { return engine::ReadJson(file.substr(0, file.find("\n\n"))); }
};

// ---- recordings

TEST_F(VersusRecordingTest, EachRecordingIsRequestedAndStoredOnce) {
  const Answers race = Race(device, car, {.finishTime = 70'000});
  EXPECT_EQ(race.end["keepGhostData"].AsLong(), 1);
  EXPECT_EQ(Save(device, race, "\"}, no recording"), ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(Save(device, race, recording), ErrorCode::SUCCESS);
  EXPECT_EQ(Save(device, race, recording), ErrorCode::RACE_NOT_ACTIVE);
}

TEST_F(VersusRecordingTest, TheThreeFastestAreKept) {
  RecordFirstRace(device, car);
  for (const int finishTime : {80'000, 50'000, 70'000}) RecordRace(device, car, finishTime);
  std::set<int64_t> finishTimes;
  for (int searches = 0; searches < 40; ++searches) {  // each search chooses one of the recordings at random
    const Value opponents = FindOpponents(device, car)["opponentOptions"];
    ASSERT_EQ(opponents.Count(), 1u) << "the player's own car appears several times";
    finishTimes.insert(HeaderOf(Download(opponents[0]["url"].AsText())->body)["finishTime"].AsLong());
  }
  EXPECT_EQ(finishTimes, (std::set<int64_t>{50'000, 60'000, 70'000}));
}

TEST_F(VersusRecordingTest, DeletedRecordingsDontPreventSlowerOnes) {
  RecordFirstRace(device, car);
  // Deletes the recording, as if other players' recordings had displaced it.
  server::Database(engine::Files::DataFolder() + "/server.db").Execute("DELETE FROM recordings");
  RecordRace(device, car, 90'000);
  EXPECT_EQ(FindOpponents(device, car)["opponentOptions"].Count(), 1u);
}

// ---- opponents

TEST_F(VersusRecordingTest, NewPlayersRaceAgainstTheGamesDrivers) { EXPECT_TRUE(FindOpponents(device, car).Has("airace")); }

TEST_F(VersusRecordingTest, OpponentsRaceOnTheRoadOfTheirRecording) {
  const Answers recorded = RecordFirstRace(device, car);
  const Answers race = Race(device, car, {.position = 1});
  EXPECT_EQ(race.search["opponentOptions"].Count(), 1u);
  EXPECT_EQ(race.start["seed"], recorded.start["seed"]);
}

TEST_F(VersusRecordingTest, OpponentsHaveSimilarCars) {
  RecordFirstRace(device, car);
  EXPECT_FALSE(FindOpponents(device, car).Has("airace"));
  const std::string strongCar = device.AddCar("yambo", /*strength=*/900);
  EXPECT_TRUE(FindOpponents(device, strongCar).Has("airace")) << "a much weaker car appears as an opponent";
}

TEST_F(VersusRecordingTest, NoOpponentAppearsTwice) {
  Device rival(server, "tablet");
  rival.Begin();
  const std::string rivalsCar = rival.AddCar("civic");
  RecordFirstRace(rival, rivalsCar);
  for (int i = 0; i < 2; ++i) RecordRace(rival, rivalsCar, 70'000);  // all three recordings are on the same road
  EXPECT_EQ(FindOpponents(rival, rivalsCar)["opponentOptions"].Count(), 1u);

  for (int i = 0; i < 3; ++i) Race(device, car, {.position = 1});  // after that, the player also races against recordings
  EXPECT_EQ(FindOpponents(device, car)["opponentOptions"].Count(), 1u);
}

// ---- downloads

TEST_F(VersusRecordingTest, TheGameCanDownloadAnOpponentsRecording) {
  RecordFirstRace(device, car);
  const Value opponents = FindOpponents(device, car)["opponentOptions"];
  ASSERT_EQ(opponents.Count(), 1u);
  const auto answer = Download(opponents[0]["url"].AsText());
  ASSERT_TRUE(answer);
  ASSERT_EQ(answer->status, 200);
  EXPECT_TRUE(answer->body.ends_with("\n\n" + recording));
  const Value header = HeaderOf(answer->body);
  EXPECT_EQ(header["finishTime"].AsLong(), 60'000);
  EXPECT_EQ(header["carName"].AsText(), "civic");
  EXPECT_EQ(header["userID"], opponents[0]["userID"]);
}

TEST_F(VersusRecordingTest, TheAddressOfARecordingUsesTheProxysEncryption) {
  RecordFirstRace(device, car);
  device.scheme = "https";
  const Value opponents = FindOpponents(device, car)["opponentOptions"];
  ASSERT_EQ(opponents.Count(), 1u);
  EXPECT_TRUE(opponents[0]["url"].AsText().starts_with("https://")) << opponents[0]["url"].AsText();
}

TEST_F(VersusRecordingTest, UnknownRecordingsCantBeDownloaded) {
  EXPECT_EQ(httplib::Client("127.0.0.1", server.Port()).Get("/recordings/server")->status, 404);
}

}  // namespace
