#include <set>
#include "tests/server/Events.h"

namespace {

// Chain events: a few races in a partner's car, which fill a case.
struct ChainEventsTest : EventsTest {
  // Each of the four hosts has four days in turn; the first one begins.
  ChainEventsTest() { PassToNext(32 * day, 60); }
  Value Chapter(const std::string& id) {
    const Value all = device.Call("eventGetAllData");
    for (auto& [place, event] : all["chainEvents"].AsMap())
      if (event["stringID"].AsText() == id) return event;
    return nullptr;
  }
  Value Event() { return Chapter("VorlanEasy"); }
  static Value ReferenceTo(const Value& event) {  // the parameters of calls about it
    return Value::Map{{"chainEventInstanceID", event["instanceID"]}, {"chainEventID", event["stringID"]}};
  }
  void DriveAll(int metres, Value::Map result = {}) {  // drives that far in each race of the first chapter
    result["distance"] = metres;
    for (int race = 1; race <= 5; ++race) Race("VorlanEasy_Race0" + std::to_string(race), result, "OVERRIDE CAR");
  }
};

TEST_F(ChainEventsTest, NobodyGetsAnEmptyCase) {
  const Value reference = ReferenceTo(Event());
  device.Call("raceChainJoin", reference);
  DriveAll(0);
  EXPECT_FALSE(device.Call("raceChainAcknowledge", reference).Has("pendingCases"));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceChainJoin", reference);
  server.PassTime(3 * day);
  EXPECT_TRUE(Event().IsNone()) << "the event is over, and there is nothing to claim";
}

TEST_F(ChainEventsTest, PrizesAreKeptWhenTheNextHostBegins) {
  const Value reference = ReferenceTo(Event());
  device.Call("raceChainJoin", reference);
  Race("VorlanEasy_Race01", Value::Map{{"distance", 6400}, {"raceCash", 100}}, "OVERRIDE CAR");
  server.PassTime(5 * day);
  EXPECT_TRUE(Chapter("DreskEasy").IsMap());
  EXPECT_EQ(Event()["state"].AsText(), "expired");
  EXPECT_EQ(WaitingCases(device.Call("raceChainAcknowledge", reference)).size(), 1u);
}

TEST_F(ChainEventsTest, AreInTheNewsWheneverTheyRun) {
  const auto latest = [this] { return device.Call("newsGet")["results"][0]; };
  EXPECT_EQ(latest()["event"].AsText(), "VorlanEasy");
  EXPECT_EQ(latest()["dateUTC"], Event()["dateStart"]);
  device.Call("newsRead", Value::Map{{"newsID", latest()["id"]}});
  EXPECT_TRUE(latest()["viewed"].AsLong());
  server.PassTime(3 * day);
  EXPECT_FALSE(latest().Has("event"));
  server.PassTime(13 * day);
  EXPECT_EQ(latest()["event"].AsText(), "VorlanEasy");
  EXPECT_FALSE(latest()["viewed"].AsLong());
}

TEST_F(ChainEventsTest, AnAdvertMultipliesTheCashOfARaceOnce) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  Race("VorlanEasy_Race01", Value::Map{{"distance", 6400}, {"raceCash", 100}}, "OVERRIDE CAR");
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::RACE_NOT_ACTIVE}) {
    device.Call("raceReward", Value::Map{{"raceID", lastRace}});
    EXPECT_EQ(device.error, error);
    EXPECT_EQ(Event()["cash"].AsLong(), 300);
  }
}

// Recordings, the player's own and others', can only be replayed on the road where they were driven.
TEST_F(ChainEventsTest, EventRacesHaveTheSameRoadForAll) {
  Device other(server, "tablet");
  other.Begin();
  for (const char* race : {"VorlanEasy_Race01", "Daily_Distance_Race01"}) {
    std::set<int64_t> roads;
    for (Device* by : {&device, &other, &device})
      roads.insert(
          by->Call("raceStart", Value::Map{{"raceType", race}, {"carID", "OVERRIDE CAR"}, {"raceLevel", "L"}})["seed"].AsLong());
    EXPECT_EQ(roads.size(), 1u) << race;
  }
}

TEST_F(ChainEventsTest, EventsEndInTimeAfterTheClockIsCorrected) {
  constexpr int64_t ahead = 3653 * day;
  const auto series = [this] { return device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"]; };
  server.PassTime(ahead);
  PassToNext(224 * day, 60);  // a series and a chain event begin
  const int64_t now = Now();
  const std::string lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  device.Call("raceChainJoin", ReferenceTo(Event()));
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  server.PassTime(-ahead);
  const Value chain = Event(), run = series();
  EXPECT_LE(chain["dateStart"].AsLong(), now - ahead + 60);
  EXPECT_LE(chain["dateEnd"].AsLong(), now - ahead + 3 * day + 60);
  EXPECT_LE(run["startDate"].AsLong(), now - ahead + 60);
  EXPECT_LE(run["endDate"].AsLong(), now - ahead + 7 * day + 60);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"][lent]["loanExpires"], run["endDate"]);
  server.PassTime(7 * day + 60);
  EXPECT_EQ(Event()["entered"].AsLong(), 0);
  EXPECT_TRUE(series().Has("expired"));
}

TEST_F(ChainEventsTest, ReachingAllPrizesAtOnceGivesAllCards) {
  int64_t cars = 0, carsOfOnePrize = 0;
  for (const char* chapter : {"VorlanEasy", "VorlanMedium"}) {  // the second chapter has 40 cards for three cars
    SCOPED_TRACE(chapter);
    const Value event = Chapter(chapter), reference = ReferenceTo(event);
    device.Call("raceChainJoin", reference);
    for (auto& [race, progress] : event["progress"].AsMap()) Race(race, Value::Map{{"distance", 20000}}, "OVERRIDE CAR");
    const Value won = device.Call("raceChainAcknowledge", reference);
    int64_t cards = 0, promised = 0;
    for (auto& [item, amount] : won["pendingCases"][won["newCase"].AsText()]["contents"]["items"].AsMap()) {
      if (!item.starts_with("u_")) continue;
      cards += amount.AsLong();
      ++cars;
    }
    for (auto& prize : event["prizes"].AsList()) promised += prize["total"].AsLong();
    EXPECT_EQ(cards, promised);
    for (auto& [rarity, last] : event["prizes"][2]["cards"].AsMap()) carsOfOnePrize += last["unique"].AsLong();
  }
  EXPECT_GT(cars, carsOfOnePrize) << "each prize tier draws its own cars";
}

TEST_F(ChainEventsTest, AChapterIsLockedUntilThePreviousOneIsMastered) {
  EXPECT_EQ(Chapter("VorlanMedium")["state"].AsText(), "locked");
  EXPECT_EQ(Chapter("VorlanMedium")["requirements"]["masteredChainEvent"].AsText(), "VorlanEasy");
  device.Call("raceChainJoin", ReferenceTo(Chapter("VorlanMedium")));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);

  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(16000);
  device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  EXPECT_EQ(Event()["state"].AsText(), "mastered");
  const Value next = Chapter("VorlanMedium");
  EXPECT_EQ(next["state"].AsText(), "open");
  const int64_t gold = device.Has("c_Gold");
  device.Call("raceChainJoin", ReferenceTo(next));
  EXPECT_EQ(device.Has("c_Gold"), gold - next["entryCost"].AsLong());
}

TEST_F(ChainEventsTest, AreJoinedOnceAndBeforeTheirCaseIsClaimed) {
  device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("raceChainJoin", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceChainJoin", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::CHAIN_EVENT_ALREADY_JOINED);
}

TEST_F(ChainEventsTest, TheirRacesFillACase) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(6400, {{"raceCash", 100}, {"bonusCash", 20}});
  EXPECT_EQ(Event()["overallScoreCurrent"].AsLong(), 32000);
  EXPECT_EQ(Event()["state"].AsText(), "completed");
  const Value claimed = device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  const std::string wonCase = claimed["newCase"].AsText();
  EXPECT_EQ(claimed["pendingCases"][wonCase]["contents"]["items"]["c_Cash"].AsLong(), 600);
  EXPECT_EQ(device.Call("caseOpenPending", Value::Map{{"pendingCaseID", wonCase}})["items"]["c_Cash"].AsLong(), 600);
}

TEST_F(ChainEventsTest, CanBeRepeatedForHigherPrizes) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(6400, {{"raceCash", 100}});
  device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  const Value again = Event();
  EXPECT_EQ(again["entered"].AsLong(), 0);
  EXPECT_EQ(again["overallScoreCurrent"].AsLong(), 0);
  EXPECT_EQ(again["progress"]["VorlanEasy_Race01"], Value(Value::Map{{"previous", 6400}, {"current", -1}, {"best", 6400}}));

  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(16000);
  Race("VorlanEasy_Race01", Value::Map{{"distance", 500}}, "OVERRIDE CAR");
  EXPECT_EQ(Event()["overallScoreBest"].AsLong(), 80000) << "a worse run doesn't lower the score";
  const Value last = device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  const Value items = last["pendingCases"][last["newCase"].AsText()]["contents"]["items"];
  EXPECT_EQ(items["c_Cash"].AsLong(), 0) << "the first case contained the cash";
  EXPECT_TRUE(items.Has("u_civic")) << "the player's own car comes first";
  int64_t cards = 0;
  for (auto& [item, amount] : items.AsMap())
    if (item.starts_with("u_")) cards += amount.AsLong();
  EXPECT_EQ(cards, 40) << "those of the third tier, since the first case contained the others";
}

}  // namespace
