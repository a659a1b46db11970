#include "tests/server/EventsTest.h"

namespace {

// The best players of a day's challenge win cases.
struct ChallengePrizesTest : EventsTest {
  ChallengePrizesTest() { AdvanceToNextDay(); }
  // Achieves today's best score in a challenge.
  void Win(const std::string& challenge = "Daily_Distance") { Race(challenge + "_Race01", {{"score", 40'000}}); }
  Value Prizes() { return device.Call("profileGetPrizes")["prizes"]; }
  int Claim(const Value& prize) {  // returns the error code
    device.Call("caseSetPending", With(InstantCase(prize["caseID"].AsText(), "ChallengeReward"), {{"prizeID", prize["id"]}}));
    return device.error;
  }
};

TEST_F(ChallengePrizesTest, AreGivenOnceLateResultsHaveArrived) {
  Win();
  AdvanceToNext(day, /*delay=*/1);
  EXPECT_EQ(Prizes().Count(), 0u);
  server.PassTime(hour);
  EXPECT_EQ(Prizes().Count(), 1u);
}

TEST_F(ChallengePrizesTest, CanBeClaimedOnce) {
  Win();
  server.PassTime(day);
  const Value prize = Prizes()[0];
  EXPECT_EQ(prize["details"]["position"].AsLong(), 1);
  EXPECT_EQ(prize["caseID"].AsText(), "Challenge_Prize01");
  EXPECT_EQ(Claim(prize), ErrorCode::SUCCESS);
  EXPECT_EQ(Claim(prize), ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(Prizes().Count(), 0u);
}

TEST_F(ChallengePrizesTest, AreKeptUntilThePlayerReturns) {
  Win();
  for (const int days : {1, 9, 60}) {
    server.PassTime(days * day);
    const Value past = Challenge("Daily_Distance")["pastRoundWithPrize"];
    EXPECT_EQ(past["prizeID"], Prizes()[0]["id"]) << "after " << days << " more days";
    EXPECT_EQ(past["myBest"]["position"].AsLong(), 1) << "after " << days << " more days";
  }
}

// ---- how the game learns of prizes

// The server tells running games when the prizes last changed. The game compares this time with the one that it received before.
TEST_F(ChallengePrizesTest, ChangeATimeByWhichTheGameNoticesThem) {
  const auto lastChange = [this] { return device.Call("sessionUpdateTimes")["prizes"].AsLong(); };
  Win();
  const int64_t before = lastChange();
  server.PassTime(day);
  EXPECT_GT(lastChange(), before);
}

TEST_F(ChallengePrizesTest, AreAnnouncedAtTheNextLogin) {
  Win("Daily_Distance");
  Win("Daily_Takedown");
  server.PassTime(day);
  const Value profile = device.Call("sessionInit");
  ASSERT_EQ(profile["prizes"].Count(), 2u);
  EXPECT_NE(profile["prizes"][0]["id"], profile["prizes"][1]["id"]) << "with equal ids, the game would show only one prize";
  EXPECT_TRUE(profile["challenges"]["Daily_Distance"].Has("pastRoundWithPrize"));
}

}  // namespace
