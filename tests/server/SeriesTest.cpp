#include <gmock/gmock.h>
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Garage.h"
#include "tests/server/Events.h"

namespace {

// A series of races in a car on loan, which the player keeps after winning all of them.
struct SeriesTest : EventsTest {
  static constexpr int64_t seriesPeriod = 14 * day, seriesLength = 7 * day;
  static constexpr int64_t gracePeriod = 600;  // s after the end of a series, in which races still count
  void PassToNextSeries() { PassToNext(seriesPeriod, /*offset=*/60); }
  Value Series() { return device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"]; }
  std::string BorrowCar() {  // joins the series, and returns the id of its car
    return device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  }
  static std::vector<std::string> RacesOf(const std::string& round) {
    return server::Table::Of("series/SeriesRounds").Find(round).List("races");
  }
  void WinRound(const std::string& round, const std::string& lentCar) {
    for (auto& race : RacesOf(round)) Race(race, Value::Map{}, lentCar);
  }
  Value AcknowledgeSeries(const Value& series) {  // the player has seen the result
    return device.Call("raceSpecialEventAcknowledge", Value::Map{{"seriesInstanceID", series["instanceID"]}});
  }
};

// The player joins the series while the clock is ten years ahead.
TEST_F(SeriesTest, EndsInTimeAfterTheClockIsCorrected) {
  constexpr int64_t ahead = 3650 * day;
  server.PassTime(ahead);
  PassToNextSeries();
  const std::string lent = BorrowCar();
  server.PassTime(-ahead);
  const Value series = Series();
  EXPECT_LE(series["startDate"].AsLong(), Now());
  EXPECT_LE(series["endDate"].AsLong(), Now() + seriesLength);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"][lent]["loanExpires"], series["endDate"]);
  server.PassTime(seriesLength);
  EXPECT_TRUE(Series().Has("expired"));
}

TEST_F(SeriesTest, RacesAreWonInOrder) {
  PassToNextSeries();
  const std::string lent = BorrowCar();
  EXPECT_EQ(Series()["carID"].AsText(), lent);
  const auto wonRaces = [&] { return Series()["progress"]["HeroEscort_Round_01"]["userProgress"].AsLong(); };
  Race("HeroEscort_Round_01_Race02", Value::Map{}, lent);
  EXPECT_EQ(wonRaces(), 0) << "the second race counts before the first one is won";
  Race("HeroEscort_Round_01_Race01", Value::Map{{"won", 0}}, lent);
  EXPECT_EQ(wonRaces(), 0) << "a lost race counts";
  device.Call(
      "raceSkip", Value::Map{{"raceType", "HeroEscort_Round_01_Race01"}, {"raceLevel", "L"}, {"items", Value::Map{{"c_Gold", 0}}}});
  EXPECT_EQ(wonRaces(), 1) << "a skipped race doesn't count as won";
  AcknowledgeSeries(Series());
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the series was ended before its time";
}

TEST_F(SeriesTest, ARoundHasAPrizeThatIsGivenOnce) {
  PassToNextSeries();
  WinRound("HeroEscort_Round_01", BorrowCar());
  EXPECT_EQ(Series()["pendingPrize"].AsText(), "SeriesChapterEscort_Round01");
  const Value prize =
      Value::Map{{"caseID", "SeriesChapterEscort_Round01"}, {"caseType", "SeriesChapter"}, {"caseCategory", "instant"}};
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::UNKNOWN_ERROR}) {
    device.Call("caseSetPending", prize);
    EXPECT_EQ(device.error, error);
  }
}

TEST_F(SeriesTest, TheWinnerKeepsTheLentCar) {
  PassToNextSeries();
  const std::string lent = BorrowCar();
  EXPECT_TRUE(device.Call("carGetAllDetails")["cars"][lent].Has("loanExpires"));
  for (auto& round : server::Table::Of("series/Series").Find("HeroEscort").List("rounds")) WinRound(round, lent);
  const Value series = Series();
  EXPECT_TRUE(series.Has("complete"));

  // The player only returns when the store sells the car, after the series has ended.
  const auto isOnSale = [](const Value& answer) {
    return std::ranges::any_of(
        answer["offersAvailable"].AsList(), [](auto& offer) { return offer["offerName"].AsText() == "heroEscort"; });
  };
  for (int days = 0; days < 2 * seriesPeriod / day && !isOnSale(device.Call("sessionWhoAmI")); ++days) server.PassTime(day);
  const Value end = AcknowledgeSeries(series);
  EXPECT_EQ(end["won"].AsLong(), 1);
  EXPECT_TRUE(end.Has("offersAvailable"));
  EXPECT_FALSE(isOnSale(end)) << "a car is offered that the player has won";
  EXPECT_FALSE(device.Call("carGetAllDetails")["cars"][lent].Has("loanExpires"));

  EXPECT_TRUE(Series().IsNone());
  server.PassTime(seriesPeriod);
  EXPECT_TRUE(Series().IsNone()) << "the car of the series can be won twice";
  PassToNext(seriesPeriod, seriesLength + day);  // the community event runs in the second week of each period
  EXPECT_EQ(device.Call("eventGetCommunity")["communityTotal"].Count(), 0u)
      << "the community event would lead to a series that the player has already won";
}

TEST_F(SeriesTest, LentCarsCantBeSold) {
  PassToNextSeries();
  device.Call("carSell", Value::Map{{"carID", BorrowCar()}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("carSell", Value::Map{{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the player's own last car was sold, and the lent one has to be returned";
}

TEST_F(SeriesTest, LosersOfASeriesReturnTheCarAndGetAConsolationCase) {
  PassToNextSeries();
  const std::string lent = BorrowCar();
  server.PassTime(seriesLength + day);
  const Value over = Series();
  EXPECT_TRUE(over.Has("expired"));
  const Value end = AcknowledgeSeries(over);
  EXPECT_EQ(end["won"].AsLong(), 0);
  EXPECT_THAT(PendingCases(end), testing::ElementsAre("Fail_HeroEscort_Percent00"));
  EXPECT_FALSE(device.Call("carGetAllDetails")["cars"].Has(lent));
}

TEST_F(SeriesTest, EndedSeriesCantBeJoined) {
  PassToNext(seriesPeriod, seriesLength + day);
  BorrowCar();
  EXPECT_EQ(device.error, ErrorCode::HERO_EVENT_ENDED);
}

TEST_F(SeriesTest, TheConsolationIsBetterForEachFifthOfTheSeries) {
  PassToNextSeries();
  const std::string lent = BorrowCar();
  std::vector<std::string> races;
  for (auto& round : server::Table::Of("series/Series").Find("HeroEscort").List("rounds"))
    for (auto& race : RacesOf(round)) races.push_back(race);
  races.resize((races.size() + 4) / 5);  // a fifth, rounded up
  for (auto& race : races) Race(race, Value::Map{}, lent);
  server.PassTime(seriesLength + day);
  const Value over = Series();
  const Value end = AcknowledgeSeries(over);
  EXPECT_THAT(PendingCases(end), testing::Contains("Fail_HeroEscort_Percent20"));
  server.PassTime(seriesPeriod - seriesLength);
  const Value next = Series();
  EXPECT_EQ(next["progress"]["HeroEscort_Round_01"]["userProgress"].AsLong(), 0)
      << "the next series begins with the progress of the last one";
}

TEST_F(SeriesTest, PrizesAreKeptWhenASeriesEnds) {
  PassToNextSeries();
  const std::string lent = BorrowCar();
  WinRound("HeroEscort_Round_01", lent);
  const Value series = Series();
  ASSERT_FALSE(series["pendingPrize"].AsText().empty());
  PassTo(series["endDate"].AsLong() + gracePeriod / 2);
  const Value late = Race("HeroEscort_Round_02_Race01", Value::Map{}, lent);
  EXPECT_EQ(late["specialEvents"]["HeroEscort"]["progress"]["HeroEscort_Round_02"]["userProgress"].AsLong(), 1);
  server.PassTime(gracePeriod);
  Race("HeroEscort_Round_02_Race02", Value::Map{}, lent);
  EXPECT_EQ(device.error, ErrorCode::HERO_EVENT_ENDED);
  const Value end = AcknowledgeSeries(series);
  EXPECT_THAT(PendingCases(end), testing::UnorderedElementsAre("Fail_HeroEscort_Percent00", "SeriesChapterEscort_Round01"));
}

// The store can sell the car while the series lends it.
TEST_F(SeriesTest, ABoughtCarIsKeptHoweverTheSeriesEnds) {
  PassToNextSeries();
  const std::string lent = BorrowCar();
  const std::string bought = device.AddCar("escort");
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(Series()["carID"].AsText(), lent) << "the purchase has ended the series";
  device.AddCar("escort");
  EXPECT_EQ(device.error, ErrorCode::CAR_ALREADY_OWNED);
  server.PassTime(seriesLength + day);
  EXPECT_EQ(AcknowledgeSeries(Series())["won"].AsLong(), 0);
  const Value cars = device.Call("carGetAllDetails")["cars"];
  EXPECT_TRUE(cars.Has(bought));
  EXPECT_FALSE(cars.Has(lent));
}

// However the player got the car, only one remains, at the higher upgrade level.
TEST(Series, AWonAndBoughtCarBecomesOneCar) {
  server::State state;
  server::Transaction transaction(state);
  constexpr int boughtCarsUpgrade = 2000;
  for (const int lentCarsUpgrade : {0, 2000, 9000}) {
    server::Call call{.transaction = transaction};
    call.account = engine::Value::Map{};
    for (auto [id, upgrade] : {std::pair{"lent", lentCarsUpgrade}, {"bought", boughtCarsUpgrade}})
      call.Section("cars").Set(id, engine::Value::Map{{"name", "escort"}, {"upgrade", upgrade}});
    call.Section("cars").EditMap()["lent"].Set("loanExpires", 1);
    server::KeepLentCar(call, "lent");
    ASSERT_EQ(call.account["cars"].Count(), 1u);
    EXPECT_EQ(call.account["cars"]["bought"]["upgrade"].AsLong(), std::max(lentCarsUpgrade, boughtCarsUpgrade));
  }
}

}  // namespace
