#include "server/Database.h"
#include "tests/server/EventsTest.h"

namespace {

constexpr const char* recording = "UmVjb3JkaW5n";  // Base64 of "Recording"; the server doesn't interpret it

void SendRecording(Device& driver, const engine::Value& race) {
  driver.Call("raceSaveGhost", {{"raceID", race["raceID"]}, {"ghostData", recording}});
}

// Players on the same server race against each other's recordings. Here, a rival has recorded a versus race and a challenge.
struct RecordedRivalTest : EventsTest {
  Device rival{server, "tablet"};
  Value rivalID;

  RecordedRivalTest() {
    AdvanceToNextDay();
    rivalID = rival.Begin()["userID"];
    const std::string rivalsCar = rival.AddCar("integra");
    Record(rival, rival.StartVersusRace(rivalsCar), {{"finishTime", 61'000}});
    Record(rival, rival.StartRace(rivalsCar, "Daily_Distance_Race01"), {{"score", 50'000}});
    // Three wins give 300 points, from which on players meet recordings in versus races.
    for (int wins = 0; wins < 3; ++wins) device.EndRace(device.StartVersusRace(car));
  }
  // Wins a race, and sends its recording.
  static void Record(Device& driver, const Value& race, const Value::Map& result) {
    driver.EndRace(race, result);
    SendRecording(driver, race);
    EXPECT_EQ(driver.error, ErrorCode::SUCCESS);
  }

  // ---- what the player gets of the rival
  Value VersusOpponents() { return device.FindOpponents(car)["opponentOptions"]; }
  Value ChallengeGhosts() {
    return device.Call("raceGetChallengeGhosts", {{"challengeID", "Daily_Distance"}, {"tierName", ""}})["ghostData"];
  }
  std::string VersusRecording() { return VersusOpponents()[0]["url"].AsText(); }
  std::string ChallengeRecording() { return ChallengeGhosts()[0]["ghostURL"].AsText(); }
};

TEST_F(RecordedRivalTest, TheRivalAppearsInBothRaces) {
  const Value opponents = VersusOpponents();
  const Value ghosts = ChallengeGhosts();
  ASSERT_EQ(opponents.Count(), 1u);
  ASSERT_EQ(ghosts.Count(), 1u);
  EXPECT_EQ(opponents[0]["userID"], rivalID);
  EXPECT_EQ(ghosts[0]["userID"], rivalID);
}

TEST_F(RecordedRivalTest, RecordingsHaveTheRivalsCurrentNameAndPicture) {
  const Value name = rival.Call("profileSetName", {{"firstID", 2}, {"lastID", 3}})["displayName"];
  rival.Call("profileSetAvatar", {{"avatar", 5}});
  EXPECT_EQ(ChallengeGhosts()[0]["userDisplayName"], name);
  for (const std::string& url : {VersusRecording(), ChallengeRecording()}) {
    const auto answer = Download(url);
    ASSERT_TRUE(answer) << url;
    ASSERT_EQ(answer->status, 200) << url;
    const size_t headerEnd = answer->body.find("\n\n");
    const Value header = engine::ReadJson(answer->body.substr(0, headerEnd));
    EXPECT_EQ(header["userName"], name);
    EXPECT_EQ(header["userID"], rivalID);
    EXPECT_EQ(header["avatarID"].AsLong(), 5);
    EXPECT_EQ(header["carName"].AsText(), "integra");
    EXPECT_EQ(answer->body.substr(headerEnd + 2), recording);
  }
}

// ---- when recordings are deleted

TEST_F(RecordedRivalTest, RecordingsOfAChallengeAreDeletedAfterItsDay) {
  const std::string ofChallenge = ChallengeRecording();
  const std::string ofVersusRace = VersusRecording();
  server.PassTime(day);
  rival.Call("sessionWhoAmI");  // the next call of their owner deletes the recordings
  EXPECT_EQ(Download(ofChallenge)->status, 404);
  EXPECT_EQ(Download(ofVersusRace)->status, 200);
}

TEST_F(RecordedRivalTest, TheOldestOfVeryManyRecordingsMakesRoom) {
  const std::string oldest = VersusRecording();
  // Fills the server with the maximum number of recordings.
  server::Database(engine::Files::DataFolder() + "/server.db")
      .Execute(
          "WITH others(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM others WHERE n < 20000) "
          "INSERT INTO recordings(id, account, recording) SELECT 'run ' || n, ?, '' FROM others",
          rivalID.AsLong());
  Record(device, device.StartVersusRace(car), {{"finishTime", 70'000}});
  EXPECT_EQ(Download(oldest)->status, 404);
}

TEST_F(RecordedRivalTest, RecordingsAreDeletedWithTheirPlayer) {
  EXPECT_EQ(VersusOpponents().Count(), 1u);
  rival.Call("profileDelete");
  EXPECT_EQ(VersusOpponents().Count(), 0u);
}

// ---- which recordings the server requests

// The game itself keeps the player's best run of a distance challenge, as a ghost. So the server requests all runs except the best
// one, unless others need it: because the player is among the leaders, or because the server has no recording of the player yet.
TEST_F(EventsTest, ABestRunIsOnlyRequestedIfOthersNeedIt) {
  AdvanceToNextDay();
  const auto isRequested = [this](int distance) {
    const Value race = device.StartRace(car, "Daily_Distance_Race01");
    const bool isRequested = device.EndRace(race, {{"score", distance}})["keepGhostData"].AsLong() == 1;
    if (isRequested) SendRecording(device, race);
    return isRequested;
  };
  EXPECT_TRUE(isRequested(900));     // the first recording
  EXPECT_FALSE(isRequested(2000));   // the best run so far
  EXPECT_TRUE(isRequested(1500));    // a worse run
  EXPECT_TRUE(isRequested(90'000));  // the best run of all players
}

}  // namespace
