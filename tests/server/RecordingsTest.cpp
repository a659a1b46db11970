// Recordings of drives, against which other players race.
#include "server/Database.h"
#include "tests/server/Events.h"

namespace {

constexpr const char* recording = "UmVjb3JkaW5n";  // Base64 of "Recording"; the server doesn't interpret it

// Players on the same server race against each other's recordings. Here, another player has recorded a versus race and a challenge.
struct RecordedRivalTest : EventsTest {
  Device tablet{server, "tablet"};
  Value rivalID;

  RecordedRivalTest() {
    PassToNext(day, hour);
    rivalID = tablet.Begin()["userID"];
    tablet.AddCar("integra");
    Record(tablet, "Versus_Race", Value::Map{{"finishTime", 61'000}});
    Record(tablet, "Daily_Distance_Race01", Value::Map{{"score", 50'000}});
    // Three wins give 300 points, from which on players meet recordings in versus races.
    for (int i = 0; i < 3; ++i) Record(device, "Versus_Other", Value::Map{{"finishTime", 70'000}});
  }
  // Wins a race, and sends its recording.
  static void Record(Device& by, const std::string& type, Value result) {
    const std::string carID = by.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    Value start = Value::Map{{"raceType", type}, {"versusID", "Versus_4p"}, {"carID", carID}, {"raceLevel", "Level"}};
    if (type.starts_with("Versus")) start.Set("raceID", by.Call("raceGetOpponents", start)["raceID"]);
    const Value race = by.Call("raceStart", start)["raceID"];
    result.Set("raceID", race);
    for (auto key : {"won", "finishPosn"}) result.Set(key, 1);
    by.Call("raceEnd", result);
    by.Call("raceSaveGhost", Value::Map{{"raceID", race}, {"ghostData", recording}});
    EXPECT_EQ(by.error, ErrorCode::SUCCESS);
  }
  Value VersusOpponents() {
    return device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  }
  Value ChallengeGhosts() {
    return device.Call("raceGetChallengeGhosts", Value::Map{{"challengeID", "Daily_Distance"}, {"tierName", ""}})["ghostData"];
  }
};

TEST_F(RecordedRivalTest, RecordingsCarryTheDriversCurrentNameAndPicture) {
  const Value name = tablet.Call("profileSetName", Value::Map{{"firstID", 2}, {"lastID", 3}})["displayName"];
  tablet.Call("profileSetAvatar", Value::Map{{"avatar", 5}});
  const Value opponents = VersusOpponents()["opponentOptions"], ghosts = ChallengeGhosts();
  ASSERT_EQ(opponents.Count(), 1u);
  ASSERT_EQ(ghosts.Count(), 1u);
  EXPECT_EQ(ghosts[0]["userDisplayName"], name);
  for (auto& [run, address] : {std::pair(opponents[0], "url"), {ghosts[0], "ghostURL"}}) {
    EXPECT_EQ(run["userID"], rivalID);
    const auto answer = Download(run[address].AsText());
    ASSERT_TRUE(answer) << run[address].AsText();
    ASSERT_EQ(answer->status, 200) << run[address].AsText();
    const size_t headerEnd = answer->body.find("\n\n");
    const Value header = engine::ReadJson(answer->body.substr(0, headerEnd));
    EXPECT_EQ(header["userName"], name);
    EXPECT_EQ(header["userID"], rivalID);
    EXPECT_EQ(header["avatarID"].AsLong(), 5);
    EXPECT_EQ(header["carName"].AsText(), "integra");
    EXPECT_EQ(answer->body.substr(headerEnd + 2), recording);
  }
}

TEST_F(RecordedRivalTest, RecordingsOfAPastDayAreDeleted) {
  const Value opponent = VersusOpponents()["opponentOptions"][0], ghost = ChallengeGhosts()[0];
  server.PassTime(day);
  tablet.Call("sessionWhoAmI");  // the owner's next call closes the round, and deletes its recordings
  EXPECT_EQ(Download(ghost["ghostURL"].AsText())->status, 404);
  EXPECT_EQ(Download(opponent["url"].AsText())->status, 200) << "versus races are always held";
}

TEST_F(RecordedRivalTest, TheOldestOfVeryManyRecordingsMakesRoom) {
  const Value opponent = VersusOpponents()["opponentOptions"][0];
  server::Database(engine::Files::DataFolder() + "/server.db")
      .Execute(
          "WITH others(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM others WHERE n < 20000) "
          "INSERT INTO recordings(id, account, recording) SELECT 'run ' || n, ?, '' FROM others",
          rivalID.AsLong());
  // The server now has its maximum number of recordings, so each new recording replaces the oldest: the recording of the rival's
  // versus race.
  Record(device, "Versus_Other", Value::Map{{"finishTime", 70'000}});
  EXPECT_EQ(Download(opponent["url"].AsText())->status, 404);
}

TEST_F(RecordedRivalTest, RecordingsAreDeletedWithTheirPlayer) {
  // "airace" is present if all opponents are the game's own drivers.
  EXPECT_FALSE(VersusOpponents().Has("airace"));
  tablet.Call("profileDelete");
  EXPECT_TRUE(VersusOpponents().Has("airace")) << "the deleted player still appears";
}

// In a distance challenge, the server requests the recording of each run, with one exception: a personal best that isn't among the
// leaders, if the server already has a recording of this player. The game keeps that one as the player's own ghost.
TEST_F(EventsTest, ABestRunIsOnlyRequestedIfOthersNeedIt) {
  PassToNext(day, hour);
  const struct {
    int score;
    bool isAskedFor;
  } runs[] = {{900, true},  // the server has no recording yet
      {2000, false},        // a personal best, which the game keeps
      {1500, true},         // a worse run, which the game doesn't keep
      {90'000, true}};      // a run with which the player leads
  for (const auto& [score, isAskedFor] : runs) {
    EXPECT_EQ(Race("Daily_Distance_Race01", Value::Map{{"score", score}})["keepGhostData"].AsLong(), isAskedFor) << score;
    if (isAskedFor) device.Call("raceSaveGhost", Value::Map{{"raceID", lastRace}, {"ghostData", recording}});
  }
}

}  // namespace
