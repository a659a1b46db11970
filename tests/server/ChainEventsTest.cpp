// When chain events run, and who can join them. ChainPrizesTest.cpp tests the cases.
#include <set>
#include "tests/server/ChainEvents.h"

namespace {

// ---- joining

TEST_F(ChainEventsTest, AreJoinedOnce) {
  Join();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  Join();
  EXPECT_EQ(device.error, ErrorCode::CHAIN_EVENT_ALREADY_JOINED);
}

TEST_F(ChainEventsTest, AChapterIsLockedUntilThePreviousOneIsMastered) {
  // A locked chapter is still shown, along with the chapter that has to be mastered first.
  EXPECT_EQ(State(secondChapter), "locked");
  EXPECT_EQ(Event(secondChapter)["requirements"]["masteredChainEvent"].AsText(), firstChapter);
  Join(secondChapter);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);

  // Includes claiming the case, after which the first chapter counts as mastered.
  Master(firstChapter);
  EXPECT_EQ(State(firstChapter), "mastered");
  EXPECT_EQ(State(secondChapter), "open");
}

TEST_F(ChainEventsTest, FurtherChaptersCostGold) {
  Master(firstChapter);
  const int64_t price = Event(secondChapter)["entryCost"].AsLong();
  // With a price of zero, the comparison of the gold below would pass without any payment.
  EXPECT_GT(price, 0);
  Join(secondChapter);
  // Only this price is missing, so joining the first chapter was free.
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold - price);
}

// ---- time

TEST_F(ChainEventsTest, AreOverWithTheirLastDay) {
  Join();
  // The fixture starts 60 s after the events begin, so this is 60 s past their end. Without a
  // result there is no case to wait for, and the event disappears.
  server.PassTime(eventLength);
  EXPECT_TRUE(Event().IsNone());
}

TEST_F(ChainEventsTest, CasesAreKeptWhenTheNextHostBegins) {
  Join();
  DriveFirstRace({{"raceCash", 100}});
  // Five days: the first host's events ended after three, and the next host's began after four.
  server.PassTime(hostPeriod + day);
  EXPECT_TRUE(Event("DreskEasy").IsMap()) << "the next host's events haven't begun";
  EXPECT_EQ(State(), "expired");
  EXPECT_EQ(ClaimCase()["c_Cash"].AsLong(), 100);
}

TEST_F(ChainEventsTest, CanBeDrivenAgainAfterALateClaim) {
  Join();
  DriveFirstRace({{"raceCash", 100}});
  // After 4 * 4 = 16 days the first host's turn has come again, but the unclaimed run still takes
  // the place of a new one.
  server.PassTime(allHostsTurns);
  EXPECT_EQ(State(), "expired") << "the case of the earlier run is still to be claimed";
  ClaimCase();
  EXPECT_EQ(State(), "open");
  Join();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

// The player joins an event while the clock is ten years ahead.
TEST_F(ChainEventsTest, EndInTimeAfterTheClockIsCorrected) {
  constexpr int64_t ahead = 3650 * day;
  server.PassTime(ahead);
  // The jump can land in any host's turn, so the first host has to be found again before joining.
  AdvanceToFirstHost();
  Join();
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  server.PassTime(-ahead);
  const Value event = Event();
  // The run was stored with dates ten years ahead. They have to be brought back to the present, or
  // the event would last for years.
  EXPECT_LE(event["dateStart"].AsLong(), Now());
  EXPECT_LE(event["dateEnd"].AsLong(), Now() + eventLength);
  server.PassTime(eventLength);
  EXPECT_EQ(Event()["entered"].AsLong(), 0);
}

TEST_F(ChainEventsTest, AreInTheNewsWheneverTheyRun) {
  // Asks the server each time, because the news changes with the clock and with what has been
  // read.
  const auto latestNews = [this] { return device.Call("newsGet")["results"][0]; };
  EXPECT_EQ(latestNews()["event"].AsText(), firstChapter);
  EXPECT_EQ(latestNews()["dateUTC"], Event()["dateStart"]);
  device.Call("newsRead", {{"newsID", latestNews()["id"]}});
  EXPECT_TRUE(latestNews()["viewed"].AsLong());
  server.PassTime(eventLength);
  EXPECT_FALSE(latestNews().Has("event"));
  // Completes the 16 days, so the clock is at the same point of the next run.
  server.PassTime(allHostsTurns - eventLength);
  EXPECT_EQ(latestNews()["event"].AsText(), firstChapter);
  EXPECT_FALSE(latestNews()["viewed"].AsLong()) << "the news about the next run counts as read";
}

// ---- roads

// Recordings, the player's own and others', can only be replayed on the road where they were driven.
TEST_F(ChainEventsTest, EventRacesHaveTheSameRoadForAll) {
  Device otherPlayer(server, "tablet");
  otherPlayer.Begin();
  for (const char* race : {"VorlanEasy_Race01", "Daily_Distance_Race01"}) {
    // Each call starts a new race and returns only its seed, which stands for the road. The seed
    // must depend on neither the player nor the attempt.
    const auto roadFor = [race](Device& player) { return player.StartRace(Device::partnersCar, race)["seed"]; };
    const Value road = roadFor(device);
    EXPECT_EQ(roadFor(otherPlayer), road) << race;
    EXPECT_EQ(roadFor(device), road) << race << ", driven again";
  }
}

}  // namespace
