// Races of a series, and the lent car. SeriesEndTest.cpp tests what players get at the end.
#include "server/Transaction.h"
#include "server/calls/Garage.h"
#include "tests/server/Series.h"

namespace {

// ---- races

TEST_F(SeriesTest, RacesAreWonInOrder) {
  const std::string lentCar = BorrowCar();
  device.Race(lentCar, firstRound[1]);
  EXPECT_EQ(WonRaces(), 0) << "the second race counts before the first one is won";
  device.Race(lentCar, firstRound[0], {{"won", 0}});
  EXPECT_EQ(WonRaces(), 0) << "a lost race counts";
  device.Race(lentCar, firstRound[0]);
  // The two attempts above leave no trace: the first race can still be won after it was lost, and
  // the second one isn't credited later.
  EXPECT_EQ(WonRaces(), 1);
}

TEST_F(SeriesTest, SkippedRacesCountAsWon) {
  BorrowCar();
  // The call names no car. Borrowing it matters here because that is how the player joins the
  // series.
  device.Call("raceSkip", {{"raceType", firstRound[0]}, {"raceLevel", Device::anyLevel}, {"items", Value::Map{{"c_Gold", 0}}}});
  EXPECT_EQ(WonRaces(), 1);
}

TEST_F(SeriesTest, ARoundHasAPrizeThatIsGivenOnce) {
  Win(firstRound, BorrowCar());
  EXPECT_EQ(Series()["pendingPrize"].AsText(), "SeriesChapterEscort_Round01");
  const Value::Map prize = InstantCase("SeriesChapterEscort_Round01", "SeriesChapter");
  device.Call("caseSetPending", prize);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  // The same parameters again: the first claim has used up the pending prize.
  device.Call("caseSetPending", prize);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

TEST_F(SeriesTest, RacesMayEndShortlyAfterTheSeries) {
  constexpr int64_t gracePeriod = 600;  // s
  const std::string lentCar = BorrowCar();
  // The first race ends 300 s after the series, within the 600 s. The clock then moves on by 600
  // s, so that the second race comes 900 s after the end and is refused.
  AdvanceTo(Series()["endDate"].AsLong() + gracePeriod / 2);
  device.Race(lentCar, firstRound[0]);
  EXPECT_EQ(WonRaces(), 1);
  server.PassTime(gracePeriod);
  // The next race in order, so that the refusal can't be due to a skipped race.
  device.Race(lentCar, firstRound[1]);
  EXPECT_EQ(device.error, ErrorCode::HERO_EVENT_ENDED);
}

// ---- the lent car

TEST_F(SeriesTest, TheLentCarCantBeSold) {
  // Selling the last car is explicitly allowed here, which leaves the loan as the reason for the
  // refusal.
  device.Call("carSell", {{"carID", BorrowCar()}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

TEST_F(SeriesTest, TheLastOwnCarIsKeptForTheTimeAfterTheLoan) {
  BorrowCar();
  // The player has two cars now, but the lent one doesn't count: after its return, the garage
  // would be empty.
  device.Call("carSell", {{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

// The store can sell the car while the series lends it.
TEST_F(SeriesTest, ABoughtCarIsKeptAfterALostSeries) {
  const std::string lentCar = BorrowCar();
  const std::string boughtCar = device.AddCar("escort");
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  // Both cars are of the same model, so the series has to tell them apart by id. If it pointed to
  // the bought car, the player would lose that one at the end.
  EXPECT_EQ(Series()["carID"].AsText(), lentCar) << "the purchase has ended the series";
  server.PassTime(seriesLength + day);
  AcknowledgeEnd();
  const Value cars = device.Call("carGetAllDetails")["cars"];
  EXPECT_TRUE(cars.Has(boughtCar));
  EXPECT_FALSE(cars.Has(lentCar));
}

// The remaining car has the higher upgrade level.
TEST(Series, AWonAndABoughtCarBecomeOneCar) {
  // Calls KeepLentCar() directly, without a running server. Each pass builds a new call with its
  // own account, so no car is left over from the pass before.
  server::State state;
  server::Transaction transaction(state);
  constexpr int boughtCarsUpgrade = 2000;
  // The lent car's upgrade is below, equal to and above the bought car's 2000. The expected
  // results are 2000, 2000 and 9000.
  for (const int lentCarsUpgrade : {0, 2000, 9000}) {
    server::Call call{.transaction = transaction};
    call.account = engine::Value::Map{};
    engine::Value& cars = call.Section("cars");
    cars.Set("lent", engine::Value::Map{{"name", "escort"}, {"upgrade", lentCarsUpgrade}, {"loanExpires", 1}});
    cars.Set("bought", engine::Value::Map{{"name", "escort"}, {"upgrade", boughtCarsUpgrade}});
    server::KeepLentCar(call, "lent");
    ASSERT_EQ(cars.Count(), 1u);
    // The remaining car keeps the id of the bought one, whichever upgrade wins.
    EXPECT_EQ(cars["bought"]["upgrade"].AsLong(), std::max(lentCarsUpgrade, boughtCarsUpgrade));
  }
}

}  // namespace
