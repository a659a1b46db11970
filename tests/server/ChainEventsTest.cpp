// Chain events: a few races in a partner's car, which fill a case. Hosts, chapters and runs are explained in ChainEvents.h.
#include <map>
#include <set>
#include "tests/server/Events.h"

namespace {

struct ChainEventsTest : EventsTest {
  static constexpr int64_t eventLength = 3 * day;
  static constexpr int64_t hostPeriod = 4 * day;            // then the next host's events begin
  static constexpr int64_t allHostsTurns = 4 * hostPeriod;  // then the first host's events run again
  // Distances in m that lead to the event's prizes if the player drives them in each of its five races.
  static constexpr int forSecondPrize = 6400, forAllPrizes = 16'000;
  static constexpr int forAllPrizesOfBothChapters = 20'000;  // the second chapter requires more than the first one
  static constexpr int anyDistance = 5000;

  ChainEventsTest() { PassToNext(allEventsPeriod, 60); }  // the first host's events have begun
  Value Chapter(const std::string& id) {
    const Value all = device.Call("eventGetAllData");
    for (auto& [place, event] : all["chainEvents"].AsMap())
      if (event["stringID"].AsText() == id) return event;
    return nullptr;
  }
  Value Event() { return Chapter("VorlanEasy"); }  // the host's first chapter
  static Value ReferenceTo(const Value& event) {   // the parameters of calls about it
    return Value::Map{{"chainEventInstanceID", event["instanceID"]}, {"chainEventID", event["stringID"]}};
  }
  void Drive(const std::string& race, const Value& result) { Race(race, result, Device::partnersCar); }
  void DriveAll(const Value& event, const Value& result) {
    for (auto& [race, progress] : event["progress"].AsMap()) Drive(race, result);
  }
  // Returns the cards in the case that an answer to "raceChainAcknowledge" brings, by item.
  static std::map<std::string, int64_t> CardsIn(const Value& answer) {
    std::map<std::string, int64_t> cards;
    for (auto& [item, amount] : answer["pendingCases"][answer["newCase"].AsText()]["contents"]["items"].AsMap())
      if (item.starts_with("u_")) cards[item] = amount.AsLong();
    return cards;
  }
  static int64_t SumOf(const std::map<std::string, int64_t>& cards) {
    int64_t sum = 0;
    for (auto& [item, amount] : cards) sum += amount;
    return sum;
  }
};

TEST_F(ChainEventsTest, NobodyGetsAnEmptyCase) {
  const Value reference = ReferenceTo(Event());
  device.Call("raceChainJoin", reference);
  DriveAll(Event(), Value::Map{{"distance", 0}});
  EXPECT_FALSE(device.Call("raceChainAcknowledge", reference).Has("pendingCases"));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceChainJoin", reference);
  server.PassTime(eventLength);
  EXPECT_TRUE(Event().IsNone()) << "the event is over, and there is nothing to claim";
}

TEST_F(ChainEventsTest, PrizesAreKeptWhenTheNextHostBegins) {
  const Value reference = ReferenceTo(Event());
  device.Call("raceChainJoin", reference);
  Drive("VorlanEasy_Race01", Value::Map{{"distance", anyDistance}, {"raceCash", 100}});
  server.PassTime(hostPeriod + day);
  EXPECT_TRUE(Chapter("DreskEasy").IsMap()) << "the next host's events haven't begun";
  EXPECT_EQ(Event()["state"].AsText(), "expired");
  EXPECT_EQ(PendingCases(device.Call("raceChainAcknowledge", reference)).size(), 1u);
}

TEST_F(ChainEventsTest, TheEventCanBeDrivenAgainAfterALateClaim) {
  const Value reference = ReferenceTo(Event());
  device.Call("raceChainJoin", reference);
  Drive("VorlanEasy_Race01", Value::Map{{"distance", anyDistance}, {"raceCash", 100}});
  server.PassTime(allHostsTurns);
  EXPECT_EQ(Event()["state"].AsText(), "expired") << "the case of the earlier run is still to be claimed";
  device.Call("raceChainAcknowledge", reference);
  EXPECT_EQ(Event()["state"].AsText(), "open");
  device.Call("raceChainJoin", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(ChainEventsTest, AreInTheNewsWheneverTheyRun) {
  const auto latest = [this] { return device.Call("newsGet")["results"][0]; };
  EXPECT_EQ(latest()["event"].AsText(), "VorlanEasy");
  EXPECT_EQ(latest()["dateUTC"], Event()["dateStart"]);
  device.Call("newsRead", Value::Map{{"newsID", latest()["id"]}});
  EXPECT_TRUE(latest()["viewed"].AsLong());
  server.PassTime(eventLength);
  EXPECT_FALSE(latest().Has("event"));
  server.PassTime(allHostsTurns - eventLength);
  EXPECT_EQ(latest()["event"].AsText(), "VorlanEasy");
  EXPECT_FALSE(latest()["viewed"].AsLong());
}

TEST_F(ChainEventsTest, AnAdvertMultipliesTheCashOfARaceOnce) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  Drive("VorlanEasy_Race01", Value::Map{{"distance", anyDistance}, {"raceCash", 100}});
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::RACE_NOT_ACTIVE}) {
    device.Call("raceReward", Value::Map{{"raceID", lastRace}});
    EXPECT_EQ(device.error, error);
    EXPECT_EQ(Event()["cash"].AsLong(), 3 * 100) << "an advert triples the cash, once";
  }
}

// Recordings, the player's own and others', can only be replayed on the road where they were driven.
TEST_F(ChainEventsTest, EventRacesHaveTheSameRoadForAll) {
  Device other(server, "tablet");
  other.Begin();
  for (const char* race : {"VorlanEasy_Race01", "Daily_Distance_Race01"}) {
    const Value start = Value::Map{{"raceType", race}, {"carID", Device::partnersCar}, {"raceLevel", anyLevel}};
    std::set<int64_t> seeds;
    for (Device* player : {&device, &other, &device})  // the first player drives it twice
      seeds.insert(player->Call("raceStart", start)["seed"].AsLong());
    EXPECT_EQ(seeds.size(), 1u) << race;
  }
}

// The player joins an event while the clock is ten years ahead.
TEST_F(ChainEventsTest, EndInTimeAfterTheClockIsCorrected) {
  constexpr int64_t ahead = 3650 * day;
  server.PassTime(ahead);
  PassToNext(allEventsPeriod, 60);
  device.Call("raceChainJoin", ReferenceTo(Event()));
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  server.PassTime(-ahead);
  const Value event = Event();
  EXPECT_LE(event["dateStart"].AsLong(), Now());
  EXPECT_LE(event["dateEnd"].AsLong(), Now() + eventLength);
  server.PassTime(eventLength);
  EXPECT_EQ(Event()["entered"].AsLong(), 0);
}

TEST_F(ChainEventsTest, ReachingAllPrizesAtOnceGivesAllCards) {
  for (const char* chapter : {"VorlanEasy", "VorlanMedium"}) {  // in the second chapter, 40 cards are divided among three cars
    SCOPED_TRACE(chapter);
    const Value event = Chapter(chapter);
    device.Call("raceChainJoin", ReferenceTo(event));
    DriveAll(event, Value::Map{{"distance", forAllPrizesOfBothChapters}});
    const auto cards = CardsIn(device.Call("raceChainAcknowledge", ReferenceTo(event)));
    int64_t promisedCards = 0;
    for (auto& prize : event["prizes"].AsList()) promisedCards += prize["total"].AsLong();
    EXPECT_EQ(SumOf(cards), promisedCards);
  }
}

// The cards of all tiers together are for more cars than the cards of the highest tier alone.
TEST_F(ChainEventsTest, EachPrizeTierDrawsItsOwnCars) {
  size_t cars = 0, carsOfHighestPrize = 0;
  for (const char* chapter : {"VorlanEasy", "VorlanMedium"}) {
    const Value event = Chapter(chapter);
    device.Call("raceChainJoin", ReferenceTo(event));
    DriveAll(event, Value::Map{{"distance", forAllPrizesOfBothChapters}});
    cars += CardsIn(device.Call("raceChainAcknowledge", ReferenceTo(event))).size();
    const Value& highestPrize = event["prizes"].AsList().back();
    for (auto& [rarity, share] : highestPrize["cards"].AsMap()) carsOfHighestPrize += size_t(share["unique"].AsLong());
  }
  EXPECT_GT(cars, carsOfHighestPrize);
}

TEST_F(ChainEventsTest, AChapterIsLockedUntilThePreviousOneIsMastered) {
  EXPECT_EQ(Chapter("VorlanMedium")["state"].AsText(), "locked");
  EXPECT_EQ(Chapter("VorlanMedium")["requirements"]["masteredChainEvent"].AsText(), "VorlanEasy");
  device.Call("raceChainJoin", ReferenceTo(Chapter("VorlanMedium")));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);

  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(Event(), Value::Map{{"distance", forAllPrizes}});
  device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  EXPECT_EQ(Event()["state"].AsText(), "mastered");
  const Value next = Chapter("VorlanMedium");
  EXPECT_EQ(next["state"].AsText(), "open");
  const int64_t gold = device.AmountOf("c_Gold");
  device.Call("raceChainJoin", ReferenceTo(next));
  EXPECT_EQ(device.AmountOf("c_Gold"), gold - next["entryCost"].AsLong());
}

TEST_F(ChainEventsTest, GiveNoCaseToPlayersWhoHaventJoined) {
  device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

TEST_F(ChainEventsTest, AreJoinedOnce) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceChainJoin", ReferenceTo(Event()));
  EXPECT_EQ(device.error, ErrorCode::CHAIN_EVENT_ALREADY_JOINED);
}

TEST_F(ChainEventsTest, TheirRacesFillACase) {
  constexpr int64_t raceCash = 100, bonusCash = 20, totalCash = 5 * (raceCash + bonusCash);
  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(Event(), Value::Map{{"distance", forSecondPrize}, {"raceCash", raceCash}, {"bonusCash", bonusCash}});
  EXPECT_EQ(Event()["overallScoreCurrent"].AsLong(), 5 * forSecondPrize);
  EXPECT_EQ(Event()["state"].AsText(), "completed");
  const Value claimed = device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  const std::string wonCase = claimed["newCase"].AsText();
  EXPECT_EQ(claimed["pendingCases"][wonCase]["contents"]["items"]["c_Cash"].AsLong(), totalCash);
  EXPECT_EQ(device.Call("caseOpenPending", Value::Map{{"pendingCaseID", wonCase}})["items"]["c_Cash"].AsLong(), totalCash);
}

// The player has claimed the case with the first two prizes, and can drive the event again.
struct RepeatedChainEventTest : ChainEventsTest {
  RepeatedChainEventTest() {
    device.Call("raceChainJoin", ReferenceTo(Event()));
    DriveAll(Event(), Value::Map{{"distance", forSecondPrize}, {"raceCash", 100}});
    device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  }
};

TEST_F(RepeatedChainEventTest, StartsWithoutAScore) {
  const Value again = Event();
  EXPECT_EQ(again["entered"].AsLong(), 0);
  EXPECT_EQ(again["overallScoreCurrent"].AsLong(), 0);
  EXPECT_EQ(again["progress"]["VorlanEasy_Race01"],
      Value(Value::Map{{"previous", forSecondPrize}, {"current", -1}, {"best", forSecondPrize}}));
}

TEST_F(RepeatedChainEventTest, KeepsTheBestScore) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  Drive("VorlanEasy_Race01", Value::Map{{"distance", 500}});
  EXPECT_EQ(Event()["overallScoreBest"].AsLong(), 5 * forSecondPrize);
}

TEST_F(RepeatedChainEventTest, OnlyGivesHigherPrizes) {
  device.Call("raceChainJoin", ReferenceTo(Event()));
  DriveAll(Event(), Value::Map{{"distance", forAllPrizes}});
  const Value last = device.Call("raceChainAcknowledge", ReferenceTo(Event()));
  const Value items = last["pendingCases"][last["newCase"].AsText()]["contents"]["items"];
  EXPECT_EQ(items["c_Cash"].AsLong(), 0) << "the second case contains cash, although the second run had none";
  EXPECT_TRUE(items.Has("u_civic")) << "the cards aren't for the player's own car";
  EXPECT_EQ(SumOf(CardsIn(last)), 40) << "the second case doesn't contain exactly the cards of the third tier";
}

}  // namespace
