/*
 * Checks what players get at the end of a series, and when the end may come. Tests borrow the
 * series' car, report races, move the server's clock, and then call AcknowledgeEnd(), whose answer
 * carries the result and the prizes. That helper takes the instance id from Series(), so it has to
 * run while the server still reports the series. WonSeriesTest wins all races during its
 * construction; the other tests begin with an unjoined series.
 */
#include <gmock/gmock.h>
#include "tests/server/Series.h"

namespace {

// Returns the types of the cases that the player can open after a call.
std::vector<std::string> PendingCases(const engine::Value& answer) {
  // The cases are keyed by id, so their order says nothing about the order in which they were
  // given. Tests that expect several cases have to compare without order.
  std::vector<std::string> cases;
  for (auto& [id, pending] : answer["pendingCases"].AsMap()) cases.push_back(pending["caseID"].AsText());
  return cases;
}

// ---- won series

struct WonSeriesTest : SeriesTest {
  // Initialised after the base class has moved the clock to the start of a series, and before the
  // constructor's body, which needs the car for the races.
  const std::string lentCar = BorrowCar();

  WonSeriesTest() { Win(AllRaces(), lentCar); }
  // Returns whether the offers in this answer include the car.
  static bool IsCarOnSale(const Value& answer) {
    return std::ranges::any_of(
        answer["offersAvailable"].AsList(), [](const Value& offer) { return offer["offerName"].AsText() == "heroEscort"; });
  }
};

TEST_F(WonSeriesTest, ThePlayerKeepsTheCar) {
  EXPECT_TRUE(Series().Has("complete"));
  // Winning the last race doesn't end the loan yet; that takes the acknowledgement below.
  EXPECT_TRUE(device.Call("carGetAllDetails")["cars"][lentCar].Has("loanExpires"));
  EXPECT_EQ(AcknowledgeEnd()["won"].AsLong(), 1);
  const Value keptCar = device.Call("carGetAllDetails")["cars"][lentCar];
  EXPECT_TRUE(keptCar.IsMap());
  EXPECT_FALSE(keptCar.Has("loanExpires"));
}

TEST_F(WonSeriesTest, TheStoreNoLongerSellsTheCar) {
  // Offers change with time, so the test looks for a day with this one. The limit of 28 days turns
  // a missing offer into a failed assertion instead of an endless loop.
  for (int days = 0; days < 28 && !IsCarOnSale(device.Call("sessionWhoAmI")); ++days) server.PassTime(day);
  ASSERT_TRUE(IsCarOnSale(device.Call("sessionWhoAmI")));
  const Value end = AcknowledgeEnd();
  // Without this check, an answer that lacks the list of offers would also pass as one that
  // doesn't sell the car.
  EXPECT_TRUE(end.Has("offersAvailable"));
  EXPECT_FALSE(IsCarOnSale(end));
}

TEST_F(WonSeriesTest, TheSeriesDoesntReturn) {
  AcknowledgeEnd();
  EXPECT_TRUE(Series().IsNone());
  // One full period later, the clock is at the same point of the next series. A player who hadn't
  // won would see a series here.
  server.PassTime(seriesPeriod);
  EXPECT_TRUE(Series().IsNone());
}

// The community event takes place between two series, and leads to the next one.
TEST_F(WonSeriesTest, TheCommunityEventIsHidden) {
  AcknowledgeEnd();
  // Day 8 of 14: the series takes the first 7 days, so this is in the gap before the next one.
  server.PassTime(seriesLength + day);
  EXPECT_EQ(device.Call("eventGetCommunity")["communityTotal"].Count(), 0u);
}

// ---- lost series

TEST_F(SeriesTest, LosersReturnTheCarAndGetAConsolationCase) {
  const std::string lentCar = BorrowCar();
  server.PassTime(seriesLength + day);
  EXPECT_TRUE(Series().Has("expired"));
  const Value end = AcknowledgeEnd();
  EXPECT_EQ(end["won"].AsLong(), 0);
  EXPECT_THAT(PendingCases(end), testing::ElementsAre("Fail_HeroEscort_Percent00"));
  EXPECT_FALSE(device.Call("carGetAllDetails")["cars"].Has(lentCar));
}

TEST_F(SeriesTest, TheConsolationIsBetterForEachFifthOfTheSeries) {
  std::vector<std::string> races = AllRaces();
  // With 12 races, (12 + 4) / 5 = 3 races are won, which is 25%. Rounding down would give 2 races,
  // 17%, and miss the step at 20%.
  races.resize((races.size() + 4) / 5);  // a fifth, rounded up
  Win(races, BorrowCar());
  server.PassTime(seriesLength + day);
  // Contains, because the races won may also complete a round, whose unclaimed prize then appears
  // in the same answer.
  EXPECT_THAT(PendingCases(AcknowledgeEnd()), testing::Contains("Fail_HeroEscort_Percent20"));
}

TEST_F(SeriesTest, UnclaimedPrizesAreAddedToTheConsolation) {
  Win(firstRound, BorrowCar());
  server.PassTime(seriesLength + day);
  EXPECT_THAT(
      PendingCases(AcknowledgeEnd()), testing::UnorderedElementsAre("Fail_HeroEscort_Percent00", "SeriesChapterEscort_Round01"));
}

TEST_F(SeriesTest, TheNextSeriesBeginsWithoutProgress) {
  Win(firstRound, BorrowCar());
  server.PassTime(seriesLength + day);
  AcknowledgeEnd();
  AdvanceToNextSeries();
  EXPECT_TRUE(Series().IsMap());
  EXPECT_EQ(WonRaces(), 0);
}

// ---- the time of the end

TEST_F(SeriesTest, EndedSeriesCantBeJoined) {
  server.PassTime(seriesLength + day);
  BorrowCar();
  EXPECT_EQ(device.error, ErrorCode::HERO_EVENT_ENDED);
}

TEST_F(SeriesTest, RunningSeriesCantBeEnded) {
  BorrowCar();
  AcknowledgeEnd();
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

// The player joins the series while the clock is ten years ahead.
TEST_F(SeriesTest, EndsInTimeAfterTheClockIsCorrected) {
  constexpr int64_t ahead = 3650 * day;
  // 3650 days are 260 periods and 10 days, which ends in a gap between two series. That is why the
  // clock has to advance to the next series before the player can join.
  server.PassTime(ahead);
  AdvanceToNextSeries();
  const std::string lentCar = BorrowCar();
  server.PassTime(-ahead);
  // The series was joined with dates ten years from now. Once the clock is back, the server has to
  // report dates that fit the present, or the loan would last for years.
  const Value series = Series();
  EXPECT_LE(series["startDate"].AsLong(), Now());
  EXPECT_LE(series["endDate"].AsLong(), Now() + seriesLength);
  // Loan and series have to end together, so a correction of one date must include the other.
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"][lentCar]["loanExpires"], series["endDate"]);
  server.PassTime(seriesLength);
  EXPECT_TRUE(Series().Has("expired"));
}

}  // namespace
